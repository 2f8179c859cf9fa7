/** What sold best: each SKU with its figures, its stock of today and what the catalogue calls it. */

import { UNCATEGORIZED_CATEGORY_NAME } from '@corvane/shared/catalog'
import { resolveSupplierDisplayName } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { enrichPartnerProducts } from '../partners/partnerDocuments'
import { fetchNames } from '../products/names'
import { queryInventoryBySkuBusinessIds } from '../stock/balances'
import { loadSkuDescriptorsByBusinessIds } from './readers'
import { buildSalesRankingSql, type RankedSales, type RankingCut } from './salesRankingSql'
import type { SalesScope } from './salesScopeSql'
import { groupBySpuSalesItems, rankSales, type SalesMetric, type SpuSales } from './spuGroups'

/**
 * The SQL gives the documents as one joined string; here they become a set, so the field is
 * replaced.
 */
export interface SalesRankingRow extends Omit<RankedSales, 'documentKeys'> {
  readonly categoryName: string
  /** Pieces in the shop of the report; 0 without a shop. */
  readonly inventory: number
  readonly documentKeys: ReadonlySet<string>
}

interface ProductRow {
  readonly productBusinessId: string
}

/** By SKU, or by the colour and size on the line where a product has only one SKU. */
export async function getScopedProductSalesRanking(
  database: Database,
  scope: SalesScope,
  metric?: SalesMetric,
  limit?: number,
): Promise<readonly SalesRankingRow[]> {
  // The SQL may give more rows than the limit, because all that are level with the last one come
  // along. With a limit of 1 and two SKUs at 5 pieces both arrive; only now, under their codes of
  // today, can it be settled which stays. Without a limit, slice keeps everything.
  const rows = await fetchSkuSales(database, scope, { metric, limit, of: 'SKUs' })
  return rankSales(rows, metric).slice(0, limit)
}

/** The products that sold best, each with its SKUs. */
export async function getProductSalesRanking(
  database: Database,
  scope: SalesScope,
  metric?: SalesMetric,
  limit?: number,
): Promise<readonly SpuSales<Omit<SalesRankingRow, 'documentKeys'>>[]> {
  // The limit counts products here, not SKUs. Each product that gets in brings all its sold SKUs,
  // otherwise its totals would be too low after grouping.
  const rows = await fetchSkuSales(database, scope, { metric, limit, of: 'products' })
  return groupBySpuSalesItems(rows, metric).slice(0, limit)
}

/** What these products sold, in no order. Those that sold nothing are not among them. */
export async function getSalesOfProducts(
  database: Database,
  scope: SalesScope,
  productBusinessIds: readonly string[],
): Promise<readonly SpuSales<Omit<SalesRankingRow, 'documentKeys'>>[]> {
  // An empty list of ids still counts as a filter and finds nothing; it does not mean all
  // products.
  return groupBySpuSalesItems(
    await fetchSkuSales(database, scope, { of: 'products', productBusinessIds }),
  )
}

/** Under their codes and categories of today. */
export async function enrichProductIdentifiers<
  Row extends ProductRow & {
    readonly productCode: string
    readonly categoryName?: string | undefined
  },
>(
  database: Database,
  tenantId: string,
  rows: readonly Row[],
): Promise<readonly (Row & { readonly categoryName: string })[]> {
  // Only a missing category gets the fallback name; an empty one stays as it is.
  const named = await enrichPartnerProducts(database, tenantId, rows)
  return named.map((row) => ({
    ...row,
    categoryName: row.categoryName ?? UNCATEGORIZED_CATEGORY_NAME,
  }))
}

