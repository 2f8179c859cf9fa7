import type { SalesDetailRow } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import type { SqlFragment } from '../documents/listSql'
import { BusinessReadContext } from '../readContext'
import { activeHeaderWhere, type SalesScope } from './salesScopeSql'
import { type ReportedSale, SOLD_HEADER_SQL, SOLD_LINE_SQL } from './salesSlices'
import { type StaffDocument, toStaffDocument } from './staffDocuments'

/** Some of the rows behind a report, which may have as many as a year has sales. */
export interface ReportPage {
  readonly sortBy: 'date' | 'amount'
  /** The last row of the page before. By its place, not its number: a colleague may sell something meanwhile. */
  readonly after?: ReportPlace | undefined
  readonly limit: number
}

export interface ReportPlace {
  readonly amount: number
  readonly billDate: Date | number
  readonly billNo: string
}

/** " AND … ORDER BY … LIMIT ?", the greatest or the newest first. */
export function reportPageSql({ sortBy, after, limit }: ReportPage): SqlFragment {
  const columns = ['h.bill_date', 'h.bill_no']
  if (sortBy === 'amount') columns.unshift('h.final_amount')
  const place = after ? [after.amount, Number(after.billDate), after.billNo] : []
  const values = place.slice(-columns.length)
  const isAfter = after ? `AND (${columns.join()}) < (${columns.map(() => '?').join()})` : ''
  const order = columns.map((column) => `${column} DESC`).join()
  return { sql: ` ${isAfter} ORDER BY ${order} LIMIT ?`, params: [...values, limit] }
}

/** Sales with what their goods cost. */
export function readSalesOrders(
  database: Database,
  scope: SalesScope,
  page: ReportPage,
): Promise<readonly StaffDocument[]> {
  const headers = activeHeaderWhere('h', scope)
  const cut = reportPageSql(page)
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const orders = await fetchSqlRows<ReportedSale>(
      database,
      `SELECT h.final_amount AS finalAmount, ${SOLD_HEADER_SQL} FROM sales_orders h
       WHERE ${headers.sql} ${cut.sql}`,
      [...headers.params, ...cut.params],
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
