import type { Sql } from '../database/database'
import { businessIdOf, isRemoval } from './productFates'
import type { PushedRow } from './pushedRows'
import { findParts, isLive } from './returningProducts'
import type { Write } from './rows'

/** What others have added to products that are removed now, and packs: nothing lives on without its product. */
export async function findLeftParts(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
  writes: readonly Write[],
): Promise<readonly Write[]> {
  const written = new Set(writes.map(({ row }) => row.id))
  const removed = rows.filter((row) => isRemoval(row) && written.has(row.next.id))
  if (removed.length === 0) return []
  const parts = await findParts(sql, tenantId, removed.map(businessIdOf))
  return parts
    .filter((part) => isLive(part) && !written.has(part.row.id))
    .map(({ table, row }) => ({ table, row: { ...row, isDeleted: true } }))
}
