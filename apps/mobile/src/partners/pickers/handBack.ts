/** The way from a picker back to the screen that opened it. */

import {
  type PickedCustomer,
  type PickedSupplier,
  pushSelectorResult,
} from '../../services/selectorResults'
import type { PlainRouteName } from '../../ui/navigation/routes'

interface WayBack {
  readonly navigate: (name: PlainRouteName) => void
}

/** `navigate` returns to a screen that is open: past the form too, in which the customer was just created. */
export function completeCustomerSelection(
  navigation: WayBack,
  returnTo: PlainRouteName,
  customer: PickedCustomer | undefined,
): void {
  pushSelectorResult(returnTo, { customer })
  navigation.navigate(returnTo)
}

export function completeSupplierSelection(
  navigation: WayBack,
  returnTo: PlainRouteName,
  supplier: PickedSupplier | undefined,
): void {
  pushSelectorResult(returnTo, { supplier })
  navigation.navigate(returnTo)
}
