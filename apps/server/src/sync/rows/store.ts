import { groupBy } from '@corvane/shared/records'
import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import { takeStamps } from '../../database/stamps'
import { mapInTurns } from '../pauseAfterMany'
import { type Write, writeRows } from './storedRows'

/**
 * A document's rows get one stamp: on their way to other devices they stay together. Answers the last one, also if there
 * is nothing to store: no row that the database has comes after it.
 */
export async function store(
  sql: Sql,
  tenantId: string,
  writesByUnit: readonly (readonly Write[])[],
): Promise<number> {
  const units = writesByUnit.filter((writes) => writes.length > 0)
  const first = await takeStamps(sql, tenantId, units.length)
  // The database takes each row once; what was decided last holds.
  const tables = new Map<SyncTableName, Map<string, SyncRecord>>()
  await mapInTurns(units.entries(), ([index, writes]) => {
    for (const { table, row } of writes) {
      const rows = tables.get(table) ?? new Map<string, SyncRecord>()
      tables.set(table, rows.set(row.id, { ...row, lastModified: first + index }))
    }
  })
  await writeRows(sql, new Map([...tables].map(([table, rows]) => [table, [...rows.values()]])))
  return first + units.length - 1
}

export function groupByTable<Row extends { readonly table: SyncTableName }>(
  rows: readonly Row[],
): ReadonlyMap<SyncTableName, readonly Row[]> {
  return groupBy(rows, ({ table }) => table)
}
