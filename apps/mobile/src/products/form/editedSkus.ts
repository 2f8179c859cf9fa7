/** The SKUs of a stored product while it is edited: what it has stays, and new colours and sizes join. */

import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { ProductFormSku } from './schema'
import { type AxisRecord, computeSkuMatrix, mergeSkuMatrixBaseline } from './skuRows'

export interface EditedSkus {
  readonly rows: readonly ProductFormSku[]
  /** Ids; those of the stored SKUs first. */
  readonly selectedColors: readonly string[]
  readonly selectedSizes: readonly string[]
  /** Keys of the SKUs that the user priced. */
  readonly pricedKeys: readonly string[]
  readonly matrixError: string | null
}

interface Attributes {
  readonly allColors: readonly AxisRecord[]
  readonly allSizes: readonly AxisRecord[]
  readonly specAxisLabels: SpecAxisLabels
}

export function startEditingSkus(skus: readonly ProductFormSku[]): EditedSkus {
  return {
    rows: skus,
    selectedColors: [...idsOf(skus, 'colorId')],
    selectedSizes: [...idsOf(skus, 'sizeId')],
    pricedKeys: [],
    matrixError: null,
  }
}

export function idsOf(
  skus: readonly ProductFormSku[],
  axis: 'colorId' | 'sizeId',
): ReadonlySet<string> {
  return new Set(skus.map((sku) => sku[axis] ?? ''))
}

/**
 * Only a new colour or size brings new SKUs. The gaps that the product always had stay gaps, or each change of a
 * price would fill the lists with goods that were never made.
 */
export function chooseSpecs(
  skus: EditedSkus,
  choice: Partial<Pick<EditedSkus, 'selectedColors' | 'selectedSizes'>>,
  { allColors, allSizes, specAxisLabels }: Attributes,
): EditedSkus {
  const chosen = { ...skus, ...choice }
  const stored = skus.rows.filter(({ skuBusinessId }) => skuBusinessId !== undefined)
  const colorIds = idsOf(stored, 'colorId')
  const sizeIds = idsOf(stored, 'sizeId')
  const { skus: generated, matrixError } = computeSkuMatrix({
    selectedColors: splitOnly(chosen.selectedColors, allColors),
    selectedSizes: splitOnly(chosen.selectedSizes, allSizes),
    allColors,
    allSizes,
    specAxisLabels,
    code: '',
    // They follow the product until somebody prices them.
    costPrice: null,
    retailPrice: null,
    previousSkus: skus.rows,
  })
  const isNew = ({ colorId, sizeId }: ProductFormSku) =>
    !colorIds.has(colorId ?? '') || !sizeIds.has(sizeId ?? '')
  if (matrixError !== null) return { ...skus, matrixError }
  return { ...chosen, rows: mergeSkuMatrixBaseline(stored, generated, isNew), matrixError }
}

/** "All colours" is no colour any more as soon as there is a real one. */
function splitOnly(ids: readonly string[], records: readonly AxisRecord[]): readonly string[] {
  const split = ids.filter((id) => {
    const name = records.find((record) => record.id === id)?.name
    return !isUnsplitAttributeName(name ?? '')
  })
  return split.length > 0 ? split : ids
}
