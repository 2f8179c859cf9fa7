/** Removed customers and suppliers come back when somebody else has written something for them meanwhile. */

import { z } from 'zod'

/** What the log entry of a removal keeps. */
export const partnerRemovalSchema = z.object({
  /** Given up for somebody new. */
  name: z.string().optional(),
  phone: z.string().optional(),
  memberNo: z.string().nullish(),
  /** What was left to pay as far as the device knew; older devices don't say. */
  balance: z.number().optional(),
})
export type PartnerRemoval = Readonly<z.infer<typeof partnerRemovalSchema>>

export const PARTNER_RETURN_ACTIONS = {
  customers: 'return_customer',
  suppliers: 'return_supplier',
} as const

export const partnerReturnChangesSchema = z.object({ name: z.string() })
export type PartnerReturnChanges = Readonly<z.infer<typeof partnerReturnChangesSchema>>
