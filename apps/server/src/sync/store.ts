import type { SyncTableName } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { pauseAfterMany } from './pauseAfterMany'
import { type Write, writeRows } from './rows'

/**
 * A document's rows get one stamp: on their way to other devices they stay together. Answers the last one; 0 if there is
 * nothing to store.
 */
export async function store(
  sql: Sql,
  tenantId: string,
  writesByUnit: readonly (readonly Write[])[],
): Promise<number> {
  const units = writesByUnit.filter((writes) => writes.length > 0)
  if (units.length === 0) return 0
  await pauseAfterMany(units.flat())
  const first = await takeStamps(sql, tenantId, units.length)
  const stamped = units.flatMap((writes, index) =>
    writes.map(({ table, row }) => ({ table, row: { ...row, lastModified: first + index } })),
  )
  // The database takes each row once; what was decided last holds.
  const lastOf = (own: readonly Write[]) => [
    ...new Map(own.map(({ row }) => [row.id, row])).values(),
  ]
  const tables = [...groupByTable(stamped)].map(([table, own]) => [table, lastOf(own)] as const)
  await writeRows(sql, new Map(tables))
  return first + units.length - 1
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
