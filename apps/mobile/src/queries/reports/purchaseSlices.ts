/*
 * Loads the orders and returns of a purchase report together with their lines, as four flat lists.
 * Two local helpers build the queries around one shared header condition, so lines are picked by
 * the same scope as their headers. Matching lines to headers is left to the caller, by tenant and
 * bill number.
 */
import type {
  PurchaseOrderHeader,
  PurchaseReportSlices,
  PurchaseReturnHeader,
  ReportDetailRow,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import type { ReportPeriod } from './readers'
import { activeHeaderWhere } from './salesScopeSql'

export interface PurchaseScope extends ReportPeriod {
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly supplierId?: string | undefined
}

export interface BoughtLine extends ReportDetailRow {
  readonly productBusinessId: string
  readonly productCode: string
}

/** The documents of a purchase report with their lines, all from one state of the database. */
export function loadPurchaseReportSlicesFromLocalDb(
  database: Database,
  scope: PurchaseScope,
): Promise<PurchaseReportSlices<BoughtLine>> {
  const { sql: headers, params } = activeHeaderWhere('h', scope)
  const fetchHeaders = <Row>(table: string, amounts: string) =>
    fetchSqlRows<Row>(
      database,
      `SELECT h.tenant_id AS tenantId, h.bill_no AS billNo, h.supplier_id AS supplierId,
         h.supplier_name AS supplierName, ${amounts} FROM ${table} h WHERE ${headers}`,
      params,
    )
  // The unary plus keeps SQLite from using an index on those columns, which leaves the bill number
  // to find the lines. The tenant is bound first because its question mark stands before those of
  // the subquery. `rowid` settles the order of lines with equal `sort_order`.
  const fetchLines = (table: string, headerTable: string) =>
    fetchSqlRows<BoughtLine>(
      database,
      `SELECT d.tenant_id AS tenantId, d.bill_no AS billNo, d.product_code AS productCode,
         d.product_business_id AS productBusinessId, d.quantity, d.amount
       FROM ${table} d WHERE +d.tenant_id = ? AND +d.is_latest = 1 AND +d.is_deleted = 0
         AND d.bill_no IN (SELECT h.bill_no FROM ${headerTable} h WHERE ${headers})
       ORDER BY d.sort_order, d.rowid`,
      [scope.tenantId, ...params],
    )
  // The queries must be started inside this callback; started earlier, they would not be covered
  // by the consistent read.
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const [orders, returns, orderDetails, returnDetails] = await Promise.all([
      fetchHeaders<PurchaseOrderHeader>(
        'purchase_orders',
        'h.discount_amount AS discountAmount, h.final_amount AS finalAmount',
      ),
      fetchHeaders<PurchaseReturnHeader>('purchase_returns', 'h.total_amount AS totalAmount'),
      fetchLines('purchase_order_details', 'purchase_orders'),
      fetchLines('purchase_return_details', 'purchase_returns'),
    ])
    return { orders, returns, orderDetails, returnDetails }
  })
}
