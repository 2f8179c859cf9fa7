import { useRef } from 'react'
import { type ProductSkuMap, readStock } from '../../../cart/stock/skuBatch'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSalesAiContinueModeStore } from '../../../handoff/stores'
import { useSalesOrderActions } from '../../../screenData/actions/useOrderActions'
import { usePermission } from '../../../services/rights/rights'
import { useClerk } from '../../../services/rights/useClerk'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { secureCustomerRequest } from './customerRequest'
import { submitSale, type WrittenSale } from './submit'

/** Sells the cart once, however often the button is pressed, and holds the order until its dialog is closed. */
export function useSaleSubmission(controller: InlineEditController, balance: number | undefined) {
  const database = useDatabase()
  const user = useClerk()
  const canSeeStock = usePermission('sensitive.inventory.view')
  const specAxisLabels = useSpecAxisLabels()
  const { createSaleOrder } = useSalesOrderActions()
  const stockRef = useRef<ProductSkuMap>(null)
  const submission = useEntrySubmission<WrittenSale>({
    controller,
    label: 'salesOrder',
    failureTitle: '开单失败',
    async submit(commit) {
      const lines = getCartSceneItems('sales')
      const isRead = lines.every((line) => stockRef.current?.has(line.productBusinessId))
      const stock = (isRead && stockRef.current) || (await readStock(database, user, lines))
      const needs = {
        database,
        user,
        balance,
        createSaleOrder,
        stock,
        canSeeStock,
        specAxisLabels,
        secureRequest: (requestId: string, billNo: string) =>
          secureCustomerRequest(user.tenantId, requestId, billNo),
      }
      await submitSale(needs, commit)
    },
  })
  return {
    /** For the frame of the screen. */
    stockRef,
    soldOrder: submission.written,
    isSelling: submission.isSubmitting,
    sell: submission.handleSubmit,
    closeSoldOrder: submission.closeWritten,
    startNextOrder: () => {
      useSalesAiContinueModeStore.getState().setEnabled(false)
      submission.closeWritten()
    },
  }
}
