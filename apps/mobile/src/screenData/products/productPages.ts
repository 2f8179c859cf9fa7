/** The products that a list has loaded. Old ones stay in sight while others are read. */

import { createStore } from 'zustand/vanilla'
import { uniqueBy } from '../../database/projections/unique'
import type { SearchProduct } from '../../queries/products/searchProduct'
import type { ProductSearchPage } from '../../queries/search/ProductSearchService'
import { createLatestTask } from '../../services/tasks/latestTask'

export interface ProductPagesState {
  readonly products: readonly SearchProduct[]
  readonly loading: boolean
  readonly error: unknown
  readonly hasMore: boolean
  readonly isLoadingMore: boolean
  /** While the list is read again down to a certain row. */
  readonly isReloadingSession: boolean
}

export interface ProductPagesSource {
  readonly pageSize: number
  readonly search: (page: {
    readonly limit: number
    readonly cursor?: string | undefined
    /** Finds this product, if it belongs to the list. */
    readonly only?: string | undefined
  }) => Promise<ProductSearchPage>
}

const SETTLED = { loading: false, isLoadingMore: false, isReloadingSession: false }

/** `source` is asked anew for each read: what the list searches for may have changed. */
export function createProductPages(source: () => ProductPagesSource) {
  const state = createStore<ProductPagesState>(() => ({
    ...SETTLED,
    products: [],
    loading: true,
    error: undefined,
    hasMore: false,
  }))
  const { task, open, close } = createLatestTask()
  let cursor: string | undefined

  const show = ({ items, hasMore, nextCursor }: ProductSearchPage) => {
    cursor = nextCursor
    state.setState({ ...SETTLED, error: undefined, products: items, hasMore })
  }

  /** Reads the list from its top. Overtaken by another read it ends without a word. */
  const reload = async (rows: number, begun: Partial<ProductPagesState> = {}): Promise<void> => {
    const turn = task.begin()
    state.setState({ ...SETTLED, loading: true, error: undefined, ...begun })
    const { pageSize, search } = source()
    try {
      const page = await search({ limit: Math.max(rows, pageSize) })
      if (task.isCurrent(turn)) show(page)
    } catch (error) {
      if (!task.isCurrent(turn)) return
      state.setState({ ...SETTLED, error })
      throw error
    }
  }

  /** The list itself says what went wrong. */
  const showReloaded = (rows = 0, begun?: Partial<ProductPagesState>) =>
    reload(rows, begun).catch(() => undefined)

  const replaceRow = (id: string, row: SearchProduct | undefined) => {
    const { products } = state.getState()
    const changed = products.flatMap((old) => (old.productBusinessId === id ? (row ?? []) : old))
    if (row) state.setState({ products: changed })
    else void showReloaded(products.length, { products: changed })
  }

  return {
    state,
    open,
    close,
    refresh: () => showReloaded(),
    resetSession: () => showReloaded(0, { products: [], hasMore: false }),
    refreshPreservingLoadedPages: () => showReloaded(state.getState().products.length),
    /** Fails when the list can't be read. */
    reloadFromStartWithAnchor: (anchorIndex: number) =>
      reload(anchorIndex + 1, { isReloadingSession: true }),

    async loadMore(): Promise<void> {
      const { hasMore, loading, isLoadingMore } = state.getState()
      if (!hasMore || loading || isLoadingMore) return
      const turn = task.capture()
      const { pageSize, search } = source()
      state.setState({ isLoadingMore: true })
      try {
        const page = await search({ limit: pageSize, cursor })
        if (!task.isCurrent(turn)) return
        const items = [...state.getState().products, ...page.items]
        show({ ...page, items: uniqueBy(items, (product) => product.productBusinessId) })
      } catch (error) {
        if (task.isCurrent(turn)) state.setState({ ...SETTLED, error })
      }
    },

    /** After a change of one product. One that no longer belongs here goes, and the next ones move up. */
    async syncProductRow(productBusinessId: string): Promise<void> {
      const { products } = state.getState()
      if (!products.some((product) => product.productBusinessId === productBusinessId)) return
      const turn = task.capture()
      try {
        const { items } = await source().search({ limit: 1, only: productBusinessId })
        // Otherwise a read of the whole list has brought the product along.
        if (task.isCurrent(turn)) replaceRow(productBusinessId, items[0])
      } catch (error) {
        if (task.isCurrent(turn)) state.setState({ error })
      }
    },
  }
}
