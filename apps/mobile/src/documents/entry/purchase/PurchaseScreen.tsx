import { useLayoutEffect, useMemo, useState } from 'react'
import { usePartnerQuoteSync } from '../../../cart/quotes/usePartnerQuoteSync'
import { useInlineEditController } from '../../../cart/ui/edit/InlineEditContext'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { useCartListRowRenderer } from '../../../cart/ui/list/CartListRow'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePurchaseHandoffStore } from '../../../handoff/stores'
import { ReadingSlipDialog } from '../../../ocr/slip/ReadingSlipDialog'
import { useProductSelectionNavigation } from '../../../screenData/products/useProductSelection'
import { usePermission } from '../../../services/rights/rights'
import { showOfflineCatalogWriteAlert } from '../../../ui/alerts/showOfflineCatalogWriteAlert'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { usePrintablePurchase } from '../../detail/share/useSharePurchase'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { EntryTitle } from '../frame/EntryTitle'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useBalance } from '../frame/useBalance'
import { ViewersOnly } from '../frame/ViewersOnly'
import { useCartHandoffs } from '../prefill/useCartHandoffs'
import { useProductSearch } from '../search/useProductSearch'
import { purchaseCheckout } from './checkout'
import { applyPurchaseHandoffHeader } from './handoffHeader'
import { PurchaseHeaderRight } from './PurchaseHeaderRight'
import { PurchaseScreenAgentHost } from './PurchaseScreenAgentHost'
import { SupplierHeaderSwitcher } from './SupplierHeaderSwitcher'
import { useAddPurchasedProduct } from './useAddPurchasedProduct'
import { usePurchaseDraftHandoff } from './usePurchaseDraftHandoff'
import { usePurchaseSubmit } from './usePurchaseSubmit'
import { usePurchaseSummary } from './usePurchaseSummary'
import { usePurchaseSupplierPicker } from './usePurchaseSupplierPicker'
import { useSlipPurchase } from './useSlipPurchase'

/** Goods that come in: from whom, at what cost, and what of it is paid at once. */
export function PurchaseScreen() {
  const canCreate = usePermission('goods.purchase.create')
  return canCreate ? <PurchaseEntry /> : <ViewersOnly documents="purchase" />
}

function PurchaseEntry() {
  const navigation = useMainNavigation()
  const controller = useInlineEditController()
  const search = useProductSearch()
  const { listRef, scrollToNewItem, scrollToItemForEdit, scrollToTop } = useScrollToNewItem()
  const { selectedSupplier } = purchaseCheckout.useForm()
  const { id: supplierId, name: supplierName } = selectedSupplier ?? {}
  const { getSelectionParams } = useProductSelectionNavigation({
    scene: 'purchase',
    supplierId,
    supplierName,
  })
  const { openAddProductDraft, openEditProductDraft } = usePurchaseDraftHandoff({
    supplierId,
    onAdded: scrollToNewItem,
  })
  const newProduct = useNewProductButton(openAddProductDraft)
  const addFoundProduct = useAddPurchasedProduct({ search, scrollToNewItem })
  const balance = useBalance('supplier', supplierId)
  const submission = usePurchaseSubmit(controller, balance)
  const { written, isSubmitting, handleSubmit, closeWritten } = submission
  const receipt = usePrintablePurchase('purchase_orders', written?.billNo)
  const summary = usePurchaseSummary(
    { onPress: handleSubmit, loading: isSubmitting },
    supplierId ? balance : 0,
  )
  const renderRow = useCartListRowRenderer({
    scene: 'purchase',
    scrollToItemForEdit,
    onEditNewProductDraft: openEditProductDraft,
  })
  const openSupplierPicker = usePurchaseSupplierPicker()
  const slip = useSlipPurchase({ openSupplierPicker, scrollToNewItem })
  usePurchaseHeader({ newProduct, openSupplierPicker, photographSlip: slip.photograph })
  const database = useDatabase()
  useCartHandoffs({
    scene: 'purchase',
    store: usePurchaseHandoffStore,
    applyHeader: (handoff) => applyPurchaseHandoffHeader(handoff, database),
    scrollToTop,
  })
  usePartnerQuoteSync({ scene: 'purchase', partnerId: supplierId ?? null })
  const openSelection = controller.runWithFinalizedEdits(() =>
    navigation.navigate('ProductSelection', getSelectionParams()),
  )
  return (
    <CartEntryFrame
      scene="purchase"
      controller={controller}
      listRef={listRef}
      renderRow={renderRow}
      empty={{
        icon: 'Purchase',
        title: '还没有进货商品',
        hint: `搜索商品，或${newProduct ? '用右上角的 ＋ 添加新品' : '点「选多款」一次选好'}`,
      }}
      search={{
        search,
        supplierId,
        onSelect: addFoundProduct,
        onSelectPress: openSelection,
        onAddNewProduct: newProduct?.open,
        addNewProductBlocked: newProduct?.isBlocked,
      }}
      summary={summary}
    >
      <ReadingSlipDialog progress={slip.progress} />
      {written && (
        <PrintedSuccessDialog
          document={summary.payable.masked ? undefined : receipt}
          title="进货成功"
          billNo={written.billNo}
          amount={{ label: '应付金额', yuan: summary.payable.masked ? undefined : written.payable }}
          onNext={closeWritten}
        />
      )}
      <PurchaseScreenAgentHost
        controller={controller}
        search={search}
        selectProduct={addFoundProduct}
        openSupplierPicker={openSupplierPicker}
        openProductSelection={openSelection}
        openEditProductDraft={openEditProductDraft}
        onPhotographSlip={slip.photograph}
        onAddProduct={newProduct && (() => newProduct.open())}
      />
    </CartEntryFrame>
  )
}

