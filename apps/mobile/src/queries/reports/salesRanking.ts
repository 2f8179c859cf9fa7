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
import { queryInventoryBySkuBusinessIds } from '../stock/balances'
import { loadSkuDescriptorsByBusinessIds, loadSpecModeMap } from './readers'
import type { SalesScope } from './salesScopeSql'
import { loadSalesReportSlicesFromLocalDb, type SalesSlices } from './salesSlices'
import { rankSales, type SalesMetric } from './spuGroups'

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
  return aggregateSlices(
    database,
    scope.tenantId,
    await loadSalesReportSlicesFromLocalDb(database, scope),
  )
}

export async function getScopedProductSalesRanking(
  database: Database,
  scope: SalesScope,
  metric?: SalesMetric,
  limit?: number,
): Promise<readonly SalesRankingRow[]> {
  const { tenantId, shopId = '' } = scope
  const aggregates = Object.values(await collectSalesSkuAggregates(database, scope))
  const skuIds = aggregates.map(({ skuBusinessId }) => skuBusinessId)
  const stock = await queryInventoryBySkuBusinessIds(database, tenantId, shopId, skuIds)
  const rows = aggregates.map(({ salesAmount, costAmount, ...aggregate }) => ({
    skuBusinessId: aggregate.skuBusinessId,
    productBusinessId: aggregate.productBusinessId,
    productCode: aggregate.productCode,
    sku: aggregate.sku,
    inventory: stock.get(aggregate.skuBusinessId) ?? 0,
    quantity: aggregate.quantity,
    outQuantity: aggregate.outQuantity,
    returnQuantity: aggregate.returnQuantity,
    salesAmount,
    profit: safeSubtract(salesAmount, costAmount),
    documentKeys: aggregate.documentKeys,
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

async function aggregateSlices(database: Database, tenantId: string, slices: SalesSlices) {
  const lines = [...slices.orderDetails, ...slices.outDetails, ...slices.returnDetails]
  const skuIds = uniqueNonEmptyStrings(lines.map(({ skuBusinessId }) => skuBusinessId))
  const skuDescriptors = await loadSkuDescriptorsByBusinessIds(database, tenantId, skuIds)
  const productIds = uniqueNonEmptyStrings([
    ...lines.map(({ productBusinessId }) => productBusinessId),
    ...[...skuDescriptors.values()].map(productOf),
  ])
  const specModes = await loadSpecModeMap(database, tenantId, productIds)
  return aggregateSales({
    ...slices,
    skuDescriptors: Object.fromEntries(skuDescriptors),
    productSpecModeMap: Object.fromEntries(specModes),
  })
}

function productOf({ productBusinessId }: ProductRow): string {
  return productBusinessId
}
