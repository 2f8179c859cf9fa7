/** What is in stock of whole products, and which products are in stock at all. */

import type { Database } from '@nozbe/watermelondb'
import {
  fetchSqlRows,
  readRowNumber,
  readRowString,
} from '../../database/projections/projectionRows'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { SqlFragment } from '../documents/listSql'
import type { ProductRow } from '../products/productRow'
import { fetchProductsByOrderedBusinessIds } from '../search/browse'
import { type CatalogueFilters, readCatalogueFilters } from '../search/scope'
import { productBalancesSql, type ShopOfTenant } from './productBalances'

export interface ProductInventorySummary {
  readonly totalInventory: number
  readonly skuCount: number
  readonly totalIn: number
  readonly totalOut: number
}

export interface InStockQuery extends ShopOfTenant {
  readonly filters?: CatalogueFilters | undefined
  /** An empty set leaves nothing; no set leaves everything. */
  readonly supplierProductIds?: ReadonlySet<string> | undefined
}

export interface InStockBrowsePage<Product> {
  readonly products: readonly Product[]
  /** What the next page's offset has to go on by. */
  readonly consumedRows: number
  readonly hasMore: boolean
}

/**
 * One object stands for every product without figures, so it must be replaced by a copy and not
 * written to.
 */
const NO_SUMMARY: ProductInventorySummary = {
  totalInventory: 0,
  skuCount: 0,
  totalIn: 0,
  totalOut: 0,
}

