/** Makes sure that a colour and size of a product has its SKU, once for each however many lines want it. */

import { cleanAttributeName, composeSkuCode } from '@corvane/shared/catalog'
import { firstExplicitCatalogPrice, type StoredPrice } from '@corvane/shared/money'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import { ValidationError } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { type Product, type ProductSku, recordsOf } from '../../database/models'
import { fetchLiveVersions } from '../../database/queries/versionedRows'
import { setFields } from '../../database/recordClass'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import {
  buildSkuMaterializationKey,
  type RegisteredSku,
  registerSkuInRegistry,
  type SkuRegistry,
} from '../skuRegistry'
import { type Attributes, readAttributes } from './attributes'
import { readRemovedGoods } from './storedGoods'
import { firstVersion } from './versions'

export interface SkuToPrepare {
  readonly productBusinessId: string
  readonly colorName: string
  readonly sizeName: string
  /** For a SKU that has to be created; the product's prices unless given. */
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
}

/** What its SKUs take from a product. */
export type ProductOfSkus = Pick<
  Product,
  | 'id'
  | 'tenantId'
  | 'businessId'
  | 'code'
  | 'costPrice'
  | 'retailPrice'
  | 'isPackPrice'
  | 'originBillNo'
>

export interface SkusToPrepare {
  readonly tenantId: string
  readonly skus?: readonly SkuToPrepare[] | undefined
  /** Products whose other SKUs are asked for as well. */
  readonly productBusinessIds?: readonly string[] | undefined
  /** Of them those that documents may still name when they were removed. */
  readonly tradedProductIds?: readonly string[] | undefined
  /** Products that the same batch creates or renames; the others are read. */
  readonly changedProducts?: readonly ProductOfSkus[] | undefined
}

export interface PreparedSkus {
  readonly ops: readonly Model[]
  /** Of all products that were named. */
  readonly registry: SkuRegistry
}

export async function prepareSkus(
  database: Database,
  {
    tenantId,
    skus = [],
    productBusinessIds = [],
    tradedProductIds = [],
    changedProducts = [],
  }: SkusToPrepare,
): Promise<PreparedSkus> {
  const productIds = [...productBusinessIds, ...skus.map((sku) => sku.productBusinessId)]
  const [removed, storedProducts, storedSkus, colors, sizes] = await Promise.all([
    readRemovedGoods(database, tenantId, tradedProductIds),
    fetchLiveVersions(database, 'products', tenantId, 'business_id', productIds),
    fetchLiveVersions(database, 'product_skus', tenantId, 'product_business_id', productIds),
    readAttributes(database, 'colors', tenantId),
    readAttributes(database, 'sizes', tenantId),
  ])
  const products = new Map<string, ProductOfSkus>(
    [...removed.products, ...storedProducts, ...changedProducts].map((product) => [
      product.businessId,
      product,
    ]),
  )
  const registry: SkuRegistry = new Map()
  const register = (row: ProductSku, colorName: string, sizeName: string) => {
    const key = buildSkuMaterializationKey(row.productBusinessId, colorName, sizeName)
    const product = products.get(row.productBusinessId)
    registerSkuInRegistry(registry, key, describeSku(row, { colorName, sizeName, product }))
  }
  for (const row of [...removed.skus, ...storedSkus]) {
    // Products that aren't split have a SKU with the default names, or without any.
    const colorName = row.colorId ? colors.nameOf(row.colorId) : DEFAULT_COLOR
    const sizeName = row.sizeId ? sizes.nameOf(row.sizeId) : DEFAULT_SIZE
    if (colorName && sizeName) register(row, colorName, sizeName)
  }
  const hasColor = ({ colorId }: ProductSku) => isSplitName(colors.nameOf(colorId))
  const hasSize = ({ sizeId }: ProductSku) => isSplitName(sizes.nameOf(sizeId))
  // Of several lines that want a SKU, the last one that names a cost counts, as for SKUs that are there already.
  const costs = new Map(skus.flatMap((sku) => (sku.costPrice ? [[keyOf(sku), sku.costPrice]] : [])))
  const created = skus.flatMap((input) => {
    const { productBusinessId, colorName, sizeName } = input
    if (registry.has(keyOf(input))) return []
    const product = products.get(productBusinessId)
    const isRemoved = removed.products.some(({ businessId }) => businessId === productBusinessId)
    if (!product || isRemoved) throw new ValidationError('商品不存在或已删除，请重新选择')
    const siblings = storedSkus.filter((sku) => sku.productBusinessId === productBusinessId)
    const attributes = {
      colorId:
        ownIdOf(colorName, siblings, colors, 'colorId') ??
        attributeIdFor(colorName, siblings.filter(hasSize), colors, 'colorId'),
      sizeId:
        ownIdOf(sizeName, siblings, sizes, 'sizeId') ??
        attributeIdFor(sizeName, siblings.filter(hasColor), sizes, 'sizeId'),
    }
    const priced = { ...input, costPrice: costs.get(keyOf(input)) }
    const row = prepareSku(database, product, priced, attributes)
    register(row, colorName, sizeName)
    return row
  })
  return { ops: [...colors.ops, ...sizes.ops, ...created], registry }
}

