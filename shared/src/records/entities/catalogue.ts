/** Products, their variants and suppliers, and customers. */

import { z } from 'zod'
import { mediaReferenceSchema } from '../media/media'
import {
  changeStamps,
  eventIds,
  eventSourcingFields,
  filled,
  id,
  number,
  optionalCost,
  optionalId,
  optionalText,
  stamps,
} from '../plainFields'
import {
  productSkuSupplierEventTypeSchema,
  productSpecModeSchema,
  productStatusSchema,
  productSupplierEventTypeSchema,
} from './enumerations'

export const productSchema = z.object({
  id,
  tenantId: id,
  code: filled,
  pinyin: optionalText,
  categoryId: optionalId,
  brandId: optionalId,
  barcode: optionalText,
  costPrice: number.nullable(),
  retailPrice: number.nullable(),
  price1: number.optional(),
  price2: number.optional(),
  price3: number.optional(),
  images: z.array(mediaReferenceSchema).default([]),
  status: productStatusSchema,
  specMode: productSpecModeSchema,
  ...eventSourcingFields,
  ...stamps,
})

export const productSkuSchema = z.object({
  id,
  tenantId: id,
  productId: id,
  colorId: optionalId,
  sizeId: optionalId,
  sku: filled,
  barcode: optionalText,
  costPrice: optionalCost,
  retailPrice: optionalCost,
  ...eventSourcingFields,
  ...stamps,
})

const supplierLinkFields = {
  id,
  tenantId: id,
  productBusinessId: id,
  supplierId: id,
  sequence: z.int().positive(),
  ...eventIds,
  supplierProductCode: optionalText,
  supplierPrice: number.optional(),
  isPackPrice: z.boolean().default(false),
  packRatio: z.int().nullable().optional(),
  packUnitName: z.string().nullable().optional(),
  isDefault: z.boolean(),
  isLatest: z.boolean(),
  ...changeStamps,
}

export const productSupplierSchema = z.object({
  ...supplierLinkFields,
  eventType: productSupplierEventTypeSchema,
})

export const productSkuSupplierSchema = z.object({
  ...supplierLinkFields,
  skuBusinessId: id,
  eventType: productSkuSupplierEventTypeSchema,
})

export const customerSchema = z.object({
  id,
  tenantId: id,
  name: filled,
  phone: z.string(),
  email: z.email().optional(),
  memberNo: optionalText,
  memberLevelId: optionalId,
  ...stamps,
})
