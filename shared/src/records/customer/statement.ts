/** A customer's account over a period, frozen when it was shared. */

import { z } from 'zod'
import { createApiSuccessSchema } from '../envelope'
import { specAxisLabelsDtoSchema } from '../settings/tenantSettings'
import { calendarDate, count, dateTime, packFields } from './contractFields'

const date = calendarDate('日期必须为 YYYY-MM-DD')
const amount = z.number().min(0)
const signed = z.number()
const text = (longest: number) => z.string().min(1).max(longest)

/** The longest that the server takes; who shares a statement shortens it to this. */
export const STATEMENT_LIMITS = {
  documents: 2000,
  lines: 200,
  links: 50,
  text: 500,
  name: 50,
} as const

export const customerStatementEventTypeSchema = z.enum([
  'sales_order',
  'sales_exchange',
  'receipt',
  'balance_adjustment',
])

export const customerStatementMetaSchema = z
  .object({
    customerName: text(200),
    shopName: text(200),
    tenantName: z.string().max(200).optional(),
    periodStart: date,
    periodEnd: date,
    generatedAt: dateTime,
    specAxisLabels: specAxisLabelsDtoSchema.optional(),
  })
  .refine(({ periodStart, periodEnd }) => periodEnd >= periodStart, {
    message: 'period end must be >= period start',
    path: ['periodEnd'],
  })

export const customerStatementBalancesSchema = z.object({
  openingBalance: signed,
  periodIncrease: amount,
  periodDecrease: amount,
  closingBalance: signed,
})

export const customerStatementSectionSchema = z.object({
  eventType: customerStatementEventTypeSchema,
  label: text(50),
  count,
  accountIncrease: amount,
  accountDecrease: amount,
  moneyIn: amount,
  moneyOut: amount,
  arDelta: signed,
  returnAmount: amount.optional(),
  outAmount: amount.optional(),
})

export const customerStatementAmountImpactSchema = z.object({
  label: text(50),
  amount,
  direction: z.enum(['increase', 'decrease', 'in', 'out']),
})

export const customerStatementGoodsImpactSchema = z.object({
  label: text(50),
  quantity: z.number().int().optional(),
  direction: z.enum(['in', 'out', 'both', 'none']),
})

export const customerStatementDocumentLineSchema = z.object({
  productCode: text(100),
  productName: z.string().max(200).optional(),
  colorName: z.string().max(STATEMENT_LIMITS.name).nullable().optional(),
  sizeName: z.string().max(STATEMENT_LIMITS.name).nullable().optional(),
  quantity: signed,
  unitPrice: amount,
  amount: signed,
  ...packFields,
  quantityText: z.string().optional(),
  unitPriceText: z.string().optional(),
  lineText: z.string().optional(),
  side: z.enum(['return', 'out']).optional(),
})

export const customerStatementLinkedDocumentSchema = z.object({
  billNo: text(100),
  label: text(20),
  amount: amount.optional(),
})

export const customerStatementDocumentSchema = z.object({
  id: text(100),
  eventType: customerStatementEventTypeSchema,
  eventNo: text(100),
  eventDate: date,
  title: text(100),
  description: z.string().max(STATEMENT_LIMITS.text).default(''),
  accountImpact: customerStatementAmountImpactSchema.optional(),
  moneyImpact: customerStatementAmountImpactSchema.optional(),
  goodsImpact: customerStatementGoodsImpactSchema.optional(),
  /** What the event added to the customer's debt. */
  arDelta: signed,
  remark: z.string().max(STATEMENT_LIMITS.text).nullable().optional(),
  lines: z.array(customerStatementDocumentLineSchema).max(STATEMENT_LIMITS.lines).optional(),
  linkedDocuments: z
    .array(customerStatementLinkedDocumentSchema)
    .max(STATEMENT_LIMITS.links)
    .optional(),
})

export const customerStatementSnapshotSchema = z.object({
  schemaVersion: z.literal(1),
  meta: customerStatementMetaSchema,
  balances: customerStatementBalancesSchema,
  sections: z.array(customerStatementSectionSchema).max(50),
  documents: z.array(customerStatementDocumentSchema).max(STATEMENT_LIMITS.documents),
})

export const createCustomerStatementBodySchema = z.object({
  customerId: z.guid(),
  shopId: z.guid(),
  periodStart: date,
  periodEnd: date,
  snapshot: customerStatementSnapshotSchema,
  expiresInDays: z.number().int().min(1).max(365).optional(),
})

export const createCustomerStatementResponseDataSchema = z.object({
  id: z.guid(),
  token: z.string().min(16),
  shareUrl: z.url(),
  expiresAt: dateTime,
})
export const createCustomerStatementResponseSchema = createApiSuccessSchema(
  createCustomerStatementResponseDataSchema,
)

export const publicCustomerStatementDataSchema = z.object({
  snapshot: customerStatementSnapshotSchema,
  expiresAt: dateTime,
})
export const publicCustomerStatementResponseSchema = createApiSuccessSchema(
  publicCustomerStatementDataSchema,
)

export const wechatMiniStatementQuerySchema = z
  .object({ periodStart: date.optional(), periodEnd: date.optional() })
  .refine(({ periodStart, periodEnd }) => !periodStart || !periodEnd || periodEnd >= periodStart, {
    message: 'period end must be >= period start',
    path: ['periodEnd'],
  })
export const wechatMiniStatementResponseSchema = createApiSuccessSchema(
  customerStatementSnapshotSchema,
)
