/*
 * Answers from the local database whether partners of documents are deleted, and whether a
 * customer is the shared walk-in one. The check for a single partner wraps it in a list of one and
 * uses the hook for lists, so both follow the same rules.
 */
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { type PartnerDocumentTable, partnerLinkFor } from '../../../bookkeeping/partnerGuards'
import { useDatabase } from '../../../database/DatabaseProvider'
import { recordsOf } from '../../../database/models'
import {
  EMPTY_PARTNER_DELETION_STATES,
  observePartnerDeletionStates,
  type PartnerDeletionStates,
  type PartnerRef,
  partnerRefKey,
  partnerRefsKey,
} from '../../../queries/partners/deletionStates'
import { useObservable } from '../../../queries/useObservable'
import { useReactiveQuery } from '../../../screenData/useReactiveQuery'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useSyncStatus } from '../../../services/sync/requests/syncStore'

/** For a list of documents; each partner by `partnerRefKey`. */
export function usePartnerDeletionStates(refs: readonly PartnerRef[]): PartnerDeletionStates {
  const database = useDatabase()
  const { hasEverSynced } = useSyncStatus()
  // The dependency is a key made from the refs, not the array, which may be new on each render, as
  // it is when the hook below calls this one.
  const { value, error } = useObservable(
    () => observePartnerDeletionStates(database, refs, hasEverSynced),
    [database, partnerRefsKey(refs), hasEverSynced],
    EMPTY_PARTNER_DELETION_STATES,
  )
  // After a failed read no partner is marked as deleted.
  return error ? EMPTY_PARTNER_DELETION_STATES : value
}

/** Whether the customer or supplier of a document is known to be gone. */
export function useIsPartnerDeleted(
  table: PartnerDocumentTable,
  partnerId: string | null | undefined,
): boolean {
  const { tenantId } = useSessionShop()
  const { partnerTable } = partnerLinkFor(table)
  const ref = { tenantId, partnerTable, partnerId: partnerId ?? '' }
  // A partner that the map doesn't mention counts as not deleted, so a missing state never marks a
  // name as gone.
  return usePartnerDeletionStates([ref]).get(partnerRefKey(ref)) ?? false
}

/** Whether this is the customer whom all sales without a chosen one share. */
export function useIsWalkIn(customerId: string | null | undefined): boolean {
  const database = useDatabase()
  // Without a customer id there is no query, and the answer stays at the fallback, false.
  return useReactiveQuery(
    () =>
      customerId ? recordsOf(database, 'customers').query(Q.where('id', customerId)) : undefined,
    ([customer]) => isWalkInCustomerPhone(customer?.phone),
    false,
    [database, customerId],
  )
}
