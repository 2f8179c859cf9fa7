/** The form of a document that is paid, in full or in part. */

import { parseMoney } from '@corvane/shared/money'
import type { z } from 'zod'
import type { CartScene } from '../../../cart/scenes'
import { calculateCartStats } from '../../../cart/stats'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { IN_FULL, payableOf } from './formFields'

interface Settled {
  readonly discount: number
  readonly paidAmount: string
  readonly paidOf: number | null
}

export function createCheckoutForm<Values extends Settled>(
  scene: CartScene,
  schema: z.ZodType<Values>,
) {
  const form = createCartForm(scene, schema)
  const payableWith = (patch: Partial<Values>) => {
    const { totalAmount } = calculateCartStats(getCartSceneItems(scene), scene)
    return payableOf(totalAmount, { ...form.read(), ...patch }.discount)
  }
  return {
    ...form,
    change(patch: Partial<Values>) {
      // A remark changes with every letter, and needs no sum of all lines.
      if (patch.paidAmount === undefined && patch.discount === undefined) return form.change(patch)
      const due = payableWith(patch)
      const { paidOf } = form.read()
      // A discount may come later.
      const before = paidOf && Math.min(paidOf, due)
      const now = patch.paidAmount ? due : null
      return form.change({ paidOf: patch.paidAmount === undefined ? before : now, ...patch })
    },
  }
}

/** What somebody said to be paid, and of how much. */
export function readPaid({ paidAmount, paidOf }: Settled) {
  const isPaidInFull = paidAmount === IN_FULL
  const named = paidAmount ? parseMoney(paidAmount) : null
  return { paidOf, isPaidInFull, paidAmount: isPaidInFull ? paidOf : named }
}
