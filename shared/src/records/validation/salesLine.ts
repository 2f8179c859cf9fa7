/** A line of a sale or an exchange, with the draft of a product that is created as it is sold. */

import { z } from 'zod'
import { decimalAmountSchema, decimalQuantitySchema4 } from '../decimals'
import { productSpecModeSchema } from '../entities/enumerations'
import { productImagesSchema } from '../media/media'
import { optionalTrimmedText, requiredTrimmedTextSchema } from './documentFields'
import { fieldOf } from './issues'

/** The colour × size prices of a draft: only its shape is judged, the cart has kept its rules. */
export const matrixPricingDraftSchema = z
  .unknown()
  .refine(isMatrixPricing, '无效的多规格价格与期初库存草稿')

export const catalogDraftSchema = z.object({
  spuCostPrice: decimalAmountSchema.nullable(),
  spuRetailPrice: decimalAmountSchema.nullable(),
  retailManuallyEdited: z.boolean(),
  singleOpeningQuantity: z.number().min(0),
  pricing: matrixPricingDraftSchema.nullable(),
  pricingStash: matrixPricingDraftSchema.nullable(),
})

export const salesNewProductDraftSchema = z.object({
  productBusinessId: requiredTrimmedTextSchema,
  productCode: requiredTrimmedTextSchema,
  catalogDraft: catalogDraftSchema.optional(),
  categoryId: z.string().optional(),
  barcode: z.string().optional(),
  description: z.string().optional(),
  images: productImagesSchema.optional(),
  isPackPrice: z.boolean().optional(),
  packRatio: z.number().nullable().optional(),
  packUnitName: z.string().nullable().optional(),
})

export const salesPersistenceLineSchema = z
  .object({
    productBusinessId: optionalTrimmedText,
    skuBusinessId: optionalTrimmedText,
    productCode: optionalTrimmedText,
    sku: optionalTrimmedText,
    colorName: optionalTrimmedText,
    sizeName: optionalTrimmedText,
    specMode: productSpecModeSchema.optional(),
    quantity: decimalQuantitySchema4,
    unitPrice: decimalAmountSchema.optional(),
    isNewProductDraft: z.boolean().optional(),
    salesNewProductDraft: salesNewProductDraftSchema.optional(),
  })
  .superRefine((line, context) => {
    const draft = line.salesNewProductDraft
    const refuse = (message: string, ...field: string[]) =>
      context.addIssue({ code: 'custom', message, path: ['salesNewProductDraft', ...field] })
    if ((draft !== undefined) !== isDeferredProductSalesOrderItem(line)) {
      return refuse('销售新品草稿标记与档案数据必须同时存在')
    }
    if (!draft) return
    if (line.productBusinessId !== draft.productBusinessId) {
      refuse('销售新品草稿商品引用不一致', 'productBusinessId')
    }
    if (line.productCode !== draft.productCode) refuse('销售新品草稿款号不一致', 'productCode')
  })

/** Its product is created when the order is written. */
export function isDeferredProductSalesOrderItem(line: {
  readonly isNewProductDraft?: boolean | undefined
}): boolean {
  return line.isNewProductDraft === true
}

function isMatrixPricing(value: unknown): boolean {
  const isMatrix = fieldOf(fieldOf(value, 'matrix'), 'mode') === 'matrix'
  return isMatrix && Boolean(fieldOf(value, 'uniform') && fieldOf(value, 'overrides'))
}
