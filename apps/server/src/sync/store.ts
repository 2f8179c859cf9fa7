import type { SyncTableName } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { type Write, writeRows } from './rows'

/** A document's rows get one stamp: on their way to other devices they stay together. */
export async function store(
  sql: Sql,
  tenantId: string,
  writesByUnit: readonly (readonly Write[])[],
): Promise<readonly Write[]> {
  const units = writesByUnit.filter((writes) => writes.length > 0)
  if (units.length === 0) return []
  const first = await takeStamps(sql, tenantId, units.length)
  const stamped = units.flatMap((writes, index) =>
    writes.map(({ table, row }) => ({ table, row: { ...row, lastModified: first + index } })),
  )
  for (const [table, tableWrites] of groupByTable(stamped)) {
    // The database takes each row once; what was decided last holds.
    const rows = new Map(tableWrites.map(({ row }) => [row.id, row]))
    await writeRows(sql, table, [...rows.values()])
  }
  return stamped
}

export function groupByTable<Row extends { readonly table: SyncTableName }>(
  rows: readonly Row[],
): ReadonlyMap<SyncTableName, readonly Row[]> {
  const groups = new Map<SyncTableName, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.table)
    if (group) group.push(row)
    else groups.set(row.table, [row])
  }
  return groups
}