/** The supplier marked as usual, else the first; null for a product that nobody supplies. */
export async function attachPreferredSupplierNames<Row extends ProductRow>(
  database: Database,
  rows: readonly Row[],
  tenantId: string,
): Promise<readonly (Row & { readonly supplierName: string | null })[]> {
  const ofProducts = isAnyOf('product_suppliers', 'product_business_id', rows.map(productOf))
  // The order of these links is the choice itself: default ones first, then the oldest. Below, the
  // first link of each product is taken, so changing the sort changes the supplier shown.
  const links = await fetchFields(
    latestByTenant(
      database,
      'product_suppliers',
      tenantId,
      ofProducts,
      Q.sortBy('is_default', Q.desc),
      Q.sortBy('created_at', Q.asc),
    ),
    ['productBusinessId', 'supplierId'],
  )
  const supplierIds = links.map(({ supplierId }) => supplierId)
  const names = await fetchNames(database, 'suppliers', tenantId, supplierIds)
  const linksByProduct = groupBy(links, productOf)
  return rows.map((row) => {
    const [link] = linksByProduct.get(row.productBusinessId) ?? []
    // Two cases stay apart: no link gives null, while a link whose supplier has no name goes
    // through the resolver and gets its placeholder.
    return {
      ...row,
      supplierName: link ? resolveSupplierDisplayName('', names.get(link.supplierId)) : null,
    }
  })
}

/** The stock of all SKUs of a product, sold or not. */
export async function attachSpuInventoryTotals<
  Row extends ProductRow & { readonly inventory: number },
>(
  database: Database,
  rows: readonly Row[],
  tenantId: string,
  shopId: string | undefined,
): Promise<readonly Row[]> {
  // With no shop or no product id there is nothing to look up, so the rows go back untouched and
  // no query runs.
  if (!shopId || uniqueNonEmptyStrings(rows.map(productOf)).length === 0) return rows
  const ofProducts = isAnyOf('product_skus', 'product_business_id', rows.map(productOf))
  // SKUs are taken from the catalogue and not from the sales, so that those without a sale count
  // too.
  const skus = await fetchFields(latestByTenant(database, 'product_skus', tenantId, ofProducts), [
    'businessId',
    'productBusinessId',
  ])
  const skuIds = skus.map(({ businessId }) => businessId)
  const stock = await queryInventoryBySkuBusinessIds(database, tenantId, shopId, skuIds)
  const products = groupBy(skus, productOf)
  return rows.map((row) => {
    const own = products.get(row.productBusinessId)
    // A product without SKUs keeps the stock it came with.
    if (!own) return row
    // A SKU without a balance counts as 0. The sum takes the place of the row's earlier stock,
    // which may have covered only the SKUs that were sold.
    return { ...row, inventory: safeAdd(...own.map((sku) => stock.get(sku.businessId) ?? 0)) }
  })
}

/**
 * Joins the figures from SQL with stock and names, for all three rankings above. The rows come
 * back unranked and perhaps above the limit, so callers sort and cut them.
 */
async function fetchSkuSales(
  database: Database,
  scope: SalesScope,
  cut: RankingCut,
): Promise<readonly SalesRankingRow[]> {
  const { tenantId, shopId = '' } = scope
  const { sql, params } = buildSalesRankingSql(scope, cut)
  const sales = await fetchSqlRows<RankedSales>(database, sql, params)
  // Lines may lack their product or SKU text. Only those rows need their descriptors, which keeps
  // the second lookup small.
  const incomplete = sales.filter((row) => !row.productBusinessId || !row.sku).map(skuOf)
  // Both lookups need only the ids from the sales, so they can run side by side.
  const [stock, descriptors] = await Promise.all([
    queryInventoryBySkuBusinessIds(database, tenantId, shopId, sales.map(skuOf)),
    loadSkuDescriptorsByBusinessIds(database, tenantId, incomplete),
  ])
  const rows = sales.map((row) => {
    const descriptor = descriptors.get(row.skuBusinessId)
    // What the line says goes first, and the descriptor fills the gaps. An empty string counts as
    // a gap too, hence || and not ??. A document appears once for each of its lines, so
    // "SO-1,SO-1" becomes a set of one.
    return {
      ...row,
      productBusinessId: row.productBusinessId || (descriptor?.productBusinessId ?? ''),
      sku: row.sku || (descriptor?.sku ?? ''),
      inventory: stock.get(row.skuBusinessId) ?? 0,
      documentKeys: new Set(row.documentKeys.split(',')),
    }
  })
  return enrichProductIdentifiers(database, tenantId, rows)
}

function skuOf({ skuBusinessId }: { readonly skuBusinessId: string }): string {
  return skuBusinessId
}

function productOf({ productBusinessId }: ProductRow): string {
  return productBusinessId
}
