import { formatSensitiveInventory, HIDDEN_AMOUNT } from '@corvane/shared/records'
import { useRef } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { toCartSceneItems } from '../../../cart/carts'
import { sumInventoryCheck } from '../../../cart/policies/inventoryCheck'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useInventoryCheckHandoffStore } from '../../../handoff/stores'
import { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { formatSignedQuantity, formatSignedYen, signedDiffColor } from '../../detail/page/metrics'
import { usePrintableInventoryCheck } from '../../detail/share/useShareStock'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { noteInputs } from '../frame/formFields'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { useCartHandoffs } from '../prefill/useCartHandoffs'
import { inventoryCheckForm } from './forms'
import { InventoryCheckScreenAgentHost } from './InventoryCheckScreenAgentHost'
import { submitInventoryCheck, type WrittenCheck } from './submitCheck'
import { useInventoryEntry } from './useInventoryEntry'

/** Goods are counted, and the books follow what was found. */
export function InventoryCheckCreateScreen() {
  const { frame, agent, scrollToTop } = useInventoryEntry('inventoryCheck')
  const canSeeStock = usePermission('sensitive.inventory.view')
  const form = inventoryCheckForm.useForm()
  const totals = useCheckTotals(canSeeStock)
  const database = useDatabase()
  const user = useAppSession()
  const specAxisLabels = useSpecAxisLabels()
  const { createInventoryCheck } = useInventoryActions()
  const recount = useRef(false)
  const { written, isSubmitting, handleSubmit, closeWritten } = useEntrySubmission<WrittenCheck>({
    controller: frame.controller,
    label: 'inventoryCheck',
    failureTitle: '盘点未能保存',
    submit: (commit) => {
      const needs = { database, user, createInventoryCheck, specAxisLabels, recount, canSeeStock }
      return submitInventoryCheck(needs, commit)
    },
  })
  const slip = usePrintableInventoryCheck(written?.billNo, canSeeStock)
  useCartHandoffs({
    scene: 'inventoryCheck',
    store: useInventoryCheckHandoffStore,
    applyHeader: ({ remark: text }) =>
      text !== undefined && inventoryCheckForm.change({ remark: text }),
    scrollToTop,
  })
  return (
    <CartEntryFrame
      {...frame}
      empty={{
        icon: 'InventoryCheck',
        title: '还没有盘点商品',
        hint: canSeeStock
          ? '搜索或选多款，数量从账面库存开始，只改有出入的'
          : '搜索或选多款，按货架上的实物逐一清点',
      }}
      summary={{
        stats: totals.stats,
        payable: totals.difference,
        ...noteInputs(form, inventoryCheckForm.change, 'inventory-check-remark'),
        confirm: {
          label: '提交盘点',
          onPress: handleSubmit,
          loading: isSubmitting,
          disabled: totals.isEmpty,
        },
      }}
    >
      {written && (
        <PrintedSuccessDialog
          document={slip}
          title="盘点已保存"
          billNo={written.billNo}
          amount={{
            label: '盘点差异',
            text: formatSensitiveInventory(
              `${formatSignedQuantity(written.diffQuantity)}件`,
              canSeeStock,
            ),
            color: canSeeStock ? signedDiffColor(written.diffQuantity) : undefined,
          }}
          nextLabel="继续盘点"
          onNext={closeWritten}
        />
      )}
      <InventoryCheckScreenAgentHost {...agent} busy={isSubmitting || written !== null} />
    </CartEntryFrame>
  )
}

function useCheckTotals(canSeeStock: boolean) {
  const canSeeCosts = usePermission('sensitive.price.purchase')
  const ids = useCartStore(({ carts }) => carts.inventoryCheck.ids)
  const totals = useCartStore(
    useShallow(({ carts }) => sumInventoryCheck(toCartSceneItems(carts.inventoryCheck))),
  )
  const show = (pieces: number | string) => formatSensitiveInventory(pieces, canSeeStock)
  const { totalBookQuantity, totalActualQuantity, totalDiffQuantity, totalDiffAmount } = totals
  const canSeeAmount = canSeeCosts && canSeeStock
  return {
    isEmpty: ids.length === 0,
    stats: [
      { value: `${ids.length}款` },
      { label: '账面', value: show(totalBookQuantity) },
      { label: '实盘', value: String(totalActualQuantity) },
    ],
    difference: {
      label: `差异 ${show(`${formatSignedQuantity(totalDiffQuantity)}件`)}`,
      text: canSeeAmount ? formatSignedYen(totalDiffAmount) : HIDDEN_AMOUNT,
      color: canSeeAmount ? signedDiffColor(totalDiffAmount) : undefined,
    },
  }
}
