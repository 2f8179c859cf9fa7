/** What sold best: each SKU with its figures, its stock of today and what the catalogue calls it. */

import {
  collectSalesSkuAggregates as aggregateSales,
  type SalesSkuAggregate,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { groupBy } from '../../database/projections/groupBy'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { enrichPartnerProducts } from '../partners/documents'
import { fetchNames } from '../products/names'
import { BusinessReadContext } from '../readContext'
import { queryInventoryBySkuBusinessIds } from '../stock/balances'
import { loadSkuDescriptorsByBusinessIds } from './readers'
import type { SalesScope } from './salesScopeSql'
import { fetchSummedSales, loadSalesReportSlicesFromLocalDb } from './salesSlices'
import { keepFirst, rankSales, type SalesMetric } from './spuGroups'

export interface SalesRankingRow {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName: string
  readonly sku: string
  /** Pieces in the shop of the report; 0 without a shop. */
  readonly inventory: number
  readonly quantity: number
  readonly outQuantity: number
  readonly returnQuantity: number
  readonly salesAmount: number
  readonly profit: number
  readonly documentKeys: ReadonlySet<string>
}

interface ProductRow {
  readonly productBusinessId: string
}

/** By SKU, or by the colour and size on the line where a product has only one SKU. */
export async function collectSalesSkuAggregates(
  database: Database,
  scope: SalesScope,
): Promise<Readonly<Record<string, SalesSkuAggregate>>> {
  const { tenantId } = scope
  const context = new BusinessReadContext(database)
  const [summedSales, slices] = await context.withConsistentRead(() =>
    Promise.all([
      fetchSummedSales(database, scope),
      loadSalesReportSlicesFromLocalDb(database, scope, { context, ordersOnly: 'with discount' }),
    ]),
  )
  const { orderDetails, outDetails, returnDetails } = slices
  const lines = [...summedSales, ...orderDetails, ...outDetails, ...returnDetails]
  const incomplete = lines.filter((line) => !line.productBusinessId || !line.sku)
  const incompleteIds = incomplete.map(({ skuBusinessId }) => skuBusinessId)
  const skuDescriptors = await loadSkuDescriptorsByBusinessIds(database, tenantId, incompleteIds)
  return aggregateSales({
    ...slices,
    summedSales,
    skuDescriptors: Object.fromEntries(skuDescriptors),
    productSpecModeMap: await fetchSingleSkuProducts(database, tenantId),
  })
}

/** With a limit only what may be among the first is looked up in the catalogue. */
export async function getScopedProductSalesRanking(
  database: Database,
  scope: SalesScope,
  metric?: SalesMetric,
  limit?: number,
): Promise<readonly SalesRankingRow[]> {
  const { tenantId, shopId = '' } = scope
  const aggregates = Object.values(await collectSalesSkuAggregates(database, scope))
  const sold = aggregates.map((aggregate) => ({
    ...aggregate,
    profit: safeSubtract(aggregate.salesAmount, aggregate.costAmount),
  }))
  const first = keepFirst(sold, metric, limit)
  const skuIds = first.map(({ skuBusinessId }) => skuBusinessId)
  const stock = await queryInventoryBySkuBusinessIds(database, tenantId, shopId, skuIds)
  const rows = first.map((row) => ({
    skuBusinessId: row.skuBusinessId,
    productBusinessId: row.productBusinessId,
    productCode: row.productCode,
    sku: row.sku,
    inventory: stock.get(row.skuBusinessId) ?? 0,
    quantity: row.quantity,
    outQuantity: row.outQuantity,
    returnQuantity: row.returnQuantity,
    salesAmount: row.salesAmount,
    profit: row.profit,
    documentKeys: row.documentKeys,
  }))
  return rankSales(await enrichProductIdentifiers(database, tenantId, rows), metric).slice(0, limit)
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
  const named = await enrichPartnerProducts(database, tenantId, rows)
  return named.map((row) => ({ ...row, categoryName: row.categoryName ?? '未分类' }))
}

/** The supplier marked as usual, else the first; null for a product that nobody supplies. */
export async function attachPreferredSupplierNames<Row extends ProductRow>(
  database: Database,
  rows: readonly Row[],
  tenantId: string,
): Promise<readonly (Row & { readonly supplierName: string | null })[]> {
  const ofProducts = isAnyOf('product_suppliers', 'product_business_id', rows.map(productOf))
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
    return { ...row, supplierName: link ? names.get(link.supplierId) || '未知供应商' : null }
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
  if (!shopId || uniqueNonEmptyStrings(rows.map(productOf)).length === 0) return rows
  const ofProducts = isAnyOf('product_skus', 'product_business_id', rows.map(productOf))
  const skus = await fetchFields(latestByTenant(database, 'product_skus', tenantId, ofProducts), [
    'businessId',
    'productBusinessId',
  ])
  const skuIds = skus.map(({ businessId }) => businessId)
  const stock = await queryInventoryBySkuBusinessIds(database, tenantId, shopId, skuIds)
  const products = groupBy(skus, productOf)
  return rows.map((row) => {
    const own = products.get(row.productBusinessId)
    if (!own) return row
    return { ...row, inventory: safeAdd(...own.map((sku) => stock.get(sku.businessId) ?? 0)) }
  })
}

/** The only ones whose lines tell SKUs apart. */
async function fetchSingleSkuProducts(
  database: Database,
  tenantId: string,
): Promise<Readonly<Record<string, string>>> {
  const isSingle = Q.where('spec_mode', 'single')
  const products = latestByTenant(database, 'products', tenantId, isSingle)
  const rows = await fetchFields(products, ['businessId', 'specMode'])
  return Object.fromEntries(rows.map(({ businessId, specMode }) => [businessId, specMode]))
}

function productOf({ productBusinessId }: ProductRow): string {
  return productBusinessId
}
