/** What partners owe or are owed, followed live, with its failure. */

import { useDatabase } from '../../database/DatabaseProvider'
import {
  observePartnerAccountBalancesState$,
  type PartnerBalanceMap,
  type PartnerBalanceScope,
  type PartnerBalancesState,
} from '../../queries/partners/balances'
import { useObservable } from '../../queries/useObservable'

export interface PartnerBalanceQuery<Data> {
  readonly status: 'loading' | 'ready' | 'error'
  readonly data: Data
  readonly retry: () => void
}

/** Until the query is ready, `select` is given no balances. */
export function usePartnerBalanceQuery<Data>(
  scope: PartnerBalanceScope,
  select: (balances: PartnerBalanceMap) => Data,
): PartnerBalanceQuery<Data> {
  // The fields of the scope are listed below, not the scope itself, because the balance hook at
  // the end makes a new scope object on each render. A further field would have to be listed too.
  const database = useDatabase()
  const { value, loading, error, retry } = useObservable(
    () => observePartnerAccountBalancesState$(database, scope),
    [database, scope.tenantId, scope.partnerType, scope.shopId],
    UNKNOWN,
  )
  // While loading, the value may still belong to the earlier scope, so `ready` alone is not
  // enough.
  const isReady = value.ready && !loading
  // An error outranks balances that are already there.
  return {
    status: error ? 'error' : isReady ? 'ready' : 'loading',
    data: select(isReady ? value.balances : UNKNOWN.balances),
    retry,
  }
}

const UNKNOWN: PartnerBalancesState = { ready: false, balances: new Map() }

/** 0 for a partner without debts. */
export function useProjectedPartnerAccountBalance({
  partnerId,
  ...scope
}: PartnerBalanceScope & { readonly partnerId: string }): PartnerBalanceQuery<{
  readonly balance: number
}> {
  // 0 is also what comes back while loading, so look at `status` before taking it for a settled
  // account.
  return usePartnerBalanceQuery(scope, (balances) => ({ balance: balances.get(partnerId) ?? 0 }))
}
