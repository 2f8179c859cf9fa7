import { useEffect, useRef } from 'react'
import { policyOf } from '../../../cart/policies/policies'
import type { CartScene } from '../../../cart/scenes'
import { type CartState, hasGoods, useCartStore } from '../../../cart/ui/stores/cartStore'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { customerField, namedCustomerId, supplierField } from './formFields'

/** Said before there are goods. */
const LASTING_FIELDS = new Set(['selectedCustomer', 'selectedSupplier', 'targetShopId', 'focus'])

interface Said {
  /** Who was chosen as long as there were goods; some may have been by mistake. */
  readonly owners: readonly string[]
  /** What was said of those goods, once it is forgotten. */
  readonly forms?: CartState['forms'] | undefined
}

/**
 * What was said of goods goes with the last of them, or when they never came: the next ones are for somebody else. Where
 * it is known for whom they are, others may come in their place until another one is chosen or the list is cleared. Who
 * is chosen again before there are goods was only left by mistake.
 */
export function useBlankWhenEmpty(scenes: readonly CartScene[]): void {
  const latest = useLatestRef(scenes)
  const isEmpty = useCartStore((state) => !state.isRestoring && !hasGoods(scenes, state))
  const owner = useCartStore((state) => readOwner(scenes, state))
  const said = useRef<Said>({ owners: [] })
  useEffect(() => {
    const { owners, forms: left } = said.current
    if (!isEmpty) {
      said.current = { owners: [left ? [] : owners, owner ?? []].flat() }
      return
    }
    const isHis = owner !== undefined && owners.includes(owner)
    const isForgotten = left !== undefined
    if (isHis !== isForgotten) return
    const { forms, setForm } = useCartStore.getState()
    said.current = { owners, forms: left ? undefined : forms }
    for (const scene of latest.current) {
      const fields = Object.entries(forms[scene] ?? {})
      const lasting = fields.filter(([field]) => LASTING_FIELDS.has(field))
      setForm(scene, { ...left?.[scene], ...Object.fromEntries(lasting) })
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
