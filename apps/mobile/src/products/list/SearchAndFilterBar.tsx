import { PRODUCT_LIST_SEARCH, PRODUCT_LIST_SEARCH_PLACEHOLDER } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { blockedHint } from '../../ui/business/blockedHint'
import { SearchBar, type SearchBarProps } from '../../ui/business/SearchBar'
import { TouchArea } from '../../ui/containers/TouchArea'
import { useIsSplitPane } from '../../ui/density/ContentDensityProvider'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { FilterTriggerButton } from '../../ui/filters/FilterTriggerButton'
import { SearchFilterToolbar } from '../../ui/filters/SearchFilterToolbar'
import { AppIcon } from '../../ui/icons/AppIcon'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { toolbarSearchStyle } from '../toolbarSearchStyle'
import {
  ProductFilterInlinePanel,
  type ProductFilterInlinePanelProps,
} from './ProductFilterInlinePanel'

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
  readonly onInputSourceChange: NonNullable<SearchBarProps['onInputSourceChange']>
  readonly showFilterDrawer: boolean
  readonly onToggleFilterDrawer: () => void
  readonly activeFilterCount: number
  readonly canViewSensitiveInventory: boolean
  readonly canCreateProduct: boolean
  /** Nothing can be created now; a press on the button says why. */
  readonly addProductBlocked?: boolean | undefined
  readonly onAddProduct: () => void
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
            <AddProductButton isBlocked={addProductBlocked} onPress={onAddProduct} />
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

function AddProductButton({
  isBlocked,
  onPress,
}: {
  readonly isBlocked: boolean
  readonly onPress: () => void
}) {
  const size = useChromeSize(INPUT_FIELD_TOKENS.searchActionSize)
  return (
    <TouchArea
      accessibilityLabel={isBlocked ? '添加商品（离线不可用）' : '添加商品'}
      {...(isBlocked && blockedHint)}
      hitSlop={{}}
      onPress={onPress}
      style={[styles.add, { width: size, height: size }, isBlocked && styles.blocked]}
    >
      <AppIcon
        name="Add"
        size={useChromeSize(24)}
        color={isBlocked ? Colors.text.disabled : Colors.text.onPrimary}
      />
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  column: { gap: Spacing.sm },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
    backgroundColor: Colors.primary.main,
  },
  blocked: { backgroundColor: Colors.background.tertiary },
})
