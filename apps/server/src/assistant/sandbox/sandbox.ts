/**
 * A database of its own for SQL that a model has written. It holds copies of what the asker may see, lies in memory
 * without files, network or settings, and ends with its thread: the server's own database can't stop a statement that
 * never ends, and would keep everybody waiting.
 */

import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import type { BookColumn } from '../books'

export type Cell = string | number | null

export interface Sandbox {
  has(table: string): boolean
  addTable(
    name: string,
    columns: readonly BookColumn[],
    rows: readonly Readonly<Record<string, Cell>>[],
  ): Promise<void>
  /** Rejects with a `QueryRefusal` that a model can learn from. */
  query(statement: string): Promise<readonly Readonly<Record<string, Cell>>[]>
  close(): Promise<void>
}

export class QueryRefusal extends Error {
  override readonly name = 'QueryRefusal'
}

interface Answer {
  readonly rows?: readonly Readonly<Record<string, Cell>>[]
  readonly fault?: string
}

/** Every command runs in the folder of the whole. `import.meta` would keep the browser tests from loading the server. */
const WORKER = join(process.cwd(), 'apps/server/src/assistant/sandbox/worker.mjs')
const QUERY_PATIENCE_MS = 5_000
/** PostgreSQL takes a second to start, and longer on a busy machine. */
const START_PATIENCE_MS = 60_000

export function openSandbox(queryPatience = QUERY_PATIENCE_MS): Sandbox {
  const tables = new Set<string>()
  let thread: Worker | undefined = startThread()

  /** After a thread that had to be ended the next question gets a new one, without tables. */
  const ask = (message: object, patience: number) =>
    new Promise<Answer>((resolve, reject) => {
      thread ??= startThread()
      const asked = thread
      const settle = () => {
        clearTimeout(timer)
        asked.off('message', onAnswer).off('exit', onExit)
      }
      const giveUp = (reason: string) => {
        settle()
        tables.clear()
        thread = undefined
        void asked.terminate()
        reject(new QueryRefusal(reason))
      }
      const onAnswer = (answer: Answer) => {
        settle()
        resolve(answer)
      }
      const onExit = () => giveUp('查询用尽了内存，请缩小范围')
      const timer = setTimeout(() => giveUp('查询超时，请缩小日期范围或先汇总'), patience)
      asked.once('message', onAnswer).once('exit', onExit)
      asked.postMessage(message)
    })

  return {
    has: (table) => tables.has(table),
    async addTable(name, columns, rows) {
      const definition = columns.map((column) => `${column.name} ${column.type}`).join(', ')
      await ask({ name, definition, rows: JSON.stringify(rows) }, START_PATIENCE_MS)
      tables.add(name)
    },
    async query(statement) {
      // The thread may still be starting: only the statement itself is held to its time.
      await ask({}, START_PATIENCE_MS)
      const { rows = [], fault } = await ask({ statement }, queryPatience)
      if (fault !== undefined) throw new QueryRefusal(fault)
      return rows
    },
    async close() {
      await thread?.terminate()
    },
  }
}

function startThread(): Worker {
  const worker = new Worker(WORKER, {
    execArgv: [],
    env: {},
    resourceLimits: { maxOldGenerationSizeMb: 512 },
  })
  // Its end is heard of, too; an error that nobody listens for would end the server.
  return worker.on('error', () => {})
}
