/** What the goods of a scene cost together, and what was agreed for all of them. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { CartScene } from '../../scenes'
import { calculateCartStats } from '../../stats'
import { getCartSceneItems, useCartStore } from './cartStore'

export function readCartTotal(scene: CartScene): number {
  return calculateCartStats(getCartSceneItems(scene), scene).totalAmount
}

/** Once the discount has left as much as was agreed. */
export function noteAgreedTotal(scene: CartScene): void {
  const { forms, setForm } = useCartStore.getState()
  setForm(scene, { ...forms[scene], agreedOff: forms[scene]?.discount })
}

/**
 * Once the same goods have taken other prices: what was agreed for all of them stays, unless they cost less now. Of
 * "收二百" nothing comes off for a regular who pays ¥163.5 anyway.
 */
export function keepAgreedTotal(scene: CartScene, totalBefore: number): void {
  const { forms, setForm } = useCartStore.getState()
  const { agreedOff: before, ...form } = forms[scene] ?? {}
  const dearer = safeSubtract(readCartTotal(scene), totalBefore)
  if (typeof before !== 'number' || dearer === 0) return
  const agreedOff = safeAdd(before, dearer)
  setForm(scene, { ...form, agreedOff, discount: Math.max(0, agreedOff) })
}
