/*
 * Sums up one customer's trade in a single SQL statement over orders, exchanges and returned
 * lines. The sums stay in cents until the one row of the answer is turned into yuan and a date.
 */
import { reportSqlHeaderNetCents } from '@corvane/shared/ledger'
import { asCents, centsToYuan, sqlRoundHalfUpCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowNumber } from '../../database/projections/projectionRows'
import {
  activeHeaderWhere,
  detailWhere,
  SALES_DETAIL_TABLE_BY_FAMILY,
  type SalesScope,
} from './salesScopeSql'

/** Amounts in yuan, less discounts. */
export interface CustomerGoodsSummary {
  readonly orderCount: number
  readonly netAmount: number
  /** What came back, at what it had been sold for. */
  readonly returnAmount: number
  readonly lastOrderDate: Date | null
}

export interface CustomerSalesReportService {
  readonly getCustomerGoodsSummary: (
    tenantId: string,
    scope: Omit<SalesScope, 'tenantId'> & { readonly customerId: string },
  ) => Promise<CustomerGoodsSummary>
}

/**
 * What one customer bought and brought back. SQLite adds it up: all sales without a name are those of one customer,
 * and there are tens of thousands of them.
 */
export function createCustomerSalesReportService(database: Database): CustomerSalesReportService {
  return {
    async getCustomerGoodsSummary(tenantId, scope) {
      const { sql, params } = summarySql({ tenantId, ...scope })
      const [sums = {}] = await fetchSqlRows(database, sql, params)
      const read = (column: string) => readRowNumber(sums, column)
      // Without orders MAX gives NULL, and a value not above 0 becomes null instead of a day in
      // 1970.
      const lastDate = read('lastDate')
      // Returns are shown beside the net amount, not taken off it: orders of 10000 cents,
      // exchanges of 2500 and returns of 3000 give 125 and 30 yuan.
      return {
        orderCount: read('orderCount'),
        netAmount: centsToYuan(asCents(read('orderCents') + read('exchangeCents'))),
        returnAmount: centsToYuan(asCents(read('returnCents'))),
        lastOrderDate: lastDate > 0 ? new Date(lastDate) : null,
      }
    },
  }
}

function summarySql(scope: SalesScope) {
  // One condition serves both orders and exchanges, because inside the subquery `h` names the
  // exchange and hides the outer order.
  const headers = activeHeaderWhere('h', scope)
  const returned = detailWhere('return', scope)
  // Values are bound in the order of the question marks in the text: exchanges, returned lines,
  // then orders. Moving a subquery means moving its params.
  return {
    sql: `SELECT COUNT(*) AS orderCount, MAX(h.bill_date) AS lastDate,
        SUM(${reportSqlHeaderNetCents('order')}) AS orderCents,
        (SELECT SUM(${reportSqlHeaderNetCents('exchange')}) FROM sales_exchanges h
          WHERE ${headers.sql}) AS exchangeCents,
        (SELECT SUM(${sqlRoundHalfUpCents('d.amount')}) FROM ${SALES_DETAIL_TABLE_BY_FAMILY.return} d
          WHERE ${returned.sql}) AS returnCents
      FROM sales_orders h WHERE ${headers.sql}`,
    params: [...headers.params, ...returned.params, ...headers.params],
  }
}
