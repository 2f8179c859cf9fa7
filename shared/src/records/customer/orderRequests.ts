/** Customers' order requests, from waiting on the server to being taken into a sales order. */

import { z } from 'zod'
import {
  decimalAmountSchema,
  nonNegativeDecimalQuantitySchema3,
  positiveDecimalAmountSchema,
} from '../decimals'
import { productSpecModeSchema } from '../entities/enumerations'
import { createApiSuccessSchema } from '../envelope'
import { decimalPiecePriceSchema } from './catalog'
import { count, dateTime, packFields } from './contractFields'

export const wechatMiniOrderRequestStatusSchema = z.enum(['submitted', 'finish'])

export const CUSTOMER_ORDER_CLAIM_LEASE_MS = 30 * 60 * 1000

export const CUSTOMER_ORDER_ERROR_CODES = {
  ALREADY_CLAIMED: 'CUSTOMER_ORDER_ALREADY_CLAIMED',
  NOT_CLAIMED: 'CUSTOMER_ORDER_NOT_CLAIMED',
  ALREADY_COMPLETED: 'CUSTOMER_ORDER_ALREADY_COMPLETED',
} as const

const filled = z.string().min(1)

export const customerOrderRequestClaimInfoSchema = z.object({
  claimedBy: z.guid().optional(),
  claimedByName: filled.optional(),
  claimExpiresAt: dateTime.optional(),
})

export const customerOrderRequestSummarySchema = z.object({
  itemCount: count,
  totalQuantity: nonNegativeDecimalQuantitySchema3,
  totalAmount: decimalAmountSchema,
})

const requestHead = {
  requestId: z.guid(),
  customerId: z.guid(),
  customerName: filled,
  submittedAt: dateTime,
  status: wechatMiniOrderRequestStatusSchema,
  remark: z.string().optional(),
  ...customerOrderRequestClaimInfoSchema.shape,
}

export const customerOrderRequestListItemSchema = z.object({
  ...requestHead,
  ...customerOrderRequestSummarySchema.shape,
})

export const customerOrderRequestLineSchema = z.object({
  skuBusinessId: z.guid(),
  productBusinessId: z.guid(),
  productCode: filled,
  specMode: productSpecModeSchema,
  colorName: z.string(),
  sizeName: z.string(),
  specLabel: filled,
  /** Pieces. */
  quantity: positiveDecimalAmountSchema,
  unitPrice: decimalPiecePriceSchema,
  amount: decimalAmountSchema,
  ...packFields,
  quantityText: z.string().optional(),
  unitPriceText: z.string().optional(),
})

export const customerOrderRequestDetailDataSchema = z.object({
  ...requestHead,
  items: z.array(customerOrderRequestLineSchema).min(1),
  summary: customerOrderRequestSummarySchema,
})

export type CustomerOrderRequestListItem = z.infer<typeof customerOrderRequestListItemSchema>
export type CustomerOrderRequestLine = z.infer<typeof customerOrderRequestLineSchema>
export type CustomerOrderRequestDetail = z.infer<typeof customerOrderRequestDetailDataSchema>

export const customerOrderRequestListQuerySchema = z.object({
  status: z.literal('submitted').default('submitted'),
})
export const customerOrderRequestIdParamSchema = z.object({ requestId: z.guid() })
export const customerOrderRequestDeviceBodySchema = z.strictObject({
  deviceId: z.string().trim().min(1).max(100),
})
export const customerOrderRequestCompleteBodySchema = z.strictObject({
  salesOrderBillNo: z.string().min(1).max(50).optional(),
})

export const customerOrderRequestListDataSchema = z.object({
  list: z.array(customerOrderRequestListItemSchema),
})
export const customerOrderRequestCompleteDataSchema = z.object({
  requestId: z.guid(),
  status: z.literal('finish'),
})
export const customerOrderRequestListResponseSchema = createApiSuccessSchema(
  customerOrderRequestListDataSchema,
)
export const customerOrderRequestDetailResponseSchema = createApiSuccessSchema(
  customerOrderRequestDetailDataSchema,
)
export const customerOrderRequestCompleteResponseSchema = createApiSuccessSchema(
  customerOrderRequestCompleteDataSchema,
)
