import { useEffect, useId, useLayoutEffect } from 'react'
import { useIsScreenFocused } from '../lists/keyboardBump/useIsScreenFocused'
import { useVoiceFabDockStore } from './voiceFabDock'

/** Tells the voice button where it rests. Not for a screen below another one, which stays mounted. */
export function useVoiceFabDock(height: number, columnWidth?: number): void {
  const id = useId()
  const isScreenFocused = useIsScreenFocused()
  useEffect(() => {
    if (height <= 0 || !isScreenFocused) return
    const { publish, clear } = useVoiceFabDockStore.getState()
    publish({ id, height, columnWidth })
    return () => clear(id)
  }, [id, height, columnWidth, isScreenFocused])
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

/** For what opens over the place of the button. */
export function useHideVoiceFab(): void {
  useLayoutEffect(() => {
    const { cover, uncover } = useVoiceFabDockStore.getState()
    cover()
    return uncover
  }, [])
}
