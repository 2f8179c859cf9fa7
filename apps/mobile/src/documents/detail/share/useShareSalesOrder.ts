/*
 * Describes a sales order as a printable document and plugs it into the common share hook, so that
 * pictures and prints have one source. No formatter is called here: salesOrderDetailSharePrepare
 * takes the context and the template and returns the finished commands.
 */
import type { PrintableDocument } from '../../../printing/document'
import { mobileContainer } from '../../../services/container'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { salesOrderDetailSharePrepare } from './commands'
import { useShareDocument } from './useShareDocument'

export interface BilledDocument {
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
}

export function useShareSalesOrder(
  order: BilledDocument | undefined,
  operatorName: string | undefined,
) {
  return useShareDocument(usePrintableSalesOrder(order, operatorName))
}

export function usePrintableSalesOrder(
  order: BilledDocument | undefined,
  operatorName: string | undefined,
): PrintableDocument {
  const specAxisLabels = useSpecAxisLabels()
  return {
    type: 'sales_orders',
    shopId: order?.shopId ?? '',
    operatorName,
    prepareCommands: async (read, context, template) => {
      if (!order) return undefined
      const { tenantId, shopId, billNo } = order
      // Resolved when commands are asked for and not while rendering, so a page can use the hook
      // before the service is needed.
      const pricingService = mobileContainer.resolve('PRICING_SERVICE')
      const sale = { tenantId, shopId, billNo, pricingService, specAxisLabels }
      return salesOrderDetailSharePrepare(read, sale, context, template)
    },
  }
}
