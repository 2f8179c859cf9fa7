/*
 * Nets purchases against returns for each supplier. Discounts are first shared out over the lines;
 * each line then finds its header through the document key, and the header tells which supplier's
 * row it goes to. Orders are processed before returns, so suppliers met only through returns come
 * last.
 */
import { safeAdd, safeSubtract } from '../../money/cents'
import {
  allocatePurchaseReportAmounts,
  documentKey,
  type PurchaseReportSlices,
  type ReportDetailRow,
  type ReportDocumentKey,
} from './allocation'
import type { KeepDetail } from './metrics'

export interface SupplierPurchaseRow {
  readonly supplierId: string
  /** As the first document of the period has it; `names.ts` puts in the current one. */
  readonly supplierName: string
  readonly purchaseAmount: number
  readonly purchaseQuantity: number
  readonly orderCount: number
}

interface SupplierHeader extends ReportDocumentKey {
  readonly supplierId: string
  readonly supplierName: string
}

/** What was bought from each supplier less what went back; suppliers in the order they are met. */
export function buildSupplierPurchaseRankingFromDetailSlices<Detail extends ReportDetailRow>(
  slices: PurchaseReportSlices<Detail>,
  keep: KeepDetail<Detail> = () => true,
): readonly SupplierPurchaseRow[] {
  const { orderDetails, returnDetails } = allocatePurchaseReportAmounts(slices)
  const orderOf = headersByKey(slices.orders)
  const returnOf = headersByKey(slices.returns)
  const rows = new Map<string, SupplierPurchaseRow>()
  // Lives across all order lines, so an order with three kept lines raises the count by 1.
  const countedOrders = new Set<string>()

  for (const { source, netAmount } of orderDetails) {
    const order = orderOf.get(documentKey(source))
    // A line whose header isn't among the slices is skipped, as no supplier can be named for it.
    // An order counts only once one of its lines is kept.
    if (!order || !keep(source)) continue
    const row = rows.get(order.supplierId) ?? emptyRow(order)
    const orderKey = `${order.supplierId}|${order.billNo}`
    rows.set(order.supplierId, {
      ...row,
      purchaseAmount: safeAdd(row.purchaseAmount, netAmount),
      purchaseQuantity: safeAdd(row.purchaseQuantity, source.quantity ?? 0),
      orderCount: row.orderCount + (countedOrders.has(orderKey) ? 0 : 1),
    })
    countedOrders.add(orderKey)
  }
  for (const { source, netAmount } of returnDetails) {
    const purchaseReturn = returnOf.get(documentKey(source))
    if (!purchaseReturn || !keep(source)) continue
    const row = rows.get(purchaseReturn.supplierId) ?? emptyRow(purchaseReturn)
    // The share of a returned line is already negative and is added, but its quantity is positive
    // and has to be subtracted. The order count stays, so a supplier with returns alone shows
    // negative figures and 0 orders.
    rows.set(purchaseReturn.supplierId, {
      ...row,
      purchaseAmount: safeAdd(row.purchaseAmount, netAmount),
      purchaseQuantity: safeSubtract(row.purchaseQuantity, source.quantity ?? 0),
    })
  }
  return [...rows.values()]
}

/**
 * If two headers share a key, the later one wins.
 */
function headersByKey<Header extends SupplierHeader>(headers: readonly Header[]) {
  return new Map(headers.map((header) => [documentKey(header), header]))
}

function emptyRow({ supplierId, supplierName }: SupplierHeader): SupplierPurchaseRow {
  return { supplierId, supplierName, purchaseAmount: 0, purchaseQuantity: 0, orderCount: 0 }
}
