import {
  buildProductSearchIntent,
  formatIdentifierCodeForDisplay,
} from '@corvane/shared/recognition'
import type { ListRenderItem } from '@shopify/flash-list'
import { type ReactNode, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CartScene } from '../../../cart/scenes'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { useProducts } from '../../../screenData/products/useProducts'
import { AppText } from '../../../ui/AppText'
import { ActionButton } from '../../../ui/business/ActionButton'
import { isLowWindow } from '../../../ui/density/density'
import { useLayoutDimensions } from '../../../ui/density/LayoutProvider'
import { useHasSideColumn } from '../../../ui/entry/useHasSideColumn'
import { useHideVoiceFab } from '../../../ui/entry/useVoiceFabDock'
import { LoadingView } from '../../../ui/LoadingView'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import { Colors, Shadows, Spacing } from '../../../ui/tokens'
import { FoundProductRow } from './FoundProductRow'
import { isOfStyle } from './isOfStyle'

export interface ProductSearchDropdownProps {
  readonly results: readonly SearchProduct[]
  readonly loading: boolean
  readonly scene: CartScene
  /** Its price is shown, where it has one. */
  readonly preferredSupplierId?: string | undefined
  readonly onSelect: (product: SearchProduct) => void
  readonly height?: number | undefined
  readonly onLoadMore: () => void
  readonly searchKeyword: string
  /** Missing for users who may not create products. */
  readonly onAddNewProduct?: ((productCode: string) => void) | undefined
  /** Grey, and a press says why. */
  readonly addNewProductBlocked?: boolean | undefined
}

/** What a search has found, beside the bar that it is typed in. */
export function ProductSearchDropdown({
  results,
  loading,
  scene,
  preferredSupplierId,
  onSelect,
  height = 300,
  onLoadMore,
  searchKeyword,
  onAddNewProduct,
  addNewProductBlocked,
}: ProductSearchDropdownProps) {
  const window = useLayoutDimensions()
  const room = isLowWindow(window.height) ? window.height * LOW_WINDOW_SHARE : height
  const size = useHasSideColumn() ? styles.filling : { height: room }
  useHideVoiceFab()
  const renderItem: ListRenderItem<SearchProduct> = useCallback(
    ({ item }) => (
      <FoundProductRow
        product={item}
        scene={scene}
        preferredSupplierId={preferredSupplierId}
        onSelect={onSelect}
      />
    ),
    [scene, preferredSupplierId, onSelect],
  )
  const createButton = onAddNewProduct && (
    <ActionButton
      size="small"
      variant="outline"
      blocked={addNewProductBlocked}
      onPress={() => onAddNewProduct(searchKeyword.trim())}
      style={styles.create}
    >
      {`新建商品「${searchKeyword.trim()}」`}
    </ActionButton>
  )
  return (
    <View testID="product-search-results" style={[styles.panel, size]}>
      {results.length > 0 ? (
        <AppFlashList
          data={results}
          renderItem={renderItem}
          keyExtractor={keyOf}
          estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
          onEndReached={onLoadMore}
          ListFooterComponent={isKnown(searchKeyword, results) ? undefined : createButton}
        />
      ) : loading ? (
        <LoadingView />
      ) : (
        <NothingFound keyword={searchKeyword}>{createButton}</NothingFound>
      )}
    </View>
  )
}

/** The summary below it stays in sight. */
const LOW_WINDOW_SHARE = 0.35

/** Unless it is off sale: then nobody needs to enter it anew, and its code is taken. */
function NothingFound({
  keyword,
  children,
}: {
  readonly keyword: string
  readonly children: ReactNode
}) {
  const { products, loading } = useProducts({ keyword, filters: OFF_SALE, limit: 1 })
  if (loading) return <LoadingView />
  const [offSale] = products
  const code = offSale && formatIdentifierCodeForDisplay(offSale.productCode)
  return (
    <View style={styles.nothing}>
      <AppText role="body" style={styles.text}>
        {code ? `「${code}」已下架，重新上架后可以开单` : '没有找到商品'}
      </AppText>
      {!isKnown(keyword, products) && children}
    </View>
  )
}

/** Who has typed a101 or a101黑色 means A101/T恤, and would have it twice. */
function isKnown(keyword: string, products: readonly SearchProduct[]): boolean {
  const code = buildProductSearchIntent(keyword).hProbe || keyword
  return products.some(({ productCode }) => isOfStyle(productCode, code))
}

const OFF_SALE = { status: 'inactive' } as const

function keyOf({ productBusinessId }: SearchProduct): string {
  return productBusinessId
}

const styles = StyleSheet.create({
  panel: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
    ...Shadows.medium,
  },
  filling: { flex: 1, minHeight: 0 },
  nothing: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: Spacing.md },
  text: { color: Colors.text.secondary },
  create: { alignSelf: 'center', marginVertical: Spacing.sm },
})
