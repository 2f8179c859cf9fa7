/** What was bought: the figures of a time, the suppliers behind them, and the orders one by one. */

import {
  applySupplierMasterNamesToRanking,
  getOrderUnpaid,
  type SupplierPurchaseRow,
} from '@corvane/shared/ledger'
import { safeAdd, sqlRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { readOpenAmounts } from '../documents/openAmounts'
import { fetchNames } from '../products/names'
import type { PurchaseScope } from './purchaseSlices'
import { type ReportPage, reportPageSql } from './salesOrders'
import { activeHeaderWhere } from './salesScopeSql'

export interface PurchaseReport {
  /** Less what went back to suppliers, like the quantity. */
  readonly netAmount: number
  readonly netQuantity: number
  /**
   * Counts purchase orders only: a return lowers the amount and the quantity but not this number.
   */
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
  readonly owedAmount: number
}

/**
 * Reads the suppliers first, since the ids found in the bills decide which names are fetched. The
 * totals are then added up from the same supplier rows that are handed out, so the heading always
 * agrees with the list.
 */
export async function readPurchaseReport(
  database: Database,
  scope: PurchaseScope,
): Promise<PurchaseReport> {
  const found = await readSuppliers(database, scope)
  const ids = found.map(({ supplierId }) => supplierId)
  const names = await fetchNames(database, 'suppliers', scope.tenantId, ids)
  const suppliers = applySupplierMasterNamesToRanking(found, Object.fromEntries(names))
  // Starts from 0, so a period without purchases gives zeros and an empty list.
  const total = (figure: 'purchaseAmount' | 'purchaseQuantity' | 'orderCount') =>
    suppliers.reduce((sum, supplier) => safeAdd(sum, supplier[figure]), 0)
  return {
    netAmount: total('purchaseAmount'),
    netQuantity: total('purchaseQuantity'),
    orderCount: total('orderCount'),
    suppliers,
  }
}

/**
 * Returns one page of purchase orders, without returns, each with what is still owed on it. The
 * page's SQL stands at the end of the statement, so its params follow those of the filter.
 */
export async function readPurchaseOrders(
  database: Database,
  scope: PurchaseScope,
  page: ReportPage,
): Promise<readonly PurchaseReportOrder[]> {
  const { sql, params } = activeHeaderWhere('h', scope)
  const cut = reportPageSql(page)
  const orders = await fetchSqlRows<Omit<PurchaseReportOrder, 'owedAmount'>>(
    database,
    `SELECT h.id, h.bill_no AS billNo, h.bill_date AS billDate, h.supplier_name AS supplierName,
       h.total_amount AS totalAmount, h.total_quantity AS totalQuantity,
       h.paid_amount AS paidAmount, h.final_amount AS finalAmount
     FROM purchase_orders h WHERE ${sql} ${cut.sql}`,
    [...params, ...cut.params],
  )
  const billNos = orders.map(({ billNo }) => billNo)
  const accounts = { tenantId: scope.tenantId, partnerType: 'supplier' } as const
  // Asked once for the whole page, so the number of queries does not grow with the number of
  // orders.
  const openAmounts = await readOpenAmounts(database, accounts, billNos)
  // An open amount of 0 is kept as 0. Only an order without an entry falls back to what its own
  // figures say is unpaid.
  return orders.map((order) => {
    return { ...order, owedAmount: openAmounts.get(order.billNo) ?? getOrderUnpaid(order) }
  })
}

/** Added up by the database: a year of a big shop has more lines than a phone should hold. */
function readSuppliers(
  database: Database,
  scope: PurchaseScope,
): Promise<readonly SupplierPurchaseRow[]> {
  const { sql: inForce, params } = activeHeaderWhere('h', scope)
  // Builds one half of the union, with one row per document: signed cents, signed hundredths of a
  // quantity, and 1 for an order or 0 for a return. An order of 100 yuan with 5 pieces and a
  // return of 20 with 1 piece add up to 8000 cents, 400 hundredths and 1 order, so 80 yuan and 4
  // pieces. COALESCE makes a bill without lines count as 0 instead of NULL.
  const documents = (table: string, lines: string, sign: '+' | '-', amount: string) => `
    SELECT h.supplier_id, h.supplier_name, ${sign}${sqlRoundHalfUpCents(`h.${amount}`)} AS cents,
      ${sign}(SELECT COALESCE(SUM(${sqlRoundHalfUpCents('d.quantity')}), 0) FROM ${lines} d
        WHERE d.bill_no = h.bill_no AND +d.tenant_id = h.tenant_id
          AND +d.is_latest = 1 AND +d.is_deleted = 0) AS hundredths,
      ${sign === '+' ? 1 : 0} AS orders
    FROM ${table} h WHERE ${inForce}`
  // The header condition stands in both halves of the union, so its params are bound twice. MAX
  // picks one name when bills of a supplier carry different ones. A supplier with returns only
  // gets negative figures and an order count of 0.
  return fetchSqlRows<SupplierPurchaseRow>(
    database,
    `SELECT supplier_id AS supplierId, MAX(supplier_name) AS supplierName, SUM(orders) AS orderCount,
       ${sqlSumUnitsFromCents('SUM(cents)')} AS purchaseAmount,
       ${sqlSumUnitsFromCents('SUM(hundredths)')} AS purchaseQuantity
     FROM (${documents('purchase_orders', 'purchase_order_details', '+', 'final_amount')}
       UNION ALL ${documents('purchase_returns', 'purchase_return_details', '-', 'total_amount')})
     GROUP BY supplier_id`,
    [...params, ...params],
  )
}
