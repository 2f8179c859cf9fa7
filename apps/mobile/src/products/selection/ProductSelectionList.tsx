/*
 * Draws products in a recycling list and looks up by id, for each row, what is picked, pending,
 * folded or highlighted. Without products the given element takes the place of the whole list.
 * Otherwise the outer component puts the keyboard provider around `Rows`, which shares the list
 * ref with it. What is picked comes in through the props, and the taps go out through `actions`.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { type ReactElement, useCallback, useMemo } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { CartScene } from '../../cart/scenes'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { useFlashListEditScrollLayout } from '../../ui/entry/editScrollSpacer'
import { AppFlashList } from '../../ui/lists/AppFlashList'
import { FlashListKeyboardBumpProvider } from '../../ui/lists/keyboardBump/FlashListKeyboardBumpProvider'
import { useKeyboardAvoidanceListProps } from '../../ui/lists/keyboardBump/useKeyboardAvoidance'
import type { useScrollToNewItem } from '../../ui/lists/useScrollToNewItem'
import { Colors, Spacing } from '../../ui/tokens'
import type { SelectionMap } from './items'
import { ProductSelectionRow, type SelectionRowActions } from './ProductSelectionRow'

export interface ProductSelectionListProps {
  readonly products: readonly SearchProduct[]
  /**
   * Keyed by `productBusinessId`; a product that is not picked has no entry.
   */
  readonly selections: SelectionMap
  readonly tradedProductIds: ReadonlySet<string>
  readonly scene: CartScene
  readonly preferredSupplierId: string | undefined
  /** Always the same record. */
  readonly actions: SelectionRowActions
  /**
   * Of products, unlike `foldedIds`.
   */
  readonly pendingIds: ReadonlySet<string>
  /** Of cart lines. */
  readonly foldedIds: ReadonlySet<string>
  readonly highlightedId: string | undefined
  readonly listRef: ReturnType<typeof useScrollToNewItem>['listRef']
  readonly isLoadingMore: boolean
  readonly onEndReached: () => void
  /** In place of the rows while there are none. */
  readonly empty: ReactElement
}

/** The products to pick from, each with what is picked of it. */
export function ProductSelectionList(props: ProductSelectionListProps) {
  if (props.products.length === 0) return props.empty
  return (
    <FlashListKeyboardBumpProvider scopeId="product-selection" listRef={props.listRef}>
      <Rows {...props} />
    </FlashListKeyboardBumpProvider>
  )
}

function Rows({
  products,
  selections,
  tradedProductIds,
  scene,
  preferredSupplierId,
  actions,
  pendingIds,
  foldedIds,
  highlightedId,
  listRef,
  isLoadingMore,
  onEndReached,
}: ProductSelectionListProps) {
  // `Rows` is a component of its own, so this hook runs below the keyboard provider. In the outer
  // component the hooks would also stand behind its early return and break the fixed order that
  // React needs.
  const scopedListProps = useKeyboardAvoidanceListProps(listRef)
  const { handleListViewportLayout, mergeListFooterComponent } =
    useFlashListEditScrollLayout(ROW_HEIGHT)
  // A new function makes the list draw its rows again, so whatever a row shows besides its product
  // has to be among the dependencies, or rows go stale. The row is memoized, so those with
  // unchanged props are skipped.
  const renderItem: ListRenderItem<SearchProduct> = useCallback(
    ({ item }) => {
      const id = item.productBusinessId
      // Without an entry the line stays undefined and both numbers become 0. The fold is looked up
      // by the id of the cart line, so it can hold for a picked product only.
      const selection = selections.get(id)
      return (
        <ProductSelectionRow
          {...actions}
          product={item}
          scene={scene}
          line={selection?.line}
          lineCount={selection?.lines.length ?? 0}
          quantity={selection?.quantity ?? 0}
          preferredSupplierId={preferredSupplierId}
          showTradedBadge={tradedProductIds.has(id)}
          isLocateHighlighted={id === highlightedId}
          isPending={pendingIds.has(id)}
          isFolded={selection !== undefined && foldedIds.has(selection.line.id)}
        />
      )
    },
    [
      actions,
      scene,
      selections,
      preferredSupplierId,
      tradedProductIds,
      highlightedId,
      pendingIds,
      foldedIds,
    ],
  )
  // The spinner comes and goes inside a box of fixed height, so the end of the list does not jump
  // when more products load.
  const end = useMemo(
    () =>
      mergeListFooterComponent(
        <View style={styles.end}>
          {isLoadingMore && <ActivityIndicator size="small" color={Colors.primary.main} />}
        </View>,
      ),
    [mergeListFooterComponent, isLoadingMore],
  )
  return (
    <View style={styles.viewport} onLayout={handleListViewportLayout}>
      <AppFlashList
        {...scopedListProps}
        data={products}
        renderItem={renderItem}
        keyExtractor={keyOf}
        estimatedItemSize={ROW_HEIGHT}
        keyboardDismissMode="on-drag"
        onEndReached={onEndReached}
        onEndReachedThreshold={SCREENS_AHEAD}
        contentContainerStyle={styles.content}
        ListFooterComponent={end}
      />
    </View>
  )
}

/**
 * Gives each row its identity, so an id must not occur twice in `products`. Outside the component
 * it stays the same function for each render.
 */
const keyOf = ({ productBusinessId }: SearchProduct) => productBusinessId

/**
 * An estimate, not a limit: a row with its colours and sizes open can be higher. `Rows` reads it
 * while drawing, after the module has run, so it can stand below.
 */
const ROW_HEIGHT = 120

/** The blank end, nearly as high as the list, is one of them. */
const SCREENS_AHEAD = 5

const styles = StyleSheet.create({
  viewport: { flex: 1 },
  content: { paddingVertical: Spacing.xs },
  end: { height: 44, justifyContent: 'center' },
})
