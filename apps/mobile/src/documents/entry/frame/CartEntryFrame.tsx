import { type ReactNode, type Ref, useImperativeHandle } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { toCartSceneItems } from '../../../cart/carts'
import type { CartScene } from '../../../cart/scenes'
import type { ProductSkuMap } from '../../../cart/stock/skuBatch'
import { useProductSkuBatchObserver } from '../../../cart/stock/useSkuBatch'
import { InlineEditProvider } from '../../../cart/ui/edit/InlineEditContext'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { ProductSkuBatchValueProvider } from '../../../cart/ui/line/ProductSkuBatch'
import {
  CartDocumentFlashList,
  type CartDocumentFlashListProps,
} from '../../../cart/ui/list/CartDocumentList'
import { CartListSessionProvider } from '../../../cart/ui/list/cartListSession'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { OfflineNote } from '../../../ui/business/OfflineNote'
import { blurFocusedSmartVoiceInputs } from '../../../ui/inputs/focusedInputs'
import { useSmartLayout } from '../../../ui/services/useSmartLayout'
import { useDocumentKey } from '../agent/useDocumentKey'
import { mayLeaveOutTag } from '../search/lateGoods'
import {
  ProductSearchSection,
  type ProductSearchSectionProps,
} from '../search/ProductSearchSection'
import { EmptyLines, type EmptyLinesProps } from './EmptyLines'
import { OrderSummarySection, type OrderSummarySectionProps } from './OrderSummarySection'
import { useBlankWhenEmpty } from './useBlankWhenEmpty'

export interface CartEntryFrameProps
  extends Pick<CartDocumentFlashListProps, 'header' | 'listRef' | 'renderRow'> {
  readonly scene: CartScene
  /** The other carts of the document, if it has several. */
  readonly otherScenes?: readonly CartScene[] | undefined
  readonly controller: InlineEditController
  /** What the partner has traded before; their lines get a badge. */
  readonly tradedProductIds?: ReadonlySet<string> | undefined
  readonly empty: EmptyLinesProps
  readonly search: Omit<ProductSearchSectionProps, 'scene' | 'focusProps'>
  readonly summary: Omit<OrderSummarySectionProps, 'focusProps'>
  /** Holds what the shop has of the goods in the carts: who is to submit them need not read it again. */
  readonly stockRef?: Ref<ProductSkuMap> | undefined
  /** Dialogs. */
  readonly children?: ReactNode
}

/** The screen of every document that is made of goods: its lines, the search for more, and what they come to. */
export function CartEntryFrame({
  scene,
  otherScenes = NO_SCENES,
  controller,
  tradedProductIds = NO_PRODUCTS,
  empty,
  search,
  summary,
  stockRef,
  header,
  children,
  ...list
}: CartEntryFrameProps) {
  const shop = useSessionShop()
  const searchLayout = useSmartLayout()
  const summaryLayout = useSmartLayout()
  const productBusinessIds = useProductsInCarts([scene, ...otherScenes])
  useBlankWhenEmpty([scene, ...otherScenes])
  const documentKey = useDocumentKey([scene, ...otherScenes])
  const stock = useProductSkuBatchObserver(productBusinessIds, shop.shopId, shop.tenantId)
  useImperativeHandle(stockRef, () => stock, [stock])
  const confirm = {
    ...summary.confirm,
    onPress: controller.runUnlessRefused(async () => {
      // On phones a field keeps the keyboard, and would take it along when it goes with the document.
      blurFocusedSmartVoiceInputs()
      if (await mayLeaveOutTag(search.search)) summary.confirm.onPress()
    }),
  }
  return (
    <InlineEditProvider controller={controller}>
      <ProductSkuBatchValueProvider value={stock}>
        <CartListSessionProvider tradedProductIds={tradedProductIds}>
          <CartDocumentFlashList
            {...list}
            key={scene}
            scene={scene}
            header={
              <>
                {scene !== 'sales' && <OfflineNote />}
                {header}
              </>
            }
            reportVoiceFabDock
            ListEmptyComponent={<EmptyLines {...empty} />}
            isStickyFooterFocused={searchLayout.isFooterFocused}
            stickyFooter={
              <ProductSearchSection
                {...search}
                scene={scene}
                focusProps={searchLayout.footerFocusProps}
              />
            }
            isFooterFocused={summaryLayout.isFooterFocused}
            footer={
              <OrderSummarySection
                // A field that is still listening must not write into the next document.
                key={documentKey}
                {...summary}
                confirm={confirm}
                focusProps={summaryLayout.footerFocusProps}
              />
            }
          />
        </CartListSessionProvider>
      </ProductSkuBatchValueProvider>
      {children}
    </InlineEditProvider>
  )
}

function useProductsInCarts(scenes: readonly CartScene[]): readonly string[] {
  return useCartStore(
    useShallow(({ carts }) =>
      scenes
        .flatMap((scene) => toCartSceneItems(carts[scene]))
        .map(({ productBusinessId }) => productBusinessId)
        .filter(Boolean),
    ),
  )
}

const NO_SCENES: readonly CartScene[] = []
const NO_PRODUCTS: ReadonlySet<string> = new Set()
