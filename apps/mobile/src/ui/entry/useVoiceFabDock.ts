import { useEffect, useId, useLayoutEffect } from 'react'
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

/** Keeps room above the bars for the button, before anything is seen in its place. */
export function useVoiceFabRoom(isShown: boolean): void {
  useLayoutEffect(() => {
    if (!isShown) return
    const { addButton, removeButton } = useVoiceFabDockStore.getState()
    addButton()
    return removeButton
  }, [isShown])
}
