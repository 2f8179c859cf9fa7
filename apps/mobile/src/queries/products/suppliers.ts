/** Who supplies a product, and what each supplier asks for it and for its SKUs. */

import { resolveSupplierDisplayName } from '@corvane/shared/ledger'
import { readExplicitPrice } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { uniqueBy } from '../../database/projections/unique'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { fetchNames } from './names'
import type { ProductSearchContext } from './productRow'
import {
  type ProductSupplierPrice,
  refreshPurchasePriceSummaries,
  type SearchProduct,
} from './searchProduct'

/**
 * Both supplier fields are missing where no supplier was given. The comparison price is null if
 * neither the supplier's price nor the usual cost is known.
 */
export interface ComparisonPrice {
  readonly supplierId?: string | undefined
  readonly supplierPrice?: number | undefined
  /** The supplier's price, else what the product usually costs. */
  readonly comparisonPrice: number | null
}

/** Two devices may each have entered the supplier's price: the newer one holds. */
const NEWEST_FIRST = [Q.sortBy('last_modified', Q.desc), Q.sortBy('business_id', Q.asc)]

/** Names all suppliers of each product, and prices the SKUs as the given one does. */
export async function enrichWithSupplierInfo(
  { database, tenantId }: ProductSearchContext,
  products: readonly SearchProduct[],
  supplierId: string | undefined,
): Promise<readonly SearchProduct[]> {
  const ids = products.map(({ productBusinessId }) => productBusinessId)
  // Without a single product id there is nothing to look up, and the products go back without
  // supplier fields.
  if (uniqueNonEmptyStrings(ids).length === 0) return products
  // Oldest link first, with the business id for ties, because the first link names the product's
  // main supplier. The price maps below sort the other way, newest first.
  const links = await fetchFields(
    latestByTenant(
      database,
      'product_suppliers',
      tenantId,
      isAnyOf('product_suppliers', 'product_business_id', ids),
      Q.sortBy('created_at', Q.asc),
      Q.sortBy('business_id', Q.asc),
    ),
    ['productBusinessId', 'supplierId', 'supplierPrice'],
  )
  const supplierIds = links.map((link) => link.supplierId)
  // A supplier without a row, or one that has given up its name, is missing from this map; the
  // display name then falls back to a general one such as 未知供应商.
  const names = await fetchNames(database, 'suppliers', tenantId, supplierIds)
  // The grouping has to keep the order of the links, or another supplier would become the first.
  const linksByProduct = groupBy(links, (link) => link.productBusinessId)
  const supplied = products.map((product) => {
    // A stored 0 or null is handed on as undefined, so that it reads as no price and not as goods
    // for free.
    const allSuppliers = (linksByProduct.get(product.productBusinessId) ?? []).map((link) => ({
      id: link.supplierId,
      name: resolveSupplierDisplayName('', names.get(link.supplierId)),
      price: readExplicitPrice(link.supplierPrice || undefined),
    }))
    // A product without links gets an empty id and an empty list, which tells it from one whose
    // suppliers were not asked for.
    return refreshPurchasePriceSummaries({
      ...product,
      supplierId: allSuppliers[0]?.id ?? '',
      supplierName: describeSuppliers(allSuppliers),
      allSuppliers,
    })
  })
  // The given supplier matters only here, for the SKUs; the names above cover all suppliers.
  return attachSkuSupplierPrices(database, tenantId, supplied, supplierId)
}

/** What the lines of a purchase slip are compared with. */
export async function attachOcrComparisonPrice(
  { database, tenantId }: ProductSearchContext,
  products: readonly SearchProduct[],
  supplierId: string | undefined,
): Promise<readonly (SearchProduct & ComparisonPrice)[]> {
  // Without a supplier the usual cost is all there is to compare with, and the SKUs stay as they
  // are.
  if (!supplierId) {
    return products.map((product) => ({ ...product, comparisonPrice: product.costPrice }))
  }
  const productBusinessIds = products.map(({ productBusinessId }) => productBusinessId)
  const supplier = { database, tenantId, supplierId }
  const prices = await fetchProductSupplierPriceMap({ ...supplier, productBusinessIds })
  const compared = products.map((product) => {
    const supplierPrice = prices.get(product.productBusinessId)
    // With a usual cost of 60, a supplier who asks 41 gives 41, and one who names no price gives
    // 60. The map holds no zeros, so a stored 0 also leads to the usual cost.
    const comparisonPrice = supplierPrice ?? product.costPrice
    return { ...product, supplierId, supplierPrice, comparisonPrice }
  })
  return attachSkuSupplierPrices(database, tenantId, compared, supplierId)
}

