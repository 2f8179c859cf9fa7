import { useEffect, useId } from 'react'
import { useIsScreenFocused } from '../lists/keyboardBump/useIsScreenFocused'
import { useVoiceFabDockStore } from './voiceFabDock'

/** Tells the voice button how high it rests. Not for a screen below another one, which stays mounted. */
export function useVoiceFabDock(height: number): void {
  const id = useId()
  const isScreenFocused = useIsScreenFocused()
  useEffect(() => {
    if (height <= 0 || !isScreenFocused) return
    const { publish, clear } = useVoiceFabDockStore.getState()
    publish(id, height)
    return () => clear(id)
  }, [id, height, isScreenFocused])
}
