/** The overlays that are open, the topmost last. Only that one can be reached by keyboard and screen reader. */

import { createListeners } from '../../platform/listeners'

/** What closes it for whoever goes on with the work. Undefined where it asks something. */
export interface Overlay {
  readonly current: (() => void) | undefined
}

let overlays: readonly Overlay[] = []
const listeners = createListeners()

export const openOverlays = {
  /** The answer takes the overlay away. */
  add: (overlay: Overlay) => {
    change([...overlays, overlay])
    return () => change(overlays.filter((other) => other !== overlay))
  },
  isAnyOpen: () => overlays.length > 0,
  isCovered: (overlay: Overlay) => overlays.slice(0, -1).includes(overlay),
  /** False, and all stay, while one of them asks something. */
  makeRoom: () => {
    if (!overlays.every(({ current }) => current)) return false
    for (const { current: close } of overlays) close?.()
    return true
  },
  subscribe: listeners.subscribe,
}

function change(next: readonly Overlay[]): void {
  overlays = next
  listeners.tell()
}
