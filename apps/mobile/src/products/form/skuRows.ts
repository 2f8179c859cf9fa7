/** The colours and sizes of a product as rows: one for each pair that was chosen. */

import { specAxisReduceCountMessage } from '@corvane/shared/catalog'
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { SpecAxisLabels } from '@corvane/shared/records'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../../bookkeeping/lineSnapshots'
import { formSkuCode } from '../../cart/purchaseDraft/formSkus'
import type { ProductFormSku } from './schema'

export interface AxisRecord {
  readonly id: string
  readonly name: string
}

interface SkuCombination {
  readonly colorId: string
  readonly sizeId: string
  readonly colorName: string
  readonly sizeName: string
}

type SkuMatrix =
  | { readonly success: true; readonly skus: readonly SkuCombination[] }
  | { readonly success: false; readonly error: string }

export interface SkuPrices {
  readonly costPrice: number | null
  readonly retailPrice: number | null
}

export interface SkuMatrixChoice extends SkuPrices {
  /** Ids, in the order in which they were chosen. */
  readonly selectedColors: readonly string[]
  readonly selectedSizes: readonly string[]
  readonly allColors: readonly AxisRecord[]
  readonly allSizes: readonly AxisRecord[]
  readonly specAxisLabels: SpecAxisLabels
  readonly code: string
  readonly previousSkus?: readonly ProductFormSku[] | undefined
}

const MOST_SKUS = 500

export function computeSkuMatrix({
  selectedColors,
  selectedSizes,
  allColors,
  allSizes,
  specAxisLabels,
  previousSkus = [],
  ...product
}: SkuMatrixChoice): {
  readonly skus: readonly ProductFormSku[]
  readonly matrixError: string | null
} {
  const matrix = generateSkuMatrix({
    colors: chosenRecords(selectedColors, allColors, DEFAULT_COLOR),
    sizes: chosenRecords(selectedSizes, allSizes, DEFAULT_SIZE),
    specAxisLabels,
  })
  if (!matrix.success) return { skus: [], matrixError: matrix.error }
  const previousByKey = new Map(
    previousSkus.map((row) => [skuComboKey(row), row] as const).reverse(),
  )
  const skus = matrix.skus.map(({ colorId, sizeId, colorName, sizeName }) => {
    const ids = { colorId: colorId || null, sizeId: sizeId || null }
    const previous = previousByKey.get(skuComboKey(ids))
    return {
      sku: formSkuCode(product.code, colorName, sizeName),
      skuBusinessId: previous?.skuBusinessId,
      ...ids,
      colorName,
      sizeName,
      ...resolveSkuPrices(previous, product.costPrice, product.retailPrice),
      inventory: previous?.inventory ?? 0,
    }
  })
  return { skus, matrixError: null }
}

export function generateSkuMatrix({
  colors,
  sizes,
  specAxisLabels,
}: {
  readonly colors: readonly AxisRecord[]
  readonly sizes: readonly AxisRecord[]
  readonly specAxisLabels: SpecAxisLabels
}): SkuMatrix {
  const count = colors.length * sizes.length
  if (count > MOST_SKUS) {
    const error = specAxisReduceCountMessage(specAxisLabels, count, MOST_SKUS)
    return { success: false, error }
  }
  const skus = colors.flatMap((color) =>
    sizes.map((size) => ({
      colorId: color.id,
      sizeId: size.id,
      colorName: color.name,
      sizeName: size.name,
    })),
  )
  return { success: true, skus }
}

/** Rows that pass the test take the place of those for the same colour and size, or follow behind. */
export function mergeSkuMatrixBaseline(
  baseline: readonly ProductFormSku[],
  incoming: readonly ProductFormSku[],
  isKept: (row: ProductFormSku) => boolean,
): readonly ProductFormSku[] {
  const rows = [...baseline, ...incoming.filter(isKept)]
  return [...new Map(rows.map((row) => [skuComboKey(row), row])).values()]
}

export function skuComboKey({
  colorId,
  sizeId,
}: Pick<ProductFormSku, 'colorId' | 'sizeId'>): string {
  return `${colorId ?? ''}:${sizeId ?? ''}`
}

export function resolveSkuPrices(
  row: SkuPrices | undefined,
  productCost: number | null,
  productRetail: number | null,
): SkuPrices {
  return {
    costPrice: row?.costPrice ?? productCost,
    retailPrice: row?.retailPrice ?? productRetail,
  }
}

/** 进¥10 售¥12.5 */
export function buildSkuPriceSummary(
  { costPrice, retailPrice }: SkuPrices,
  { showsCost, showsRetail }: { readonly showsCost: boolean; readonly showsRetail: boolean },
): string {
  const cost = showsCost && `进${formatCurrencyCompact(costPrice ?? 0)}`
  const retail = showsRetail && `售${formatCurrencyCompact(retailPrice ?? 0)}`
  return [cost, retail].filter(Boolean).join(' ')
}

/** Without a colour, for all rows. */
export function mergeQuickPriceForColorSkus(
  rows: readonly ProductFormSku[],
  colorId: string | undefined,
  price: SkuPrices & { readonly applyCost: boolean; readonly applyRetail: boolean },
): readonly ProductFormSku[] {
  return rows.map((row) =>
    colorId === undefined || (row.colorId ?? '') === colorId
      ? {
          ...row,
          ...(price.applyCost && { costPrice: price.costPrice }),
          ...(price.applyRetail && { retailPrice: price.retailPrice }),
        }
      : row,
  )
}

function chosenRecords(
  ids: readonly string[],
  records: readonly AxisRecord[],
  defaultName: string,
): readonly AxisRecord[] {
  if (ids.length > 0) {
    return ids.map((id) => ({ id, name: records.find((record) => record.id === id)?.name ?? '' }))
  }
  const unsplit = records.find(({ name }) => name === defaultName)
  return [{ id: unsplit?.id ?? '', name: defaultName }]
}
