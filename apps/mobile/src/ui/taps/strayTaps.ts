/** Tells a tap that was meant for what lay under the finger a moment ago. */

import { REACTION_TIME } from '../../platform/reactionTime'

/** A view, as browsers and devices know it. */
interface Surface<View> {
  readonly id: string
  readonly parentElement: View | null
  contains(other: View): boolean
  getBoundingClientRect(): Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>
}

export interface Tap<View> {
  readonly on: View
  readonly x: number
  readonly y: number
  /** In ms, by the clock of the screen: a busy application hears of it later. */
  readonly time: number
}

/** So far apart do two taps of a finger fall that are meant for one spot. */
const FINGER_WIDTH = 40

/** The `nativeID` of controls that take each other's place and mean the same, as a + does that becomes − 1 +. */
export const sameControl = (name: string) => `${SAME_CONTROL}${name}`

const SAME_CONTROL = 'same-control:'

interface LastTap<View> extends Tap<View> {
  readonly control: string | undefined
}

export function createStrayTaps<View extends Surface<View>>() {
  let last: LastTap<View> | undefined
  let isStray = false
  return {
    /** True: the tap that begins here counts for nothing. `shownFor` says how long what lies there has been seen, in ms. */
    begin(tap: Tap<View>, shownFor: number): boolean {
      isStray = last !== undefined && isMeantForLast(tap, last, shownFor)
      return isStray
    },
    /** The third tap of an impatient finger is meant for the same thing as its second. */
    end(tap: Tap<View>): void {
      last = isStray && last ? { ...last, time: tap.time } : { ...tap, control: controlOf(tap.on) }
    },
    /** Whoever has typed since then has looked. */
    forget(): void {
      last = undefined
    },
  }
}

/** Neighbours may be tapped as quickly as one can: the thing that was tapped last still lies beside them. */
function isMeantForLast<View extends Surface<View>>(
  tap: Tap<View>,
  last: LastTap<View>,
  shownFor: number,
): boolean {
  if (Math.min(tap.time - last.time, shownFor) > REACTION_TIME) return false
  if (Math.hypot(tap.x - last.x, tap.y - last.y) > FINGER_WIDTH) return false
  if (last.control !== undefined && controlOf(tap.on) === last.control) return false
  let cover: View | null = tap.on
  while (cover && !covers(cover, last)) cover = cover.parentElement
  return cover !== null && !cover.contains(last.on) && !last.on.contains(cover)
}

function controlOf<View extends Surface<View>>(view: View | null): string | undefined {
  if (!view || view.id.startsWith(SAME_CONTROL)) return view?.id
  return controlOf(view.parentElement)
}

function covers<View extends Surface<View>>(view: View, { x, y }: Tap<View>): boolean {
  const { left, right, top, bottom } = view.getBoundingClientRect()
  return left <= x && x <= right && top <= y && y <= bottom
}
