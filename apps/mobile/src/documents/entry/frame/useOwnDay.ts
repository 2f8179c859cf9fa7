import { useEffect } from 'react'
import type { CartScene } from '../../../cart/scenes'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { useLatestRef } from '../../../services/tasks/useLatestRef'

/** Whoever opens an empty document begins today: a day that was chosen for goods that never came isn't theirs. */
export function useOwnDay(scenes: readonly CartScene[]): void {
  const latest = useLatestRef(scenes)
  const isRestoring = useCartStore((store) => store.isRestoring)
  useEffect(() => {
    if (isRestoring || latest.current.some((scene) => getCartSceneItems(scene).length > 0)) return
    const { forms, setForm } = useCartStore.getState()
    for (const scene of latest.current) {
      if (forms[scene]?.day) setForm(scene, { ...forms[scene], day: null })
    }
  }, [isRestoring, latest])
}
