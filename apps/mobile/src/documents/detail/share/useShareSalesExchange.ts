/*
 * Describes a sales exchange as a printable document and plugs it into the common share hook. The
 * share hook only wraps the printable one, so a shared picture and a direct print come from the
 * same loader and formatter. The exchange is loaded by tenant and bill number when commands are
 * asked for, not when the hook runs.
 */
import type { PrintableDocument } from '../../../printing/document'
import { salesExchangeFormatter } from '../../../printing/formatters/salesExchange'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { loadSalesExchangePrintPrepareByBillNo } from './exchangeSnapshot'
import { useShareDocument } from './useShareDocument'
import type { BilledDocument } from './useShareSalesOrder'

export function useShareSalesExchange(
  exchange: BilledDocument | undefined,
  operatorName: string | undefined,
) {
  return useShareDocument(usePrintableSalesExchange(exchange, operatorName))
}

export function usePrintableSalesExchange(
  exchange: BilledDocument | undefined,
  operatorName: string | undefined,
): PrintableDocument {
  const specAxisLabels = useSpecAxisLabels()
  return {
    type: 'sales_exchanges',
    shopId: exchange?.shopId ?? '',
    operatorName,
    prepareCommands: async (read, context, template) => {
      if (!exchange) return undefined
      const { tenantId, billNo } = exchange
      const document = { tenantId, billNo, specAxisLabels }
      const options = await loadSalesExchangePrintPrepareByBillNo(read, document)
      // Without options the formatter is skipped, and sharing then ends in the alert for missing
      // data.
      return options && salesExchangeFormatter(context, options, template)
    },
  }
}
