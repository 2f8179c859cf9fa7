import type { Database } from '@nozbe/watermelondb'
import type {
  Product,
  ProductSku,
  ProductSkuSupplier,
  ProductSupplier,
} from '../../../database/models'
import type { ListedValues } from '../../../database/queries/chunks'
import { fetchLiveVersions } from '../../../database/queries/versionedRows'

/** What the catalogue holds of some products. */
export interface StoredGoods {
  readonly products: readonly Product[]
  readonly skus: readonly ProductSku[]
  readonly suppliers: readonly ProductSupplier[]
  readonly skuSuppliers: readonly ProductSkuSupplier[]
}

export async function readStoredGoods(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<StoredGoods> {
  const ofProducts = ['product_business_id', productBusinessIds] as const
  const [products, skus, suppliers, skuSuppliers] = await Promise.all([
    fetchLiveVersions(database, 'products', tenantId, 'business_id', productBusinessIds),
    fetchLiveVersions(database, 'product_skus', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_suppliers', tenantId, ...ofProducts),
    fetchLiveVersions(database, 'product_sku_suppliers', tenantId, ...ofProducts),
  ])
  return { products, skus, suppliers, skuSuppliers }
}
