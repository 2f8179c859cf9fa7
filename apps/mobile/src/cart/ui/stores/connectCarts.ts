/** Tells the rooms that stand below the carts how to reach them. */

import { registerPurchaseDraftCart } from '../../../documents/write/purchaseDraft/cartPort'
import { registerUserScopedStore } from '../../../services/session/userScopedStores'
import { type MergedRow, onMergedRow } from '../../../services/sync/intents/mergedRows'
import { registerOpenCarts } from '../../../services/sync/products/openCarts'
import type { CartItem } from '../../line'
import { registerTenantAttributes } from '../../specFillers'
import { useAttributeStore } from './attributeStore'
import { useCartStore } from './cartStore'

/** Once, when the application starts. */
export function connectCarts(): void {
  const { commitLines, updateItem, changeLines, leaveShop } = useCartStore.getState()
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
  })
  registerUserScopedStore((userId) => {
    if (useCartStore.getState().shopContext?.userId !== userId) leaveShop()
  })
}

/** Customers stand on the form of a document, suppliers also on the lines of a purchase. */
function followSupplier(line: CartItem, { localId, serverId: supplierId }: MergedRow): CartItem {
  const draft = line.purchaseNewProductDraft
  return {
    ...line,
    ...(line.supplierId === localId && { supplierId }),
    ...(draft?.supplierId === localId && { purchaseNewProductDraft: { ...draft, supplierId } }),
  }
}
