/** The fields that records, requests and forms are made of, with what a shopkeeper reads when one is wrong. */

import { z } from 'zod'
import { eventSourcingFormSchema } from '../sync/rows/eventFields'
import {
  decimalAmountSchema,
  decimalQuantitySchema3,
  nonNegativeDecimalQuantitySchema3,
  positiveDecimalAmountSchema,
} from './decimals'

/** Any id of the 8-4-4-4-12 form: older records don't carry a version digit. */
export const uuidSchema = z.guid('无效的ID格式')
export const optionalUuidSchema = uuidSchema.optional()
export const nullableUuidSchema = uuidSchema.nullable().optional()

export const statusSchema = z.enum(['active', 'inactive']).default('active')

export const priceSchema = decimalAmountSchema.describe('价格')
export const amountSchema = decimalAmountSchema.describe('金额')
export const positiveAmountSchema = positiveDecimalAmountSchema.describe('金额')
export const quantitySchema = decimalQuantitySchema3.describe('数量')
export const nonNegativeQuantitySchema = nonNegativeDecimalQuantitySchema3.describe('数量')
export const discountSchema = z
  .number()
  .min(0, '折扣不能小于0')
  .max(1, '折扣不能大于1')
  .describe('折扣')

export const emailSchema = z.email('邮箱格式不正确').describe('邮箱')
export const optionalEmailSchema = emailSchema.optional().describe('邮箱')

export const codeSchema = z
  .string()
  .min(1, '编码不能为空')
  .max(50, '编码长度不能超过50')
  .describe('编码')
export const nameSchema = z
  .string()
  .min(1, '名称不能为空')
  .max(100, '名称长度不能超过100')
  .describe('名称')
export const remarkSchema = z.string().max(500, '备注长度不能超过500').optional().describe('备注')
export const billNoSchema = z.string().min(1, '单据号不能为空').describe('单据号')

export const eventSourcingSchema = eventSourcingFormSchema

export const paginationSchema = z.object({
  limit: z.coerce.number().min(1).max(100).default(50).describe('每页数量'),
  offset: z.coerce.number().min(0).default(0).describe('偏移量'),
})
export const dateRangeSchema = z.object({
  startDate: z.coerce.date().optional().describe('开始日期'),
  endDate: z.coerce.date().optional().describe('结束日期'),
})
export const searchSchema = z.object({ search: z.string().optional().describe('搜索关键词') })
export const baseQuerySchema = z.object({ ...paginationSchema.shape, ...searchSchema.shape })
export const dateRangeQuerySchema = z.object({
  ...baseQuerySchema.shape,
  ...dateRangeSchema.shape,
})
