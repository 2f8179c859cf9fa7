/** Stored products, suppliers' links, customers and warehouse locations. */

import { z } from 'zod'
import { productSpecModeSchema } from '../entities/enumerations'
import { mediaReferenceSchema } from '../media/media'
import {
  filled,
  flag,
  id,
  number,
  optionalCost,
  optionalId,
  optionalNumber,
  optionalText,
  optionalTime,
  rowStamps,
  text,
} from '../plainFields'

const pricedVersion = {
  id,
  tenant_id: id,
  business_id: id,
  sequence: z.int().positive(),
  event_type: filled,
  is_latest: flag,
  barcode: optionalText,
  cost_price: optionalCost,
  retail_price: optionalCost,
  is_pack_price: flag.default(false),
  adjusted_by: optionalId,
  adjusted_reason: optionalText,
  effective_at: optionalTime,
  origin_bill_no: optionalText,
  ...rowStamps,
}

export const productRawSchema = z.object({
  ...pricedVersion,
  code: filled,
  pinyin: optionalText,
  category_id: optionalId,
  brand_id: optionalId,
  price1: optionalNumber,
  price2: optionalNumber,
  price3: optionalNumber,
  status: text,
  description: optionalText,
  images: z.array(mediaReferenceSchema).optional(),
  spec_mode: productSpecModeSchema,
  created_by: optionalId,
})

export const productSkuRawSchema = z.object({
  ...pricedVersion,
  product_id: id,
  product_business_id: optionalId,
  sku: filled,
  color_id: optionalId,
  size_id: optionalId,
})

export const productUnitConversionRawSchema = z.object({
  id,
  tenant_id: id,
  product_business_id: id,
  pack_unit_name: filled,
  pack_ratio: z.int().min(2),
  ...rowStamps,
})

export const productSupplierRawSchema = z.object({
  id,
  tenant_id: id,
  business_id: id,
  product_business_id: id,
  supplier_id: id,
  sequence: z.int().positive(),
  event_type: text,
  supplier_product_code: optionalText,
  supplier_price: optionalNumber,
  is_pack_price: flag.default(false),
  pack_ratio: z.int().nullable().optional(),
  pack_unit_name: z.string().nullable().optional(),
  is_default: flag,
  ...rowStamps,
  is_latest: flag,
})

export const productSkuSupplierRawSchema = productSupplierRawSchema.extend({ sku_business_id: id })

export const customerRawSchema = z.object({
  id,
  tenant_id: id,
  name: filled,
  phone: optionalText,
  email: optionalText,
  member_no: optionalText,
  member_level_id: optionalId,
  credit_limit: optionalNumber,
  over_credit_action: optionalText,
  ...rowStamps,
})

export const warehouseLocationRawSchema = z.object({
  id,
  tenant_id: id,
  shop_id: id,
  name: filled,
  type: text,
  parent_id: optionalId,
  sort_order: number,
  is_default: flag,
  status: text,
  remark: optionalText,
  ...rowStamps,
})
