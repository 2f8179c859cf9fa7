/** The two lists that screens show: what is typed counts after a pause, balances appear as soon as they are ready. */

import { useEffect } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import {
  observeProjectionMetaReadiness$,
  PARTNER_ACCOUNT_PROJECTION_META,
} from '../../database/projections/meta'
import { useObservable } from '../../queries/useObservable'
import { useKeywordInForce } from '../../screenData/lists/useKeywordInForce'
import { useIsPullUnfinished } from '../../services/sync/requests/syncStore'
import type { PartnerEntity } from './sql'
import { type PartnerListOptions, usePartnerList } from './usePartnerList'

const PARTNER_SEARCH_DEBOUNCE_MS = 300

/**
 * The token is left out because `useLivelyList` sets it itself.
 */
type ListOptions = Omit<PartnerListOptions, 'refreshToken'>

export function useCustomers(options: ListOptions) {
  const { data: customers, ...list } = useLivelyList('customers', options)
  return { customers, ...list }
}

export function useSuppliers(options: ListOptions) {
  const { data: suppliers, ...list } = useLivelyList('suppliers', options)
  return { suppliers, ...list }
}

function useDebouncedPartnerSearchQuery(query = ''): string {
  // Trimmed before the wait, so a space typed at the end is no new keyword.
  return useKeywordInForce(query.trim(), PARTNER_SEARCH_DEBOUNCE_MS)
}

function useLivelyList<Entity extends PartnerEntity>(entity: Entity, options: ListOptions) {
  const searchQuery = useDebouncedPartnerSearchQuery(options.searchQuery)
  const isPullUnfinished = useIsPullUnfinished()
  // The token changes when a pull begins and when it ends, so the list is read again both times,
  // the second time with all that came in.
  const list = usePartnerList(entity, { ...options, searchQuery, refreshToken: isPullUnfinished })
  const areBalancesReady = useAreBalancesReady(options.tenantId)
  const { loading, error, balancesReady, refresh } = list
  // The balances became ready after this list had read its totals. While it loads, the answer may
  // still bring them; after an error the list isn't read again from here, or a lasting failure
  // would repeat without end.
  const lacksBalances = areBalancesReady && !loading && !error && !balancesReady
  useEffect(() => {
    // The refresh sets `loading`, which turns the condition false again, so each time it becomes
    // true leads to one refresh.
    if (lacksBalances) refresh()
  }, [lacksBalances, refresh])
  return list
}

/**
 * Follows the readiness in the database as it changes, whereas the list's own flag stays as it was
 * at its last read.
 */
function useAreBalancesReady(tenantId: string): boolean {
  const database = useDatabase()
  const meta = PARTNER_ACCOUNT_PROJECTION_META
  const { value } = useObservable(
    () => observeProjectionMetaReadiness$(database, meta, tenantId),
    [database, tenantId],
    false,
  )
  return value
}
