/*
 * Picks the logs of returned products out of incoming changes and stores a notice for those that
 * concern the given user. It compares them with the deletions logged on this device.
 */
import { parseStoredJson } from '@corvane/shared/records'
import {
  PRODUCT_RETURN_ACTION,
  productReturnChangesSchema,
  type SyncChanges,
  type SyncRecord,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { rememberDiscardedWork } from '../discardedWork'
import { runSyncMutationWrite } from '../mutations/writer'
import type { DiscardedWork } from '../withdrawal'

/** Whoever removed a product that is back, and whoever took in the goods for which it is, hears of it. */
export async function rememberReturnedProducts(
  database: Database,
  { operation_logs: logs }: SyncChanges,
  userId: string,
): Promise<void> {
  // The table, or either of its lists, may be missing from the changes.
  const returns = [...(logs?.created ?? []), ...(logs?.updated ?? [])].filter(
    ({ action }) => action === PRODUCT_RETURN_ACTION,
  )
  if (returns.length === 0) return
  const removals = await recordsOf(database, 'operation_logs')
    .query(Q.where('action', 'delete_product'), Q.where('user_id', userId))
    .fetch()
  const removedHere = new Set(removals.map(({ resourceId }) => resourceId))
  // If the user deleted 'shirt' and a colleague's delivery brought it back, the second test holds;
  // for the colleague the first one does.
  const works = returns
    .filter((log) => log.user_id === userId || removedHere.has(String(log.resource_id)))
    .map((log): DiscardedWork => ({ what: 'returned', table: 'products', name: readCode(log) }))
  await runSyncMutationWrite(database, () => rememberDiscardedWork(database, works))
}

/**
 * Changes that do not fit the schema give an empty name, so the notice is still stored.
 */
function readCode({ changes }: SyncRecord): string {
  const { data } = productReturnChangesSchema.safeParse(parseStoredJson(String(changes)))
  return data?.code ?? ''
}
