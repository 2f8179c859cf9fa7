import { useRef, useState } from 'react'
import { firstValueFrom } from 'rxjs'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useSalesOrderActions } from '../../data/actions/useOrderActions'
import { useDocumentSubmit } from '../../data/form/useDocumentSubmit'
import { observeProductSkus$, type ProductSkuMap } from '../../data/products/skuBatch'
import { useSalesAiContinueModeStore } from '../../detail/handoff/stores'
import { secureCustomerRequest } from './customerRequest'
import { type SoldOrder, submitSale } from './submit'

/** The fields of a sale are kept with its cart. */
const NO_FORM = { beginSubmit: () => {}, finishSubmit: () => {} }

/** Sells the cart once, however often the button is pressed, and holds the order until its dialog is closed. */
export function useSaleSubmission(controller: InlineEditController) {
  const database = useDatabase()
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions, checkPermission } = usePermissionCheck()
  const specAxisLabels = useSpecAxisLabels()
  const { createSaleOrder } = useSalesOrderActions()
  const { pending, runStage, release } = useDocumentSubmit(NO_FORM, {
    label: 'salesOrder',
    holdOnSuccess: true,
  })
  const stockRef = useRef<ProductSkuMap>(null)
  const [soldOrder, setSoldOrder] = useState<SoldOrder | null>(null)

  const sell = async () => {
    try {
      const outcome = await runStage<SoldOrder>(async ({ commit }) => {
        const ids = getCartSceneItems('sales').map(({ productBusinessId }) => productBusinessId)
        const isRead = ids.every((id) => stockRef.current?.has(id))
        const stock =
          (isRead && stockRef.current) ||
          (await firstValueFrom(observeProductSkus$(database, { tenantId, shopId }, ids)))
        const needs = {
          database,
          user: { tenantId, shopId, userId, permissions },
          createSaleOrder,
          stock,
          canSeeStock: checkPermission('sensitive.inventory.view'),
          specAxisLabels,
          secureRequest: (requestId: string, billNo: string) =>
            secureCustomerRequest(tenantId, requestId, billNo),
        }
        await submitSale(needs, commit)
      })
      if (outcome.status === 'committed') setSoldOrder(outcome.data)
    } catch (error) {
      ErrorHandler.handleWithTitle(error, '开单失败')
    }
  }
  return {
    /** For the frame of the screen. */
    stockRef,
    soldOrder,
    isSelling: pending && soldOrder === null,
    sell: controller.runWithFinalizedEdits(() => void sell()),
    closeSoldOrder: () => {
      useSalesAiContinueModeStore.getState().setEnabled(false)
      setSoldOrder(null)
      release()
    },
  }
}
