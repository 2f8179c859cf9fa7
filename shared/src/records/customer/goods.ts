/** What a customer has bought and given back over a period. */

import { z } from 'zod'
import { createApiSuccessSchema } from '../envelope'
import {
  count,
  dateTime,
  optionalPeriod,
  pageSize,
  wechatMiniProductImageFieldsSchema,
} from './contractFields'

const number = z.number()
const text = z.string()
const filled = z.string().min(1)

/** Primary is what was sold, return what came back in exchanges, net the difference. */
export const customerGoodsTradeMetricsSchema = z.object({
  discountAmount: number.optional(),
  primaryQuantity: number,
  returnQuantity: number,
  netQuantity: number,
  primaryAmount: number,
  returnAmount: number,
  netAmount: number,
})

export const customerGoodsProductItemSchema = z.object({
  ...customerGoodsTradeMetricsSchema.shape,
  productBusinessId: filled,
  productCode: text,
  documentCount: count,
  netQuantityGloss: text.optional(),
  ...wechatMiniProductImageFieldsSchema.shape,
})

export const customerGoodsSkuItemSchema = customerGoodsProductItemSchema.extend({
  colorName: text,
  sizeName: text,
})

export const customerGoodsDocumentEventTypeSchema = z.enum(['sales_order', 'sales_exchange'])

export const customerGoodsDocumentItemSchema = z.object({
  id: filled,
  eventType: customerGoodsDocumentEventTypeSchema,
  billNo: filled,
  billDate: dateTime,
  primaryAmount: number,
  primaryQuantity: number,
  returnQuantity: number.optional(),
  outQuantity: number.optional(),
  title: text,
  subtitle: text.optional(),
})

export const customerGoodsSortSchema = z.enum(['latest', 'most'])

export const customerGoodsProductsQuerySchema = z.object({
  ...optionalPeriod,
  search: text.optional(),
  sort: customerGoodsSortSchema.default('most'),
  cursor: text.optional(),
  limit: pageSize,
})
export const customerGoodsSkusQuerySchema = z.object(optionalPeriod)
export const customerGoodsDocumentsQuerySchema = z.object({
  ...optionalPeriod,
  productBusinessId: filled,
  colorName: text.optional(),
  sizeName: text.optional(),
  cursor: text.optional(),
  limit: pageSize,
})

export const customerGoodsProductsDataSchema = z.object({
  summary: customerGoodsTradeMetricsSchema,
  list: z.array(customerGoodsProductItemSchema),
  total: count,
  nextCursor: text.nullable(),
})
export const customerGoodsSkusDataSchema = z.object({ list: z.array(customerGoodsSkuItemSchema) })
export const customerGoodsDocumentsDataSchema = z.object({
  list: z.array(customerGoodsDocumentItemSchema),
  total: count,
  nextCursor: text.nullable(),
})

export const customerGoodsProductsResponseSchema = createApiSuccessSchema(
  customerGoodsProductsDataSchema,
)
export const customerGoodsSkusResponseSchema = createApiSuccessSchema(customerGoodsSkusDataSchema)
export const customerGoodsDocumentsResponseSchema = createApiSuccessSchema(
  customerGoodsDocumentsDataSchema,
)
