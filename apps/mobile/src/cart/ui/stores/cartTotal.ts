/** What the goods of a scene cost together, and what was agreed for all of them. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import type { CartItem } from '../../line'
import type { CartScene } from '../../scenes'
import { calculateCartStats } from '../../stats'
import { getCartSceneItems, hasGoods, useCartStore } from './cartStore'

/** What comes off these products to leave what was agreed for them; below 0 where they cost less by now. */
export const agreedField = z
  .object({ off: z.number(), products: z.array(z.string()) })
  .nullable()
  .catch(null)

export function readCartTotal(scene: CartScene, lines = getCartSceneItems(scene)): number {
  return calculateCartStats(lines, scene).totalAmount
}

export function readDiscount(scene: CartScene): number {
  return Number(useCartStore.getState().forms[scene]?.discount ?? 0)
}

/** Once the discount leaves as much as was agreed. The form is kept with the first of the scenes. */
export function noteAgreedTotal(...scenes: readonly [CartScene, ...CartScene[]]): void {
  const { forms, setForm } = useCartStore.getState()
  const [scene] = scenes
  const products = scenes.flatMap(getCartSceneItems).map((line) => line.productBusinessId)
  setForm(scene, { ...forms[scene], agreed: { off: readDiscount(scene), products } })
}

/**
 * Once goods have taken other prices: what was agreed for all of them stays, unless they cost less now. Of "收二百"
 * nothing comes off for a regular who pays ¥163.5 anyway.
 */
export function keepAgreedTotal(scene: CartScene, linesBefore: readonly CartItem[]): void {
  const { forms, setForm } = useCartStore.getState()
  const { formScene, agreed } = readAgreed(scene)
  if (!agreed) return
  const cost = (lines: readonly CartItem[]) =>
    readCartTotal(
      scene,
      lines.filter((line) => agreed.products.includes(line.productBusinessId)),
    )
  const dearer = safeSubtract(cost(getCartSceneItems(scene)), cost(linesBefore))
  // What comes back is taken off the difference.
  const off =
    scene === 'salesExchangeReturn' ? safeSubtract(agreed.off, dearer) : safeAdd(agreed.off, dearer)
  const form = { ...forms[formScene], agreed: { ...agreed, off }, discount: Math.max(0, off) }
  setForm(formScene, form)
}

/** Of the others nothing was agreed: who leaves the coat of "一共180" pays its socks in full. */
export function putBack(scene: CartScene, lineId: string): void {
  const { carts, forms, removeItem, setForm } = useCartStore.getState()
  const { productBusinessId = '' } = carts[scene].byId[lineId] ?? {}
  const { formScene, agreed } = readAgreed(scene)
  removeItem(scene, lineId)
  // With the last goods the form says what becomes of it.
  if (!agreed?.products.includes(productBusinessId) || !hasGoods([scene, formScene])) return
  setForm(formScene, { ...forms[formScene], agreed: null, discount: 0 })
}

function readAgreed(scene: CartScene) {
  const formScene = scene === 'salesExchangeOut' ? 'salesExchangeReturn' : scene
  return { formScene, agreed: agreedField.parse(useCartStore.getState().forms[formScene]?.agreed) }
}
