import { formatScreenQty } from '@corvane/shared/catalog'
import { useLayoutEffect } from 'react'
import { useInlineEditController } from '../../../cart/ui/edit/InlineEditContext'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { useCartListRowRenderer } from '../../../cart/ui/list/CartListRow'
import { PartnerHeaderSwitcher } from '../../../partners/pickers/PartnerHeaderSwitcher'
import { useProductSelectionNavigation } from '../../../screenData/products/useProductSelection'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { usePrintablePurchase } from '../../detail/share/useSharePurchase'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { EntryTitle } from '../frame/EntryTitle'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useAddFoundProduct } from '../search/useAddFoundProduct'
import { useProductSearch } from '../search/useProductSearch'
import { purchaseReturnForm } from './form'
import { isSupplierLocked } from './handoffPlan'
import { PurchaseReturnScreenAgentHost } from './PurchaseReturnScreenAgentHost'
import { usePurchaseReturn } from './usePurchaseReturn'

/** Goods that go back to their supplier. */
export function PurchaseReturnCreateScreen() {
  const navigation = useMainNavigation()
  const controller = useInlineEditController()
  const search = useProductSearch()
  const { listRef, scrollToNewItem, scrollToItemForEdit } = useScrollToNewItem()
  const entry = usePurchaseReturn(controller)
  const { selectedSupplier, returnStats, written } = entry
  const receipt = usePrintablePurchase('purchase_returns', written?.billNo)
  const { id: supplierId, name: supplierName } = selectedSupplier ?? {}
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  const { getSelectionParams } = useProductSelectionNavigation({
    scene: 'purchaseReturn',
    supplierId,
    supplierName,
  })
  const addFoundProduct = useAddFoundProduct({
    scene: 'purchaseReturn',
    search,
    scrollToNewItem,
    optionsFor: () => ({ supplierId, supplierName }),
  })
  const renderRow = useCartListRowRenderer({ scene: 'purchaseReturn', scrollToItemForEdit })
  const openSupplierPicker = useSupplierPicker()
  const openSelection = controller.runWithFinalizedEdits(() =>
    navigation.navigate('ProductSelection', getSelectionParams()),
  )
  useHeader()
  return (
    <CartEntryFrame
      scene="purchaseReturn"
      controller={controller}
      listRef={listRef}
      renderRow={renderRow}
      empty={{
        icon: 'PackageMinus',
        title: '暂无退货商品',
        hint: selectedSupplier ? '扫条码或选款添加商品' : '请先在标题栏选择供应商',
      }}
      search={{
        search,
        supplierId,
        disabled: !selectedSupplier,
        onSelect: addFoundProduct,
        onSelectPress: openSelection,
        onAddNewProduct: canCreateProduct
          ? (initialProductCode) => addProduct({ initialProductCode })
          : undefined,
        addNewProductBlocked: createBlocked,
      }}
      summary={{
        stats: [
          { value: `${returnStats.totalItems}款` },
          { value: `${formatScreenQty(returnStats.displayQuantity)}件` },
        ],
        payable: {
          label: '应退总计',
          amount: returnStats.totalAmount,
          masked: !entry.canViewPurchasePrice,
        },
        ...entry.note,
        confirm: {
          label: '确认退货',
          onPress: entry.handleSubmit,
          loading: entry.isSubmitting,
          disabled: returnStats.totalItems === 0,
        },
      }}
    >
      {written && (
        <PrintedSuccessDialog
          document={entry.canViewPurchasePrice ? receipt : undefined}
          title="采购退货成功"
          billNo={written.billNo}
          amount={{
            label: '应退总计',
            yuan: entry.canViewPurchasePrice ? written.amount : undefined,
          }}
          onNext={entry.closeWritten}
        />
      )}
      <PurchaseReturnScreenAgentHost
        controller={controller}
        busy={entry.isSubmitting || written !== null}
        onOpenSelection={openSelection}
        onOpenSupplierPicker={openSupplierPicker}
      />
    </CartEntryFrame>
  )
}

function useHeader(): void {
  const navigation = useMainNavigation()
  useLayoutEffect(() => {
    navigation.setOptions({
      headerTitle: () => (
        <EntryTitle title="采购退货">
          <SupplierChip />
        </EntryTitle>
      ),
    })
  }, [navigation])
}

function useSupplierPicker(): () => void {
  const navigation = useMainNavigation()
  return () =>
    navigation.navigate('SupplierSelect', {
      returnTo: 'PurchaseReturnCreate',
      selectedSupplier: purchaseReturnForm.read().selectedSupplier,
    })
}

function SupplierChip() {
  const openSupplierPicker = useSupplierPicker()
  const { selectedSupplier, supplierLock } = purchaseReturnForm.useForm()
  return (
    <PartnerHeaderSwitcher
      partnerKind="supplier"
      displayName={selectedSupplier?.name}
      disabled={isSupplierLocked(supplierLock)}
      onOpenPicker={openSupplierPicker}
    />
  )
}
