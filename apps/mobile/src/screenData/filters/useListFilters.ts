/*
 * Gives screens the filters of one list, their count and operations bound to that list. Orders and
 * partner statements each have a store of their own, made when the module loads and tied to
 * storage by `keepListFilters`. Both hooks go through `useListFilters`, which reads the list's
 * entry from the store and falls back to a shared empty page.
 */
import type { PartnerStatementFilters } from '@corvane/shared/ledger'
import { useMemo } from 'react'
import type { StoreApi, UseBoundStore } from 'zustand'
import type { KeyValueStore } from '../../platform/keyValue'
import { countOrderFilters, countPartnerStatementFilters, type OrderFilters } from './activeFilters'
import { createPersistedFilterStore, type FilterStoreState } from './persistedFilterStore'

/**
 * Both kinds of filters name their dates alike; a date field missing here would come back as a
 * string after a restart.
 */
const DATE_KEYS = ['startDate', 'endDate']

/**
 * The storage names must differ, or the two stores would overwrite each other's text.
 */
const orderFilters = createPersistedFilterStore<OrderFilters>({
  storageName: 'order-filter-v2',
  version: 1,
  dateKeys: DATE_KEYS,
})
const statementFilters = createPersistedFilterStore<PartnerStatementFilters>({
  storageName: 'partner-statement-filter-v2',
  version: 1,
  dateKeys: DATE_KEYS,
})

export const useFilterStore = orderFilters.useStore
export const usePartnerStatementFilterStore = statementFilters.useStore

/** Once, when the application starts. */
export function keepListFilters(storage: KeyValueStore): void {
  orderFilters.keepIn(storage)
  statementFilters.keepIn(storage)
}

/** The same for every list without filters, so that its screen isn't drawn again. */
export const EMPTY_FILTER_PAGE: Readonly<Record<string, never>> = Object.freeze({})

export function useOrderFilters(listKey: string) {
  return useListFilters(useFilterStore, listKey, EMPTY_FILTER_PAGE, countOrderFilters)
}

/** Of one view of a partner's statement. */
export function usePartnerStatementFilters(listKey: string) {
  const count = countPartnerStatementFilters
  return useListFilters(usePartnerStatementFilterStore, listKey, EMPTY_FILTER_PAGE, count)
}

function useListFilters<Filters extends object>(
  useStore: UseBoundStore<StoreApi<FilterStoreState<Filters>>>,
  listKey: string,
  empty: Filters,
  count: (filters: Filters) => number,
) {
  // Selects just this list's entry. A change to another list keeps that entry identical, so this
  // screen isn't drawn again for it.
  const filters = useStore((state) => state.filters[listKey]) ?? empty
  // The store's operations stay the same for its whole life, so they can be read once without
  // subscribing. The bound ones change only with the store or the list, which keeps them stable as
  // dependencies of effects.
  const operations = useMemo(() => {
    const { setFilter, removeFilter, resetFilters, setAllFilters } = useStore.getState()
    return {
      setFilter: <Field extends keyof Filters>(field: Field, value: Filters[Field]) =>
        setFilter(listKey, field, value),
      removeFilter: (field: keyof Filters) => removeFilter(listKey, field),
      resetFilters: () => resetFilters(listKey),
      // Replaces the whole entry: fields absent from `next` are gone afterwards.
      setFilters: (next: Filters) => setAllFilters(listKey, next),
    }
  }, [useStore, listKey])
  return { filters, activeFilterCount: count(filters), ...operations }
}
