/*
 * Compares a new money row by its replay key with what the history holds, and leaves it out if the
 * same was said before or if a receipt's share has no order version to belong to.
 */
import type { SyncReplay } from '@corvane/shared/sync'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import { anchorOf, replayKeyOf } from './replayKeys'

/** Why the server leaves a money row out though nothing is wrong with it. */
export function findReplay(
  { table, id, next, stored }: PushedRow,
  history: History,
  /** Of the orders' new versions. */
  newAnchors: ReadonlySet<string>,
): SyncReplay | undefined {
  const key = stored ? undefined : replayKeyOf(table, next)
  if (!key) return undefined
  const same = history.findSame(table, next)
  if (same) return { ...key, table, canonicalRecordId: same.id, skippedRecordId: id }
  if (table !== 'settlement_allocations') return undefined

  const { orderTable, orderBillNo: billNo, orderEventId: eventId, shopId } = next
  const anchor = anchorOf(String(orderTable), { billNo, eventId, shopId })
  // The order's version may come with this very push or be stored already; either will do.
  if (newAnchors.has(anchor) || history.hasAnchor(anchor)) return undefined
  return { reason: 'missing_settlement_anchor', table, canonicalRecordId: '', skippedRecordId: id }
}
