/** The overlays that are open, the topmost last. Only that one can be reached by keyboard and screen reader. */

import { createListeners } from '../../platform/listeners'

let overlays: readonly symbol[] = []
const listeners = createListeners()

export const openOverlays = {
  /** The answer takes the overlay away. */
  add: (overlay: symbol) => {
    change([...overlays, overlay])
    return () => change(overlays.filter((other) => other !== overlay))
  },
  isAnyOpen: () => overlays.length > 0,
  isCovered: (overlay: symbol) => overlays.slice(0, -1).includes(overlay),
  subscribe: listeners.subscribe,
}

function change(next: readonly symbol[]): void {
  overlays = next
  listeners.tell()
}
