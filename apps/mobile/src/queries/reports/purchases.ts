/** What was bought: the figures of a time, the suppliers behind them, and the orders one by one. */

import {
  applySupplierMasterNamesToRanking,
  buildSupplierPurchaseRankingFromDetailSlices,
  type SupplierPurchaseRow,
  sumNetPurchaseQuantityFromDetails,
  sumNetPurchaseRevenueFromSlices,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { fetchNames } from '../products/names'
import { loadPurchaseReportSlicesFromLocalDb, type PurchaseScope } from './purchaseSlices'
import { REPORT_PAGE_ORDER, type ReportPage } from './salesOrders'
import { activeHeaderWhere } from './salesScopeSql'

export interface PurchaseReport {
  /** Less what went back to suppliers, like the quantity. */
  readonly netAmount: number
  readonly netQuantity: number
  readonly orderCount: number
  readonly suppliers: readonly SupplierPurchaseRow[]
}

export interface PurchaseReportOrder {
  readonly id: string
  readonly billNo: string
  readonly billDate: number
  readonly supplierName: string
  readonly totalAmount: number
  readonly totalQuantity: number
  readonly paidAmount: number
  readonly finalAmount: number
}

export async function readPurchaseReport(
  database: Database,
  scope: PurchaseScope,
): Promise<PurchaseReport> {
  const slices = await loadPurchaseReportSlicesFromLocalDb(database, scope)
  const suppliers = buildSupplierPurchaseRankingFromDetailSlices(slices)
  const ids = suppliers.map(({ supplierId }) => supplierId)
  const names = await fetchNames(database, 'suppliers', scope.tenantId, ids)
  return {
    netAmount: sumNetPurchaseRevenueFromSlices(slices),
    netQuantity: sumNetPurchaseQuantityFromDetails(slices),
    orderCount: slices.orders.length,
    suppliers: applySupplierMasterNamesToRanking(suppliers, Object.fromEntries(names)),
  }
}

export function readPurchaseOrders(
  database: Database,
  scope: PurchaseScope,
  { sortBy, offset, limit }: ReportPage,
): Promise<readonly PurchaseReportOrder[]> {
  const { sql, params } = activeHeaderWhere('h', scope)
  return fetchSqlRows<PurchaseReportOrder>(
    database,
    `SELECT h.id, h.bill_no AS billNo, h.bill_date AS billDate, h.supplier_name AS supplierName,
       h.total_amount AS totalAmount, h.total_quantity AS totalQuantity,
       h.paid_amount AS paidAmount, h.final_amount AS finalAmount
     FROM purchase_orders h WHERE ${sql} ORDER BY ${REPORT_PAGE_ORDER[sortBy]} LIMIT ? OFFSET ?`,
    [...params, limit, offset],
  )
}
