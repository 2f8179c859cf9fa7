/** The way from a picker back to the screen that opened it. */

import {
  type PickedCustomer,
  type PickedSupplier,
  pushSelectorResult,
} from '../../services/selectorResults'
import type { PlainRouteName } from '../../ui/navigation/routes'

/** As much of the stack of screens as leaving one takes. */
interface WayBack {
  readonly canGoBack: () => boolean
  readonly goBack: () => void
  readonly navigate: (name: PlainRouteName) => void
}

/** `navigate` returns to a screen that is open: past the form too, in which the customer was just created. */
export function completeCustomerSelection(
  navigation: Pick<WayBack, 'navigate'>,
  returnTo: PlainRouteName,
  customer: PickedCustomer | undefined,
): void {
  pushSelectorResult(returnTo, { customer })
  navigation.navigate(returnTo)
}

export function completeSupplierSelection(
  navigation: Pick<WayBack, 'navigate'>,
  returnTo: PlainRouteName,
  supplier: PickedSupplier | undefined,
): void {
  pushSelectorResult(returnTo, { supplier })
  navigation.navigate(returnTo)
}

export function leavePicker(navigation: WayBack, returnTo: PlainRouteName): void {
  if (navigation.canGoBack()) navigation.goBack()
  else navigation.navigate(returnTo)
}
