/*
 * Shows a full-page product picker whose rows act directly on a cart model, so that confirming
 * only has to leave the page. The typed text becomes a keyword, which goes into the catalogue hook
 * together with the route parameters and the current selections. The products it returns feed the
 * list, while the selections feed the rows, the footer totals and the sheet. Row taps pass through
 * useRowActions, which tracks additions in progress and folded lines. When the list has no rows,
 * NoProducts decides between failure, loading and an offer to create a product.
 */
import {
  PRODUCT_LIST_SEARCH,
  PRODUCT_LIST_SEARCH_PLACEHOLDER,
  type SearchInputSource,
} from '@corvane/shared/recognition'
import { useCallback, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { CartScene } from '../../cart/scenes'
import { InlineEditProvider, useInlineEditController } from '../../cart/ui/edit/InlineEditContext'
import { useAddProductAction } from '../../cart/ui/entry/useAddProductAction'
import { ProductSkuBatchProvider } from '../../cart/ui/line/ProductSkuBatch'
import { isSensitiveCostScene } from '../../cart/ui/matrix/policy'
import {
  CATALOGUE_KEYWORD_DEBOUNCE_MS,
  useKeywordInForce,
} from '../../screenData/lists/useKeywordInForce'
import { attempt } from '../../services/errors/attempt'
import { usePermission } from '../../services/rights/rights'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { EmptyState } from '../../ui/business/EmptyState'
import { SearchBar } from '../../ui/business/SearchBar'
import { toolbarSearchStyle } from '../../ui/business/toolbarSearchStyle'
import { CategoryFilterBar } from '../../ui/choices/CategoryFilterBar'
import { CategorySidebar } from '../../ui/choices/CategorySidebar'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { useLayoutWide } from '../../ui/layout'
import { contentColumn } from '../../ui/layout/contentColumn'
import { useScrollToNewItem } from '../../ui/lists/useScrollToNewItem'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { Colors, Spacing } from '../../ui/tokens'
import { useTopOfSearch } from '../useTopOfSearch'
import { ProductSelectionHeader } from './ProductSelectionHeader'
import { ProductSelectionList } from './ProductSelectionList'
import type { SelectionRowActions } from './ProductSelectionRow'
import { SelectedProductsSheet } from './SelectedProductsSheet'
import { SelectionFooter } from './SelectionFooter'
import { summarizeSelections } from './summary'
import { useCartSelection } from './useCartSelection'
import { useLocate } from './useLocate'
import { useSelectionCatalogue, useTradedProducts } from './useSelectionCatalogue'
import { useSelectionExit } from './useSelectionExit'

/** Picks many products straight into a cart. */
export function ProductSelectionScreen() {
  const params = useRouteParams('ProductSelection')
  const { scene, supplierId, supplierName, customerId } = params
  const { tenantId, shopId } = useSessionShop()
  const { isWideLayout } = useLayoutWide()
  // The controller is created above its provider because the exit hook and the footer's confirm
  // handler need it here, while the fields inside the page reach the same one through the context.
  const edits = useInlineEditController()
  const { model, selections, hasDraftChanges } = useCartSelection(scene, {
    supplierId,
    supplierName,
  })
  const { leave } = useSelectionExit(model, hasDraftChanges, edits)
  // This is the raw text, so the search field follows each keystroke. Everything that queries or
  // describes results uses the keyword derived from it below, which may lag behind.
  const [typed, setTyped] = useState('')
  const [inputSource, setInputSource] = useState<SearchInputSource>('keyboard')
  const keyword = useKeywordInForce(typed, CATALOGUE_KEYWORD_DEBOUNCE_MS)
  const [isSheetOpen, setSheetOpen] = useState(false)
  // Undefined until a product is first located from the sheet. It then stays set until another
  // product is located, also when the user searches again.
  const [forcedId, setForcedId] = useState<string>()
  const catalogue = useSelectionCatalogue({
    params,
    keyword,
    inputSource,
    selections,
    forcedId,
  })
  // Somebody may come back with a new product.
  useRefreshOnFocus(catalogue.refresh)
  const { products, categories, allCount, categoryId } = catalogue
  const { listRef, scrollToItemForEdit, scrollToItemForLocate } = useScrollToNewItem()
  useTopOfSearch(listRef, keyword, products)
  const { locate, highlightedId } = useLocate(products, scrollToItemForLocate)
  // The row is looked up by id when the edit begins, because its index shifts as the list is
  // searched, filtered or extended. A product that is not in the list gives -1.
  const { actions, pendingIds, foldedIds } = useRowActions(model, (productBusinessId) =>
    scrollToItemForEdit(
      products.findIndex((product) => product.productBusinessId === productBusinessId),
    ),
  )
  // Depends on the identity of the selections map, so a change to the cart has to arrive as a new
  // map for the totals to follow.
  const summary = useMemo(
    () => summarizeSelections(selections.values(), scene),
    [selections, scene],
  )
  // A stock count shows no amount, whatever the permission. Elsewhere the permission matters only
  // where the scene's cost is sensitive: without it, such a scene gives false and an ordinary one
  // still gives true. The footer then receives undefined instead of 0, so it leaves the amount out
  // and does not claim a total of nothing.
  const canViewPurchasePrice = usePermission('sensitive.price.purchase')
  const showsAmount =
    scene !== 'inventoryCheck' && (!isSensitiveCostScene(scene) || canViewPurchasePrice)
  // Both category controls get these same props, so the choice survives a switch between the wide
  // and the narrow layout.
  const choice = {
    categories,
    allCount,
    selectedId: categoryId,
    onSelect: catalogue.setCategoryId,
  }
  // Nobody sees the colours and sizes of the others.
  const openIds = [...selections.values()].flatMap(({ line }) =>
    line.isExpanded && !foldedIds.has(line.id) ? line.productBusinessId : [],
  )
  const { top } = useSafeAreaInsets()

  // The key on the list remounts it for another category, so no scroll position or row state
  // carries over. useTradedProducts is a hook called inside a prop: it must stay in JSX that is
  // evaluated on each render. Confirming depends on what is selected: with three products of which
  // one is pending it is blocked; with none selected it is open only if the cart differs from how
  // it was, so that emptying it can be confirmed too.
  return (
    <InlineEditProvider controller={edits}>
      <ProductSkuBatchProvider productBusinessIds={openIds} shopId={shopId} tenantId={tenantId}>
        <View style={[styles.page, { paddingTop: top }]}>
          <ProductSelectionHeader title="选款" />
          <View style={[contentColumn, styles.search]}>
            <SearchBar
              searchText={typed}
              onSearchTextChange={setTyped}
              onInputSourceChange={setInputSource}
              voicePurposeId={PRODUCT_LIST_SEARCH}
              placeholder={PRODUCT_LIST_SEARCH_PLACEHOLDER}
              hideCamera
              toolbarShell
              showBorder
              containerStyle={toolbarSearchStyle}
            />
          </View>
          {isWideLayout && (
            <View style={styles.categories}>
              <View style={contentColumn}>
                <CategoryFilterBar {...choice} />
              </View>
            </View>
          )}
          <View style={[styles.body, isWideLayout && contentColumn]}>
            {!isWideLayout && <CategorySidebar {...choice} labelRole="label" />}
            <View style={[styles.list, isWideLayout && styles.wideList]}>
              <ProductSelectionList
                key={categoryId}
                products={products}
                selections={selections}
                tradedProductIds={useTradedProducts(scene, customerId, products)}
                scene={scene}
                preferredSupplierId={supplierId}
                actions={actions}
                pendingIds={pendingIds}
                foldedIds={foldedIds}
                highlightedId={highlightedId}
                listRef={listRef}
                isLoadingMore={catalogue.isLoadingMore}
                onEndReached={catalogue.loadMore}
                empty={
                  <NoProducts
                    isLoading={catalogue.isLoading}
                    error={catalogue.error}
                    onRetry={catalogue.refresh}
                    keyword={keyword}
                    scene={scene}
                  />
                }
              />
            </View>
          </View>
          <SelectionFooter
            totalProducts={summary.effectiveItems.length}
            totalQuantity={summary.totalQuantity}
            totalAmount={showsAmount ? summary.totalAmount : undefined}
            showQuantity={scene !== 'inventoryCheck'}
            unfinishedProducts={summary.pendingItems.length}
            canConfirm={selections.size > 0 ? summary.pendingItems.length === 0 : hasDraftChanges}
            onConfirm={edits.runWithFinalizedEdits(leave)}
            onCartPress={() => setSheetOpen(true)}
          />
          <SelectedProductsSheet
            visible={isSheetOpen}
            selections={[...selections.values()]}
            onClose={() => setSheetOpen(false)}
            onRemove={model.removeProduct}
            onLocate={(productBusinessId) => {
              // The sheet would cover the row that is about to be shown.
              setSheetOpen(false)
              // The search and the category are reset because either could keep the product out of
              // the list.
              setTyped('')
              catalogue.setCategoryId('')
              setForcedId(productBusinessId)
              // React applies the state set above on the next render, so at this call the products
              // given to useLocate are still the earlier ones. The row may only turn up later.
              locate(productBusinessId)
            }}
          />
        </View>
      </ProductSkuBatchProvider>
    </InlineEditProvider>
  )
}

/** The actions of all rows; the products that are being read for the cart; and the lines that are folded up. */
function useRowActions(
  model: ReturnType<typeof useCartSelection>['model'],
  scrollToEdit: (productBusinessId: string) => void,
) {
  // The set is replaced and never mutated, since React compares references to decide whether to
  // render again.
  const [pendingIds, setPendingIds] = useState<ReadonlySet<string>>(new Set())
  // What the cart has already would hide what there is to pick.
  const [foldedIds, setFoldedIds] = useState<ReadonlySet<string>>(
    () => new Set(model.entryLines.map(({ id }) => id)),
  )
  // The screen passes a new function on each render. Reading it through a ref keeps it out of the
  // memo below; as a dependency it would rebuild the actions, and so change the props of the rows,
  // each time.
  const latest = useLatestRef(scrollToEdit)
  // Takes an addition that has already started and marks its product until attempt resolves. The
  // updater form matters: two products may be on their way at once, and each has to change the
  // latest set, not the one it saw at the start.
  const track = useCallback(async (productBusinessId: string, addition: Promise<void>) => {
    setPendingIds((ids) => new Set([...ids, productBusinessId]))
    await attempt('添加商品失败', () => addition)
    setPendingIds((ids) => new Set([...ids].filter((id) => id !== productBusinessId)))
  }, [])
  // Only the actions that may have to read a product first are tracked. Decrementing and removing
  // work on lines the cart already has and finish synchronously.
  const actions = useMemo(
    (): SelectionRowActions => ({
      // A second tap during the first addition queues in the model. Once its turn comes it finds
      // the line and raises it by a step, where it would otherwise add the product again.
      onIncrement: (id) => void track(id, model.increment(id)),
      onDecrement: model.decrement,
      onSetQuantity: (id, quantity) => void track(id, model.setQuantity(id, quantity)),
      onRemoveProduct: model.removeProduct,
      // Ids only ever leave this set, so a line once opened here is not folded again by it. Lines
      // added during the visit were never in it and start open.
      onOpenRefinement: (lineId) =>
        setFoldedIds((ids) => new Set([...ids].filter((id) => id !== lineId))),
      onBeginEdit: (id) => latest.current(id),
    }),
    [model, track, latest],
  )
  return { actions, pendingIds, foldedIds }
}

/** Of a new product there is nothing yet to count, to move or to send back. */
const TAKES_NEW_PRODUCTS: ReadonlySet<CartScene> = new Set([
  'sales',
  'salesExchangeReturn',
  'salesExchangeOut',
  'purchase',
])

/**
 * The order of the checks is a rule: a failure wins over loading, and both win over the empty
 * text, so "nothing found" appears only after a reading that did not fail.
 */
function NoProducts({
  isLoading,
  error,
  onRetry,
  keyword,
  scene,
}: {
  readonly isLoading: boolean
  readonly error: unknown
  readonly onRetry: () => void
  /**
   * The keyword in force, which is what the empty result answers, and not the text still being
   * typed.
   */
  readonly keyword: string
  readonly scene: CartScene
}) {
  // Has to stay above the early returns, because React needs the same hooks in the same order on
  // each render.
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  if (error) return <LoadFailedView onRetry={onRetry} />
  if (isLoading) return <LoadingView />
  const add = {
    label: '添加新商品',
    primary: true,
    blocked: createBlocked,
    // The keyword becomes the code of the new product, so it need not be typed twice. For 'sales'
    // the call also carries returnToCartScene: 'sales'; for 'inventoryCheck' the spread of false
    // adds nothing and the key is absent.
    onPress: () =>
      addProduct({
        initialProductCode: keyword,
        ...(TAKES_NEW_PRODUCTS.has(scene) && { returnToCartScene: scene }),
      }),
  }
  // A keyword of spaces alone counts as no search here, so it gets the text for an empty
  // catalogue. Without the right to create products, no button is offered.
  return (
    <EmptyState
      icon="Products"
      title={keyword.trim() ? '未找到相关商品' : '这里还没有商品'}
      description={keyword.trim() ? '试试其他搜索词' : undefined}
      actions={canCreateProduct ? [add] : []}
    />
  )
}

/**
 * The zero minimums let the body and the list shrink below the size of their content, so the list
 * scrolls within the page beside the sidebar.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.tertiary },
  search: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
  categories: { backgroundColor: Colors.background.primary },
  body: { flex: 1, flexDirection: 'row', minHeight: 0 },
  list: { flex: 1, minWidth: 0 },
  // The rows end where the search above them does.
  wideList: { paddingHorizontal: Spacing.sm },
})
