/** Tells the rooms that stand below the carts how to reach them. */

import {
  allCells,
  buildSkuAllocationKey,
  isMatrixSkuState,
  type SkuAllocation,
  type SkuAllocations,
} from '@corvane/shared/catalog'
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
    if (merged.table === 'colors' || merged.table === 'sizes')
      changeLines((line) => followAttribute(line, merged))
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

function followAttribute(line: CartItem, { localId, serverId }: MergedRow): CartItem {
  const { skuState } = line
  if (!skuState || !isMatrixSkuState(skuState)) return line
  const follow = (id: string) => (id === localId ? serverId : id)
  const { colors, sizes, lockedColorIds, lockedSizeIds } = skuState.catalog
  const cells = allCells(skuState).map((cell) => {
    const [colorId, sizeId] = [follow(cell.colorId), follow(cell.sizeId)]
    return { ...cell, colorId, sizeId, key: buildSkuAllocationKey(colorId, sizeId) }
  })
  return {
    ...line,
    skuState: {
      ...skuState,
      catalog: {
        colors: distinct(colors.map((one) => ({ ...one, id: follow(one.id) }))),
        sizes: distinct(sizes.map((one) => ({ ...one, id: follow(one.id) }))),
        lockedColorIds: [...new Set(lockedColorIds.map(follow))],
        lockedSizeIds: [...new Set(lockedSizeIds.map(follow))],
      },
      allocations: addUp(cells),
    },
  }
}

function distinct<Entry extends { readonly id: string }>(entries: readonly Entry[]): Entry[] {
  return entries.filter(({ id }, place) => entries.findIndex((one) => one.id === id) === place)
}

function addUp(cells: readonly SkuAllocation[]): SkuAllocations {
  const sums: Record<string, SkuAllocation> = {}
  for (const cell of cells) {
    const before = sums[cell.key]
    const filled = before && before.quantity > 0 ? before : cell
    sums[cell.key] = { ...filled, quantity: (before?.quantity ?? 0) + cell.quantity }
  }
  return sums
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
