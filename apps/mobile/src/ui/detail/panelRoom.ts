/** How high a floating panel may be between the bar that it belongs to and the far edge of the window. */

const CLEARANCE = 20
/** With less, a panel would show nothing; it rather lies over its surroundings. */
const SMALLEST_ROOM = 160

export interface PanelSurroundings {
  readonly windowHeight: number
  readonly topInset: number
  readonly bottomInset: number
  readonly keyboardHeight: number
}

export interface PanelPlace {
  readonly direction: 'down' | 'up'
  readonly topOffset: number
  readonly bottomOffset: number
  readonly maxHeight: number
  readonly includeTopInset: boolean
}

/** Where the panel is fixed, in points from the edge of the view that holds it, and its greatest height. */
export function placePanel(place: PanelPlace, around: PanelSurroundings) {
  const isUp = place.direction === 'up'
  const anchor = isUp
    ? place.bottomOffset + around.keyboardHeight
    : place.topOffset + (place.includeTopInset ? around.topInset : 0)
  const farEdge = isUp ? around.topInset : Math.max(around.bottomInset, around.keyboardHeight)
  const room = Math.max(SMALLEST_ROOM, around.windowHeight - anchor - farEdge - CLEARANCE)
  return { anchor, maxHeight: Math.min(place.maxHeight, room) }
}
