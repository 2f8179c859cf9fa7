/** Tells the rooms that stand below the carts how to reach them. */

import { registerUserScopedStore } from '../../../services/session/userScopedStores'
import { followIds } from '../../../services/sync/intents/repair/followIds'
import { onMergedRow } from '../../../services/sync/intents/repair/mergedRows'
import { registerOpenCarts } from '../../../services/sync/products/openCarts'
import { registerPurchaseDraftCart } from '../../purchaseDraft/cartPort'
import { registerTenantAttributes } from '../../specFillers'
import { useAttributeStore } from './attributeStore'
import { FORM_NAMES, useCartStore } from './cartStore'

function changeForms(ids: ReadonlyMap<string, string>): void {
  const { forms, setForm } = useCartStore.getState()
  for (const name of FORM_NAMES) {
    const form = forms[name]
    if (form) setForm(name, followIds(form, ids))
  }
}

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
    replaceLineIds(idsOf) {
      const products = new Map<string, string>()
      changeLines((line) => {
        const ids = idsOf(line)
        if (ids) products.set(line.productBusinessId, ids.productBusinessId)
        return ids ? { ...line, ...ids } : line
      })
      changeForms(products)
    },
  })
  onMergedRow(({ localId, serverId }) => {
    const ids = new Map([[localId, serverId]])
    changeLines((line) => followIds(line, ids))
    changeForms(ids)
  })
  registerUserScopedStore((userId) => {
    if (useCartStore.getState().shopContext?.userId !== userId) leaveShop()
  })
}
