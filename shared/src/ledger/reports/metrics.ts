/**
 * The figures of the sales, purchase and partner reports. All of them rest on the shares of
 * `allocation.ts`, so a total and the sum of its parts can't disagree.
 */

import { asCents, centsToYuan, safeDivide, safeMultiply, safeSubtract } from '../../money/cents'
import { resolveLineTotalCost } from '../goods/lineCost'
import { type Figure, sumBy } from '../sumBy'
import {
  type AllocatedLine,
  allocatePurchaseReportAmounts,
  allocateSalesReportAmounts,
  type PurchaseDetailSlices,
  type PurchaseReportSlices,
  type ReportDetailRow,
  type SalesDetailSlices,
  type SalesReportSlices,
} from './allocation'

/**
 * The test sees the original line, after the discounts have been shared out. A line it turns down
 * still bears its part of the document's discount, so the figures of the kept lines don't change
 * with the filter.
 */
export type KeepDetail<Detail> = (detail: Detail) => boolean

export interface NetSalesProfit {
  readonly netRevenue: number
  /** The cost of the goods that stayed with customers. */
  readonly signedCogs: number
  readonly profit: number
  /** Percent of the revenue. */
  readonly profitRate: number
}

/** What one customer bought, or one supplier delivered; "primary" goods are those before returns. */
export interface GoodsSummary {
  readonly discountAmount: number
  readonly primaryAmount: number
  readonly primaryQuantity: number
  readonly returnAmount: number
  readonly returnQuantity: number
  readonly netAmount: number
  readonly netQuantity: number
}

/** What the overview's query sums, in whole cents and hundredths of a piece. */
export interface SalesOverviewCents {
  /**
   * Returns come in as positive sums and are subtracted by `buildSalesOverviewFromCents`. There is
   * no field for returned revenue, so the exchange revenue has to arrive net of the goods taken
   * back.
   */
  readonly orderRevenueCents: number
  readonly exchangeRevenueCents: number
  readonly orderQuantityCents: number
  readonly outQuantityCents: number
  readonly returnQuantityCents: number
  readonly orderCogsCents: number
  readonly outCogsCents: number
  readonly returnCogsCents: number
  readonly orderCount: number
}

export interface SalesOverview {
  readonly salesAmount: number
  readonly orderCount: number
  readonly totalQuantity: number
  readonly profit: number
  readonly profitRate: number
}

/**
 * Returned quantities are passed as positive numbers. Goods handed out in exchanges count as sold,
 * so 8 ordered, 3 handed out and 1 taken back give 10.
 */
export function sumNetSalesOverviewQuantity(quantities: {
  readonly orderQuantities: readonly Figure[]
  readonly outDetailQuantities: readonly Figure[]
  readonly returnDetailQuantities: readonly Figure[]
}): number {
  const { orderQuantities, outDetailQuantities, returnDetailQuantities } = quantities
  const sold = sumBy([...orderQuantities, ...outDetailQuantities], (quantity) => quantity)
  return safeSubtract(
    sold,
    sumBy(returnDetailQuantities, (quantity) => quantity),
  )
}

export function sumNetSalesQuantityFromDetails(slices: SalesDetailSlices): number {
  return sumNetSalesOverviewQuantity({
    orderQuantities: slices.orderDetails.map(quantityOf),
    outDetailQuantities: slices.outDetails.map(quantityOf),
    returnDetailQuantities: slices.returnDetails.map(quantityOf),
  })
}

/**
 * The aggregates already hold signed net quantities, so a plain sum is enough here. Subtracting
 * returns again would count them twice.
 */
export function sumNetSalesQuantityFromSkuAggregates(
  aggregates: Readonly<Record<string, { readonly quantity: number }>>,
): number {
  return sumBy(Object.values(aggregates), quantityOf)
}

export function sumNetPurchaseQuantityFromDetails(slices: PurchaseDetailSlices): number {
  return safeSubtract(
    sumBy(slices.orderDetails, quantityOf),
    sumBy(slices.returnDetails, quantityOf),
  )
}

/**
 * Joins the three numbers as given, such as "5/2/3". The net isn't derived from the other two, so
 * the caller has to keep them consistent.
 */
export function formatTradeQuantitySlashDisplay(
  outQuantity: number,
  returnQuantity: number,
  netQuantity: number,
): string {
  return [outQuantity, returnQuantity, netQuantity].join('/')
}

export function sumNetSalesRevenueFromSlices<Detail extends ReportDetailRow>(
  slices: SalesReportSlices<Detail>,
  keep: KeepDetail<Detail> = keepAll,
): number {
  // The whole slices are allocated before `keep` is applied, because a discount belongs to a
  // document and not to the filtered lines. The shares of returned lines are added, since they
  // already carry their minus sign.
  const { orderDetails, outDetails, returnDetails } = allocateSalesReportAmounts(slices)
  return sumShares([...orderDetails, ...outDetails, ...returnDetails], keep)
}

export function sumNetPurchaseRevenueFromSlices<Detail extends ReportDetailRow>(
  slices: PurchaseReportSlices<Detail>,
  keep: KeepDetail<Detail> = keepAll,
): number {
  const { orderDetails, returnDetails } = allocatePurchaseReportAmounts(slices)
  return sumShares([...orderDetails, ...returnDetails], keep)
}

/** What the returned goods were worth before any discount. */
export function sumGrossPurchaseReturnAmountFromDetails(
  returnDetails: readonly ReportDetailRow[],
): number {
  return sumBy(returnDetails, amountOf)
}

