import { useEffect, useRef } from 'react'
import { policyOf } from '../../../cart/policies/policies'
import type { CartScene } from '../../../cart/scenes'
import { type CartState, hasGoods, useCartStore } from '../../../cart/ui/stores/cartStore'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { customerField, namedCustomerId, supplierField } from './formFields'

/** Said before there are goods. */
const LASTING_FIELDS = new Set(['selectedCustomer', 'selectedSupplier', 'targetShopId', 'focus'])

/** Whoever was here before. */
const ANYBODY = ''

/**
 * What was said of goods goes with the last of them, or when they never came: the next ones are for somebody else. Where
 * it is known for whom they are, others may come in their place, until another one is chosen or the list is cleared.
 */
export function useBlankWhenEmpty(scenes: readonly CartScene[]): void {
  const latest = useLatestRef(scenes)
  const isEmpty = useCartStore((state) => !state.isRestoring && !hasGoods(scenes, state))
  const owner = useCartStore((state) => readOwner(scenes, state))
  /** Undefined once it is forgotten. */
  const saidFor = useRef<string | undefined>(ANYBODY)
  useEffect(() => {
    if (!isEmpty) saidFor.current = owner ?? ANYBODY
    else if (saidFor.current !== undefined && saidFor.current !== owner) {
      saidFor.current = undefined
      forgetSaid(latest.current)
    }
  }, [isEmpty, owner, latest])
}

/** Another answer once the list was cleared. Undefined for a stranger, who may be followed by another one. */
function readOwner(
  scenes: readonly CartScene[],
  { forms, cleared, isRestoring }: CartState,
): string | undefined {
  const read = (field: string) => scenes.map((scene) => forms[scene]?.[field]).find(Boolean)
  const customerId = namedCustomerId(customerField.parse(read('selectedCustomer')))
  const partnerId = customerId ?? supplierField.parse(read('selectedSupplier'))?.id
  const isOfShop = scenes.every((scene) => !policyOf(scene).partnerQuote)
  if (isRestoring || (!partnerId && !isOfShop)) return undefined
  return `${partnerId}:${cleared}`
}

function forgetSaid(scenes: readonly CartScene[]): void {
  const { forms, setForm } = useCartStore.getState()
  for (const scene of scenes) {
    const said = Object.entries(forms[scene] ?? {})
    setForm(scene, Object.fromEntries(said.filter(([field]) => LASTING_FIELDS.has(field))))
  }
}
