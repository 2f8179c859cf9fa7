/** The mini-program in which a shop's customers look at goods and order, as far as the shop deals with it. */

import { z } from 'zod'
import { createApiSuccessSchema, payloadParser } from '../envelope'

/** Whether the business has one, and if not, why. */
const wechatMpAvailabilitySchema = z.looseObject({
  available: z.boolean(),
  reason: z.string(),
})

const customerWechatBindingSchema = z.object({
  isFollowing: z.boolean(),
  /** Whether the customer lets the shop know who they are there. */
  isAuthorized: z.boolean(),
  authorizedAt: z.iso.datetime().nullable(),
  /** For the QR code that the customer scans; null once they are authorised. */
  inviteUrl: z.url().nullable(),
})

export type WechatMpAvailability = z.infer<typeof wechatMpAvailabilitySchema>
export type CustomerWechatBinding = z.infer<typeof customerWechatBindingSchema>

export const parseWechatMpAvailability = payloadParser(
  createApiSuccessSchema(wechatMpAvailabilitySchema),
)
export const parseCustomerWechatBinding = payloadParser(
  createApiSuccessSchema(customerWechatBindingSchema),
)
