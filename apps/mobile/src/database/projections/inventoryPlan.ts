/** Brings the balances of single SKUs and products up to date. */

import { inOutStockFromCents } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../queries/chunks'
import { type DerivedRow, prepareDerivedRows } from './derivedRows'
import type { ChangedRow, PrepareOperations, ProjectionHintScope } from './engine/types'
import { LIVE_PRODUCTS_SQL, type LiveProduct, mapLiveProducts } from './inventoryVerification'
import { type LedgerEntry, ledgerEntries } from './ledgerEntries'
import { IS_LIVE_SKU, MOVED } from './liveStockSql'
import { fetchSqlRows, readRowNumber, readRowString } from './projectionRows'
import { uniqueStrings } from './unique'

/** What came into a shop and went out of it, in hundredths of a piece. */
interface Moved {
  /**
   * Shop and SKU together name one balance. The product comes along so that totals can be summed
   * without another lookup.
   */
  readonly shopId: string
  readonly productBusinessId: string
  readonly skuBusinessId: string
  /**
   * Whole hundredths add up exactly, where fractions of a piece would gather rounding noise.
   * Either side can be below zero while adjustments are summed.
   */
  readonly inCents: number
  readonly outCents: number
}

/**
 * Named SKUs are counted anew in every shop, from their movements; those that only moved are adjusted. Both
 * change the totals of their products.
 */
export async function planInventoryScopes(
  database: Database,
  tenantId: string,
  scopes: readonly ProjectionHintScope[],
  ledgerChanges: readonly ChangedRow[] = [],
): Promise<PrepareOperations> {
  // Each scope that does not name a product is taken as a SKU. The shop of a movement scope is
  // ignored, since a named SKU is counted in every shop anyway.
  const namedProducts = scopes.filter((scope) => scope.type === 'product').map(({ id }) => id)
  const namedSkus = scopes.filter((scope) => scope.type !== 'product').map(({ id }) => id)
  // A change to a product can alter which of its SKUs are live or belong to it, so they are
  // counted and not merely adjusted.
  const skusOfProducts = await fetchSkusOfProducts(database, tenantId, namedProducts)
  const countedSkus = new Set([...namedSkus, ...skusOfProducts])
  // A SKU that is counted already has its new movements in the count. Adjusting it as well would
  // give two rows for the same shop and SKU, and its product would get the stock twice.
  const entries = ledgerEntries(tenantId, ledgerChanges, 'sku_business_id').filter(
    ({ account }) => !countedSkus.has(account),
  )

  // These are the SKUs whose balances may change. The same list later keeps them out of the SKUs
  // that are taken as they stand.
  const skus = uniqueStrings([...countedSkus, ...entries.map(({ account }) => account)])
  const [counted, adjusted, balances] = await Promise.all([
    countMovements(database, tenantId, [...countedSkus]),
    adjustBalances(database, tenantId, entries),
    fetchByTenantAndFieldChunks(
      database,
      'sku_inventory_balances',
      tenantId,
      'sku_business_id',
      skus,
    ),
  ])
  const moved = [...counted, ...adjusted]
  // The old balances name products too: when a SKU has moved to another product or has nothing
  // left to count, its former product appears nowhere else, and its total would stay stale.
  const products = uniqueStrings([
    ...namedProducts,
    ...[...moved, ...balances].map(({ productBusinessId }) => productBusinessId),
  ])
  // A total needs each SKU of its product, but those outside the plan have not changed, so their
  // stored balances will do. This must wait for the product list, which depends on the reads
  // above.
  const otherSkus = await fetchOtherSkus(database, tenantId, products, skus)
  const prepareTotals = await planTotals(database, tenantId, products, [...moved, ...otherSkus])
  // Reading ends here. The returned function awaits nothing, and a SKU that sums to zero has a
  // stored balance in the call but no new row beside it.
  return () => [
    ...prepareDerivedRows(
      database,
      'sku_inventory_balances',
      ['shop_id', 'sku_business_id'],
      balances,
      moved.map((ofSku) => skuBalance(tenantId, ofSku)),
    ),
    ...prepareTotals(),
  ]
}

/** `moved` holds all SKUs of the products. */
async function planTotals(
  database: Database,
  tenantId: string,
  products: readonly string[],
  moved: readonly Moved[],
): Promise<PrepareOperations> {
  // Stored totals are fetched for each product named, live or not, so that the total of a product
  // that is gone is still compared with the new rows, where it is absent.
  const [liveProducts, balances] = await Promise.all([
    fetchLiveProducts(database, tenantId, products),
    fetchByTenantAndFieldChunks(
      database,
      'product_inventory_balances',
      tenantId,
      'product_business_id',
      products,
    ),
  ])
  const totals = productTotals(tenantId, moved, liveProducts)
  return () =>
    prepareDerivedRows(
      database,
      'product_inventory_balances',
      ['shop_id', 'product_business_id'],
      balances,
      totals,
    )
}

