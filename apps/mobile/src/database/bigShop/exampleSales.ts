/*
 * Builds the rows of new sales in memory from rows that the database already holds, and writes
 * nothing itself. One partly paid order is the pattern for each sale, together with its first
 * stock movement, its flows and its receipts, while the sale lines come from a query over all
 * orders. A bill number made for each sale ties its rows in the five tables together.
 */
import { generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, type SqlRow } from '../projections/projectionRows'

/** The rows that one sale writes, by table. */
export type SaleRows = Readonly<Record<string, readonly SqlRow[]>>

const LINES = 10

/**
 * Sales still to be written: of ten lines each, to a customer who pays half. They are made of old ones. The
 * first line of each may sell `firstSku`.
 */
export async function exampleSales(
  database: Database,
  count: number,
  firstSku?: string,
): Promise<readonly SaleRows[]> {
  const [order] = await fetchSqlRows(
    database,
    "select * from sales_orders where status = 'partial' limit 1",
    [],
  )
  const rowsOfOrder = (table: string) =>
    fetchSqlRows(database, `select * from ${table} where reference_no = ?`, [
      String(order?.bill_no),
    ])
  const [movement] = await rowsOfOrder('stock_movements')
  const flows = await rowsOfOrder('partner_ar_flows')
  const receipts = await rowsOfOrder('receipts')
  const lines = await fetchSqlRows(
    database,
    'select * from sales_order_details order by id limit ?',
    [count * LINES],
  )

  return Array.from({ length: count }, (_, index) => {
    const billNo = `SO${generateId()}`
    const shop = { shop_id: order?.shop_id }
    const [first, ...others] = lines.slice(index * LINES, (index + 1) * LINES)
    const sold = [{ ...first, ...(firstSku && { sku_business_id: firstSku }) }, ...others]
    return {
      sales_orders: [newRow(order, { bill_no: billNo })],
      sales_order_details: sold.map((line) => newRow(line, { ...shop, bill_no: billNo })),
      stock_movements: sold.map(({ sku, sku_business_id, quantity }) =>
        newRow(movement, {
          sku,
          sku_business_id,
          quantity: -Number(quantity),
          reference_no: billNo,
        }),
      ),
      partner_ar_flows: flows.map((flow) => newRow(flow, { reference_no: billNo })),
      receipts: receipts.map((receipt) => newRow(receipt, { reference_no: billNo })),
    }
  })
}

/**
 * `id` and `_status` come last, so neither the copied row nor `changes` can keep an old id. An
 * undefined `row` adds no fields.
 */
function newRow(row: SqlRow | undefined, changes: SqlRow): SqlRow {
  return { ...row, ...changes, id: generateId(), _status: 'created' }
}
