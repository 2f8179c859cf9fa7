/**
 * Gives each line of a report its share of its document's net amount, so that any selection of lines can be summed: by
 * product, by SKU, by supplier.
 */

import { asCents, type Cents, centsToYuan, toCents } from '../../money/cents'
import { ownValue } from '../../sync/rows/ownValue'
import { groupRecords } from '../../sync/rows/recordFields'
import { type Figure, sumBy } from '../sumBy'
import { shareNetAmount } from './discountShares'

/**
 * Headers and lines both carry these two fields, and a line finds its header by nothing else.
 */
export interface ReportDocumentKey {
  readonly tenantId: string
  readonly billNo: string
}

/** A document's line; the amount is before the document's discount, the quantity in pieces. */
export interface ReportDetailRow extends ReportDocumentKey {
  /**
   * When missing it counts as 0, so the line bears no discount as long as another line on its side
   * has a positive amount.
   */
  readonly amount?: Figure
  readonly quantity?: Figure
  readonly unitCostSnapshot?: Figure
  readonly totalCost?: Figure
}

export interface SalesOrderHeader extends ReportDocumentKey {
  /**
   * Only summed for the report's total. The shares don't use it: their discount is worked out from
   * the lines and the net amount.
   */
  readonly discountAmount: number
  readonly finalAmount: number
}

export interface SalesExchangeHeader extends ReportDocumentKey {
  readonly discountAmount: number
  /** Goods handed out less goods taken back less discount; negative when the customer gets money. */
  readonly netAmount: number
}

export interface PurchaseOrderHeader extends ReportDocumentKey {
  readonly discountAmount: number
  readonly finalAmount: number
  readonly supplierId: string
  readonly supplierName: string
}

export interface PurchaseReturnHeader extends ReportDocumentKey {
  /**
   * Stated above 0 for goods sent back; the sign is turned when the return is allocated.
   */
  readonly totalAmount: number
  readonly supplierId: string
  readonly supplierName: string
}

export interface SalesDetailSlices<Detail extends ReportDetailRow = ReportDetailRow> {
  readonly orderDetails: readonly Detail[]
  /** Goods handed out in exchanges. */
  readonly outDetails: readonly Detail[]
  /** Goods taken back in exchanges. */
  readonly returnDetails: readonly Detail[]
}

export interface SalesReportSlices<Detail extends ReportDetailRow = ReportDetailRow>
  extends SalesDetailSlices<Detail> {
  readonly orders: readonly SalesOrderHeader[]
  readonly exchanges: readonly SalesExchangeHeader[]
}

export interface PurchaseDetailSlices<Detail extends ReportDetailRow = ReportDetailRow> {
  readonly orderDetails: readonly Detail[]
  readonly returnDetails: readonly Detail[]
}

export interface PurchaseReportSlices<Detail extends ReportDetailRow = ReportDetailRow>
  extends PurchaseDetailSlices<Detail> {
  readonly orders: readonly PurchaseOrderHeader[]
  readonly returns: readonly PurchaseReturnHeader[]
}

/** The share is signed: goods taken back count against their document. */
export interface AllocatedLine<Detail> {
  /**
   * The row as it was passed in, so lines can still be selected by its own fields after the
   * allocation.
   */
  readonly source: Detail
  readonly netAmount: number
}

export interface SalesReportAllocation<Detail> {
  readonly orderDetails: readonly AllocatedLine<Detail>[]
  readonly outDetails: readonly AllocatedLine<Detail>[]
  readonly returnDetails: readonly AllocatedLine<Detail>[]
  readonly discountAmount: number
  /**
   * Summed over headers, not lines. A document without lines counts here although no line carries
   * its amount, so the lines may come to less or more than this.
   */
  readonly netAmount: number
}

export interface PurchaseReportAllocation<Detail> {
  readonly orderDetails: readonly AllocatedLine<Detail>[]
  readonly returnDetails: readonly AllocatedLine<Detail>[]
  readonly discountAmount: number
  readonly netAmount: number
}

