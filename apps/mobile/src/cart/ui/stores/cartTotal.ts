/** What the goods of a scene cost together, and what was agreed for all of them. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import type { CartItem } from '../../line'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import { calculateCartStats } from '../../stats'
import { useTypedChanges } from '../edit/useTypedChanges'
import { getCartSceneItems, useCartStore } from './cartStore'

/** What comes off these products to leave what was agreed for them; below 0 where they cost less by now. */
export const agreedField = z
  .object({
    off: z.number(),
    products: z.array(z.string()),
    /** Of each, where the device that noted it has counted them. */
    pieces: z.record(z.string(), z.number()).catch({}),
  })
  .nullable()
  .catch(null)

type Agreed = NonNullable<z.infer<typeof agreedField>>

export function readCartTotal(scene: CartScene, lines = getCartSceneItems(scene)): number {
  return calculateCartStats(lines, scene).totalAmount
}

export function readDiscount(scene: CartScene): number {
  return Number(inForce(scene, useCartStore.getState().forms[scene] ?? {}).discount ?? 0)
}

/**
 * A form as it counts for the goods that stand there. Of fewer nothing was agreed: who leaves the coat of "一共180" pays
 * its socks in full. What was agreed stays in the form, for 12 is typed over 3 by way of 1.
 */
export function inForce<Form extends { readonly agreed?: unknown; readonly discount?: unknown }>(
  scene: CartScene,
  form: Form,
): Form {
  const agreed = agreedField.parse(form.agreed)
  if (!agreed) return form
  const pieces = countPieces(scene)
  const isPriced = pieces.size === 1 && readTyped().some((change) => change.pieces === 0)
  const discount = isPriced || isLess(pieces, agreed) ? 0 : Math.max(0, agreed.off)
  return discount === form.discount ? form : { ...form, discount }
}

function isLess(pieces: ReadonlyMap<string, number>, agreed: Agreed): boolean {
  return agreed.products.some((id) => (pieces.get(id) ?? 0) < (agreed.pieces[id] ?? 1))
}

/** A price that is typed for the only goods says anew what all of them cost. */
export function priceAnew(scene: CartScene): void {
  if (countPieces(scene).size === 1) forgetAgreedTotal(scene)
}

function forgetAgreedTotal(formScene: CartScene): void {
  const { forms, setForm } = useCartStore.getState()
  const form = forms[formScene]
  if (form?.agreed) setForm(formScene, { ...form, agreed: null, discount: 0 })
}

/** Once the discount leaves as much as was agreed. */
export function noteAgreedTotal(scene: CartScene): void {
  const { forms, setForm } = useCartStore.getState()
  const pieces = countPieces(scene)
  const products = [...pieces.keys()]
  const agreed = { off: readDiscount(scene), products, pieces: Object.fromEntries(pieces) }
  setForm(scene, { ...forms[scene], agreed })
}

/**
 * Once goods have taken other prices: what was agreed for all of them stays, unless they cost less now. Of "收二百"
 * nothing comes off for a regular who pays ¥163.5 anyway.
 */
export function keepAgreedTotal(scene: CartScene, linesBefore: readonly CartItem[]): void {
  const { forms, setForm } = useCartStore.getState()
  const formScene = formSceneOf(scene)
  const agreed = agreedField.parse(forms[formScene]?.agreed)
  if (!agreed) return
  const cost = (lines: readonly CartItem[]) =>
    readCartTotal(
      scene,
      lines.filter((line) => agreed.products.includes(line.productBusinessId)),
    )
  const dearer = safeSubtract(cost(getCartSceneItems(scene)), cost(linesBefore))
  if (dearer === 0) return
  // What comes back is taken off the difference.
  const off =
    scene === 'salesExchangeReturn' ? safeSubtract(agreed.off, dearer) : safeAdd(agreed.off, dearer)
  // Nobody knows what missing goods cost now.
  if (isLess(countPieces(formScene), agreed)) forgetAgreedTotal(formScene)
  else setForm(formScene, { ...forms[formScene], agreed: { ...agreed, off } })
}

/** What comes in their place may cost something else, and has to be agreed anew. */
export function putBack(scene: CartScene, lineId: string): void {
  const { carts, forms, removeItem } = useCartStore.getState()
  const formScene = formSceneOf(scene)
  const agreed = agreedField.parse(forms[formScene]?.agreed)
  const { productBusinessId = '' } = carts[scene].byId[lineId] ?? {}
  removeItem(scene, lineId)
  if (agreed?.products.includes(productBusinessId) && isLess(countPieces(formScene), agreed))
    forgetAgreedTotal(formScene)
}

/** The form of an exchange is kept with the goods that come back. */
export function formSceneOf(scene: CartScene): CartScene {
  return scene === 'salesExchangeOut' ? 'salesExchangeReturn' : scene
}

/** Of each product in the document, with what is being typed: a clerk reads the total out before leaving the field. */
function countPieces(formScene: CartScene): ReadonlyMap<string, number> {
  const scenes = ALL_CART_SCENES.filter((scene) => formSceneOf(scene) === formScene)
  const changes = readTyped()
  const pieces = new Map<string, number>()
  for (const { id, productBusinessId: product, quantity } of scenes.flatMap(getCartSceneItems)) {
    const typed = changes.filter(({ itemId }) => itemId === id)
    const before = (pieces.get(product) ?? 0) + quantity
    pieces.set(
      product,
      typed.reduce((sum, change) => sum + change.pieces, before),
    )
  }
  return pieces
}

const readTyped = () => [...useTypedChanges.getState().byField.values()]
