/** Reads a product for the form that edits it. */

import { type PackFields, sortSizeQuantitiesForDisplay } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchSupplierLinks } from '../../bookkeeping/product/supplierLinks'
import { isPriceOfProduct } from '../../bookkeeping/product/update'
import { findLatestByBusinessId, latestByTenant } from '../../database/queries/versionedRows'
import { fetchSpecNames } from '../../queries/products/names'
import { fetchPackUnitConversion } from '../../queries/products/packs'
import { queryInventoryBySkuBusinessIds } from '../../queries/stock/balances'
import {
  deriveProductFieldPatch,
  deriveSkuItemsFromDbSkus,
  type ProductFormSku,
  type ProductFormValues,
} from './schema'

export interface StoredProduct {
  readonly productBusinessId: string
  readonly values: ProductFormValues
  readonly pack: PackFields
  /** A price of null follows the product's. */
  readonly skus: readonly ProductFormSku[]
}

export async function readStoredProduct(
  database: Database,
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
  productBusinessId: string,
): Promise<StoredProduct | undefined> {
  const [product, skuRows, links, pack] = await Promise.all([
    findLatestByBusinessId(database, 'products', tenantId, productBusinessId),
    latestByTenant(
      database,
      'product_skus',
      tenantId,
      Q.where('product_business_id', productBusinessId),
      Q.sortBy('created_at', Q.asc),
    ).fetch(),
    fetchSupplierLinks(database, tenantId, productBusinessId),
    fetchPackUnitConversion(database, tenantId, productBusinessId),
  ])
  if (!product) return undefined
  const skuIds = skuRows.map(({ businessId }) => businessId)
  const [namesOf, stock] = await Promise.all([
    fetchSpecNames(database, tenantId, skuRows),
    queryInventoryBySkuBusinessIds(database, tenantId, shopId, skuIds),
  ])
  const named = skuRows.map(({ sku, businessId, colorId, sizeId, costPrice, retailPrice }) => ({
    ...{ sku, businessId, colorId, sizeId },
    ...namesOf({ colorId, sizeId }),
    costPrice: isPriceOfProduct(costPrice, product.costPrice) ? null : costPrice,
    retailPrice: isPriceOfProduct(retailPrice, product.retailPrice) ? null : retailPrice,
  }))
  const skus = deriveSkuItemsFromDbSkus(sortSizeQuantitiesForDisplay(named), stock)
  const fields = deriveProductFieldPatch(product)
  const [onlySku, ...otherSkus] = skus
  // The till takes the price of the SKU first.
  const own = fields.specMode === 'single' && otherSkus.length === 0 ? onlySku : undefined
  return {
    productBusinessId,
    values: {
      ...fields,
      costPrice: own?.costPrice ?? fields.costPrice,
      retailPrice: own?.retailPrice ?? fields.retailPrice,
      singleQuantity: 0,
      suppliers: links.map((link) => ({
        supplierId: link.supplierId,
        supplierProductCode: link.supplierProductCode,
        supplierPrice: link.supplierPrice,
        isPackPrice: link.isPackPrice,
        packRatio: link.packRatio,
        packUnitName: link.packUnitName,
        isDefault: link.isDefault,
      })),
    },
    pack: { ...pack, isPackPrice: product.isPackPrice },
    skus,
  }
}
