/** Tells how long what lies at a spot of the page has been seen there. For browsers. */

/** Nobody taps a second time for want of an answer after so many ms. */
const LONGEST_WAIT = 10_000
/** Between two looks: each costs a layout, and a list that is thrown has to draw every frame. */
const PAUSE = 100

export function watchSpot() {
  let topmost: Element | null = null
  let surface: Element | null = null
  let shownAt = Number.NEGATIVE_INFINITY
  let look = () => {}
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop(): void {
    clearTimeout(timer)
    look = () => {}
    shownAt = Number.NEGATIVE_INFINITY
  }

  return {
    start(x: number, y: number): void {
      stop()
      const startedAt = performance.now()
      topmost = document.elementFromPoint(x, y)
      surface = surfaceOf(topmost)
      look = () => {
        const found = document.elementFromPoint(x, y)
        if (found === topmost) return
        topmost = found
        const next = surfaceOf(found)
        if (next !== surface) shownAt = Number.POSITIVE_INFINITY
        surface = next
      }
      const lookOn = () => {
        // What had changed by the last look has been drawn since.
        if (shownAt === Number.POSITIVE_INFINITY) shownAt = performance.now()
        look()
        if (performance.now() - startedAt > LONGEST_WAIT) stop()
        else timer = setTimeout(lookOn, PAUSE)
      }
      timer = setTimeout(lookOn, PAUSE)
    },
    /** At `time`, by the clock of events. */
    shownFor(time: number): number {
      // A busy page hears of a tap before it has drawn what the tap would hit.
      look()
      return time - shownAt
    },
    stop,
  }
}

/** Rows that a list moves are no news: whoever taps them one after another sees the list. */
function surfaceOf(element: Element | null): Element | null {
  for (let around = element; around; around = around.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around
  }
  return element?.closest('[tabindex], a, input') ?? element
}
