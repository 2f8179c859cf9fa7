/** What a purchase tells about the goods: what they cost now, and what this supplier asks for them. */

import { areCatalogPricesEqual, firstExplicitCatalogPrice } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import {
  type Product,
  type ProductSku,
  type ProductSkuSupplier,
  type ProductSupplier,
  recordsOf,
} from '../../database/models'
import { setFields } from '../../database/recordClass'
import { assertProductSkuSupplierParentIntegrityPreflight } from '../../services/sync/mutations/supplierLinkCheck'
import type { MaterializedItem } from '../submitLine'
import { isBoughtSince, type Purchases } from './purchasesOfGoods'
import type { StoredGoods } from './storedGoods'
import { buildSupplierLinkQuoteFromPersistPrice, supplierLinkQuoteChanged } from './supplierLinks'
import { firstVersion, prepareNextVersion } from './versions'

export interface PurchasedGoods {
  readonly tenantId: string
  readonly supplierId: string
  readonly lines: readonly MaterializedItem[]
}

/** Changes of rows that other parts of the purchase change too: each row is prepared once. */
export interface CatalogChanges {
  /** By business id. */
  readonly products: Map<string, Partial<Product>>
  readonly skus: Map<string, Partial<ProductSku>>
}

/** The server takes no price of goods that it doesn't find. SKUs that are created now go there with it. */
export async function assertSuppliable(
  database: Database,
  { skus }: StoredGoods,
  { tenantId, supplierId, lines }: PurchasedGoods,
): Promise<void> {
  const stored = new Set(skus.map(({ businessId }) => businessId))
  const linked = lines.filter(({ skuBusinessId }) => stored.has(skuBusinessId))
  await Promise.all(
    linked.map(({ productBusinessId, skuBusinessId }) =>
      assertProductSkuSupplierParentIntegrityPreflight(database, {
        tenantId,
        supplierId,
        productBusinessId,
        skuBusinessId,
      }),
    ),
  )
}

/** A SKU costs what was paid for it last, and the product what all its SKUs cost, if they agree. */
export function addCostChanges(
  { products, skus }: StoredGoods,
  lines: readonly MaterializedItem[],
  changes: CatalogChanges,
): void {
  const paid = pricesOf(lines, ({ skuBusinessId }) => skuBusinessId)
  for (const { businessId, costPrice } of skus) {
    const line = paid.get(businessId)
    if (line && !areCatalogPricesEqual(line.unitPrice, costPrice)) {
      change(changes.skus, businessId, { costPrice: line.unitPrice })
    }
  }
  const skusByProduct = groupBy(skus, ({ productBusinessId }) => productBusinessId)
  for (const { businessId, costPrice } of products) {
    const stored = skusByProduct.get(businessId) ?? []
    const ofProduct = [...paid.values()].filter((line) => line.productBusinessId === businessId)
    const costs = new Set([
      ...ofProduct.map(({ unitPrice }) => unitPrice),
      ...stored
        .filter((sku) => !paid.has(sku.businessId))
        .map((sku) => firstExplicitCatalogPrice(sku.costPrice, costPrice)),
    ])
    const [common] = costs
    if (ofProduct.length > 0 && costs.size === 1 && !areCatalogPricesEqual(common, costPrice)) {
      change(changes.products, businessId, { costPrice: common ?? null })
    }
  }
}

export function change<Row>(
  changes: Map<string, Partial<Row>>,
  businessId: string,
  updates: Partial<Row>,
): void {
  changes.set(businessId, { ...changes.get(businessId), ...updates })
}

export function prepareCatalogChanges(
  { products, skus }: StoredGoods,
  changes: CatalogChanges,
): readonly Model[] {
  return [
    ...products.flatMap((product) => {
      const updates = changes.products.get(product.businessId)
      return updates ? [prepareNextVersion(product, { eventType: 'updated', updates })] : []
    }),
    ...skus.flatMap((sku) => {
      const updates = changes.skus.get(sku.businessId)
      return updates ? [prepareNextVersion(sku, { eventType: 'updated', updates })] : []
    }),
  ]
}

/** The next purchase from the supplier starts from these prices, but for goods that they have delivered since. */
export function prepareSupplierPrices(
  database: Database,
  { products, suppliers, skuSuppliers }: StoredGoods,
  { tenantId, supplierId, lines }: PurchasedGoods,
  purchases: Purchases,
): readonly Model[] {
  const isOwn = (link: { readonly supplierId: string }) => link.supplierId === supplierId
  const isSupplied = (goodsId: string) => isBoughtSince(purchases.get(goodsId)?.filter(isOwn))
  const byProduct = pricesOf(
    lines.filter(({ productBusinessId }) => !isSupplied(productBusinessId)),
    ({ productBusinessId }) => productBusinessId,
  )
  const bySku = pricesOf(
    lines.filter(({ skuBusinessId }) => !isSupplied(skuBusinessId)),
    ({ skuBusinessId }) => skuBusinessId,
  )
  return [
    // A new product has brought its supplier along.
    ...products.flatMap(({ businessId: productBusinessId }) => {
      const line = byProduct.get(productBusinessId)
      if (!line) return []
      const links = suppliers.filter((link) => link.productBusinessId === productBusinessId)
      const quote = buildSupplierLinkQuoteFromPersistPrice(line.unitPrice, line)
      const existing = links.find(isOwn)
      if (existing) return prepareQuote(existing, quote)
      return recordsOf(database, 'product_suppliers').prepareCreate((row) => {
        setFields(row, firstVersion(), quote, { tenantId, productBusinessId, supplierId })
        setFields(row, { supplierProductCode: '', isDefault: links.length === 0 })
      })
    }),
    ...[...bySku].flatMap(([skuBusinessId, line]) => {
      const { productBusinessId } = line
      const quote = buildSupplierLinkQuoteFromPersistPrice(line.unitPrice, line)
      const links = skuSuppliers.filter((link) => link.skuBusinessId === skuBusinessId)
      const existing = links.find(isOwn)
      if (existing) return prepareQuote(existing, quote)
      return recordsOf(database, 'product_sku_suppliers').prepareCreate((row) => {
        setFields(row, firstVersion(), quote, { tenantId, productBusinessId, supplierId })
        setFields(row, { skuBusinessId, supplierProductCode: '' })
      })
    }),
  ]
}

function prepareQuote(
  link: ProductSupplier | ProductSkuSupplier,
  quote: ReturnType<typeof buildSupplierLinkQuoteFromPersistPrice>,
): readonly Model[] {
  if (!supplierLinkQuoteChanged(link, quote)) return []
  return [prepareNextVersion(link, { eventType: 'price_updated', updates: quote })]
}

/** The last line counts; a gift says nothing about the price. */
function pricesOf(
  lines: readonly MaterializedItem[],
  keyOf: (line: MaterializedItem) => string,
): ReadonlyMap<string, MaterializedItem> {
  return new Map(lines.filter(({ unitPrice }) => unitPrice > 0).map((line) => [keyOf(line), line]))
}
