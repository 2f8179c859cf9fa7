/** A product as searches, pickers and carts show it, and what its SKUs say about it. */

import {
  type CatalogSku,
  deriveProductPriceShape,
  distinctEntries,
  isDefaultSkuByFields,
  nameAmongOthers,
  type PackFields,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SpecMode,
} from '@corvane/shared/catalog'
import type { PriceSummary, SkuPriceRecord, StoredPrice } from '@corvane/shared/money'
import type { SkuAttributeRow } from '@corvane/shared/recognition'
import type { ImageFields } from './images'

/** Prices are per piece, and stock is that of the shop that was asked for. */
export interface SearchProduct extends ProductPriceSummaries, ImageFields {
  readonly id: string
  readonly productBusinessId: string
  /** The SKU that stands for the product as a whole. */
  readonly skuId?: string | undefined
  readonly productCode: string
  readonly barcode?: string | undefined
  readonly status: string
  readonly categoryId: string | null
  readonly categoryName: string
  readonly skuCount: number
  readonly retailPrice: number | null
  readonly costPrice: number | null
  readonly inventory: number
  /** There is no colour or size to choose. */
  readonly isUniformProduct: boolean
  readonly specMode: SpecMode
  readonly createdAt: number
  readonly productColors: readonly SkuCatalogColor[]
  readonly productSizes: readonly SkuCatalogSize[]
  readonly readPack: PackFields
  readonly skus: readonly SearchSku[]

  /** Its first supplier; these three only when suppliers were asked for. */
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
  readonly allSuppliers?: readonly ProductSupplierPrice[] | undefined
}

export interface SearchSku {
  readonly id: string
  readonly sku: string
  readonly colorId: string
  readonly sizeId: string
  readonly colorName: string
  readonly sizeName: string
  readonly costPrice: number | null
  readonly retailPrice: number | null
  readonly inventory: number
  /** What the supplier in question asks for it. */
  readonly supplierPrice?: number | undefined
}

export interface ProductSupplierPrice {
  readonly id: string
  readonly name: string
  readonly price?: number | undefined
}

export interface ProductPriceSummaries {
  readonly costPriceSummary?: PriceSummary | undefined
  readonly retailPriceSummary?: PriceSummary | undefined
}

interface PricedSku extends CatalogSku {
  readonly supplierPrice?: StoredPrice
}

interface PricedProduct {
  readonly skus?: readonly PricedSku[] | undefined
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
}

type SkuRows = readonly SkuAttributeRow[] | null | undefined

/**
 * In the order of the SKUs, without the one of goods that have neither colours nor sizes. Where there are sizes only, the
 * one colour is called by what it means there, and so is the one size.
 */
export function getProductColors(rows: SkuRows): SkuCatalogColor[] {
  return distinctEntries(
    splitRows(rows).map(({ colorId, colorName }) => [colorId, nameAmongOthers('color', colorName)]),
  )
}

export function getProductSizes(rows: SkuRows): SkuCatalogSize[] {
  return distinctEntries(
    splitRows(rows).map(({ sizeId, sizeName }) => [sizeId, nameAmongOthers('size', sizeName)]),
  ).map((size) => ({ ...size, sortOrder: 0 }))
}

export function toSkuPriceInput(sku: PricedSku): SkuPriceRecord {
  const { id, retailPrice, costPrice, supplierPrice } = sku
  return { skuBusinessId: id, retailPrice, costPrice, supplierPrice }
}

export function buildSearchProductPriceSummaries({
  skus = [],
  costPrice,
  retailPrice,
}: PricedProduct): ProductPriceSummaries {
  if (skus.length === 0) return {}
  const { costSummary, retailSummary } = deriveProductPriceShape({
    skus: skus.map(toSkuPriceInput),
    defaultCostPrice: costPrice,
    defaultRetailPrice: retailPrice,
  })
  return { costPriceSummary: costSummary, retailPriceSummary: retailSummary }
}

export function refreshPurchasePriceSummaries<Row extends PricedProduct>(
  row: Row,
): Row & ProductPriceSummaries {
  return row.skus?.length ? { ...row, ...buildSearchProductPriceSummaries(row) } : row
}

function splitRows(rows: SkuRows): readonly SkuAttributeRow[] {
  return (rows ?? []).filter((row) => !isDefaultSkuByFields(row))
}
