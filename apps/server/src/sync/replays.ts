/*
 * Decides whether a pushed row is left out without a fault, and names the row that stands for it,
 * if there is one. A row that is stored already is no replay. A new one is looked up in the
 * history, and a settlement allocation must also find the order version it names.
 */
import type { SyncReplay } from '@corvane/shared/sync'
import type { History } from './history'
import type { PushedRow } from './pushedRows'
import { replayKeyOf } from './replayKeys'
import type { Write } from './rows'

/** Why the server leaves a money row out though nothing is wrong with it. */
export function findReplay(
  { table, id, next, stored }: PushedRow,
  history: History,
  newVersions: readonly Write[],
): SyncReplay | undefined {
  const key = stored ? undefined : replayKeyOf(table, next)
  if (!key) return undefined
  const same = history.findSame(table, next)
  if (same) return { ...key, table, canonicalRecordId: same.id, skippedRecordId: id }
  if (table !== 'settlement_allocations') return undefined

  // An allocation may settle a version that the history doesn't hold yet, so the new ones count
  // too.
  const versions = [
    ...history.versionsOf(String(next.orderTable), String(next.orderBillNo)),
    ...newVersions.map(({ row }) => row),
  ]
  const hasAnchor = versions.some(
    ({ eventId, billNo, shopId }) =>
      eventId === next.orderEventId && billNo === next.orderBillNo && shopId === next.shopId,
  )
  if (hasAnchor) return undefined
  return { reason: 'missing_settlement_anchor', table, canonicalRecordId: '', skippedRecordId: id }
}
