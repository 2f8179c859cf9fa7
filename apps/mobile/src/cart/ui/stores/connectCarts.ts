/** Tells the rooms that stand below the carts how to reach them. */

import { registerPurchaseDraftCart } from '../../../documents/write/purchaseDraft/cartPort'
import { registerUserScopedStore } from '../../../services/session/userScopedStores'
import { type MergedRow, onMergedRow } from '../../../services/sync/intents/mergedRows'
import { registerOpenCarts } from '../../../services/sync/products/openCarts'
import type { CartItem } from '../../line'
import { ALL_CART_SCENES } from '../../scenes'
import { registerTenantAttributes } from '../../specFillers'
import { useAttributeStore } from './attributeStore'
import { type CartForm, useCartStore } from './cartStore'

/** Once, when the application starts. */
export function connectCarts(): void {
  const { commitLines, updateItem, changeLines, setForm, leaveShop } = useCartStore.getState()
  registerTenantAttributes(useAttributeStore.getState)
  registerPurchaseDraftCart({
    getPurchaseItem: (itemId) => useCartStore.getState().carts.purchase.byId[itemId],
    commitPurchaseItem: (itemId, candidate) => {
      commitLines([{ scene: 'purchase', itemId, candidate }])
    },
    patchPurchaseItem: (itemId, patch) => updateItem('purchase', itemId, patch),
  })
  registerOpenCarts({
    replaceLineIds: (idsOf) =>
      changeLines((line) => {
        const ids = idsOf(line)
        return ids ? { ...line, ...ids } : line
      }),
  })
  onMergedRow((merged) => {
    if (merged.table === 'suppliers') changeLines((line) => followSupplier(line, merged))
    const { forms } = useCartStore.getState()
    for (const scene of ALL_CART_SCENES) {
      const form = forms[scene]
      if (form) setForm(scene, followPartner(form, merged))
    }
  })
  registerUserScopedStore((userId) => {
    if (useCartStore.getState().shopContext?.userId !== userId) leaveShop()
  })
}

/** The partner stands on a form as a record, or by its id alone. */
function followPartner(form: CartForm, { localId, serverId }: MergedRow): CartForm {
  const follow = (value: unknown) => {
    if (value === localId) return serverId
    const isPartner = typeof value === 'object' && value !== null && 'id' in value
    return isPartner && value.id === localId ? { ...value, id: serverId } : value
  }
  return Object.fromEntries(Object.entries(form).map(([field, value]) => [field, follow(value)]))
}

/** Suppliers also stand on the lines of a purchase. */
function followSupplier(line: CartItem, { localId, serverId: supplierId }: MergedRow): CartItem {
  const draft = line.purchaseNewProductDraft
  return {
    ...line,
    ...(line.supplierId === localId && { supplierId }),
    ...(draft?.supplierId === localId && { purchaseNewProductDraft: { ...draft, supplierId } }),
  }
}
