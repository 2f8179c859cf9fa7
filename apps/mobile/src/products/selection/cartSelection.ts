/**
 * The selection is the cart itself: every tap changes it at once, and who discards the selection gets the cart back
 * as it was.
 */

import {
  displayPackQuantityToBase,
  resolveCartPackContext,
  resolveCartScreenQuantity,
} from '../../cart/packs'
import type { CartScene } from '../../cart/scenes'
import { canMutateOuterQuantity } from '../../cart/selection'
import { getCartQuantityStep } from '../../cart/ui/line/quantitySteps'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { formSceneOf } from '../../cart/ui/stores/cartTotal'
import {
  buildSelectionMap,
  hasCartDraftChanges,
  type ProductSelectionItem,
  snapshotProductBusinessIds,
} from './items'

export interface SelectionPartner {
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
}

export type CartSelection = ReturnType<typeof createCartSelection>

export function createCartSelection(scene: CartScene, partner: SelectionPartner) {
  const entryLines = getCartSceneItems(scene)
  const formScene = formSceneOf(scene)
  const entryForm = useCartStore.getState().forms[formScene]
  const cart = () => useCartStore.getState()
  const linesOf = (productBusinessId: string) =>
    getCartSceneItems(scene).filter((line) => line.productBusinessId === productBusinessId)
  const additions = new Map<string, Promise<void>>()
  let isDiscarded = false

  /** Reading the product takes a moment. Taps on it meanwhile wait, or the cart would get it twice. */
  const inTurn = async (productBusinessId: string, act: () => Promise<void>): Promise<void> => {
    const before = additions.get(productBusinessId)
    const turn = before ? before.then(act, act) : act()
    additions.set(productBusinessId, turn)
    try {
      await turn
    } finally {
      if (additions.get(productBusinessId) === turn) additions.delete(productBusinessId)
    }
  }
  const add = async (productBusinessId: string, quantity: number): Promise<void> => {
    const options = { ...partner, quantity, quantityDenomination: 'screen' } as const
    await cartActionsOf(scene).addProductToCart({ productBusinessId, options })
  }
  const whenAdded = async () => {
    await Promise.allSettled(additions.values())
  }

  return {
    entryLines,
    entrySnapshotProductBusinessIds: snapshotProductBusinessIds(entryLines),
    getSelectionList: (): readonly ProductSelectionItem[] => [
      ...buildSelectionMap(getCartSceneItems(scene)).values(),
    ],

    /** Fails when the product can't be read. */
    increment: (productBusinessId: string) =>
      inTurn(productBusinessId, async () => {
        if (isDiscarded) return
        const [line] = linesOf(productBusinessId)
        if (!line) return add(productBusinessId, 1)
        if (!canMutateOuterQuantity(line, scene)) return
        cart().setCartQuantity(scene, line.id, line.quantity + getCartQuantityStep(line))
      }),

    decrement(productBusinessId: string): void {
      const [line] = linesOf(productBusinessId)
      if (!line || !canMutateOuterQuantity(line, scene)) return
      const shown = resolveCartScreenQuantity(line.quantity, resolveCartPackContext(line))
      if (shown <= 1) cart().removeItem(scene, line.id)
      else cart().setCartQuantity(scene, line.id, line.quantity - getCartQuantityStep(line))
    },

    /** As it is shown: in packs on a line in packs. */
    setQuantity: (productBusinessId: string, quantity: number) =>
      inTurn(productBusinessId, async () => {
        if (isDiscarded || !Number.isSafeInteger(quantity) || quantity < 0) return
        const [line] = linesOf(productBusinessId)
        if (line && canMutateOuterQuantity(line, scene)) {
          const pieces = displayPackQuantityToBase(quantity, line.isPackPrice, line.packRatio)
          cart().setCartQuantity(scene, line.id, pieces)
        } else if (!line && quantity > 0) await add(productBusinessId, quantity)
      }),

    removeProduct(productBusinessId: string): void {
      for (const { id } of linesOf(productBusinessId)) cart().removeItem(scene, id)
    },

    /** Before the screen closes: what was chosen last has to be in the cart. */
    whenAdded,
    hasChanges: () =>
      additions.size > 0 || hasCartDraftChanges(entryLines, getCartSceneItems(scene)),

    /** Waits for goods that are still on their way into the cart, and takes them out again. */
    async rollback(): Promise<void> {
      isDiscarded = true
      await whenAdded()
      cart().replaceSceneItems(scene, entryLines)
      // What was said of goods goes with the last of them.
      cart().setForm(formScene, entryForm)
    },
  }
}
