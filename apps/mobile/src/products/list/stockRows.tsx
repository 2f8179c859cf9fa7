/*
 * Brings the stock of the products to their rows through a store in a context. The provider keeps
 * the same store for its whole life and only changes what is in it, so the context value itself
 * sets off no draws. Each row selects its own part and is drawn again when that part changes.
 */
import { ownValue } from '@corvane/shared/sync'
import {
  createContext,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import { useStore } from 'zustand'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { ProductInventorySummaryState } from '../../screenData/products/summaries'
import type { ProductListInventoryRow } from './rowTexts'

const NOTHING_YET: ProductInventorySummaryState = { status: 'pending' }

/**
 * A row outside a provider reads this default store and stays pending.
 */
const StockContext = createContext<StoreApi<ProductInventorySummaryState>>(
  createStore(() => NOTHING_YET),
)

/** Above the rows of a product list: the stock of all of them. */
export function ProductListStockProvider({
  stock,
  children,
}: {
  readonly stock: ProductInventorySummaryState
  readonly children: ReactNode
}) {
  const [store] = useState(() => createStore(() => stock))
  // `true` replaces the state; merging would keep fields of the former status. A layout effect
  // does it before the browser or device paints.
  useLayoutEffect(() => store.setState(stock, true), [store, stock])
  return <StockContext value={store}>{children}</StockContext>
}

/** A row hears only of its own product. */
export function useProductListInventoryRow(productBusinessId: string): ProductListInventoryRow {
  const store = useContext(StockContext)
  const summary = useStore(store, (stock) =>
    stock.status === 'ready' ? ownValue(stock.byProductId, productBusinessId) : undefined,
  )
  const isPending = useStore(
    store,
    (stock) => stock.status === 'pending' || stock.pendingIds?.has(productBusinessId) === true,
  )
  // A summary goes before pending, so a product that is being read again keeps showing its
  // figures.
  return useMemo(() => {
    if (summary) return { kind: 'ready', summary }
    return { kind: isPending ? 'pending' : 'missing' }
  }, [summary, isPending])
}
