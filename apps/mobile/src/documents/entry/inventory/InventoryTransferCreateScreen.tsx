import { useRef } from 'react'
import type { ProductSkuMap } from '../../../cart/stock/skuBatch'
import { useCartTotals } from '../../../cart/ui/edit/useTypedChanges'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useInventoryTransferHandoffStore } from '../../../handoff/stores'
import { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { usePrintableInventoryTransfer } from '../../detail/share/useShareStock'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { noteInputs } from '../frame/formFields'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { useCartHandoffs } from '../prefill/useCartHandoffs'
import { inventoryTransferForm } from './forms'
import { InventoryTransferScreenAgentHost } from './InventoryTransferScreenAgentHost'
import { submitInventoryTransfer, type WrittenTransfer } from './submitTransfer'
import { TransferShops } from './TransferShops'
import { useInventoryEntry } from './useInventoryEntry'
import { useTransferShops } from './useTransferShops'

/** Goods go to another shop of the business. */
export function InventoryTransferCreateScreen() {
  const { frame, agent, scrollToTop } = useInventoryEntry('inventoryTransfer')
  const shops = useTransferShops()
  const stockRef = useRef<ProductSkuMap>(null)
  const form = inventoryTransferForm.useForm()
  const { totalItems, totalQuantity } = useCartTotals('inventoryTransfer')
  const database = useDatabase()
  const user = useAppSession()
  const specAxisLabels = useSpecAxisLabels()
  const canSeeStock = usePermission('sensitive.inventory.view')
  const { createInventoryTransfer } = useInventoryActions()
  const submission = useEntrySubmission<WrittenTransfer>({
    controller: frame.controller,
    label: 'inventoryTransfer',
    failureTitle: '调拨失败',
    submit: (commit) => {
      const write = { database, user, createInventoryTransfer }
      const targetShopId = shops.target?.id
      return submitInventoryTransfer(
        { ...write, specAxisLabels, canSeeStock, targetShopId },
        commit,
      )
    },
  })
  const { written, isSubmitting, handleSubmit, closeWritten } = submission
  const slip = usePrintableInventoryTransfer(written?.billNo)
  useCartHandoffs({
    scene: 'inventoryTransfer',
    store: useInventoryTransferHandoffStore,
    applyHeader: ({ remark: text, targetShopId }) =>
      inventoryTransferForm.change({
        ...(text !== undefined && { remark: text }),
        ...(targetShopId && { targetShopId }),
      }),
    scrollToTop,
  })
  return (
    <CartEntryFrame
      {...frame}
      stockRef={stockRef}
      header={
        <TransferShops
          {...shops}
          onTargetChange={(targetShopId) => inventoryTransferForm.change({ targetShopId })}
        />
      }
      empty={{
        icon: 'InventoryTransfer',
        title: '还没有调拨商品',
        hint: '搜索本店有库存的商品，或选多款',
      }}
      summary={{
        stats: [{ value: `${totalItems}款` }],
        payable: { label: '调拨数量', text: `${totalQuantity}件` },
        ...noteInputs(form, inventoryTransferForm.change, 'inventory-transfer-remark'),
        confirm: {
          label: '确认调拨',
          onPress: handleSubmit,
          loading: isSubmitting,
          disabled: totalItems === 0,
        },
      }}
    >
      {written && (
        <PrintedSuccessDialog
          document={slip}
          title="调拨成功"
          billNo={written.billNo}
          amount={{ label: '调拨数量', text: `${written.quantity}件` }}
          onNext={closeWritten}
        />
      )}
      <InventoryTransferScreenAgentHost
        {...agent}
        busy={isSubmitting || written !== null}
        source={shops.source}
        target={shops.target}
        readShownStock={() => stockRef.current ?? NO_STOCK}
      />
    </CartEntryFrame>
  )
}

const NO_STOCK: ProductSkuMap = new Map()
