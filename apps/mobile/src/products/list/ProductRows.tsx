/*
 * Draws the products of the list as rows, with a footer that tells of loading more or of a
 * failure. ProductRows keeps no state of its own: it compares the id of each product with the
 * selected, open, flashed and uploading ids from its parent and hands Row plain booleans. Row is
 * memoised, so when one of those ids changes, renderItem is made anew but a row whose props stay
 * the same isn't drawn again. With no products the `empty` element replaces the list and its
 * footer alike.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { memo, type ReactElement, useCallback, useMemo } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { useIsSplitPane } from '../../ui/density/ContentDensityProvider'
import { useLayoutDimensions } from '../../ui/density/LayoutProvider'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { columnPadding } from '../../ui/layout/contentColumn'
import { AppFlashList } from '../../ui/lists/AppFlashList'
import type { useScrollToNewItem } from '../../ui/lists/useScrollToNewItem'
import { Colors, Spacing } from '../../ui/tokens'
import { ProductListItem, type ProductListItemProps } from './ProductListItem'
import type { StockFigureRights } from './rowTexts'

type ListRef = ReturnType<typeof useScrollToNewItem>['listRef']

interface RowHost extends StockFigureRights {
  readonly selectable: boolean
  readonly onPress: (productBusinessId: string) => void
  readonly onSelect: (productBusinessId: string) => void
  readonly onPickImage?: ((productBusinessId: string) => void) | undefined
}

export interface ProductRowsProps extends RowHost {
  readonly products: readonly SearchProduct[]
  readonly listRef: ListRef
  readonly selected: ReadonlySet<string>
  /** The one whose details stand beside the list. */
  readonly openId: string | undefined
  readonly flashedId: string | undefined
  readonly uploadingId: string | undefined
  readonly isLoadingMore: boolean
  readonly hasFailed: boolean
  readonly onRetry: () => void
  readonly onEndReached: () => void
  /** In place of the rows while there are none. */
  readonly empty: ReactElement
}

/** Far enough ahead that a fast thumb meets no end that isn't one. */
const SCREENS_AHEAD = 4

export function ProductRows({
  products,
  listRef,
  selected,
  openId,
  flashedId,
  uploadingId,
  isLoadingMore,
  hasFailed,
  onRetry,
  onEndReached,
  empty,
  onPress,
  onSelect,
  onPickImage,
  selectable,
  canViewPurchaseData,
  canViewSensitiveInventory,
}: ProductRowsProps) {
  const { width } = useLayoutDimensions()
  const isPane = useIsSplitPane()
  // The column padding follows the window's width and is left out in a split pane, where the array
  // holds `false`, which React Native ignores.
  const contentStyle = useMemo(
    () => [styles.content, !isPane && columnPadding({}, width)],
    [isPane, width],
  )
  // A change reaches the rows through these dependencies, so `selected` must come as a new Set.
  // One that was altered in place would keep this callback, and the rows would still show the old
  // choice.
  const renderItem: ListRenderItem<SearchProduct> = useCallback(
    ({ item }) => {
      const id = item.productBusinessId
      return (
        <Row
          product={item}
          onPress={onPress}
          onSelect={onSelect}
          onPickImage={onPickImage}
          selectable={selectable}
          selected={selected.has(id)}
          highlighted={id === openId}
          showChevron={!isPane}
          editReturnFlash={id === flashedId}
          imageUploading={id === uploadingId}
          canViewPurchaseData={canViewPurchaseData}
          canViewSensitiveInventory={canViewSensitiveInventory}
        />
      )
    },
    [
      onPress,
      onSelect,
      onPickImage,
      selectable,
      selected,
      openId,
      isPane,
      flashedId,
      uploadingId,
      canViewPurchaseData,
      canViewSensitiveInventory,
    ],
  )
  // Stands after the hooks, which React needs in the same order at each draw. No footer is drawn
  // in this case, so a first load or its failure is for `empty` to show.
  if (products.length === 0) return empty
  return (
    <AppFlashList
      data={products}
      renderItem={renderItem}
      keyExtractor={keyOf}
      estimatedItemSize={170}
      listRef={listRef}
      onEndReached={onEndReached}
      onEndReachedThreshold={SCREENS_AHEAD}
      keyboardDismissMode="on-drag"
      contentContainerStyle={contentStyle}
      ListFooterComponent={
        <End isLoading={isLoadingMore} hasFailed={hasFailed} onRetry={onRetry} />
      }
      style={styles.list}
    />
  )
}

/**
 * Products must not repeat an id, as the list tells its rows apart by this key.
 */
const keyOf = ({ productBusinessId }: SearchProduct) => productBusinessId

interface RowProps
  extends RowHost,
    Omit<ProductListItemProps, keyof RowHost | 'onPickProductImage' | 'inventoryRow'> {}

/**
 * The memo compares props one by one, so it helps only while the parent keeps the same callbacks
 * between draws. `pick` ties the id to onPickImage for an item that calls it without one. Where
 * the parent gives no onPickImage, the item gets undefined and not a callback that does nothing.
 */
const Row = memo(function Row({ onPickImage, ...row }: RowProps) {
  const { productBusinessId } = row.product
  const pick = useCallback(() => onPickImage?.(productBusinessId), [onPickImage, productBusinessId])
  return <ProductListItem {...row} onPickProductImage={onPickImage && pick} />
})

/**
 * A failure goes before loading, so the spinner is hidden while hasFailed is set. Otherwise the
 * view keeps its height of 44 with or without the spinner, and the end of the list doesn't jump
 * when loading starts or stops.
 */
function End({
  isLoading,
  hasFailed,
  onRetry,
}: {
  readonly isLoading: boolean
  readonly hasFailed: boolean
  readonly onRetry: () => void
}) {
  if (hasFailed) return <LoadFailedView onRetry={onRetry} />
  return (
    <View style={styles.end}>
      {isLoading && <ActivityIndicator size="small" color={Colors.primary.main} />}
    </View>
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  content: { paddingTop: 2, paddingBottom: Spacing.xl },
  end: { height: 44, justifyContent: 'center' },
})
