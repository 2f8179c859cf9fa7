import type { z } from 'zod'
import type { CartScene } from '../../../cart/scenes'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import {
  type ChosenCustomer,
  type customerSettlementFields,
  IN_FULL,
  namedCustomerId,
} from './formFields'

type CustomerSettlement = z.infer<z.ZodObject<typeof customerSettlementFields>>

interface CustomerForm {
  readonly read: () => CustomerSettlement
  readonly change: (patch: Partial<CustomerSettlement>) => void
}

/**
 * What was shown as paid over the counter doesn't become a debt because its customer is named last, nor is it taken off
 * her account. Whoever was only replaced by mistake comes back with what was said of his money.
 */
export function createCustomerChooser(
  { read, change }: CustomerForm,
  scenes: readonly CartScene[],
) {
  return (selectedCustomer: ChosenCustomer | null): void => {
    const { selectedCustomer: before, replaced, paidAmount, paidOf, isCreditKept } = read()
    const [id, idBefore] = [namedCustomerId(selectedCustomer), namedCustomerId(before)]
    const lines = scenes.flatMap(getCartSceneItems)
    if (id && id === replaced?.selectedCustomer?.id) {
      change({ ...replaced, selectedCustomer, replaced: null })
    } else if (!id === !idBefore || lines.every(({ quantity }) => quantity === 0)) {
      change({ selectedCustomer })
    } else if (id) {
      const shown = { paidAmount: paidAmount || IN_FULL, paidOf, isCreditKept: true }
      change({ ...shown, selectedCustomer, replaced })
    } else {
      const said = { selectedCustomer: before, paidAmount, paidOf, isCreditKept }
      change({ selectedCustomer, paidAmount: '', replaced: replaced ?? said })
    }
  }
}
