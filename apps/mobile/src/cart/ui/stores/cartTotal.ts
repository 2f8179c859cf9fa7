/** What the goods of a scene cost together, and what was agreed for all of them. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import type { CartItem } from '../../line'
import type { CartScene } from '../../scenes'
import { calculateCartStats } from '../../stats'
import { getCartSceneItems, useCartStore } from './cartStore'

/** What comes off these lines to leave what was agreed for them; below 0 where they cost less by now. */
export const agreedField = z
  .object({ off: z.number(), lineIds: z.array(z.string()) })
  .nullable()
  .catch(null)

export function readCartTotal(scene: CartScene, lines = getCartSceneItems(scene)): number {
  return calculateCartStats(lines, scene).totalAmount
}

/** Once the discount leaves as much as was agreed. */
export function noteAgreedTotal(scene: CartScene): void {
  const { forms, setForm, carts } = useCartStore.getState()
  const agreed = { off: forms[scene]?.discount, lineIds: carts[scene].ids }
  setForm(scene, { ...forms[scene], agreed })
}

/**
 * Once goods have taken other prices: what was agreed for all of them stays, unless they cost less now. Of "收二百"
 * nothing comes off for a regular who pays ¥163.5 anyway.
 */
export function keepAgreedTotal(scene: CartScene, linesBefore: readonly CartItem[]): void {
  const { forms, setForm } = useCartStore.getState()
  const agreed = agreedField.parse(forms[scene]?.agreed)
  if (!agreed) return
  const cost = (lines: readonly CartItem[]) =>
    readCartTotal(
      scene,
      lines.filter(({ id }) => agreed.lineIds.includes(id)),
    )
  const dearer = safeSubtract(cost(getCartSceneItems(scene)), cost(linesBefore))
  const off = safeAdd(agreed.off, dearer)
  setForm(scene, { ...forms[scene], agreed: { ...agreed, off }, discount: Math.max(0, off) })
}
