/**
 * A database of its own for SQL that a model has written. It holds copies of what the asker may see, lies in memory
 * without files, network or settings, and ends with its thread: the server's own database can't stop a statement that
 * never ends, and would keep everybody waiting.
 */

import type { Worker } from 'node:worker_threads'
import { askThread, startThread } from '../../threads'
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

const QUERY_PATIENCE_MS = 5_000
/** PostgreSQL takes a second to start, and longer on a busy machine. */
const START_PATIENCE_MS = 60_000

export function openSandbox(queryPatience = QUERY_PATIENCE_MS): Sandbox {
  const tables = new Set<string>()
  let thread: Worker | undefined = startDatabase()

  /** After a thread that had to be ended the next question gets a new one, without tables. */
  const ask = async (message: object, patience: number) => {
    thread ??= startDatabase()
    try {
      return await askThread<Answer>(thread, message, patience)
    } catch (error) {
      tables.clear()
      thread = undefined
      const isLate = error instanceof Error && error.name === 'AbortError'
      throw new QueryRefusal(
        isLate ? '查询超时，请缩小日期范围或先汇总' : '查询用尽了内存，请缩小范围',
      )
    }
  }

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

function startDatabase(): Worker {
  const resourceLimits = { maxOldGenerationSizeMb: 512 }
  return startThread('assistant/sandbox/worker.mjs', { execArgv: [], env: {}, resourceLimits })
}
