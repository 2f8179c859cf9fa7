/*
 * Connects the browser's history with the open screens and overlays. `createBrowserBack` gets the
 * history, a count of the steps that can be gone back, and a way to go back one of them. Changes
 * of screens or overlays call `align`, and the browser's own moves arrive at `onMove`.
 */
import { useEffect } from 'react'
import { goBack, navigationRef } from '../../ui/navigation/navigationRef'
import { openOverlays } from '../../ui/services/openOverlays'
import { createBrowserBack } from './browserBack'
import type { useBrowserBack as useBackOfDevice } from './useBrowserBack'

/** The browser's Back goes back inside the application, and leaves it only from the first screen. */
export const useBrowserBack: typeof useBackOfDevice = () => {
  // Set up once for as long as the component is mounted; the cleanup takes off all three
  // listeners.
  useEffect(() => {
    const { align, onMove } = createBrowserBack({ history, countSteps, goBack: closeTopmost })
    const onPopState = ({ state }: PopStateEvent) => onMove(state)
    window.addEventListener('popstate', onPopState)
    const stops = [navigationRef.addListener('state', align), openOverlays.subscribe(align)]
    // Navigation reports only changes, so what is open at the start needs a call of its own.
    align()
    return () => {
      window.removeEventListener('popstate', onPopState)
      for (const stop of stops) stop()
    }
  }, [])
}

/**
 * Adds up the index of each nested stack along the focused route. With the third screen of the
 * root stack open the count is 2, and an overlay makes it 3. However many overlays are open, they
 * count as one step.
 */
function countSteps(): number {
  let steps = openOverlays.isAnyOpen() ? 1 : 0
  // Undefined until navigation has a state, and then the loop doesn't run.
  let stack: OpenStack | undefined = navigationRef.getRootState()
  while (stack) {
    const index = stack.index ?? 0
    steps += index
    stack = stack.routes[index]?.state
  }
  return steps
}

interface OpenStack {
  readonly index?: number | undefined
  readonly routes: readonly { readonly state?: OpenStack | undefined }[]
}

/**
 * Closes one thing per call, from the top down: an open dialog, then an overlay, then the screen.
 */
function closeTopmost(): void {
  const alert = document.querySelector<HTMLDialogElement>('dialog[open]')
  if (alert) alert.close()
  else if (openOverlays.isAnyOpen()) pressEscape()
  else goBack()
}

/** It closes whatever lies over the screens. */
function pressEscape(): void {
  // Sent as a pair, like a real key press, so that listeners for either event hear it.
  for (const type of ['keydown', 'keyup']) {
    document.dispatchEvent(new KeyboardEvent(type, { key: 'Escape' }))
  }
}
