import type { Sql } from '../../database/database'
import type { PushedRow } from '../rows/pushedRows'
import type { Write } from '../rows/storedRows'
import { businessIdOf, PART_TABLES } from './productRemovals'
import { findParts, isLive } from './returningProducts'

/** What others have added to products that are removed now, and packs: nothing lives on without its product. */
export async function findOrphanedParts(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
  writes: readonly Write[],
): Promise<readonly Write[]> {
  const written = new Set(writes.flatMap(({ table, row }) => (table === 'products' ? row.id : [])))
  const gone = new Set(
    rows.filter((row) => isGone(row) && written.has(row.next.id)).map(businessIdOf),
  )
  if (gone.size === 0) return []
  const stored = await findParts(sql, tenantId, [...gone])
  const pushed = writes.filter(
    ({ table, row }) => PARTS.has(table) && gone.has(String(row.productBusinessId)),
  )
  const parts = new Map([...stored, ...pushed].map((part) => [part.row.id, part]))
  return [...parts.values()]
    .filter(isLive)
    .map(({ table, row }) => ({ table, row: { ...row, isDeleted: true } }))
}

const PARTS: ReadonlySet<string> = new Set(PART_TABLES)

/** Removed now, or before the server ever had it. */
function isGone({ table, stored, next }: PushedRow): boolean {
  return table === 'products' && stored?.isDeleted !== true && next.isDeleted === true
}
