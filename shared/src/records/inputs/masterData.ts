/** What is given to write or look for products and partners. */

import { z } from 'zod'
import { productSpecModeSchema } from '../entities/enumerations'
import {
  baseQuerySchema,
  codeSchema,
  nameSchema,
  priceSchema,
  remarkSchema,
  statusSchema,
} from '../fields'
import { findProductImageIssues } from '../media/media'

const optionalId = z.guid().optional()
const nullableId = z.guid().nullable().optional()
const nullableText = z.string().nullable().optional()
const nullablePrice = priceSchema.nullable().optional()

export const categorySchema = z.object({
  name: nameSchema,
  parentId: nullableId,
  status: statusSchema,
})
export const colorSchema = z.object({ name: nameSchema, code: codeSchema.optional() })
export const sizeSchema = z.object({ name: nameSchema, code: codeSchema.optional() })

export const productSkuInputSchema = z.object({
  sku: codeSchema,
  colorId: nullableId,
  sizeId: nullableId,
  barcode: nullableText,
  costPrice: nullablePrice,
  retailPrice: nullablePrice,
  isPackPrice: z.boolean().default(false),
})

/** Pictures are handed over as they are stored: a list in JSON text. */
const productImagesText = z.string().superRefine((text, context) => {
  for (const { message, path } of findProductImageIssues(text)) {
    context.addIssue({ code: 'custom', message, path: [...path] })
  }
})

export const createProductInputSchema = z.object({
  code: codeSchema,
  categoryId: nullableId,
  isPackPrice: z.boolean().default(false),
  costPrice: nullablePrice,
  retailPrice: nullablePrice,
  status: statusSchema,
  specMode: productSpecModeSchema.default('single'),
  images: productImagesText.optional(),
  skus: z.array(productSkuInputSchema).optional(),
})

export const customerInputSchema = z.object({
  name: nameSchema,
  phone: z.string('手机号必填').min(1, '手机号必填'),
  mobile: nullableText,
  address: nullableText,
  memberLevelId: nullableId,
  remark: remarkSchema,
})

export const supplierInputSchema = z.object({
  name: nameSchema,
  phone: nullableText,
  contact: nullableText,
  mobile: nullableText,
  address: nullableText,
  remark: remarkSchema,
})

export const supplierQuerySchema = baseQuerySchema
export const customerQuerySchema = supplierQuerySchema.extend({ memberLevelId: optionalId })
export const productQuerySchema = supplierQuerySchema.extend({
  status: z.string().optional(),
  categoryId: optionalId,
})
