/** How many pieces of a product a shop has sold in all: with orders and exchanges, less what came back. */

import { businessDocumentStateSql } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { databaseSupportsUnsafeSqlQuery } from '../../database/instance'
import {
  fetchSqlRows,
  readRowNumber,
  readRowString,
  type SqlRow,
} from '../../database/projections/projectionRows'
import { readEffectiveRowsByField } from '../../database/queries/effectiveRows'
import { BusinessReadContext } from '../../queries/readContext'
import type { ShopOfTenant } from '../../queries/stock/productBalances'

/**
 * The total is the sum of the values in bySku, so a SKU below 0 lowers it: 4 of one SKU and -1 of
 * another give a total of 3.
 */
export interface ProductSalesQuantity {
  readonly total: number
  /** By SKU business id; below 0 where more came back than was sold. */
  readonly bySku: ReadonlyMap<string, number>
}

export interface ProductOfShop extends ShopOfTenant {
  readonly productBusinessId: string
}

interface SkuQuantity {
  readonly skuBusinessId: string
  readonly quantity: number
}

/**
 * Three partial results that the merge turns into one figure. A SKU may occur many times within a
 * slice, since the row reader hands over single lines and not sums.
 */
interface SalesQuantitySlices {
  readonly sales: readonly SkuQuantity[]
  readonly returns: readonly SkuQuantity[]
  readonly outs: readonly SkuQuantity[]
}

/**
 * One shared object for the cases where there is nothing to ask. Its map is handed to many
 * callers, so none of them may write to it.
 */
export const EMPTY_PRODUCT_SALES_QUANTITY: ProductSalesQuantity = { total: 0, bySku: new Map() }

/**
 * These statements are built once when the module loads. That works above the definition of
 * sliceSql because function declarations are hoisted.
 */
const PRODUCT_SALES_QTY_SALES_SQL = sliceSql('sales_order_details', 'sales_orders')
const PRODUCT_SALES_QTY_OUT_SQL = sliceSql('sales_exchange_out_details', 'sales_exchanges')
const PRODUCT_SALES_QTY_RETURN_SQL = sliceSql('sales_exchange_return_details', 'sales_exchanges')

/** `reads` is a read that the caller is in the middle of. */
export async function fetchProductSalesQuantity(
  database: Database,
  product: ProductOfShop,
  reads?: BusinessReadContext,
): Promise<ProductSalesQuantity> {
  // Comes before the check for blank ids, so a caller's context is checked even when nothing is
  // read afterwards.
  reads?.assertActive(database)
  const { tenantId, shopId, productBusinessId } = product
  if (!tenantId || !shopId || !productBusinessId) return EMPTY_PRODUCT_SALES_QUANTITY
  // Both readers answer the same three slices. The SQL one leaves the adding up per SKU to the
  // database, the other loads rows and leaves it to the merge.
  const readSlices = databaseSupportsUnsafeSqlQuery(database) ? sumInSql : sumRows
  const context = reads ?? new BusinessReadContext(database)
  // The three slices are read inside one consistent read, because they are set off against each
  // other: a sale from one moment and its return from another would give a figure that was never
  // true.
  return mergeProductSalesQuantitySlices(
    await context.withConsistentRead(() => readSlices(database, product)),
  )
}

/**
 * Names each column in two spellings. Rows whose SKU id comes out blank are dropped, since their
 * quantity could not be put under any SKU.
 */
export function mapProductSalesQuantityRawRows(rows: readonly SqlRow[]): readonly SkuQuantity[] {
  return rows
    .map((row) => ({
      skuBusinessId: readRowString(row, 'skuBusinessId', 'sku_business_id'),
      quantity: readRowNumber(row, 'quantity', 'qty'),
    }))
    .filter(({ skuBusinessId }) => skuBusinessId !== '')
}

