/** Adds to products what a picker shows: their colours and sizes, stock, category, picture, prices and packs. */

import {
  isDefaultSkuByFields,
  type PackConversion,
  UNCATEGORIZED_CATEGORY_NAME,
} from '@corvane/shared/catalog'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { resolveStoredProductIdentity } from '../../database/projections/productCodeIdentity'
import { fetchSkuQuantitiesFromMovements } from '../../database/projections/stockFromMovements'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { queryInventoryBySkuBusinessIds } from '../stock/balances'
import { parseFirstImageFields } from './images'
import { fetchNames, fetchSpecNames } from './names'
import { fetchPackUnitConversionsBatch } from './packs'
import type { ProductRow, ProductSearchContext } from './productRow'
import {
  buildSearchProductPriceSummaries,
  getProductColors,
  getProductSizes,
  type SearchProduct,
  type SearchSku,
} from './searchProduct'

/** Without a shop nothing is in stock. */
export async function enrichWithSkuAndInventory(
  { database, tenantId }: ProductSearchContext,
  products: readonly ProductRow[],
  shopId: string | undefined,
  readGoods = latestByTenant,
): Promise<readonly SearchProduct[]> {
  // A product listed twice is read once; the answer is built from the products themselves, so it
  // still appears twice.
  const ids = uniqueNonEmptyStrings(products.map(({ businessId }) => businessId))
  if (ids.length === 0) return []
  const categoryIds = products.map(({ categoryId }) => categoryId)
  // None of these reads needs the result of another, so they run side by side. The category
  // condition drops deleted categories, whose products then come out as uncategorized.
  const [skus, categoryNames, packs] = await Promise.all([
    fetchSearchSkus(database, tenantId, ids, shopId ?? '', readGoods),
    fetchNames(database, 'product_categories', tenantId, categoryIds, Q.where('is_deleted', false)),
    fetchPackUnitConversionsBatch(database, tenantId, ids),
  ])
  // Mapping over the given products keeps their order, whatever order the rows were read in.
  return products.map((product) =>
    toSearchProduct(product, {
      skus: skus.get(product.businessId) ?? [],
      categoryName: categoryNames.get(product.categoryId ?? '') ?? UNCATEGORIZED_CATEGORY_NAME,
      pack: packs.get(product.businessId),
    }),
  )
}

/**
 * Reads nothing from the database: the totals, colours, sizes and price ranges are worked out from
 * the SKUs handed in, so they agree with the SKU list in the same result.
 */
function toSearchProduct(
  product: ProductRow,
  {
    skus,
    categoryName,
    pack,
  }: {
    /**
     * Their stock is already that of the one shop, and the first of them stands for the product if
     * none is the default.
     */
    readonly skus: readonly SearchSku[]
    readonly categoryName: string
    /**
     * Undefined for a product without a conversion: ratio and unit name then become null, while
     * isPackPrice still comes from the product itself.
     */
    readonly pack: PackConversion | undefined
  },
): SearchProduct {
  const { retailPrice, costPrice } = product
  // A product with at most one SKU is uniform whatever its colour and size; with more, each has to
  // be a default one, so red/S beside none/one gives false. Any specMode other than multi is shown
  // as single. The spreads may add no key at all: without a picture there is no imageUrl.
  return {
    id: product.id,
    productBusinessId: product.businessId,
    skuId: (skus.find(isDefaultSkuByFields) ?? skus[0])?.id,
    productCode: resolveStoredProductIdentity(product).code,
    barcode: product.barcode || undefined,
    status: product.status,
    categoryId: product.categoryId,
    categoryName,
    skuCount: skus.length,
    retailPrice,
    costPrice,
    inventory: skus.reduce((total, { inventory }) => total + inventory, 0),
    isUniformProduct: skus.length <= 1 || skus.every(isDefaultSkuByFields),
    specMode: product.specMode === 'multi' ? 'multi' : 'single',
    ...parseFirstImageFields(product.images),
    createdAt: product.createdAt,
    productColors: getProductColors(skus),
    productSizes: getProductSizes(skus),
    ...buildSearchProductPriceSummaries({ skus, costPrice, retailPrice }),
    readPack: {
      isPackPrice: product.isPackPrice,
      packRatio: pack?.packRatio ?? null,
      packUnitName: pack?.packUnitName ?? null,
    },
    skus,
  }
}

/** By product. */
async function fetchSearchSkus(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
  shopId: string,
  readGoods: typeof latestByTenant,
): Promise<ReadonlyMap<string, readonly SearchSku[]>> {
  const ofProducts = isAnyOf('product_skus', 'product_business_id', productBusinessIds)
  // The reader passed in decides which SKU rows count, and the choice of the stock source below
  // depends on it too.
  const rows = await fetchFields(readGoods(database, 'product_skus', tenantId, ofProducts), [
    'businessId',
    'productBusinessId',
    'sku',
    'colorId',
    'sizeId',
    'costPrice',
    'retailPrice',
  ])
  const skuIds = rows.map(({ businessId }) => businessId)
  // A tuple, so that both stock functions can be given the same arguments by spreading.
  const stockOf = [database, tenantId, shopId, skuIds] as const
  // The names are fetched without a condition on deletion, unlike in defaultSku.ts, so a SKU keeps
  // the name of a deleted colour. The reader is compared by identity: even a thin wrapper around
  // latestByTenant would switch to stock from movements. That answer is a plain object, turned
  // into a Map so that both sources are looked up alike.
  const [namesOf, stock] = await Promise.all([
    fetchSpecNames(database, tenantId, rows),
    // What was removed has no balance, though pieces of it may have come back.
    readGoods === latestByTenant
      ? queryInventoryBySkuBusinessIds(...stockOf)
      : new Map(Object.entries(await fetchSkuQuantitiesFromMovements(...stockOf))),
  ])
  const products = groupBy(rows, (row) => row.productBusinessId)
  // A product without SKU rows gets no key here, and the caller puts an empty list in its place. A
  // SKU missing from the stock map counts as 0 pieces, which keeps the sum per product a number.
  return new Map(
    [...products].map(([id, skus]) => [
      id,
      skus.map((sku) => ({
        id: sku.businessId,
        sku: sku.sku,
        colorId: sku.colorId ?? '',
        sizeId: sku.sizeId ?? '',
        ...namesOf(sku),
        costPrice: sku.costPrice,
        retailPrice: sku.retailPrice,
        inventory: stock.get(sku.businessId) ?? 0,
      })),
    ]),
  )
}