/** Pieces by product, for every product asked for and in that order. */
export async function queryInventoryByProductBusinessIds(
  database: Database,
  tenantId: string,
  shopId: string,
  productBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, number>> {
  const ids = uniqueNonEmptyStrings(productBusinessIds)
  const balances = await fetchBalances(database, { tenantId, shopId }, ids)
  // The map follows ids, not the rows read, so a product without a balance gets 0 and keeps its
  // place.
  return new Map(ids.map((id) => [id, balances.get(id)?.totalQuantity ?? 0]))
}

/** By product, one for each that is asked for. */
export async function queryProductInventorySummaries(
  database: Database,
  { productBusinessIds, ...shop }: ShopOfTenant & { readonly productBusinessIds: Iterable<string> },
): Promise<Readonly<Record<string, ProductInventorySummary>>> {
  const stableIds = uniqueNonEmptyStrings([...productBusinessIds])
  // Without a tenant or shop the result has no entries, whereas queryInventoryByProductBusinessIds
  // gives a 0 for each id.
  if (!shop.tenantId || !shop.shopId || stableIds.length === 0) return {}
  const ofProducts = isAnyOf('product_skus', 'product_business_id', stableIds)
  // The balances don't tell how many SKUs a product has, so these are read from their own table. A
  // product whose SKUs never moved thus still gets its skuCount.
  const [skus, balances] = await Promise.all([
    fetchFields(latestByTenant(database, 'product_skus', shop.tenantId, ofProducts), [
      'productBusinessId',
    ]),
    fetchBalances(database, shop, stableIds),
  ])
  return buildSummariesFromProjection({ stableIds, skus, balances: [...balances.values()] })
}

/**
 * Starts with zeros for every id asked for, then lays the SKU counts and the balances over them.
 */
export function buildSummariesFromProjection({
  stableIds,
  skus,
  balances,
}: {
  readonly stableIds: readonly string[]
  readonly skus: readonly { readonly productBusinessId: string }[]
  readonly balances: readonly ProductBalance[]
}): Readonly<Record<string, ProductInventorySummary>> {
  const summaries = new Map(Object.entries(buildZeroProductInventorySummaries(stableIds)))
  // Ids that were not asked for are passed over. The spread keeps the fields that a change doesn't
  // name, so counting SKUs and filling in quantities don't undo each other.
  const amend = (id: string, change: (summary: ProductInventorySummary) => object) => {
    const summary = summaries.get(id)
    if (summary) summaries.set(id, { ...summary, ...change(summary) })
  }
  for (const sku of skus) amend(sku.productBusinessId, (old) => ({ skuCount: old.skuCount + 1 }))
  // Quantities are set, not added, so there must be no more than one balance for a product;
  // fetchBalances sees to that by keying its map by product.
  for (const balance of balances) {
    amend(balance.productBusinessId, () => ({
      totalInventory: balance.totalQuantity,
      totalIn: balance.totalInQuantity,
      totalOut: balance.totalOutQuantity,
    }))
  }
  return Object.fromEntries(summaries)
}

export function buildZeroProductInventorySummaries(
  productBusinessIds: readonly string[],
): Readonly<Record<string, ProductInventorySummary>> {
  return Object.fromEntries(productBusinessIds.map((id) => [id, NO_SUMMARY]))
}

/**
 * The ids come in no set order, since the statement has no ORDER BY.
 */
export async function queryInStockProductBusinessIds(
  database: Database,
  query: InStockQuery & { readonly candidateProductBusinessIds?: ListedValues | undefined },
): Promise<readonly string[]> {
  const { supplierProductIds, candidateProductBusinessIds } = query
  // No candidates stay undefined, which sets no limit, while a list of nothing but '' becomes an
  // empty one, which finds nothing.
  const candidates =
    candidateProductBusinessIds && uniqueNonEmptyStrings(candidateProductBusinessIds)
  // With both given, only ids in both remain: candidates coat and hat with a supplier's hat, scarf
  // and sock leave hat. With a supplier alone, all of its ids pass the filter.
  const scoped = supplierProductIds
    ? (candidates ?? [...supplierProductIds]).filter((id) => supplierProductIds.has(id))
    : candidates
  const source = await inStockSql(database, query, scoped)
  if (!source) return []
  const rows = await fetchSqlRows(
    database,
    `SELECT product_business_id AS id ${source.sql}`,
    source.params,
  )
  return rows.map((row) => readRowString(row, 'id'))
}

/** The newest first. */
export async function queryInStockProductBrowseProducts(
  database: Database,
  query: InStockQuery & { readonly offset: number; readonly limit: number },
): Promise<InStockBrowsePage<ProductRow>> {
  const { supplierProductIds, offset, limit, tenantId } = query
  // A limit of 0 or less ends here without a query. An undefined set has to stay undefined, since
  // an empty list would mean no products.
  const source =
    limit > 0 && (await inStockSql(database, query, supplierProductIds && [...supplierProductIds]))
  if (!source) return { products: [], consumedRows: 0, hasMore: false }
  // One row beyond the limit tells whether there are more. The id settles the order of products
  // created at the same time; otherwise one could turn up on two pages or on none.
  const rows = await fetchSqlRows(
    database,
    `SELECT product_business_id AS id ${source.sql}
     ORDER BY product_created_at DESC, product_business_id LIMIT ? OFFSET ?`,
    [...source.params, limit + 1, offset],
  )
  const ids = rows.slice(0, limit).map((row) => readRowString(row, 'id'))
  // This may find fewer products than ids, as a balance can outlive its product.
  const products = await fetchProductsByOrderedBusinessIds({ database, tenantId }, ids)
  // Counts the rows read, not the products found. If the offset went on by the products alone, the
  // next page would repeat rows.
  const page = { products, consumedRows: ids.length, hasMore: rows.length > limit }
  // With a limit of 3 and b deleted among a, b, c, d, e, the first round reads a, b, c and finds
  // two products. The next starts at offset 3 with limit 1 and brings d, so 4 rows are consumed.
  // Each further round moves the offset on by a full limit, so the calls come to an end.
  const missing = ids.length - products.length
  if (missing === 0 || !page.hasMore) return page
  // Others take the places of products that were deleted a moment ago.
  const next = { ...query, offset: offset + ids.length, limit: missing }
  const rest = await queryInStockProductBrowseProducts(database, next)
  return {
    products: [...products, ...rest.products],
    consumedRows: page.consumedRows + rest.consumedRows,
    hasMore: rest.hasMore,
  }
}

/** "FROM … WHERE …", or nothing when no product can be meant. */
export async function inStockSql(
  database: Database,
  { tenantId, shopId, filters = {} }: InStockQuery,
  productBusinessIds?: readonly string[],
): Promise<SqlFragment | undefined> {
  // An empty list means no products, but undefined means all of the shop, so the two must not be
  // mixed up.
  if (!tenantId || !shopId || productBusinessIds?.length === 0) return undefined
  const balances = await productBalancesSql(database, { tenantId, shopId }, productBusinessIds)
  const { statuses, categoryIds } = readCatalogueFilters(filters)
  // The params have to follow the question marks in the text: those of the balances in FROM, then
  // the status, then the categories as one JSON list. Products at 0 or below are not in stock.
  return {
    sql: `FROM ${balances.sql} WHERE total_quantity > 0
      ${statuses.length > 0 ? 'AND status = ?' : ''}
      ${categoryIds.length > 0 ? 'AND category_id IN (SELECT value FROM json_each(?))' : ''}`,
    params: [
      ...balances.params,
      ...statuses,
      ...(categoryIds.length > 0 ? [JSON.stringify(categoryIds)] : []),
    ],
  }
}

interface ProductBalance {
  readonly productBusinessId: string
  readonly totalQuantity: number
  readonly totalInQuantity: number
  readonly totalOutQuantity: number
}

/**
 * Products without a balance are missing from the map, and callers put in the zeros. An empty list
 * of ids returns before productBalancesSql.
 */
async function fetchBalances(
  database: Database,
  shop: ShopOfTenant,
  ids: readonly string[],
): Promise<ReadonlyMap<string, ProductBalance>> {
  if (!shop.tenantId || !shop.shopId || ids.length === 0) return new Map()
  const { sql, params } = await productBalancesSql(database, shop, ids)
  const rows = await fetchSqlRows(database, `SELECT * FROM ${sql}`, params)
  // Columns are read by name, so it does no harm that the projection table has others, such as
  // tenant_id and shop_id.
  return new Map(
    rows.map((row) => {
      const productBusinessId = readRowString(row, 'product_business_id')
      const balance = {
        productBusinessId,
        totalQuantity: readRowNumber(row, 'total_quantity'),
        totalInQuantity: readRowNumber(row, 'total_in_quantity'),
        totalOutQuantity: readRowNumber(row, 'total_out_quantity'),
      }
      return [productBusinessId, balance]
    }),
  )
}
