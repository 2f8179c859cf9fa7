/** The overlays that are open, the topmost last. Only that one can be reached by keyboard and screen reader. */

import { alerts } from '../../platform/alert'
import { createListeners } from '../../platform/listeners'

/** What closes one that gives way. */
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
  /** For goods that are scanned. False, and all stay, while one of them or an alert asks something. */
  makeRoom: () => {
    const alert = alerts.getOpen()
    if (alert?.givesWay === false || !overlays.every(({ current }) => current)) return false
    alert?.dismiss()
    for (const { current: close } of overlays) close?.()
    return true
  },
  subscribe: listeners.subscribe,
}

function change(next: readonly Overlay[]): void {
  overlays = next
  listeners.tell()
}
