/** What a purchase says beside its goods: from whom, and how it is paid. */

import { z } from 'zod'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import type { PickedSupplier } from '../../../services/selectorResults'
import { createCheckoutForm } from '../frame/checkoutForm'
import { payableOf, settle, settlementFields, supplierField } from '../frame/formFields'
import { computeSupplierHydrationUpdates } from './supplier'

const purchaseCheckoutSchema = z.object({
  selectedSupplier: supplierField,
  ...settlementFields,
  /** The voided order that is written anew. */
  originalOrderId: z.string().nullable().catch(null),
})

export type PurchaseCheckout = z.infer<typeof purchaseCheckoutSchema>

export const purchaseCheckout = createCheckoutForm('purchase', purchaseCheckoutSchema)

/** Nothing is paid unless somebody says so: the rest is owed to the supplier. */
export function purchaseAmounts(
  total: number,
  { discount, paidAmount }: PurchaseCheckout,
  balance?: number,
) {
  return settle(payableOf(total, discount), paidAmount, balance)
}

/** Lines that have no supplier yet get this one. */
export function choosePurchaseSupplier(selectedSupplier: PickedSupplier): void {
  purchaseCheckout.change({ selectedSupplier })
  fillLineSuppliers()
}

/** Lines that come from a copied order or a slip name nobody. */
export function fillLineSuppliers(): void {
  const { selectedSupplier } = purchaseCheckout.read()
  const items = getCartSceneItems('purchase')
  const hydration = computeSupplierHydrationUpdates({ items, selectedSupplier })
  const updatesOf = new Map(hydration.map(({ itemId, updates }) => [itemId, updates]))
  const filled = items.map((line) => ({ ...line, ...updatesOf.get(line.id) }))
  useCartStore.getState().takeLines('purchase', filled)
}
