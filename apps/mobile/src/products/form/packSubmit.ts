/** What saving the product form says about packs. */

import type { PackConversionInput } from '../../bookkeeping/product/packConversion'
import type { ProductPackForm } from './useProductPackForm'

export interface ProductFormPackSubmit {
  readonly resolvedIsPackPrice: boolean
  /** Undefined leaves the stored one alone, null takes it away. */
  readonly packConversion: PackConversionInput | null | undefined
  /** For a new product on a line of a cart. */
  readonly draftPackFields: {
    readonly isPackPrice: boolean
    readonly packRatio: number | null
    readonly packUnitName: string | null
    readonly productIsPackPrice: boolean
  }
}

export function resolveProductFormPackSubmit({
  packUnitEnabled,
  existingIsPackPrice,
  packForm,
}: {
  readonly packUnitEnabled: boolean
  /** Of the stored product; false for a new one. */
  readonly existingIsPackPrice: boolean
  readonly packForm: Pick<ProductPackForm, 'readPackInForce' | 'buildPackConversionSubmit'>
}): ProductFormPackSubmit {
  if (!packUnitEnabled) {
    return {
      resolvedIsPackPrice: existingIsPackPrice,
      packConversion: undefined,
      draftPackFields: {
        isPackPrice: false,
        packRatio: null,
        packUnitName: null,
        productIsPackPrice: false,
      },
    }
  }
  const { isPackPrice } = packForm.readPackInForce()
  const packConversion = packForm.buildPackConversionSubmit()
  return {
    resolvedIsPackPrice: isPackPrice,
    packConversion,
    draftPackFields: {
      isPackPrice,
      packRatio: packConversion?.packRatio ?? null,
      packUnitName: packConversion?.packUnitName ?? null,
      productIsPackPrice: isPackPrice,
    },
  }
}
