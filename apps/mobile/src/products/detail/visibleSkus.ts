/** Which SKUs the details of a product show, and what they say about its prices. */

import {
  DEFAULT_SKU_IDENTIFIERS,
  deriveProductPriceShape,
  isDefaultSkuByFields,
  type SkuCatalogSize,
} from '@corvane/shared/catalog'
import type { PriceSummary, StoredPrice } from '@corvane/shared/money'

export interface DetailSku {
  readonly businessId: string
  readonly colorId: string | null
  readonly sizeId: string | null
  readonly retailPrice: number | null
  readonly costPrice: number | null
}

/** Colours that a product without colours once had are not its own any more. */
export function resolveProductDetailVisibleSkus<Sku extends DetailSku>({
  specMode,
  skus,
  colors,
  sizes,
  attributesLoading,
}: {
  readonly specMode: string | undefined
  readonly skus: readonly Sku[]
  readonly colors: readonly SkuCatalogSize[]
  readonly sizes: readonly SkuCatalogSize[]
  readonly attributesLoading: boolean
}): readonly Sku[] {
  if (specMode !== 'single' || attributesLoading) return skus
  const { COLOR_NAME, SIZE_NAME } = DEFAULT_SKU_IDENTIFIERS
  return skus.filter(({ colorId, sizeId }) =>
    isDefaultSkuByFields({
      colorName: colorId ? nameOf(colors, colorId) : COLOR_NAME,
      sizeName: sizeId ? nameOf(sizes, sizeId) : SIZE_NAME,
    }),
  )
}

export interface MultiSpecPriceSummaries {
  readonly retailPriceSummary: PriceSummary
  readonly costPriceSummary: PriceSummary
}

/** Nothing for products of one price. */
export function buildMultiSpecPriceSummaries({
  skus,
  isMultiSpec,
  defaultCostPrice,
  defaultRetailPrice,
}: {
  readonly skus: readonly DetailSku[]
  readonly isMultiSpec: boolean
  readonly defaultCostPrice: StoredPrice
  readonly defaultRetailPrice: StoredPrice
}): MultiSpecPriceSummaries | undefined {
  if (!isMultiSpec || skus.length === 0) return undefined
  const { retailSummary, costSummary } = deriveProductPriceShape({
    skus: skus.map(({ businessId, retailPrice, costPrice }) => ({
      skuBusinessId: businessId,
      retailPrice,
      costPrice,
    })),
    defaultCostPrice,
    defaultRetailPrice,
  })
  return { retailPriceSummary: retailSummary, costPriceSummary: costSummary }
}

export function nameOf(values: readonly SkuCatalogSize[], id: string | null): string | undefined {
  return values.find((value) => value.id === id)?.name
}
