import { type ReactNode, useLayoutEffect } from 'react'
import { createStrayTaps, type Tap } from './strayTaps'
import { watchSpot } from './watchSpot'

/** Keeps a second tap from what has only just appeared under the finger. Stands once, around the application. */
export function TapGuard({ children }: { readonly children: ReactNode }) {
  useLayoutEffect(guardTaps, [])
  return children
}

/** What the toolkit, its gestures and the browser itself listen for while a finger taps. */
const STEPS = [
  'pointerdown',
  'pointerup',
  'touchstart',
  'touchmove',
  'touchend',
  'touchcancel',
  'mousedown',
  'mouseup',
  'click',
] as const

/** On the window, which hears of a tap before everybody else. */
function guardTaps(): () => void {
  const taps = createStrayTaps<Element>()
  const spot = watchSpot()
  let isStray = false
  const judge = (event: Event) => {
    if (event instanceof PointerEvent && event.type === 'pointerdown' && event.isPrimary) {
      isStray = taps.begin(tapOf(event), spot.shownFor(event.timeStamp))
    }
    if (event instanceof MouseEvent && event.type === 'click') {
      // By a key.
      if (event.detail === 0) return
      taps.end(tapOf(event))
      if (!isStray) spot.start(event.clientX, event.clientY)
    }
    if (!isStray) return
    event.stopImmediatePropagation()
    // The field there would take the focus, and the link would open.
    if (event.type === 'mousedown' || event.type === 'click') event.preventDefault()
  }
  const forget = () => {
    taps.forget()
    spot.stop()
  }
  for (const step of STEPS) window.addEventListener(step, judge, true)
  window.addEventListener('input', forget, true)
  return () => {
    spot.stop()
    window.removeEventListener('input', forget, true)
    for (const step of STEPS) window.removeEventListener(step, judge, true)
  }
}

function tapOf({ target, clientX: x, clientY: y, timeStamp: time }: MouseEvent): Tap<Element> {
  const element = target instanceof Element ? target : document.documentElement
  // Its label may change while it is pressed.
  return { on: element.closest('[tabindex], a, input') ?? element, x, y, time }
}