function mergeProductSalesQuantitySlices({
  sales,
  returns,
  outs,
}: SalesQuantitySlices): ProductSalesQuantity {
  const bySku = new Map<string, number>()
  // Starts a SKU at 0 when it is first met and applies the change line by line, so repeated SKUs
  // add up. Sold 5, given out in exchange 1 and returned 2 makes 5 + 1 - 2 = 4; a SKU with nothing
  // but a return of 1 ends at -1.
  const count = (rows: readonly SkuQuantity[], change: typeof safeSubtract) => {
    for (const { skuBusinessId, quantity } of rows) {
      if (skuBusinessId) bySku.set(skuBusinessId, change(bySku.get(skuBusinessId) ?? 0, quantity))
    }
  }
  count(sales, safeAdd)
  count(outs, safeAdd)
  count(returns, safeSubtract)
  return { total: safeAdd(...bySku.values()), bySku }
}

/** Values: tenant, product, shop. An order that was settled has several headers, of which one is current. */
function sliceSql(detailTable: string, headerTable: string): string {
  // Both sides are narrowed to the latest row that is not deleted. Without that on the header, a
  // line of 4 pieces whose bill has three headers would be joined three times and summed as 12.
  // The shop is tested on the header, and the tenant is part of the join, because the join
  // otherwise rests on the bill number alone.
  return `SELECT d.sku_business_id AS skuBusinessId, SUM(d.quantity) AS quantity
    FROM ${detailTable} d
    JOIN ${headerTable} h ON h.tenant_id = d.tenant_id AND h.bill_no = d.bill_no
    WHERE d.tenant_id = ? AND d.product_business_id = ? AND d.is_latest = 1 AND d.is_deleted = 0
      AND h.is_latest = 1 AND h.is_deleted = 0 AND ${businessDocumentStateSql('h')} AND h.shop_id = ?
    GROUP BY d.sku_business_id`
}

async function sumInSql(
  database: Database,
  { tenantId, productBusinessId, shopId }: ProductOfShop,
): Promise<SalesQuantitySlices> {
  // The values must stay in the order of the question marks in sliceSql: tenant, product, shop.
  // All three are strings, so a swap would compile and match the wrong rows.
  const read = async (sql: string) =>
    mapProductSalesQuantityRawRows(
      await fetchSqlRows(database, sql, [tenantId, productBusinessId, shopId]),
    )
  const [sales, returns, outs] = await Promise.all([
    read(PRODUCT_SALES_QTY_SALES_SQL),
    read(PRODUCT_SALES_QTY_RETURN_SQL),
    read(PRODUCT_SALES_QTY_OUT_SQL),
  ])
  return { sales, returns, outs }
}

async function sumRows(database: Database, product: ProductOfShop): Promise<SalesQuantitySlices> {
  const [sales, returns, outs] = await Promise.all([
    readSoldLines(database, product, 'sales_order_details', 'sales_orders'),
    readSoldLines(database, product, 'sales_exchange_return_details', 'sales_exchanges'),
    readSoldLines(database, product, 'sales_exchange_out_details', 'sales_exchanges'),
  ])
  return { sales, returns, outs }
}

async function readSoldLines(
  database: Database,
  { tenantId, productBusinessId, shopId }: ProductOfShop,
  detailTable:
    | 'sales_order_details'
    | 'sales_exchange_return_details'
    | 'sales_exchange_out_details',
  headerTable: 'sales_orders' | 'sales_exchanges',
): Promise<readonly SkuQuantity[]> {
  // Lines are looked up by product first, which keeps the second read down to the bills in which
  // this product occurs.
  const lines = await readEffectiveRowsByField(database, {
    table: detailTable,
    tenantId,
    field: 'product_business_id',
    values: [productBusinessId],
  })
  // The shop is asked of the header here, as in the SQL, so a bill of another shop finds no header
  // and its lines fall away below.
  const headers = await readEffectiveRowsByField(database, {
    table: headerTable,
    tenantId,
    field: 'bill_no',
    values: lines.map(({ billNo }) => billNo),
    clauses: [Q.where('shop_id', shopId)],
  })
  // A set of bill numbers, and not a join: a line is kept once however many headers carry its
  // number.
  const billsOfShop = new Set(headers.map(({ billNo }) => billNo))
  return lines.filter(({ billNo }) => billsOfShop.has(billNo))
}
