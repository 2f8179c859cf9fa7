import { purchasePricingConfigFromDto } from '@corvane/shared/records'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePurchaseOrderActions } from '../../../screenData/actions/useOrderActions'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { usePurchasePricingConfigStore } from '../../../services/settings/purchasePricing'
import { readCurrentSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { type BoughtOrder, submitPurchase } from './submit'

export function usePurchaseSubmit(controller: InlineEditController, balance: number | undefined) {
  const database = useDatabase()
  const shop = useSessionShop()
  const { createPurchaseOrder } = usePurchaseOrderActions()
  return useEntrySubmission<BoughtOrder>({
    label: 'purchase',
    failureTitle: '进货失败',
    controller,
    submit(commit) {
      const needs = {
        shop,
        database,
        balance,
        createPurchaseOrder,
        specAxisLabels: readCurrentSpecAxisLabels(),
        // Also while the shop has set nothing: goods then sell at the usual markup.
        pricingConfig: purchasePricingConfigFromDto(usePurchasePricingConfigStore.getState()),
      }
      return submitPurchase(needs, commit)
    },
  })
}
