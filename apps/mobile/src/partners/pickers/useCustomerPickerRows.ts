/*
 * Supplies the rows of the customer picker, with a cache that bridges the first load. Customers
 * and balances are read and joined into rows; once a default query has loaded with its balances,
 * the rows are cached under tenant and shop. The next time a default query is loading, those
 * cached rows are returned in place of the unfinished ones.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { useEffect, useMemo } from 'react'
import {
  buildCustomerPickerCacheKey,
  type CustomerPickerRow as CachedRow,
  getCachedCustomerPickerRows,
  isDefaultCustomerPickerQuery,
  setCachedCustomerPickerRows,
} from '../../queries/customerPickerRows'
import { resolveProjectedPartnerBalance } from '../lists/order'
import { useCustomers } from '../lists/usePartnerLists'

export interface CustomerPickerRow extends Omit<CachedRow, 'balance'> {
  /** None until the balances are ready. */
  readonly balance: number | undefined
}

/** The customers to choose from. Those that it showed last are there at once, while it reads them anew. */
export function useCustomerPickerRows({
  tenantId,
  shopId,
  searchQuery = '',
  inputSource = 'keyboard',
}: {
  readonly tenantId: string
  readonly shopId: string
  readonly searchQuery?: string | undefined
  readonly inputSource?: SearchInputSource | undefined
}) {
  // The cache key holds no search words, so only default queries may read or write the cache.
  // Otherwise the matches of one search would turn up as the whole list.
  const isDefaultQuery = isDefaultCustomerPickerQuery(searchQuery, inputSource)
  const key = buildCustomerPickerCacheKey(tenantId, shopId)
  const { customers, balances, ...list } = useCustomers({
    tenantId,
    shopId,
    pinDefaultCustomer: true,
    ...(!isDefaultQuery && { searchQuery, inputSource }),
  })
  const { loading, balancesReady } = list
  const rows = useMemo(
    () =>
      customers.map(
        ({ id, name, phone, email }): CustomerPickerRow => ({
          id,
          name,
          phone,
          email,
          balance: resolveProjectedPartnerBalance(balancesReady, balances, id),
        }),
      ),
    [customers, balances, balancesReady],
  )
  // Stores complete rows only: with 3 rows of which one lacks a balance, `complete` has 2, and the
  // cache keeps what it had.
  useEffect(() => {
    if (!isDefaultQuery || loading) return
    const complete = rows.filter(hasBalance)
    if (balancesReady && complete.length === rows.length) setCachedCustomerPickerRows(key, complete)
  }, [isDefaultQuery, loading, balancesReady, rows, key])

  // Cached rows are returned with `loading` false, so the page shows them instead of a loading
  // state while the reading goes on.
  const cached = isDefaultQuery && loading ? getCachedCustomerPickerRows(key) : undefined
  return cached ? { ...list, customers: cached, loading: false } : { ...list, customers: rows }
}

/** Beside the way to the picker: by the time the user takes it, its rows are there. */
export function usePrefetchCustomerPickerData(tenantId: string, shopId: string): void {
  // The rows are dropped here; what counts is that the hook's effect fills the cache.
  useCustomerPickerRows({ tenantId, shopId })
}

/**
 * Compares with undefined because a balance of 0 is a complete one.
 */
function hasBalance(row: CustomerPickerRow): row is CachedRow {
  return row.balance !== undefined
}
