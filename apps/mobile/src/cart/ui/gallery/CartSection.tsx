/*
 * Shows the cart list on demo lines, with chips for the scene and buttons that fill it with longer
 * lists. CartSection fills the shared store before Cart first draws inside DemoScreens, and the
 * totals are later read from that same store. The footer's button creates no document: it has open
 * edits finished, sums the lines of the chosen scene and shows pieces and money in the footer.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { useState } from 'react'
import { View } from 'react-native'
import { ActionButton } from '../../../ui/business/ActionButton'
import { BusinessDocumentFooter } from '../../../ui/business/BusinessDocumentFooter'
import { EmptyState } from '../../../ui/business/EmptyState'
import { PillChips } from '../../../ui/choices/PillChips'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { Spacing } from '../../../ui/tokens'
import { toCartSceneItems } from '../../carts'
import { calculateSceneCartLineAmount } from '../../pricing/amounts'
import { InlineEditProvider, useInlineEditController } from '../edit/InlineEditContext'
import { ProductSkuBatchValueProvider } from '../line/ProductSkuBatch'
import { CartDocumentFlashList } from '../list/CartDocumentList'
import { useCartListRowRenderer } from '../list/CartListRow'
import { CartListSessionProvider } from '../list/cartListSession'
import { useCartStore } from '../stores/cartStore'
import { connectCarts } from '../stores/connectCarts'
import { DemoScreens } from './DemoScreens'
import { DEMO_SCENES, fillBigOrder, fillDemoCarts, fillLongCart } from './demoCarts'

// Runs once, when the module loads, and so before CartSection fills or draws a cart.
connectCarts()

const TRADED = new Set(['A1024'])
/**
 * Made outside the component so that the context value stays the same object; a new map on each
 * draw would make its consumers draw again.
 */
const NO_SKUS = new Map()

/** The carts of the documents, on made-up lines. */
export function CartSection() {
  // As an initialiser it fills the carts during the first render, before Cart is drawn; an effect
  // would come only after a first drawing without lines. The state itself holds nothing.
  useState(fillDemoCarts)
  return <DemoScreens cart={Cart} />
}

function Cart() {
  const [scene, setScene] = useState<(typeof DEMO_SCENES)[number]['scene']>('sales')
  const [written, setWritten] = useState('')
  const controller = useInlineEditController()
  const { listRef, scrollToItemForEdit } = useScrollToNewItem()
  const renderRow = useCartListRowRenderer({
    scene,
    scrollToItemForEdit,
    onEditNewProductDraft: editNothing,
  })
  // The callback reads the store through getState, so it counts what a finished edit has just put
  // there, where values taken at render time would lag behind. The purchase demo gives 1241
  // pieces, and 1269 once the 2 of A1024 have become 30.
  const write = controller.runWithFinalizedEdits(() => {
    const lines = toCartSceneItems(useCartStore.getState().carts[scene])
    const total = lines.reduce((sum, line) => sum + calculateSceneCartLineAmount(line), 0)
    const pieces = lines.reduce((sum, line) => sum + line.quantity, 0)
    setWritten(`${pieces}件 ${formatCurrencyCompact(total)}`)
  })
  return (
    <InlineEditProvider controller={controller}>
      <ProductSkuBatchValueProvider value={NO_SKUS}>
        <CartListSessionProvider tradedProductIds={TRADED}>
          <CartDocumentFlashList
            key={scene}
            scene={scene}
            renderRow={renderRow}
            listRef={listRef}
            reportVoiceFabDock
            ListEmptyComponent={
              <EmptyState icon="Sales" title="还没有商品" description="扫码或搜索商品" />
            }
            header={
              <View style={{ gap: Spacing.md, padding: Spacing.sm }}>
                <PillChips
                  compact
                  value={scene}
                  onChange={setScene}
                  options={DEMO_SCENES.map(({ scene: value, label }) => ({ value, label }))}
                />
                <View style={{ flexDirection: 'row', gap: Spacing.sm }}>
                  <ActionButton size="small" variant="outline" onPress={() => fillLongCart(scene)}>
                    各种行
                  </ActionButton>
                  {scene === 'sales' && (
                    <ActionButton size="small" variant="outline" onPress={fillBigOrder}>
                      200 行
                    </ActionButton>
                  )}
                </View>
              </View>
            }
            footer={
              <BusinessDocumentFooter
                flatDock
                totalLabel="已写"
                totalValue={written}
                actionLabel="确认开单"
                onAction={write}
              />
            }
          />
        </CartListSessionProvider>
      </ProductSkuBatchValueProvider>
    </InlineEditProvider>
  )
}

function editNothing(): void {}
