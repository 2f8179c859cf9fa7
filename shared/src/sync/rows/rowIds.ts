/*
 * Gathers the ids of changed rows by table, and merges several such collections into one without
 * duplicates.
 */
import type { SyncChanges } from '../protocol/protocol'

export type RowIdsByTable = Readonly<Record<string, readonly string[]>>

export function listRowIds(changes: SyncChanges): Record<string, string[]> {
  // Created and updated entries are rows while deleted ones are bare ids. An id in two of the
  // lists comes out twice here.
  return Object.fromEntries(
    Object.entries(changes).map(([table, { created, updated, deleted }]) => [
      table,
      [...[...created, ...updated].map(({ id }) => id), ...deleted],
    ]),
  )
}

/** Each id once. */
export function joinRowIds(...lists: readonly RowIdsByTable[]): Record<string, string[]> {
  const joined = new Map<string, Set<string>>()
  for (const [table, ids] of lists.flatMap(Object.entries<readonly string[]>)) {
    const known = joined.get(table) ?? new Set()
    joined.set(table, known)
    for (const id of ids) known.add(id)
  }
  return Object.fromEntries([...joined].map(([table, ids]) => [table, [...ids]]))
}
