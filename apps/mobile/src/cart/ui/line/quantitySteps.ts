/** What one tap on plus or minus moves: a piece, or a pack on a line that is shown in packs. */

import type { PackFields } from '@corvane/shared/catalog'
import { getPackQuantityStepDelta } from '../../packs'

export function getCartQuantityStep({ isPackPrice, packRatio }: PackFields): number {
  return getPackQuantityStepDelta(isPackPrice, packRatio)
}

/** The minimum is in the unit that is shown, the quantity in pieces. */
export function clampCartBaseQuantity(minQuantity: number, step: number, quantity: number): number {
  return Math.max(minQuantity * step, Math.round(quantity))
}

/** A tap on a colour's total moves every size by one pack; a typed difference is in pieces already. */
export function scaleScreenColorTotalDeltaForCartItem(line: PackFields, delta: number): number {
  return Math.abs(delta) === 1 ? delta * getCartQuantityStep(line) : delta
}
