/** From the draft on a cart line to a product of the catalogue, which the line's document brings with it. */

import {
  formatPackUnitSuffix,
  isValidPackRatio,
  type ProductDraftSpec,
  type SpecMode,
  validateProductDraftSpecReadiness,
} from '@corvane/shared/catalog'
import { type StoredPrice, withoutZeroPrices } from '@corvane/shared/money'
import { canonicalizeProductCodeIdentity, type IdentifierField } from '@corvane/shared/recognition'
import { assertProductCreationInputsForPersistence, ValidationError } from '@corvane/shared/records'
import type { DraftProductMeta } from '../../cart/purchaseDraft/draft'
import type { NewProduct } from './creation'
import type { NewSkuInput } from './openingStock'

/** One SKU to create, with what its product is like. */
export interface ProductCreationInput {
  readonly identifierFields: readonly IdentifierField[]
  readonly productBusinessId: string
  readonly tenantId: string
  readonly barcode: string | null
  readonly description: string | null
  /** JSON of a list of media references. */
  readonly images?: string | undefined
  readonly categoryId?: string | undefined
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
  readonly specMode: SpecMode
  /** Missing for a product without colours and sizes. */
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  readonly retailPrice: number
}

/** As it is checked before it is written. */
interface PricedCreationInput extends ProductCreationInput {
  readonly unitPrice: number
  readonly quantity: number
}

interface StylePrices {
  readonly costPrice: StoredPrice
  readonly retailPrice: StoredPrice
}

export function describedFields({ barcode, description, categoryId, images }: DraftProductMeta) {
  return {
    barcode: barcode ?? null,
    description: description ?? null,
    categoryId,
    ...(images && images.length > 0 && { images: JSON.stringify(images) }),
  }
}

/** Says of which product, purchased or sold, the colours and quantities aren't settled. */
export function assertDraftSpecReady(label: string, spec: ProductDraftSpec): void {
  const check = validateProductDraftSpecReadiness(spec)
  if (!check.ok) throw new ValidationError(`${label} 的规格状态未完成:${check.code}`)
}

/** One product of all its SKUs. Two ways to write one code must not become two products. */
export function newProductsOf(
  productCode: string,
  prices: StylePrices,
  inputs: readonly PricedCreationInput[],
  skus: readonly NewSkuInput[],
): readonly NewProduct[] {
  assertProductCreationInputsForPersistence(inputs)
  return inputs.slice(0, 1).map((product) => {
    const { packRatio, packUnitName } = product
    const hasPack = isValidPackRatio(packRatio)
    const packConversion = hasPack
      ? { packRatio, packUnitName: formatPackUnitSuffix(packUnitName) }
      : undefined
    const spu = {
      // One of 0 would be kept, and no purchase would give it another.
      ...withoutZeroPrices(prices),
      businessId: product.productBusinessId,
      code: canonicalizeProductCodeIdentity(productCode),
      categoryId: product.categoryId,
      specMode: product.specMode,
      isPackPrice: product.isPackPrice && hasPack,
      barcode: product.barcode,
      description: product.description,
      images: product.images,
    }
    return { spu, skus: skus.map(withoutZeroPrices), packConversion }
  })
}
