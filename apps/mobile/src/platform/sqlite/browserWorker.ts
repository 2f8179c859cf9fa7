/**
 * SQLite in a browser, as WebAssembly in a worker: only there may it wait for its files. The page asks it through
 * browserSqlite.ts. Each question is a message there and one back, which take about as long as a short statement:
 * so a query is one question, and so is a whole transaction.
 */

import { Factory, type Sqlite } from 'expo-sqlite/web/wa-sqlite/sqlite-api'
import createModule from 'expo-sqlite/web/wa-sqlite/wa-sqlite'
import wasmFile from 'expo-sqlite/web/wa-sqlite/wa-sqlite.wasm'
import { BrowserFiles } from './browserFiles'
import type { SqliteValue } from './connection'
import { waitForFormerPage } from './formerPage'

/** The folder in which the browser keeps the files. */
const FOLDER = 'expo-sqlite'
/** How many files the library makes at its first start, and never again: after one broken off, too few for ever. */
const FILE_COUNT = 6
const SQLITE_ROW = 100
const READ_WRITE_CREATE = 6
/** Whole numbers beyond it are handed over in another form. */
const MOST_SHORT = 0x7fff_ffff

/** SQLite's own names for an open database and a prepared statement. */
type Pointer = number
type Values = readonly SqliteValue[]

export interface Rows {
  readonly names: readonly string[]
  readonly rows: readonly Values[]
}

let started: Promise<{ readonly sqlite: Sqlite; readonly files: BrowserFiles }> | undefined

const answers = {
  async open(path: string): Promise<Pointer> {
    const { sqlite } = await start()
    return sqlite.open_v2(path, READ_WRITE_CREATE, FOLDER)
  },
  async close(database: Pointer): Promise<void> {
    const { sqlite } = await start()
    for (;;) {
      const statement = sqlite.next_stmt(database, 0)
      if (!statement) break
      await sqlite.finalize(statement)
    }
    await sqlite.close(database)
  },
  async remove(path: string): Promise<void> {
    const { files } = await start()
    files.jDelete(path, 0)
  },
  async execute(database: Pointer, sql: string): Promise<void> {
    const { sqlite } = await start()
    await sqlite.exec(database, sql)
  },
  async prepare(database: Pointer, sql: string): Promise<Pointer> {
    const { sqlite } = await start()
    const { value } = await sqlite.statements(database, sql, { unscoped: true }).next()
    if (!value) throw new Error('There is no statement to prepare')
    return value
  },
  async release(statement: Pointer): Promise<void> {
    const { sqlite } = await start()
    await sqlite.finalize(statement)
  },
  async query(statement: Pointer, values: Values): Promise<Rows> {
    const { sqlite } = await start()
    return query(sqlite, statement, values)
  },
  /** All or none of them. */
  async write(database: Pointer, runs: readonly (readonly [Pointer, Values])[]): Promise<void> {
    const { sqlite } = await start()
    await sqlite.exec(database, 'begin immediate')
    try {
      for (const [statement, values] of runs) await query(sqlite, statement, values)
      await sqlite.exec(database, 'commit')
    } catch (error) {
      // SQLite has rolled back by itself after some failures, such as a full disk.
      await sqlite.exec(database, 'rollback').catch(() => {})
      throw error
    }
  },
}

export type Answers = typeof answers

export interface Question<Name extends keyof Answers = keyof Answers> {
  readonly id: number
  readonly name: Name
  readonly details: Parameters<Answers[Name]>
}

export interface Answer {
  readonly id: number
  readonly value?: unknown
  readonly failure?: string
}

self.onmessage = async ({ data }: MessageEvent<Question>) => {
  const { id, name, details } = data
  const answer: (...details: never) => Promise<unknown> = answers[name]
  try {
    reply({ id, value: await answer(...(details as never)) })
  } catch (error) {
    reply({ id, failure: String(error) })
  }
}

function reply(answer: Answer): void {
  self.postMessage(answer)
}

/** A start that failed is tried again at the next question. */
function start() {
  started ??= load().catch((error) => {
    started = undefined
    throw error
  })
  return started
}

async function load() {
  const module = await createModule({ locateFile: () => wasmFile })
  const sqlite = Factory(module)
  await waitForFormerPage(FOLDER)
  const files = new BrowserFiles(FOLDER, module)
  await files.isReady()
  await files.addCapacity(FILE_COUNT - files.getCapacity())
  sqlite.vfs_register(files, true)
  return { sqlite, files }
}

async function query(sqlite: Sqlite, statement: Pointer, values: Values): Promise<Rows> {
  values.forEach((value, index) => {
    sqlite.bind(statement, index + 1, isLong(value) ? BigInt(value) : value)
  })
  const rows: Values[] = []
  try {
    while ((await sqlite.step(statement)) === SQLITE_ROW) {
      rows.push(sqlite.row(statement).map(toShort))
    }
  } finally {
    // Tells the failure of the last step once more.
    await sqlite.reset(statement).catch(() => {})
  }
  return { names: rows.length > 0 ? sqlite.column_names(statement) : [], rows }
}

/** A sum of trillions comes in that other form, too, and nobody could reckon with it. */
function toShort(value: SqliteValue | bigint): SqliteValue {
  return typeof value === 'bigint' ? Number(value) : value
}

function isLong(value: SqliteValue): value is number {
  return Number.isInteger(value) && Math.abs(Number(value)) > MOST_SHORT
}
