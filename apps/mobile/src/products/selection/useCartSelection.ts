/*
 * Ties a screen to the cart of one scene: the lines are read from the store, grouped by product
 * and compared with those the model started from.
 */
import { useMemo, useState } from 'react'
import { toCartSceneItems } from '../../cart/carts'
import type { CartScene } from '../../cart/scenes'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { createCartSelection, type SelectionPartner } from './cartSelection'
import { buildSelectionMap, hasCartDraftChanges } from './items'

/** Begins with the cart as the screen finds it. */
export function useCartSelection(scene: CartScene, partner: SelectionPartner) {
  // Created once per mount; a scene or partner that changes later doesn't reach the model.
  const [model] = useState(() => createCartSelection(scene, partner))
  const cart = useCartStore(({ carts }) => carts[scene])
  const lines = useMemo(() => toCartSceneItems(cart), [cart])
  const selections = useMemo(() => buildSelectionMap(lines), [lines])
  const hasDraftChanges = useMemo(
    () => hasCartDraftChanges(model.entryLines, lines),
    [model, lines],
  )
  return { model, selections, hasDraftChanges }
}
