/** The carts of all scenes: their lines in the order in which they are shown, and by id. */

import { isMatrixSkuState } from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState } from './line'
import { recalcCartLinePricing } from './pricing/cells'
import type { CartScene } from './scenes'

export interface CartSceneState {
  readonly ids: readonly string[]
  readonly byId: Readonly<Record<string, CartItem>>
}

export type CartsRecord = Readonly<Record<CartScene, CartSceneState>>

export function createEmptyCartSceneState(): CartSceneState {
  return { ids: [], byId: {} }
}

export function createEmptyCartsRecord(): CartsRecord {
  return {
    sales: createEmptyCartSceneState(),
    purchase: createEmptyCartSceneState(),
    purchaseReturn: createEmptyCartSceneState(),
    salesExchangeOut: createEmptyCartSceneState(),
    salesExchangeReturn: createEmptyCartSceneState(),
    inventoryCheck: createEmptyCartSceneState(),
    inventoryTransfer: createEmptyCartSceneState(),
  }
}

/** Also for lines that come back from storage. */
export function normalizeCartScene(lines: readonly CartItem[]): CartSceneState {
  const normalized = lines.map(normalizeCartItem)
  return {
    ids: normalized.map((line) => line.id),
    byId: Object.fromEntries(normalized.map((line) => [line.id, line])),
  }
}

/** No cell is new here, so none takes the price of the line: it may have been said of another colour. */
export function normalizeCartItem(line: CartItem): CartItem {
  const skuState = ensureCartSkuState(line)
  const copy = { ...line, skuState }
  if (isMatrixSkuState(skuState)) recalcCartLinePricing(copy)
  return copy
}

export function replaceCartSceneItems(
  carts: CartsRecord,
  scene: CartScene,
  lines: readonly CartItem[],
): CartsRecord {
  return { ...carts, [scene]: normalizeCartScene(lines) }
}

/** The same state comes back when it has no such line. */
export function removeCartSceneItem(state: CartSceneState, id: string): CartSceneState {
  if (!Object.hasOwn(state.byId, id)) return state
  const { [id]: _removed, ...byId } = state.byId
  return { ids: state.ids.filter((other) => other !== id), byId }
}

export function toCartSceneItems({ ids, byId }: CartSceneState): CartItem[] {
  return ids.flatMap((id) => byId[id] ?? [])
}
