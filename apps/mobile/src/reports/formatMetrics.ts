/*
 * Turns report numbers into display text. Purchase amounts pass through the permission check, and
 * sold quantities become a labelled metric whose gloss comes from the pack context.
 */
import {
  countedQuantityGloss,
  type ReadPackDisplayContext,
  scopedCountedMetricGloss,
} from '@corvane/shared/catalog'
import { formatTradeQuantitySlashDisplay } from '@corvane/shared/ledger'
import { formatSensitiveValue } from '@corvane/shared/records'
import { reportMetricLabels } from '../queries/reports/metricLabels'
import type { ReportMetric } from './reportMetric'

export interface SoldQuantities {
  /** What stayed with customers. */
  readonly quantity: number
  /**
   * Used only in 'outReturnNet' mode, where a missing value counts as 0.
   */
  readonly outQuantity?: number | undefined
  readonly returnQuantity?: number | undefined
}

/** Empty for an amount that is missing: it isn't ¥0. */
export function formatPurchaseReportAmount(
  value: number | string | null | undefined,
  allowed: boolean,
): string {
  return formatSensitiveValue({ kind: 'currency', allowed, value })
}

export function formatSalesQuantityMetric(
  { quantity, outQuantity = 0, returnQuantity = 0 }: SoldQuantities,
  mode: 'outReturnNet' | 'net',
  pack?: ReadPackDisplayContext,
): ReportMetric {
  // The order is out, returned, net: 10, 2 and 8 for ten sent out and two brought back. The gloss
  // is built from the net quantity alone.
  if (mode === 'outReturnNet') {
    return {
      label: reportMetricLabels.outReturnNetSalesQuantity,
      value: formatTradeQuantitySlashDisplay(outQuantity, returnQuantity, quantity),
      gloss: scopedCountedMetricGloss('netSales', quantity, pack),
    }
  }
  // The net mode ignores the out and return quantities.
  return {
    label: reportMetricLabels.netSalesQuantity,
    value: `${quantity}件`,
    gloss: countedQuantityGloss(quantity, pack),
  }
}
