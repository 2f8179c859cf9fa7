/** What a stocktake and a transfer say beside their goods. */

import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'

const noteSchema = z.object({
  remark: z.string().catch(''),
  /** Null for today, whenever that will be. */
  day: z.number().nullable().catch(null),
})

export const inventoryCheckForm = createCartForm('inventoryCheck', noteSchema)

export const inventoryTransferForm = createCartForm(
  'inventoryTransfer',
  noteSchema.extend({ targetShopId: z.string().nullable().catch(null) }),
)

/** As documents are written with it. */
export function noteOf({ remark, day }: z.infer<typeof noteSchema>) {
  return {
    remark: remark.trim() || undefined,
    billDate: day === null ? undefined : new Date(day),
  }
}
