/** What a purchase return says beside its goods. */

import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { noteFields, supplierField } from '../frame/formFields'
import { supplierUnlocked } from './handoffPlan'

const purchaseReturnSchema = z.object({
  selectedSupplier: supplierField,
  supplierLock: z
    .discriminatedUnion('locked', [
      z.object({ locked: z.literal(false) }),
      z.object({ locked: z.literal(true), supplierId: z.string() }),
    ])
    .catch(supplierUnlocked()),
  ...noteFields,
})

export const purchaseReturnForm = createCartForm('purchaseReturn', purchaseReturnSchema)