async function countMovements(
  database: Database,
  tenantId: string,
  skus: readonly string[],
): Promise<readonly Moved[]> {
  // Without named SKUs there is nothing to count, and the query is spared.
  if (skus.length === 0) return []
  return fetchMoved(database, COUNTED_SQL, [JSON.stringify(skus), tenantId])
}

/** The present balances with what the entries add to them. */
async function adjustBalances(
  database: Database,
  tenantId: string,
  entries: readonly LedgerEntry[],
): Promise<readonly Moved[]> {
  // A change that brings no ledger entries beyond the counted SKUs leaves nothing to adjust.
  if (entries.length === 0) return []
  const skus = uniqueStrings(entries.map(({ account }) => account))
  // The order follows the placeholders in the SQL. Entries are summed with their sign: a stored
  // 500 in and an entry of 200 in with sign -1 leave 300.
  const values = [JSON.stringify(entries), tenantId, JSON.stringify(skus), tenantId]
  return fetchMoved(database, ADJUSTED_SQL, values)
}

/** Those of the products that the plan leaves alone, as their balances have them. */
function fetchOtherSkus(
  database: Database,
  tenantId: string,
  products: readonly string[],
  skus: readonly string[],
): Promise<readonly Moved[]> {
  const values = [tenantId, JSON.stringify(products), JSON.stringify(skus)]
  return fetchMoved(database, OTHER_SKUS_SQL, values)
}

/** Values: list of SKUs, tenant. */
const COUNTED_SQL = `
  SELECT m.shop_id AS shopId, s.product_business_id AS productBusinessId,
    s.business_id AS skuBusinessId, SUM(${MOVED.inCents}) AS inCents, SUM(${MOVED.outCents}) AS outCents
  FROM json_each(?) named
  CROSS JOIN product_skus s ON s.business_id = named.value
  CROSS JOIN stock_movements m ON m.tenant_id = s.tenant_id AND m.sku_business_id = s.business_id
  WHERE +s.tenant_id = ? AND ${IS_LIVE_SKU} AND +m.is_deleted = 0
  GROUP BY m.shop_id, s.business_id
  HAVING inCents != 0 OR outCents != 0`

/**
 * Balances are stored in pieces, so they are turned back into hundredths. The rounding matters:
 * 0.29 * 100 gives 28.999999999999996, which must count as 29. The text stops before WHERE so that
 * each query can add its own condition.
 */
const BALANCES = `
  SELECT shop_id AS shopId, product_business_id AS productBusinessId, sku_business_id AS skuBusinessId,
    ROUND(total_in_quantity * 100) AS inCents, ROUND(total_out_quantity * 100) AS outCents
  FROM sku_inventory_balances`

/** Values: list of ledger entries, tenant, list of their SKUs, tenant. */
const ADJUSTED_SQL = `
  WITH m AS MATERIALIZED (
    SELECT value->>'sign' AS sign, value->>'account' AS sku, value->>'$.row.shop_id' AS shop_id,
      value->>'$.row.quantity' AS quantity, value->>'$.row.type' AS type,
      value->>'$.row.reference_type' AS reference_type
    FROM json_each(?)
  )
  SELECT shopId, productBusinessId, skuBusinessId, SUM(inCents) AS inCents, SUM(outCents) AS outCents
  FROM (
    ${BALANCES} WHERE +tenant_id = ? AND sku_business_id IN (SELECT value FROM json_each(?))
    UNION ALL
    SELECT m.shop_id, s.product_business_id, s.business_id,
      m.sign * ${MOVED.inCents}, m.sign * ${MOVED.outCents}
    FROM m CROSS JOIN product_skus s ON s.business_id = m.sku
    WHERE +s.tenant_id = ? AND ${IS_LIVE_SKU}
  )
  GROUP BY shopId, skuBusinessId
  HAVING SUM(inCents) != 0 OR SUM(outCents) != 0`

/** Values: tenant, list of products, list of SKUs to leave out. */
const OTHER_SKUS_SQL = `${BALANCES}
  WHERE +tenant_id = ? AND product_business_id IN (SELECT value FROM json_each(?))
  AND +sku_business_id NOT IN (SELECT value FROM json_each(?))`

/** Values: tenant, list of products, the same again. Also SKUs that are gone but still have a balance. */
const SKUS_OF_PRODUCTS_SQL = `
  SELECT business_id AS skuBusinessId FROM product_skus
  WHERE +tenant_id = ? AND product_business_id IN (SELECT value FROM json_each(?))
  UNION SELECT sku_business_id FROM sku_inventory_balances
  WHERE +tenant_id = ? AND product_business_id IN (SELECT value FROM json_each(?))`

