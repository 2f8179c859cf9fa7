/*
 * Joins one paged product query to the helpers that act on its result: a flash for the product
 * that the user comes back from, a new read on focus, a reaction to a changed search, and a
 * refresh when the catalogue tables change. They share the list's ref and the refresh functions of
 * the query, so the query and the scroll helper are set up before them. The screen gets all that
 * the query returns, with the ref and the flashed id added.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { debounceTime } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTableChanges } from '../../database/objectLayer/liveQueries'
import { useProductListWithInventory } from '../../screenData/products/useProducts'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { useScrollToNewItem } from '../../ui/lists/useScrollToNewItem'
import { clampAnchorIndex } from '../../ui/services/listAnchors'
import { useTopOfSearch } from '../useTopOfSearch'
import { type ProductListFilters, toSearchFilters } from './filters'
import { EDIT_RETURN_FLASH_MS } from './ProductListItem'
import type { ProductKeyword } from './ProductToolbar'
import { useProductListFocusSync } from './useProductListFocusSync'

const PAGE_SIZE = 100
const QUIET_MS = 300
const CATALOGUE_TABLES = ['products', 'product_skus', 'product_unit_conversions']

/** The products that the screen shows, kept up to date, and its way back to the row that the user left. */
export function useCatalogueList(search: ProductKeyword, filters: ProductListFilters) {
  const list = useProductListWithInventory({
    ...search,
    limit: PAGE_SIZE,
    filters: toSearchFilters(filters),
  })
  const { listRef, scrollToItemForLocate } = useScrollToNewItem()
  const { flashedId, mark } = useReturnMark(list.products, scrollToItemForLocate)
  useProductListFocusSync({
    syncProductRow: list.syncProductRow,
    reloadFromStartWithAnchor: list.reloadFromStartWithAnchor,
    refreshProducts: list.refreshProducts,
    onEditReturn: (productBusinessId) => mark({ productBusinessId, isNew: false }),
    onCreateReturn: (productBusinessId) => mark({ productBusinessId, isNew: true }),
    onReloadComplete: (anchorIndex) => {
      const row = clampAnchorIndex(anchorIndex, list.products.length)
      // Without a mounted list both ends fall back to the row itself, so it counts as visible and
      // nothing scrolls. With rows 10 to 18 in view, row 14 stays where it is and row 25 is
      // scrolled to.
      const { startIndex = row, endIndex = row } = listRef.current?.computeVisibleIndices() ?? {}
      if (row < startIndex || row > endIndex) scrollToItemForLocate(row)
    },
  })
  // As one string, a filter object that is made anew with equal values still counts as the same
  // search.
  useTopOfSearch(listRef, JSON.stringify([search.keyword, filters]), list.products)
  useRefreshWhileShown(list.refreshPreservingLoadedPages)
  return { ...list, listRef, flashedId }
}

interface ReturnMark {
  readonly productBusinessId: string
  readonly isNew: boolean
}

/** The product that the user comes back from flashes, a new one once the list has it. */
function useReturnMark(
  products: readonly { readonly productBusinessId: string }[],
  scrollTo: (index: number) => void,
) {
  const [marked, mark] = useState<ReturnMark>()
  // -1 stands both for no mark and for a marked product that the loaded rows do not hold yet.
  const index = marked
    ? products.findIndex((product) => product.productBusinessId === marked.productBusinessId)
    : -1
  // Through the ref the effect scrolls to the latest index without depending on it; as a
  // dependency, a row that moves would start the flash again.
  const latest = useLatestRef({ index, scrollTo })
  const isListed = index >= 0
  // The time runs only from when the marked product is listed. Each mark is a new object, so
  // marking the same product again drops the old timer and gives the flash its full length.
  useEffect(() => {
    if (!marked || !isListed) return
    if (marked.isNew) latest.current.scrollTo(latest.current.index)
    const timer = setTimeout(() => mark(undefined), EDIT_RETURN_FLASH_MS)
    return () => clearTimeout(timer)
  }, [marked, isListed, latest])
  return { flashedId: marked?.productBusinessId, mark }
}

/** Products arrive from other devices, or change in the pane beside the list. */
function useRefreshWhileShown(refresh: () => unknown): void {
  const database = useDatabase()
  const navigation = useNavigation()
  const latest = useLatestRef(refresh)
  useEffect(() => {
    // A burst of writes ends in one refresh: changes at 0, 100 and 200 ms lead to a single call at
    // about 500 ms.
    const changes = observeTableChanges(database, CATALOGUE_TABLES).pipe(debounceTime(QUIET_MS))
    const subscription = changes.subscribe(() => {
      // A change that comes while another screen has the focus is dropped here, not kept for
      // later.
      if (navigation.isFocused()) latest.current()
    })
    return () => subscription.unsubscribe()
  }, [database, navigation, latest])
}
