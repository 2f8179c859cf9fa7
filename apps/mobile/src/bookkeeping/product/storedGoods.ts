/*
 * Gathers products with their SKUs, suppliers and SKU suppliers into one set of flat lists, for
 * one tenant. Goods that are still live are read from all four tables at once, by the ids that
 * were asked for. Removed goods take two steps: the removed products come first, and their parts
 * are then looked up by the ids that were really found. Neither path writes anything.
 */
import type { Database } from '@nozbe/watermelondb'
import type {
  Product,
  ProductSku,
  ProductSkuSupplier,
  ProductSupplier,
} from '../../database/models'
import type { ListedValues } from '../../database/queries/chunks'
import { isAnyOf } from '../../database/queries/fields'
import { fetchLiveVersions, removedByTenant } from '../../database/queries/versionedRows'

/** What the catalogue holds of some products. */
export interface StoredGoods {
  readonly products: readonly Product[]
  readonly skus: readonly ProductSku[]
  readonly suppliers: readonly ProductSupplier[]
  readonly skuSuppliers: readonly ProductSkuSupplier[]
}

/** Products that were removed, with all that they had. */
export async function readRemovedGoods(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<StoredGoods> {
  const isWanted = isAnyOf('products', 'business_id', productBusinessIds)
  const products = await removedByTenant(database, 'products', tenantId, isWanted).fetch()
  // The parts follow from the products found, not from the ids asked for: a product that isn't
  // among the removed ones brings no parts along.
  const ids = products.map(({ businessId }) => businessId)
  const read = <Table extends PartTable>(table: Table) =>
    removedByTenant(database, table, tenantId, isAnyOf(table, 'product_business_id', ids)).fetch()
  return {
    products,
    skus: await read('product_skus'),
    suppliers: await read('product_suppliers'),
    skuSuppliers: await read('product_sku_suppliers'),
  }
}

/**
 * The tables whose rows name their product in product_business_id, which is why one reader can
 * serve them all.
 */
type PartTable = 'product_skus' | 'product_suppliers' | 'product_sku_suppliers'

export async function readStoredGoods(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<StoredGoods> {
  // The parts are matched by the product they belong to, the products by their own business_id.
  // The tuple supplies the last two arguments of each of the three part queries.
  const ofProducts = ['product_business_id', productBusinessIds] as const
  const [products, skus, suppliers, skuSuppliers] = await Promise.all([
    fetchLiveVersions(database, 'products', tenantId, 'business_id', productBusinessIds),
    fetchLiveVersions(database, 'product_skus', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_suppliers', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_sku_suppliers', tenantId, ...ofProducts),
  ])
  return { products, skus, suppliers, skuSuppliers }
}