/** A SKU for which the supplier asks nothing of its own keeps its price. */
export async function attachSkuSupplierPrices<Row extends Pick<SearchProduct, 'skus'>>(
  database: Database,
  tenantId: string,
  products: readonly Row[],
  supplierId: string | undefined,
): Promise<readonly Row[]> {
  if (!supplierId) return products
  // The SKUs of all products go into one query, not one for each product.
  const skuBusinessIds = products.flatMap(({ skus }) => skus.map(({ id }) => id))
  const prices = await fetchSkuSupplierPriceMap({ database, tenantId, supplierId, skuBusinessIds })
  // Nothing to change, so the caller gets the same array back; otherwise the products and their
  // SKUs are copied, not altered.
  if (prices.size === 0) return products
  return products.map((product) => ({
    ...product,
    skus: product.skus.map((sku) => ({
      ...sku,
      supplierPrice: prices.get(sku.id) ?? sku.supplierPrice,
    })),
  }))
}

interface SupplierOfTenant {
  readonly database: Database
  readonly tenantId: string
  readonly supplierId: string
}

/** What the supplier asks for products as a whole, by product. */
export async function fetchProductSupplierPriceMap({
  productBusinessIds,
  ...supplier
}: SupplierOfTenant & { readonly productBusinessIds: ListedValues }): Promise<
  ReadonlyMap<string, number>
> {
  const links = linksOf(supplier, 'product_suppliers', 'product_business_id', productBusinessIds)
  const rows = await fetchFields(links, ['productBusinessId', 'supplierPrice'])
  return newestPrices(rows, (link) => link.productBusinessId)
}

/** By SKU. */
export async function fetchSkuSupplierPriceMap({
  skuBusinessIds,
  ...supplier
}: SupplierOfTenant & { readonly skuBusinessIds: ListedValues }): Promise<
  ReadonlyMap<string, number>
> {
  const links = linksOf(supplier, 'product_sku_suppliers', 'sku_business_id', skuBusinessIds)
  const rows = await fetchFields(links, ['skuBusinessId', 'supplierPrice'])
  return newestPrices(rows, (link) => link.skuBusinessId)
}

/**
 * The latest links between one supplier and the given ids, newest first as newestPrices needs
 * them. The column has to be the one in which that table holds these ids.
 */
function linksOf<Table extends 'product_suppliers' | 'product_sku_suppliers'>(
  { database, tenantId, supplierId }: SupplierOfTenant,
  table: Table,
  column: string,
  ids: ListedValues,
) {
  const isWanted = [isAnyOf(table, column, ids), Q.where('supplier_id', supplierId)]
  return latestByTenant(database, table, tenantId, ...isWanted, ...NEWEST_FIRST)
}

/**
 * Takes the first link of each id and does not look at dates itself, so the rows must come in
 * sorted.
 */
function newestPrices<Link extends { readonly supplierPrice: number | null }>(
  newestFirst: readonly Link[],
  idOf: (link: Link) => string,
): ReadonlyMap<string, number> {
  // Links are made unique before those without a price are dropped: if the newest holds 0 and an
  // older one 30, the id gets no entry, not 30.
  return new Map(
    uniqueBy(newestFirst, idOf).flatMap((link) =>
      // A link that names no price is stored with 0.
      link.supplierPrice ? [[idOf(link), link.supplierPrice]] : [],
    ),
  )
}

/**
 * The number includes the supplier that is named: 甲 with two others reads 甲 等3个供应商.
 */
function describeSuppliers(suppliers: readonly ProductSupplierPrice[]): string {
  const [first] = suppliers
  if (!first) return '未关联供应商'
  return suppliers.length === 1 ? first.name : `${first.name} 等${suppliers.length}个供应商`
}
