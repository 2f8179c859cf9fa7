/*
 * Reads the headers and lines of sales and exchanges that a report covers, as plain rows. One
 * scope goes into both the header and the line conditions, so lines arrive only for documents that
 * are in the report as well. Five queries run within one consistent read, and their results are
 * handed on as they are, with nothing added up here. The column lists are exported, and their
 * aliases must match the fields of the row types, since the rows are not converted.
 */
import type {
  SalesDetailRow,
  SalesExchangeHeader,
  SalesOrderHeader,
  SalesReportSlices,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import {
  activeHeaderWhere,
  detailWhere,
  SALES_DETAIL_TABLE_BY_FAMILY,
  type SalesFamily,
  type SalesScope,
} from './salesScopeSql'

interface SoldDocument {
  readonly id: string
  readonly billDate: number
  readonly customerId: string | null
  readonly customerName: string | null
}

export interface ReportedSale extends SalesOrderHeader, SoldDocument {}

export interface ReportedExchange extends SalesExchangeHeader, SoldDocument {
  readonly outTotalAmount: number
}

/**
 * Narrows the shared slices to headers that also carry id, date and customer.
 */
export interface SalesSlices extends SalesReportSlices<SalesDetailRow> {
  readonly orders: readonly ReportedSale[]
  readonly exchanges: readonly ReportedExchange[]
}

/**
 * The documents of a sales report with their lines, all from one state of the database. A year has a hundred
 * thousand lines, so they are read without making records.
 */
export function loadSalesReportSlicesFromLocalDb(
  database: Database,
  scope: SalesScope,
): Promise<SalesSlices> {
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const headers = activeHeaderWhere('h', scope)
    // The table must be called "h", the alias for which both the conditions and the column list
    // are written.
    const fetchHeaders = <Row>(table: string, amounts: string) =>
      fetchSqlRows<Row>(
        database,
        `SELECT ${amounts}, ${SOLD_HEADER_SQL} FROM ${table} h WHERE ${headers.sql}`,
        headers.params,
      )
    // Exchanges are read once, though they have two sets of lines: those handed out and those
    // taken back share one header.
    const [orders, exchanges, orderDetails, outDetails, returnDetails] = await Promise.all([
      fetchHeaders<ReportedSale>('sales_orders', 'h.final_amount AS finalAmount'),
      fetchHeaders<ReportedExchange>(
        'sales_exchanges',
        'h.net_amount AS netAmount, h.out_total_amount AS outTotalAmount',
      ),
      fetchLines(database, 'order', scope),
      fetchLines(database, 'out', scope),
      fetchLines(database, 'return', scope),
    ])
    return { orders, exchanges, orderDetails, outDetails, returnDetails }
  })
}

/** Of a sale or an exchange. */
export const SOLD_HEADER_SQL = `h.tenant_id AS tenantId, h.bill_no AS billNo, h.bill_date AS billDate,
  h.discount_amount AS discountAmount, h.id, h.customer_id AS customerId,
  h.customer_name AS customerName`

/**
 * Columns without an alias, such as quantity and amount, already bear the name of their field.
 */
export const SOLD_LINE_SQL = `d.tenant_id AS tenantId, d.bill_no AS billNo, d.sku_business_id AS skuBusinessId,
  d.product_business_id AS productBusinessId, d.product_code AS productCode, d.sku,
  d.color_name AS colorName, d.size_name AS sizeName, d.quantity, d.amount,
  d.unit_cost_snapshot AS unitCostSnapshot, d.total_cost AS totalCost`

/** In their order on the document, by which the cents of a discount are shared out everywhere. */
function fetchLines(database: Database, family: SalesFamily, scope: SalesScope) {
  const { sql, params } = detailWhere(family, scope)
  // Only the lines of exchanges are asked for the id of their exchange.
  const exchange = family === 'order' ? '' : ', d.exchange_id AS exchangeId'
  // The rowid settles lines with an equal sort order, so that they do not change places between
  // two reads.
  return fetchSqlRows<SalesDetailRow>(
    database,
    `SELECT ${SOLD_LINE_SQL}${exchange} FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d WHERE ${sql}
     ORDER BY d.sort_order, d.rowid`,
    params,
  )
}
