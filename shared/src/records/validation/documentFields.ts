/** Fields that the checks of documents and master data share. */

import { z } from 'zod'
import { decimalQuantitySchema3 } from '../decimals'
import { uuidSchema } from '../fields'

export const requiredTrimmedTextSchema = z.string('不能为空').trim().min(1, '不能为空')
export const trimmedText = z.string().trim()
export const optionalTrimmedText = trimmedText.optional()

export const integerQuantitySchema = decimalQuantitySchema3.refine(Number.isInteger, '必须为正整数')

/** What a new product was recognised by on a slip or tag. */
export const identifierFieldsSchema = z
  .array(z.object({ name: requiredTrimmedTextSchema, value: z.string() }))
  .min(1, '新品必须提供商品识别字段')

export const documentHeaderFields = {
  tenantId: uuidSchema,
  shopId: uuidSchema,
  billNo: requiredTrimmedTextSchema,
  operatedBy: uuidSchema,
}