/**
 * Costs are positive on returned lines too, so they are subtracted here, unlike the revenue
 * shares, which are signed and simply added.
 */
export function sumSignedCogsFromSalesDetailSlices(slices: SalesDetailSlices): number {
  return safeSubtract(
    sumBy([...slices.orderDetails, ...slices.outDetails], detailCost),
    sumBy(slices.returnDetails, detailCost),
  )
}

export function computeNetSalesProfitFromSlices<Detail extends ReportDetailRow>(
  slices: SalesReportSlices<Detail>,
  keep: KeepDetail<Detail> = keepAll,
): NetSalesProfit {
  const netRevenue = sumNetSalesRevenueFromSlices(slices, keep)
  // Filtering before the sum is fine for costs, because a line's cost doesn't depend on its
  // neighbours. The revenue above needs the unfiltered slices, or the discounts would be spread
  // over fewer lines.
  const signedCogs = sumSignedCogsFromSalesDetailSlices({
    orderDetails: slices.orderDetails.filter(keep),
    outDetails: slices.outDetails.filter(keep),
    returnDetails: slices.returnDetails.filter(keep),
  })
  // With a net revenue of 315 and a cost of 160 the profit is 155 and the rate 49.21.
  const profit = safeSubtract(netRevenue, signedCogs)
  return { netRevenue, signedCogs, profit, profitRate: profitRate(profit, netRevenue) }
}

/** The rate of a gross profit that was computed elsewhere, against the net sales shown beside it. */
export function alignGrossProfitRateToNetSales(netSales: number, grossProfit: number): number {
  // The parameters arrive in the opposite order to the one `profitRate` takes: net sales first
  // here, profit first there.
  return profitRate(grossProfit, netSales)
}

export function computeCustomerGoodsSummaryFromSalesSlices(
  slices: SalesReportSlices,
): GoodsSummary {
  // Goods handed out in an exchange are primary goods like those of an order, so both kinds of
  // line are joined before summing.
  return summarizeGoods(
    [...slices.orderDetails, ...slices.outDetails],
    slices.returnDetails,
    allocateSalesReportAmounts(slices),
  )
}

export function computeSupplierGoodsSummaryFromPurchaseSlices(
  slices: PurchaseReportSlices,
): GoodsSummary {
  return summarizeGoods(
    slices.orderDetails,
    slices.returnDetails,
    allocatePurchaseReportAmounts(slices),
  )
}

export function buildSalesOverviewFromCents(sums: SalesOverviewCents): SalesOverview {
  // Adds while the figures are still whole cents and converts once, so no fractions build up:
  // 29000 and 2500 cents become 315.
  const salesAmount = yuan(sums.orderRevenueCents + sums.exchangeRevenueCents)
  const cost = yuan(sums.orderCogsCents + sums.outCogsCents - sums.returnCogsCents)
  const profit = safeSubtract(salesAmount, cost)
  // Quantities are held in hundredths, so the conversion for money fits them as well: 1050 becomes
  // 10.5 pieces.
  return {
    salesAmount,
    orderCount: sums.orderCount,
    totalQuantity: yuan(sums.orderQuantityCents + sums.outQuantityCents - sums.returnQuantityCents),
    profit,
    profitRate: profitRate(profit, salesAmount),
  }
}

/** What a line's goods cost; read from the line as it was written, never valued again. */
export function detailCost(detail: ReportDetailRow): number {
  // A missing quantity or unit cost counts as 0, while the stored total is handed over as it is,
  // even when absent.
  return resolveLineTotalCost({
    quantity: detail.quantity ?? 0,
    totalCost: detail.totalCost,
    unitCost: detail.unitCostSnapshot ?? 0,
  })
}

/**
 * Amounts and quantities are summed from the raw lines, before any discount; only the discount and
 * the net amount come from the allocation. The caller must therefore pass the same lines that it
 * allocated.
 */
function summarizeGoods(
  primary: readonly ReportDetailRow[],
  returned: readonly ReportDetailRow[],
  allocation: { readonly discountAmount: number; readonly netAmount: number },
): GoodsSummary {
  const primaryQuantity = sumBy(primary, quantityOf)
  const returnQuantity = sumBy(returned, quantityOf)
  return {
    discountAmount: allocation.discountAmount,
    primaryAmount: sumBy(primary, amountOf),
    primaryQuantity,
    returnAmount: sumBy(returned, amountOf),
    returnQuantity,
    netAmount: allocation.netAmount,
    netQuantity: safeSubtract(primaryQuantity, returnQuantity),
  }
}

function sumShares<Detail>(
  lines: readonly AllocatedLine<Detail>[],
  keep: KeepDetail<Detail>,
): number {
  // A rejected line adds 0 instead of being removed, which leaves the sum the same.
  return sumBy(lines, (line) => (keep(line.source) ? line.netAmount : 0))
}

/** A percentage with two decimals; without revenue there is no rate. */
function profitRate(profit: number, revenue: number): number {
  // The quotient is rounded to four decimals before it becomes a percentage: 105 of 315 gives
  // 0.3333 and then 33.33. Negative revenue, when returns outweigh sales, also yields 0, which
  // avoids a positive rate for a loss.
  return revenue > 0 ? safeMultiply(safeDivide(profit, revenue, 4), 100) : 0
}

function yuan(cents: number): number {
  return centsToYuan(asCents(cents))
}

function quantityOf(row: { readonly quantity?: Figure }): Figure {
  return row.quantity
}

function amountOf(row: { readonly amount?: Figure }): Figure {
  return row.amount
}

function keepAll(): boolean {
  return true
}
