/** What a purchase return says beside its goods. */

import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { supplierUnlocked } from './handoffPlan'

const purchaseReturnSchema = z.object({
  selectedSupplier: z
    .object({ id: z.string().min(1), name: z.string().catch('') })
    .nullable()
    .catch(null),
  supplierLock: z
    .discriminatedUnion('locked', [
      z.object({ locked: z.literal(false) }),
      z.object({ locked: z.literal(true), supplierId: z.string() }),
    ])
    .catch(supplierUnlocked()),
  remark: z.string().catch(''),
  /** Null for today, whenever that will be. */
  day: z.number().nullable().catch(null),
})

export const purchaseReturnForm = createCartForm('purchaseReturn', purchaseReturnSchema)
