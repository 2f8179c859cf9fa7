import { useEffect } from 'react'
import type { CartScene } from '../../../cart/scenes'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useLatestRef } from '../../../services/tasks/useLatestRef'

/** Said before there are goods. */
const LASTING_FIELDS = new Set(['selectedCustomer', 'selectedSupplier', 'targetShopId', 'focus'])

/** What was said of goods goes with the last of them, or when they never came: the next ones are for somebody else. */
export function useBlankWhenEmpty(scenes: readonly CartScene[]): void {
  const latest = useLatestRef(scenes)
  const isEmpty = useCartStore(
    ({ carts, isRestoring }) =>
      !isRestoring && scenes.every((scene) => carts[scene].ids.length === 0),
  )
  useEffect(() => {
    if (!isEmpty) return
    const { forms, setForm } = useCartStore.getState()
    for (const scene of latest.current) {
      const said = Object.entries(forms[scene] ?? {})
      setForm(scene, Object.fromEntries(said.filter(([field]) => LASTING_FIELDS.has(field))))
    }
  }, [isEmpty, latest])
}