/**
 * Deleted SKUs are returned as well, since neither half asks for live ones. Counting finds nothing
 * for them, which is how their old balances come to have no new row.
 */
async function fetchSkusOfProducts(
  database: Database,
  tenantId: string,
  products: readonly string[],
): Promise<readonly string[]> {
  // An empty list could match no SKU, so the database is not asked.
  if (products.length === 0) return []
  const list = JSON.stringify(products)
  // Both halves of the UNION have their own placeholders for tenant and products, hence the values
  // are passed twice.
  const rows = await fetchSqlRows(database, SKUS_OF_PRODUCTS_SQL, [tenantId, list, tenantId, list])
  return rows.map((row) => readRowString(row, 'skuBusinessId'))
}

/**
 * Serves the counted, adjusted and untouched SKUs alike, so each of these queries has to name its
 * columns exactly as they are read here.
 */
async function fetchMoved(
  database: Database,
  sql: string,
  values: readonly string[],
): Promise<readonly Moved[]> {
  const rows = await fetchSqlRows(database, sql, values)
  return rows.map((row) => ({
    shopId: readRowString(row, 'shopId'),
    productBusinessId: readRowString(row, 'productBusinessId'),
    skuBusinessId: readRowString(row, 'skuBusinessId'),
    inCents: readRowNumber(row, 'inCents'),
    outCents: readRowNumber(row, 'outCents'),
  }))
}

async function fetchLiveProducts(
  database: Database,
  tenantId: string,
  products: readonly string[],
): Promise<Readonly<Record<string, LiveProduct>>> {
  // The second condition lets SQLite use the unique index of live products.
  const named = "p.business_id IN (SELECT value FROM json_each(?)) AND p.business_id != ''"
  // The condition is simply appended, so the shared SQL must end inside its WHERE clause, call the
  // products table p and take the tenant as its one value before the list.
  const sql = `${LIVE_PRODUCTS_SQL} AND ${named}`
  return mapLiveProducts(await fetchSqlRows(database, sql, [tenantId, JSON.stringify(products)]))
}

/**
 * Turns hundredths into the pieces that are stored. The product id is kept in the row, because
 * later plans find the untouched SKUs of a product by it.
 */
function skuBalance(tenantId: string, moved: Moved): DerivedRow<'sku_inventory_balances'> {
  const { current, totalIn, totalOut } = inOutStockFromCents(moved)
  return {
    tenant_id: tenantId,
    shop_id: moved.shopId,
    sku_business_id: moved.skuBusinessId,
    product_business_id: moved.productBusinessId,
    quantity: current,
    total_in_quantity: totalIn,
    total_out_quantity: totalOut,
  }
}

/** Products that are gone have no total, nor have those whose SKUs cancel each other out. */
function productTotals(
  tenantId: string,
  moved: readonly Moved[],
  liveProducts: Readonly<Record<string, LiveProduct>>,
): readonly DerivedRow<'product_inventory_balances'>[] {
  // Shop and product make the key, so a product gets one total for each shop. SKUs with 300 and
  // 200 in at the same shop end up in one group with 500 in.
  const groups = groupBy(moved, ({ shopId, productBusinessId }) => `${shopId}:${productBusinessId}`)
  return [...groups.values()].flatMap((skus) => {
    // The rows of a group share shop and product, so the first can speak for the rest.
    const [first] = skus
    const product = first && liveProducts[first.productBusinessId]
    // The sums are taken in hundredths and converted once afterwards, so no fractions of a piece
    // are added up.
    const inCents = skus.reduce((sum, sku) => sum + sku.inCents, 0)
    const outCents = skus.reduce((sum, sku) => sum + sku.outCents, 0)
    // Both sums must be zero for the total to be dropped. With 500 in and 500 out the row stays,
    // showing a stock of 0, because the shop did have movements.
    if (!product || (inCents === 0 && outCents === 0)) return []
    const { current, totalIn, totalOut } = inOutStockFromCents({ inCents, outCents })
    // The descriptive columns are copied from the live product. A missing category becomes null,
    // as it does in a full rebuild, so that both ways lead to the same row.
    return {
      tenant_id: tenantId,
      shop_id: first.shopId,
      product_business_id: product.businessId,
      product_code: product.code,
      total_quantity: current,
      total_in_quantity: totalIn,
      total_out_quantity: totalOut,
      product_created_at: product.createdAtMs,
      category_id: product.categoryId ?? null,
      status: product.status,
    }
  })
}
