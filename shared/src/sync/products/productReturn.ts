/** A removed product is back on the list, since goods of it came in. The server logs it, and the devices tell their users. */

import { z } from 'zod'

export const PRODUCT_RETURN_ACTION = 'return_product'

/** Under which code: another product may have got the old one. */
export const productReturnChangesSchema = z.object({ code: z.string() })
export type ProductReturnChanges = Readonly<z.infer<typeof productReturnChangesSchema>>
