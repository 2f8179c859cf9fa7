/** What a document says beside its lines, kept with its cart: after a restart the goods are still for whom they were. */

import type { z } from 'zod'
import type { CartScene } from '../../scenes'
import { type CartForm, useCartStore } from './cartStore'

/** Every field of the schema needs a value to begin with, which it also falls back to. */
export function createCartForm<Values extends object>(scene: CartScene, schema: z.ZodType<Values>) {
  const blank = schema.parse({})
  // The same record for the same form: screens draw anew when it is another.
  const parsed = new WeakMap<CartForm, Values>()
  const parse = (form: CartForm | undefined): Values => {
    if (!form) return blank
    const values = parsed.get(form) ?? schema.parse(form)
    parsed.set(form, values)
    return values
  }
  const read = () => parse(useCartStore.getState().forms[scene])
  const { setForm } = useCartStore.getState()
  return {
    read,
    change: (patch: Partial<Values>) => setForm(scene, { ...read(), ...patch }),
    reset: () => setForm(scene, undefined),
    useForm: () => useCartStore(({ forms }) => parse(forms[scene])),
  }
}
