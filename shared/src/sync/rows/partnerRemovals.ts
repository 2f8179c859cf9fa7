/** Removed customers and suppliers come back when somebody else has written something for them meanwhile. */

import { z } from 'zod'

/** What the log entry of a removal keeps. */
export const partnerRemovalSchema = z.object({
  /** Given up for somebody new. */
  name: z.string().optional(),
  phone: z.string().optional(),
  memberNo: z.string().nullish(),
  /** The stamp up to which the device knew what others had written. */
  seenUntil: z.number(),
})
export type PartnerRemoval = Readonly<z.infer<typeof partnerRemovalSchema>>

export const PARTNER_RETURN_ACTIONS = {
  customers: 'return_customer',
  suppliers: 'return_supplier',
} as const

export const partnerReturnChangesSchema = z.object({ name: z.string() })
export type PartnerReturnChanges = Readonly<z.infer<typeof partnerReturnChangesSchema>>
