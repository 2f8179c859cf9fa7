/** What is given to write a receipt, a payment or an expense. */

import { z } from 'zod'
import { isWholeCents, PART_OF_A_CENT_MESSAGE } from '../decimals'
import { paymentMethodSchema } from '../entities/enumerations'
import { positiveAmountSchema, uuidSchema } from '../fields'

const amount = positiveAmountSchema.refine(isWholeCents, PART_OF_A_CENT_MESSAGE)
const remark = z.string().optional()

export const receiptInputSchema = z.object({
  shopId: uuidSchema,
  customerId: uuidSchema,
  amount,
  receiptDate: z.coerce.date(),
  paymentMethod: paymentMethodSchema,
  remark,
})

export const paymentInputSchema = z.object({
  shopId: uuidSchema,
  supplierId: uuidSchema,
  amount,
  paymentDate: z.coerce.date(),
  paymentMethod: paymentMethodSchema,
  remark,
})

export const expenseInputSchema = z.object({
  shopId: uuidSchema,
  expenseType: z.string().min(1, '费用类型不能为空'),
  amount,
  expenseDate: z.coerce.date(),
  paymentMethod: paymentMethodSchema,
  remark,
})