interface NewProductButton {
  readonly open: (productCode?: string) => void
  readonly isBlocked: boolean
}

/** Missing for users who may not create products. */
function useNewProductButton(open: NewProductButton['open']): NewProductButton | undefined {
  const { canCreateProduct, createBlocked: isBlocked } = useAddProductAction()
  return useMemo(() => {
    if (!canCreateProduct) return undefined
    return { open: isBlocked ? showOfflineCatalogWriteAlert : open, isBlocked }
  }, [canCreateProduct, isBlocked, open])
}

function usePurchaseHeader({
  newProduct,
  openSupplierPicker,
  photographSlip,
}: {
  readonly newProduct: NewProductButton | undefined
  readonly openSupplierPicker: () => void
  readonly photographSlip: () => void
}): void {
  const navigation = useMainNavigation()
  const asksSupplier = useBeginsEmpty()
  useLayoutEffect(() => {
    navigation.setOptions({
      headerTitle: () => (
        <EntryTitle title="进货">
          <SupplierChip onOpenPicker={openSupplierPicker} autoOpen={asksSupplier} />
        </EntryTitle>
      ),
      headerRight: () => (
        <PurchaseHeaderRight
          onPhotographSlip={photographSlip}
          onAddNewProduct={newProduct && (() => newProduct.open())}
          blocked={newProduct?.isBlocked}
        />
      ),
    })
  }, [navigation, openSupplierPicker, asksSupplier, newProduct, photographSlip])
}

function SupplierChip(chip: { readonly onOpenPicker: () => void; readonly autoOpen: boolean }) {
  const { selectedSupplier } = purchaseCheckout.useForm()
  return <SupplierHeaderSwitcher {...chip} selectedSupplier={selectedSupplier} />
}

/** Decided once: a purchase that has just been written leaves an empty screen, too. */
function useBeginsEmpty(): boolean {
  const isRestoring = useCartStore((store) => store.isRestoring)
  const [beginsEmpty, setBeginsEmpty] = useState<boolean>()
  if (beginsEmpty === undefined && !isRestoring) setBeginsEmpty(isNothingBegun())
  return beginsEmpty ?? false
}

function isNothingBegun(): boolean {
  const isExpectingWork = usePurchaseHandoffStore.getState().queue.length > 0
  const { selectedSupplier } = purchaseCheckout.read()
  return !isExpectingWork && !selectedSupplier && getCartSceneItems('purchase').length === 0
}