function keyOf({ productBusinessId, colorName, sizeName }: SkuToPrepare): string {
  return buildSkuMaterializationKey(productBusinessId, colorName, sizeName)
}

/** A colour that was removed and made again is still the one that the product has. */
function ownIdOf(
  name: string,
  siblings: readonly ProductSku[],
  attributes: Attributes,
  axis: 'colorId' | 'sizeId',
): string | undefined {
  const wanted = cleanAttributeName(name)
  const own = siblings.find(
    (sku) => cleanAttributeName(attributes.nameOf(sku[axis]) ?? '') === wanted,
  )
  return own?.[axis] ?? undefined
}

/** Scarves in one size call it 均码 or 不分码, and a new colour as the others do: otherwise they would have two. */
function attributeIdFor(
  name: string,
  siblings: readonly ProductSku[],
  attributes: Attributes,
  axis: 'colorId' | 'sizeId',
): string {
  const known = isUnsplitAttributeName(name)
    ? siblings.find((sku) => isUnsplitAttributeName(attributes.nameOf(sku[axis]) ?? ''))
    : undefined
  return known?.[axis] ?? attributes.idOf(name)
}

function isSplitName(name: string | undefined): boolean {
  return name !== undefined && !isUnsplitAttributeName(name)
}

function prepareSku(
  database: Database,
  product: ProductOfSkus,
  { colorName, sizeName, costPrice, retailPrice }: SkuToPrepare,
  attributes: { readonly colorId: string; readonly sizeId: string },
): ProductSku {
  const { tenantId, code, businessId, isPackPrice, originBillNo } = product
  return recordsOf(database, 'product_skus').prepareCreate((row) => {
    setFields(row, {
      tenantId,
      ...attributes,
      ...firstVersion(),
      productId: product.id,
      productBusinessId: businessId,
      sku: composeSkuCode(code, cleanAttributeName(colorName), cleanAttributeName(sizeName)),
      costPrice: firstExplicitCatalogPrice(costPrice, product.costPrice),
      retailPrice: firstExplicitCatalogPrice(retailPrice, product.retailPrice),
      isPackPrice,
      originBillNo,
    })
  })
}

function describeSku(
  { id, businessId, productBusinessId, sku, costPrice, retailPrice }: ProductSku,
  {
    colorName,
    sizeName,
    product,
  }: {
    readonly colorName: string
    readonly sizeName: string
    readonly product: ProductOfSkus | undefined
  },
): RegisteredSku {
  return {
    id,
    businessId,
    productBusinessId,
    sku,
    costPrice: firstExplicitCatalogPrice(costPrice, product?.costPrice),
    retailPrice: firstExplicitCatalogPrice(retailPrice, product?.retailPrice),
    colorName,
    sizeName,
  }
}
