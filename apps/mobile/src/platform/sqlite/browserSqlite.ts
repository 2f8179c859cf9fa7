/** The page's side of SQLite in a browser; browserWorker.ts is the other. */

import type { Answer, Answers, Question, Rows } from './browserWorker'
import type { SqliteConnection, SqliteRow, SqliteStatement } from './connection'

/**
 * Opens a database in the worker and keeps the number it answers with. Each method sends one
 * question with that number or a statement's.
 */
export async function openBrowserSqlite(path: string): Promise<SqliteConnection> {
  const database = await ask('open', path)
  // Statements hold functions, which can't be posted to a worker, so `write` looks up their
  // numbers here and sends those.
  const pointers = new WeakMap<SqliteStatement, number>()
  return {
    execute: (sql) => ask('execute', database, sql),
    async prepare(sql) {
      const pointer = await ask('prepare', database, sql)
      const statement: SqliteStatement = {
        run: async (values) => void (await ask('query', pointer, values)),
        all: async (values) => toObjects(await ask('query', pointer, values)),
        release: () => ask('release', pointer),
      }
      pointers.set(statement, pointer)
      return statement
    },
    write: (runs) =>
      ask(
        'write',
        database,
        runs.map(({ statement, values }) => [pointers.get(statement) ?? 0, values]),
      ),
    close: () => ask('close', database),
  }
}

export function removeBrowserSqlite(path: string): Promise<void> {
  return ask('remove', path)
}

interface Waiting {
  readonly resolve: (value: unknown) => void
  readonly reject: (error: Error) => void
}

/**
 * One worker serves all databases; the first question starts it.
 */
let worker: Worker | undefined
let lastId = 0
const waiting = new Map<number, Waiting>()

/**
 * Posts a question under a fresh number and returns a promise that the answer with the same number
 * settles, so answers may come in another order than the questions.
 */
function ask<Name extends keyof Answers>(
  name: Name,
  ...details: Parameters<Answers[Name]>
): ReturnType<Answers[Name]> {
  worker ??= startWorker()
  lastId += 1
  const question: Question<Name> = { id: lastId, name, details }
  const answer = new Promise((resolve, reject) => waiting.set(question.id, { resolve, reject }))
  worker.postMessage(question)
  return answer as ReturnType<Answers[Name]>
}

function startWorker(): Worker {
  const started = new Worker(new URL('./browserWorker', window.location.href))
  started.onmessage = ({ data }: MessageEvent<Answer>) => {
    // The first answer shows that the script has loaded. From then on an error no longer ends the
    // worker, and with it the open databases.
    started.onerror = null
    const { id, value, failure } = data
    const asked = waiting.get(id)
    waiting.delete(id)
    if (failure === undefined) asked?.resolve(value)
    else asked?.reject(new Error(failure))
  }
  // Its script couldn't be loaded. The next question tries again.
  started.onerror = ({ message }) => {
    started.terminate()
    worker = undefined
    // The ended worker answers nothing more, so these questions would wait for ever.
    for (const { reject } of waiting.values()) reject(new Error(message || 'SQLite did not start'))
    waiting.clear()
  }
  return started
}

/**
 * Names come once for all rows: `id` and `n` with the row [1, 'a'] give { id: 1, n: 'a' }. Of two
 * columns with the same name the later one wins.
 */
function toObjects({ names, rows }: Rows): readonly SqliteRow[] {
  return rows.map((row) => {
    const object: Record<string, SqliteRow[string]> = {}
    names.forEach((name, index) => {
      object[name] = row[index] ?? null
    })
    return object
  })
}
