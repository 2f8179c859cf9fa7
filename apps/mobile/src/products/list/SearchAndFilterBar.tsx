/*
 * Lays out the search field, the filter button and the add button in one toolbar, with the filter
 * panel beneath. It holds no state: the text, the filters and the open flag come in as props, and
 * changes go out through callbacks. The props that it doesn't take apart by name are gathered in
 * `filters` and go on to the panel as they are.
 */
import { PRODUCT_LIST_SEARCH, PRODUCT_LIST_SEARCH_PLACEHOLDER } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { SearchBar, type SearchBarProps } from '../../ui/business/SearchBar'
import { toolbarSearchStyle } from '../../ui/business/toolbarSearchStyle'
import { useIsSplitPane } from '../../ui/density/ContentDensityProvider'
import { FilterTriggerButton } from '../../ui/filters/FilterTriggerButton'
import { SearchFilterToolbar } from '../../ui/filters/SearchFilterToolbar'
import { ToolbarAddButton } from '../../ui/filters/ToolbarAddButton'
import { Spacing } from '../../ui/tokens'
import {
  ProductFilterInlinePanel,
  type ProductFilterInlinePanelProps,
} from './ProductFilterInlinePanel'

/**
 * These props take their types from the panel, so the two can't drift apart. A further panel prop
 * that the parent should set must be picked here as well; the rest spread then carries it down.
 */
export interface SearchAndFilterBarProps
  extends Pick<
    ProductFilterInlinePanelProps,
    | 'hideZeroStock'
    | 'productStatus'
    | 'onHideZeroStockChange'
    | 'onProductStatusChange'
    | 'statusCounts'
  > {
  readonly searchQuery: string
  readonly onSearchQueryChange: (text: string) => void
  /**
   * Optional on the search field but required here, so that a parent can't leave out the source of
   * the text.
   */
  readonly onInputSourceChange: NonNullable<SearchBarProps['onInputSourceChange']>
  readonly showFilterDrawer: boolean
  readonly onToggleFilterDrawer: () => void
  readonly activeFilterCount: number
  /**
   * Decides whether the panel offers its inventory filter. The value of hideZeroStock goes down in
   * either case.
   */
  readonly canViewSensitiveInventory: boolean
  /**
   * False leaves the button out altogether, while addProductBlocked keeps it in its place and
   * changes how it answers.
   */
  readonly canCreateProduct: boolean
  /** Nothing can be created now; a press on the button says why. */
  readonly addProductBlocked?: boolean | undefined
  readonly onAddProduct: () => void
  /**
   * Undefined spreads to no props at all, so a parent without focus handlers needs no special
   * case.
   */
  readonly footerFocusProps?: Pick<SearchBarProps, 'onFocus' | 'onBlur'> | undefined
}

/** Above the product list: finds products, narrows the list and adds a product to it. */
export function SearchAndFilterBar({
  searchQuery,
  onSearchQueryChange,
  onInputSourceChange,
  showFilterDrawer,
  onToggleFilterDrawer,
  activeFilterCount,
  canViewSensitiveInventory,
  canCreateProduct,
  addProductBlocked = false,
  onAddProduct,
  footerFocusProps,
  ...filters
}: SearchAndFilterBarProps) {
  const isPane = useIsSplitPane()
  // The panel is drawn whether open or closed and learns of it through `visible`, so closing it
  // doesn't unmount it from here.
  return (
    <View style={styles.column}>
      <SearchFilterToolbar
        search={
          <SearchBar
            {...footerFocusProps}
            searchText={searchQuery}
            onSearchTextChange={onSearchQueryChange}
            onInputSourceChange={onInputSourceChange}
            voicePurposeId={PRODUCT_LIST_SEARCH}
            placeholder={PRODUCT_LIST_SEARCH_PLACEHOLDER}
            hideCamera
            toolbarShell
            showBorder
            containerStyle={toolbarSearchStyle}
          />
        }
        filter={
          <FilterTriggerButton
            size="action"
            expanded={showFilterDrawer}
            showChevron={!isPane}
            activeCount={activeFilterCount}
            onPress={onToggleFilterDrawer}
          />
        }
        trailing={
          canCreateProduct && (
            <ToolbarAddButton
              label="添加商品"
              isBlocked={addProductBlocked}
              onPress={onAddProduct}
            />
          )
        }
      />
      <ProductFilterInlinePanel
        {...filters}
        visible={showFilterDrawer}
        showInventoryFilter={canViewSensitiveInventory}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: Spacing.sm },
})