export function allocateSalesReportAmounts<Detail extends ReportDetailRow>(
  slices: SalesReportSlices<Detail>,
): SalesReportAllocation<Detail> {
  const orders = slices.orders.map((order) => netDocument(order, order.finalAmount))
  const exchanges = slices.exchanges.map((exchange) => netDocument(exchange, exchange.netAmount))
  // Orders and exchanges are allocated apart because the key doesn't tell the kind of document: an
  // order and an exchange of the same number would otherwise mix their lines.
  const sold = allocateLines(orders, slices.orderDetails, [])
  // Both sides go in together, since a discount beyond the goods handed out passes to those taken
  // back. With 200 out, 50 back and a net amount of -100, the discount is 250: the shares are 0
  // and -100.
  const exchanged = allocateLines(exchanges, slices.outDetails, slices.returnDetails)
  return {
    orderDetails: sold.delivered,
    outDetails: exchanged.delivered,
    returnDetails: exchanged.returned,
    discountAmount: sumBy([...slices.orders, ...slices.exchanges], (row) => row.discountAmount),
    netAmount: sumBy([...orders, ...exchanges], (document) => document.netAmount),
  }
}

export function allocatePurchaseReportAmounts<Detail extends ReportDetailRow>(
  slices: PurchaseReportSlices<Detail>,
): PurchaseReportAllocation<Detail> {
  const orders = slices.orders.map((order) => netDocument(order, order.finalAmount))
  // Negated because lines on the returned side get shares below 0. A total of 30 with one line of
  // 30 leaves no discount, and the line's share is -30.
  const returns = slices.returns.map((entry) => netDocument(entry, -entry.totalAmount))
  return {
    orderDetails: allocateLines(orders, slices.orderDetails, []).delivered,
    returnDetails: allocateLines(returns, [], slices.returnDetails).returned,
    discountAmount: sumBy(slices.orders, (order) => order.discountAmount),
    netAmount: sumBy([...orders, ...returns], (document) => document.netAmount),
  }
}

/** Two tenants may use the same bill number; a tenant id is a UUID and holds no bar. */
export function documentKey({ tenantId, billNo }: ReportDocumentKey): string {
  return `${tenantId}|${billNo}`
}

interface NetDocument {
  readonly key: string
  readonly netAmount: number
}

/**
 * Writable only while the shares are being set; the results expose it as a read-only
 * AllocatedLine.
 */
interface OpenLine<Detail> {
  readonly source: Detail
  netAmount: number
}

function netDocument(header: ReportDocumentKey, netAmount: number): NetDocument {
  return { key: documentKey(header), netAmount }
}

/** A line whose document is not among the headers has no part in their net amounts: its share is 0. */
function allocateLines<Detail extends ReportDetailRow>(
  documents: readonly NetDocument[],
  deliveredRows: readonly Detail[],
  returnedRows: readonly Detail[],
) {
  // Every line starts at 0 and keeps the place of its row. The groups below must hold these same
  // objects, not copies, because the shares are written into them and returned through these two
  // arrays.
  const delivered = deliveredRows.map(openLine)
  const returned = returnedRows.map(openLine)
  const deliveredOf = groupRecords(delivered, (line) => documentKey(line.source))
  const returnedOf = groupRecords(returned, (line) => documentKey(line.source))
  // Shares are worked out from the source amounts, so a second header with the same key would
  // replace the shares of the first, while the report's net amount would count both.
  for (const { key, netAmount } of documents) {
    const lines = {
      delivered: ownValue(deliveredOf, key) ?? [],
      returned: ownValue(returnedOf, key) ?? [],
    }
    // In cents, so that rounding is settled between the lines of one document. An order line of
    // 100 under a net amount of 90 goes in as 10000 and 9000, and its share comes back as 9000.
    const shares = shareNetAmount(toCents(netAmount), {
      delivered: lines.delivered.map(lineCents),
      returned: lines.returned.map(lineCents),
    })
    setShares(lines.delivered, shares.delivered)
    setShares(lines.returned, shares.returned)
  }
  return { delivered, returned }
}

function openLine<Detail>(source: Detail): OpenLine<Detail> {
  return { source, netAmount: 0 }
}

function lineCents({ source }: OpenLine<ReportDetailRow>): Cents {
  return toCents(source.amount ?? 0)
}

function setShares(lines: readonly OpenLine<unknown>[], shares: readonly Cents[]): void {
  lines.forEach((line, index) => {
    // Shares come in the order of the lines, one for each, so the fallback only satisfies the type
    // of an indexed read.
    line.netAmount = centsToYuan(shares[index] ?? asCents(0))
  })
}
