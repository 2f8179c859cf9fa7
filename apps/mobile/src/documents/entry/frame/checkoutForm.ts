/** The form of a document that is paid, in full or in part. */

import { parseMoney } from '@corvane/shared/money'
import type { z } from 'zod'
import type { CartScene } from '../../../cart/scenes'
import { useTypedChanges } from '../../../cart/ui/edit/useTypedChanges'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { inForce, readCartTotal } from '../../../cart/ui/stores/cartTotal'
import {
  type ChosenCustomer,
  IN_FULL,
  namedCustomerId,
  payableOf,
  type settlementFields,
} from './formFields'

type Settled = z.infer<z.ZodObject<typeof settlementFields>> & {
  readonly selectedCustomer?: ChosenCustomer | null
}

export function createCheckoutForm<Values extends Settled>(
  scene: CartScene,
  schema: z.ZodType<Values>,
  /** Below 0 when the shop pays. */
  readDue = ({ discount }: Values) => payableOf(readCartTotal(scene), discount),
) {
  const form = createCartForm(scene, schema)
  const read = () => inForce(scene, form.read())
  const readOff = () => read().discount
  return {
    ...form,
    read,
    useForm() {
      form.useForm()
      useCartStore(readOff)
      useTypedChanges(readOff)
      return read()
    },
    change(patch: Partial<Values>) {
      const { paidAmount, discount } = patch
      // A remark changes with every letter, and needs no sum of all lines.
      if (paidAmount === undefined && discount === undefined) return form.change(patch)
      const before = read()
      const { paidOf, agreed } = before
      const changed = { ...before, ...patch }
      const { selectedCustomer } = changed
      const due = readDue(changed)
      // "收二百，再便宜十块" is less than what was agreed, and still for all of it.
      const isAgreed = agreed && (discount === undefined || before.discount > 0)
      const said =
        paidAmount === undefined
          ? // A discount may come later.
            { paidOf: paidOf && Math.min(paidOf, Math.max(0, due)) }
          : { paidOf: paidAmount ? due : null, paidBy: namedCustomerId(selectedCustomer) ?? null }
      return form.change({
        agreed: isAgreed ? { ...agreed, off: discount ?? agreed.off } : null,
        ...said,
        ...patch,
      })
    },
  }
}

/** By hand it is for whatever goods are left, and no agreed total. Who only looks into its field changes nothing. */
export function typedDiscount(before: Pick<Settled, 'discount'>, discount: number) {
  return discount === before.discount ? {} : { discount, agreed: null }
}

/** What somebody said to be paid, and of how much. */
export function readPaid({ paidAmount, paidOf }: Pick<Settled, 'paidAmount' | 'paidOf'>) {
  const isPaidInFull = paidAmount === IN_FULL
  const named = paidAmount ? parseMoney(paidAmount) : null
  return { paidOf, isPaidInFull, paidAmount: isPaidInFull ? paidOf : named }
}
