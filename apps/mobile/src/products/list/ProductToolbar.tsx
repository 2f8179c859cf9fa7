/*
 * Keeps the typed text, where it came from and whether the filter panel is open, and draws the
 * search and filter bar from them. A key changes `typed` at once, while the parent gets the
 * keyword that useKeywordInForce yields from it. The filters belong to the parent: a change goes
 * up as a whole new object and comes back as a prop.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAddProductAction } from '../../cart/ui/entry/useAddProductAction'
import {
  CATALOGUE_KEYWORD_DEBOUNCE_MS,
  useKeywordInForce,
} from '../../screenData/lists/useKeywordInForce'
import { usePermission } from '../../services/rights/rights'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Spacing } from '../../ui/tokens'
import { countActiveFilters, type ProductListFilters } from './filters'
import { SearchAndFilterBar } from './SearchAndFilterBar'
import { useStatusCounts } from './useStatusCounts'

export interface ProductKeyword {
  readonly keyword: string
  readonly inputSource: SearchInputSource
}

/** Holds what is being typed, so that a key draws this row again and not the list below it. */
export function ProductToolbar({
  filters,
  onFiltersChange,
  onSearch,
}: {
  readonly filters: ProductListFilters
  readonly onFiltersChange: (filters: ProductListFilters) => void
  readonly onSearch: (search: ProductKeyword) => void
}) {
  const [typed, setTyped] = useState('')
  const [inputSource, setInputSource] = useState<SearchInputSource>('keyboard')
  const [isOpen, setOpen] = useState(false)
  const keyword = useKeywordInForce(typed, CATALOGUE_KEYWORD_DEBOUNCE_MS)
  // This runs after the first draw too, so the parent gets a search before anything is typed.
  // onSearch must stay the same function between draws, or each new one would send the same search
  // again.
  useEffect(() => onSearch({ keyword, inputSource }), [onSearch, keyword, inputSource])
  // The add button passes on `typed` and not `keyword`, so a new product starts with the text in
  // the field even if the search hasn't caught up with it.
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  // Two hooks are called among the props below, so no early return may be put before this one.
  return (
    <View style={[contentColumn, styles.toolbar]}>
      <SearchAndFilterBar
        {...filters}
        searchQuery={typed}
        onSearchQueryChange={setTyped}
        onInputSourceChange={setInputSource}
        showFilterDrawer={isOpen}
        onToggleFilterDrawer={() => setOpen(!isOpen)}
        activeFilterCount={countActiveFilters(filters)}
        statusCounts={useStatusCounts(isOpen, filters.hideZeroStock)}
        onHideZeroStockChange={(hideZeroStock) => onFiltersChange({ ...filters, hideZeroStock })}
        onProductStatusChange={(productStatus) => onFiltersChange({ ...filters, productStatus })}
        canViewSensitiveInventory={usePermission('sensitive.inventory.view')}
        canCreateProduct={canCreateProduct}
        addProductBlocked={createBlocked}
        onAddProduct={() => addProduct({ initialProductCode: typed })}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  toolbar: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.md, paddingBottom: Spacing.xs },
})
