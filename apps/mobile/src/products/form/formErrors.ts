/** Why the product form can't be saved as it is, by field. */

import {
  isValidPackRatio,
  type MatrixSkuState,
  type PackFields,
  specAxisNeedOneOfEachMessage,
} from '@corvane/shared/catalog'
import type { SpecAxisLabels } from '@corvane/shared/records'
import { checkProductForm, type ProductFormErrors, type ProductFormValues } from './schema'
import { generateSkuMatrix } from './skuRows'
import { isRefusedPackRatio } from './useProductPackForm'

export interface FormToCheck {
  readonly values: ProductFormValues
  readonly storedPack: PackFields | undefined
  /** Missing where goods aren't counted by the pack. */
  readonly packRatioText: string | undefined
  readonly mayRemovePack: boolean
  /** Of a new product. */
  readonly matrix: MatrixSkuState | undefined
  readonly specAxisLabels: SpecAxisLabels
}

export function findFormErrors(form: FormToCheck): ProductFormErrors {
  const packRatio = packErrorOf(form)
  const specs = specErrorOf(form)
  return {
    ...checkProductForm(form.values),
    ...(packRatio && { packRatio }),
    ...(specs && { specs }),
  }
}

function packErrorOf({ packRatioText, storedPack, mayRemovePack }: FormToCheck) {
  if (packRatioText === undefined) return undefined
  if (isRefusedPackRatio(packRatioText)) return '至少 2 个；不按包装卖就留空'
  const isRemoved = packRatioText === '' && isValidPackRatio(storedPack?.packRatio)
  return isRemoved && !mayRemovePack ? '您没有权限清除包装换算' : undefined
}

function specErrorOf({ values, matrix, specAxisLabels }: FormToCheck) {
  if (values.specMode === 'single' || !matrix) return undefined
  const { colors, sizes } = matrix.catalog
  if (colors.length === 0) return specAxisNeedOneOfEachMessage(specAxisLabels)
  const combinations = generateSkuMatrix({ colors, sizes, specAxisLabels })
  return combinations.success ? undefined : combinations.error
}
