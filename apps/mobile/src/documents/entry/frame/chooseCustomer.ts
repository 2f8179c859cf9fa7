import { ownValue } from '@corvane/shared/sync'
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
    const [id = STRANGER, idBefore = STRANGER] = [selectedCustomer, before].map(namedCustomerId)
    const lines = scenes.flatMap(getCartSceneItems)
    if (id === idBefore || lines.every(({ quantity }) => quantity === 0)) {
      return void change({ selectedCustomer })
    }
    const said = { paidAmount, paidOf, isCreditKept }
    const paid = paidAmount || (idBefore === STRANGER ? IN_FULL : '')
    const shown =
      id === STRANGER ? { paidAmount: '' } : { paidAmount: paid, paidOf, isCreditKept: true }
    change({
      ...(ownValue(replaced, id) ?? shown),
      selectedCustomer,
      replaced: { ...replaced, [idBefore]: said },
    })
  }
}

const STRANGER = ''
