/** A product that is being entered is kept as open carts are: Android may end the application behind its own camera. */

import { z } from 'zod'
import { type CartForm, useCartStore } from '../../cart/ui/stores/cartStore'
import type { ProductFormStart } from './formStart'
import type { TypedProduct } from './typedProduct'

const { setForm } = useCartStore.getState()

export function keepForm(start: ProductFormStart, typed: TypedProduct): void {
  setForm('product', { opening: openingOf(start), typed })
}

/** It was saved, or given up. */
export function forgetForm(start: ProductFormStart): void {
  if (findKept(start)) setForm('product', undefined)
}

/**
 * Goes on where the application ended. Only once, so that what can't be drawn doesn't come again; and not where the
 * form would begin otherwise now: it is for other goods, or another device has changed them.
 */
export function takeUpForm(start: ProductFormStart): ProductFormStart {
  const typed = findKept(start)?.typed
  if (!isTyped(typed)) return start
  forgetForm(start)
  return { ...start, typed }
}

function findKept(start: ProductFormStart): CartForm | undefined {
  const kept = useCartStore.getState().forms.product
  return JSON.stringify(kept?.opening) === JSON.stringify(openingOf(start)) ? kept : undefined
}

function openingOf({ target, values, pack, pricing }: ProductFormStart): readonly unknown[] {
  const { kind } = target
  if (kind === 'new') return [kind, values]
  if (kind !== 'stored') return [kind, target.draft.cartItemId, values, pack, pricing]
  const { productBusinessId, skus } = target.product
  // Its goods are sold meanwhile.
  const unsold = skus.map((sku) => ({ ...sku, inventory: 0 }))
  return [kind, productBusinessId, values, pack, unsold]
}

const typedSchema = z.object({
  values: z.object({ code: z.string() }),
  pack: z.object({}),
  pricing: z.object({ matrix: z.object({}) }),
  skus: z.object({ rows: z.array(z.unknown()) }),
})

function isTyped(value: unknown): value is TypedProduct {
  return typedSchema.safeParse(value).success
}
