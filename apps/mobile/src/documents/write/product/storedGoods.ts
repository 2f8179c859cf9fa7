/*
 * Reads products together with the rows that hang on them, either those removed or those live.
 * Both readers take product business ids and filter by tenant. The removed ones are read in two
 * steps, since the SKUs are looked up by the products found, while the live ones come from four
 * independent reads.
 */
import type { Database } from '@nozbe/watermelondb'
import type {
  Product,
  ProductSku,
  ProductSkuSupplier,
  ProductSupplier,
} from '../../../database/models'
import type { ListedValues } from '../../../database/queries/chunks'
import { isAnyOf } from '../../../database/queries/fields'
import { fetchLiveVersions, removedByTenant } from '../../../database/queries/versionedRows'

/** What the catalogue holds of some products. */
export interface StoredGoods {
  readonly products: readonly Product[]
  readonly skus: readonly ProductSku[]
  readonly suppliers: readonly ProductSupplier[]
  readonly skuSuppliers: readonly ProductSkuSupplier[]
}

/** Products that were removed, with the SKUs that they had. */
export async function readRemovedGoods(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<Pick<StoredGoods, 'products' | 'skus'>> {
  // The type parameter ties each result to its table, so one helper gives typed products and typed
  // SKUs.
  const read = <Table extends 'products' | 'product_skus'>(
    table: Table,
    column: string,
    ids: ListedValues,
  ) => removedByTenant(database, table, tenantId, isAnyOf(table, column, ids)).fetch()
  const products = await read('products', 'business_id', productBusinessIds)
  const ids = products.map(({ businessId }) => businessId)
  // Asks only for the ids of products found removed. A removed SKU of a product that is still live
  // is therefore not in the result.
  return { products, skus: await read('product_skus', 'product_business_id', ids) }
}

export async function readStoredGoods(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<StoredGoods> {
  // Products are found by their own business id, the other three tables by the product's.
  const ofProducts = ['product_business_id', productBusinessIds] as const
  const [products, skus, suppliers, skuSuppliers] = await Promise.all([
    fetchLiveVersions(database, 'products', tenantId, 'business_id', productBusinessIds),
    fetchLiveVersions(database, 'product_skus', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_suppliers', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_sku_suppliers', tenantId, ...ofProducts),
  ])
  return { products, skus, suppliers, skuSuppliers }
}
