import type { SalesDetailRow } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { groupBy } from '../../database/projections/groupBy'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import { activeHeaderWhere, type SalesScope } from './salesScopeSql'
import { SOLD_HEADER_SQL, SOLD_LINE_SQL, type SoldOrder } from './salesSlices'
import { type StaffDocument, toStaffDocument } from './staffDocuments'

/** Some of the rows behind a report, which may have as many as a year has sales. */
export interface ReportPage {
  readonly sortBy: 'date' | 'amount'
  readonly offset: number
  readonly limit: number
}

/** The greatest or the newest first. */
export const REPORT_PAGE_ORDER: Readonly<Record<ReportPage['sortBy'], string>> = {
  date: 'h.bill_date DESC, h.bill_no DESC',
  amount: 'h.final_amount DESC, h.bill_date DESC, h.bill_no DESC',
}

/** Sales with what their goods cost. */
export function readSalesOrders(
  database: Database,
  scope: SalesScope,
  { sortBy, offset, limit }: ReportPage,
): Promise<readonly StaffDocument[]> {
  const headers = activeHeaderWhere('h', scope)
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const orders = await fetchSqlRows<SoldOrder>(
      database,
      `SELECT h.final_amount AS finalAmount, ${SOLD_HEADER_SQL} FROM sales_orders h
       WHERE ${headers.sql} ORDER BY ${REPORT_PAGE_ORDER[sortBy]} LIMIT ? OFFSET ?`,
      [...headers.params, limit, offset],
    )
    const lines = await fetchSqlRows<SalesDetailRow>(
      database,
      `SELECT ${SOLD_LINE_SQL} FROM sales_order_details d
       WHERE +d.tenant_id = ? AND +d.is_latest = 1 AND +d.is_deleted = 0
         AND d.bill_no IN (SELECT value FROM json_each(?))`,
      [scope.tenantId, JSON.stringify(orders.map(({ billNo }) => billNo))],
    )
    const linesOf = groupBy(lines, ({ billNo }) => billNo)
    return orders.map((order) =>
      toStaffDocument('sales_order', order, order.finalAmount, linesOf.get(order.billNo)),
    )
  })
}
