/** What a business has written since it opened, row by row. */

import { isSyncTable, type SyncRecord } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import type { Rows } from '../documents/rows'
import { writeRows } from '../sync/rows/storedRows'

export interface Books {
  /** A row that is written again takes the place of the first. */
  write(rows: Rows): void
  store(sql: Sql, tenantId: string): Promise<void>
}

/**
 * Rows are only gathered in memory, by table and id, until store writes them out.
 */
export function createBooks(): Books {
  const tables = new Map<string, Map<string, SyncRecord>>()
  return {
    write(rows) {
      for (const [table, written] of Object.entries(rows)) {
        const known = tables.get(table) ?? new Map<string, SyncRecord>()
        tables.set(table, known)
        // A replaced row keeps its place in the map, and so its turn when stamps are given out.
        for (const row of written) known.set(row.id, row)
      }
    },
    async store(sql, tenantId) {
      for (const [table, rows] of tables) {
        if (!isSyncTable(table)) throw new Error(`${table} is no shared table`)
        // Takes one stamp for each row in a single call: three rows from 10 on get 10, 11 and 12,
        // in the order in which their ids were first written.
        const first = await takeStamps(sql, tenantId, rows.size)
        const stored = [...rows.values()].map((row, place) => ({
          ...row,
          tenantId,
          isDeleted: false,
          lastModified: first + place,
        }))
        await writeRows(sql, new Map([[table, stored]]))
      }
    },
  }
}
