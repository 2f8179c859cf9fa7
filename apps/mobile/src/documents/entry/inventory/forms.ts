/** What a stocktake and a transfer say beside their goods. */

import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { noteFields } from '../frame/formFields'

const noteSchema = z.object(noteFields)

export const inventoryCheckForm = createCartForm('inventoryCheck', noteSchema)

export const inventoryTransferForm = createCartForm(
  'inventoryTransfer',
  noteSchema.extend({ targetShopId: z.string().nullable().catch(null) }),
)
