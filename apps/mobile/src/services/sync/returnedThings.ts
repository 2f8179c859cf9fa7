/*
 * Picks from pulled operation logs those that brought a product or partner back, keeps the ones
 * that concern this user, and stores them as discarded work of the kind `returned`. The action of
 * a log decides the table, its `changes` the name.
 */
import { parseStoredJson } from '@corvane/shared/records'
import {
  PARTNER_RETURN_ACTIONS,
  PRODUCT_RETURN_ACTION,
  partnerReturnChangesSchema,
  productReturnChangesSchema,
  type SyncChanges,
  type SyncRecord,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { rememberDiscardedWork } from './discardedWork'
import { runSyncMutationWrite } from './mutations/writer'
import type { DiscardedWork } from './withdrawal'

const RETURNING_TABLES: ReadonlyMap<unknown, string> = new Map([
  [PRODUCT_RETURN_ACTION, 'products'],
  [PARTNER_RETURN_ACTIONS.customers, 'customers'],
  [PARTNER_RETURN_ACTIONS.suppliers, 'suppliers'],
])

/** Whoever removed a product or partner that is back, and whoever wrote what brought it back, hears of it. */
export async function rememberReturns(
  database: Database,
  { operation_logs: logs }: SyncChanges,
  userId: string,
): Promise<void> {
  const returns = [...(logs?.created ?? []), ...(logs?.updated ?? [])].filter(({ action }) =>
    RETURNING_TABLES.has(action),
  )
  if (returns.length === 0) return
  // Read from the logs on this device, and only this user's removals.
  const removals = await recordsOf(database, 'operation_logs')
    .query(Q.where('operation_type', 'delete'), Q.where('user_id', userId))
    .fetch()
  const removedHere = new Set(removals.map(({ resourceId }) => resourceId))
  // If one user removes a product and another's work brings it back, the first is matched by the
  // removed id, the second by `user_id`.
  const works = returns
    .filter((log) => log.user_id === userId || removedHere.has(String(log.resource_id)))
    .map((log): DiscardedWork => {
      const table = RETURNING_TABLES.get(log.action) ?? ''
      return { what: 'returned', table, name: readName(log) }
    })
  await runSyncMutationWrite(database, () => rememberDiscardedWork(database, works))
}

/**
 * Tries the product's form first, then the partner's. Neither parse throws on other content; the
 * name is then empty.
 */
function readName({ changes }: SyncRecord): string {
  const stored = parseStoredJson(String(changes))
  const product = productReturnChangesSchema.safeParse(stored).data
  return product?.code ?? partnerReturnChangesSchema.safeParse(stored).data?.name ?? ''
}
