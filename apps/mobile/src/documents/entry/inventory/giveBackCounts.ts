/** The counts of a stocktake that could not be kept come back into the cart, so that few goods are counted again. */

import { calculateSkuStateQuantity, isMatrixSkuState, mapCells } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { firstCountOf } from '../../../cart/adding/searchPayload'
import { type CartItem, ensureCartSkuState } from '../../../cart/line'
import { findSkuOfCell } from '../../../cart/pricing/skuLookup'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import type { DiscardedLine } from '../../../services/sync/withdrawal'

/**
 * Answers the SKUs whose counts hold again. Not those that moved meanwhile, which are on their lines as if nobody had
 * counted them, nor those of a product that the user is counting anew already.
 */
export async function giveBackCounts(
  lines: readonly DiscardedLine[],
): Promise<ReadonlySet<string>> {
  // Lines that come before those that are being read would take their place.
  if (useCartStore.getState().isRestoring) throw new Error('The carts are still being read')
  const isInCart = (id: string) =>
    getCartSceneItems('inventoryCheck').some(({ productBusinessId }) => productBusinessId === id)
  const moved = new Set(
    lines.filter(({ difference }) => difference === undefined).map((line) => line.skuBusinessId),
  )
  const given = new Set<string>()
  for (const productBusinessId of new Set(lines.map((line) => line.productBusinessId))) {
    if (isInCart(productBusinessId)) continue
    await cartActionsOf('inventoryCheck').addProductToCart({ productBusinessId })
    const item = getCartSceneItems('inventoryCheck').find(
      (line) => line.productBusinessId === productBusinessId,
    )
    if (!item) continue
    const ofProduct = lines.filter((line) => line.productBusinessId === productBusinessId)
    const differences = new Map(
      ofProduct.map(({ skuBusinessId, difference = 0 }) => [skuBusinessId, difference]),
    )
    const candidate = countAgain(item, { differences, moved })
    useCartStore.getState().commitLines([{ scene: 'inventoryCheck', itemId: item.id, candidate }])
    for (const { skuBusinessId } of ofProduct) {
      if (!moved.has(skuBusinessId)) given.add(skuBusinessId)
    }
  }
  return given
}

interface Counted {
  /** By SKU, what there was more than the books said. All others agreed with the books. */
  readonly differences: ReadonlyMap<string, number>
  readonly moved: ReadonlySet<string>
}

function countAgain(line: CartItem, { differences, moved }: Counted): CartItem {
  const skuState = ensureCartSkuState(line)
  if (!isMatrixSkuState(skuState)) {
    const isMoved = [...differences.keys()].some((sku) => moved.has(sku))
    if (isMoved) return line
    const found = safeAdd(line.inventory ?? 0, ...differences.values())
    return { ...line, quantity: firstCountOf(found) }
  }
  const counted = mapCells(skuState, (cell) => {
    const { id = '' } = findSkuOfCell(line.skus ?? [], cell) ?? {}
    if (moved.has(id)) return cell
    return { ...cell, quantity: firstCountOf(safeAdd(cell.inventory, differences.get(id) ?? 0)) }
  })
  return { ...line, skuState: counted, quantity: calculateSkuStateQuantity(counted) }
}
