import type {
  SalesDetailRow,
  SalesExchangeHeader,
  SalesOrderHeader,
  SalesReportSlices,
  SummedSales,
} from '@corvane/shared/ledger'
import { sqlRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import {
  activeHeaderWhere,
  type Discounts,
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

export interface SoldOrder extends SalesOrderHeader, SoldDocument {}

export interface SoldExchange extends SalesExchangeHeader, SoldDocument {
  readonly outTotalAmount: number
}

export interface SalesSlices extends SalesReportSlices<SalesDetailRow> {
  readonly orders: readonly SoldOrder[]
  readonly exchanges: readonly SoldExchange[]
}

/**
 * The documents of a sales report with their lines, all from one state of the database. A year has a hundred
 * thousand lines, so they are read without making records.
 */
export function loadSalesReportSlicesFromLocalDb(
  database: Database,
  scope: SalesScope,
  {
    context = new BusinessReadContext(database),
    ordersOnly,
  }: { readonly context?: BusinessReadContext; readonly ordersOnly?: Discounts } = {},
): Promise<SalesSlices> {
  return context.withConsistentRead(async () => {
    const headers = activeHeaderWhere('h', scope)
    const orderHeaders = activeHeaderWhere('h', scope, ordersOnly)
    const [orders, exchanges, orderDetails, outDetails, returnDetails] = await Promise.all([
      fetchSqlRows<SoldOrder>(
        database,
        `SELECT h.final_amount AS finalAmount, ${HEADER} FROM sales_orders h WHERE ${orderHeaders.sql}`,
        orderHeaders.params,
      ),
      fetchSqlRows<SoldExchange>(
        database,
        `SELECT h.net_amount AS netAmount, h.out_total_amount AS outTotalAmount, ${HEADER} FROM sales_exchanges h WHERE ${headers.sql}`,
        headers.params,
      ),
      fetchLines(database, 'order', scope, ordersOnly),
      fetchLines(database, 'out', scope),
      fetchLines(database, 'return', scope),
    ])
    return { orders, exchanges, orderDetails, outDetails, returnDetails }
  })
}

/** Most sales have no discount. Their lines are added up by SQLite, by SKU and by the colour and size on them. */
export function fetchSummedSales(
  database: Database,
  scope: SalesScope,
): Promise<readonly SummedSales[]> {
  const { sql, params } = detailWhere('order', scope, 'without discount')
  const cost = `CASE WHEN d.total_cost IS NULL
    THEN ${sqlRoundHalfUpCents('(COALESCE(d.unit_cost_snapshot, 0) * d.quantity)')}
    ELSE ${sqlRoundHalfUpCents('d.total_cost')} END`
  return fetchSqlRows<SummedSales>(
    database,
    `SELECT d.sku_business_id AS skuBusinessId, d.product_business_id AS productBusinessId,
       d.product_code AS productCode, d.sku, d.color_name AS colorName, d.size_name AS sizeName,
       SUM(d.quantity) AS quantity,
       ${sqlSumUnitsFromCents(`SUM(${sqlRoundHalfUpCents('d.amount')})`)} AS salesAmount,
       ${sqlSumUnitsFromCents(`SUM(${cost})`)} AS costAmount,
       GROUP_CONCAT(d.bill_no) AS billNos
     FROM sales_order_details d WHERE ${sql}
     GROUP BY d.sku_business_id, d.color_name, d.size_name`,
    params,
  )
}

const HEADER = `h.tenant_id AS tenantId, h.bill_no AS billNo, h.bill_date AS billDate,
  h.discount_amount AS discountAmount, h.id, h.customer_id AS customerId,
  h.customer_name AS customerName`

const LINE = `d.tenant_id AS tenantId, d.bill_no AS billNo, d.sku_business_id AS skuBusinessId,
  d.product_business_id AS productBusinessId, d.product_code AS productCode, d.sku,
  d.color_name AS colorName, d.size_name AS sizeName, d.quantity, d.amount,
  d.unit_cost_snapshot AS unitCostSnapshot, d.total_cost AS totalCost`

function fetchLines(
  database: Database,
  family: SalesFamily,
  scope: SalesScope,
  ordersOnly?: Discounts,
) {
  const { sql, params } = detailWhere(family, scope, ordersOnly)
  const exchange = family === 'order' ? '' : ', d.exchange_id AS exchangeId'
  return fetchSqlRows<SalesDetailRow>(
    database,
    `SELECT ${LINE}${exchange} FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d WHERE ${sql}`,
    params,
  )
}
