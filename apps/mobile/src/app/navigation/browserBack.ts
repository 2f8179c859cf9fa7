/** The history of a browser gets an entry for each step that the application can go back. */

interface BrowserBackNeeds {
  readonly history: Pick<History, 'state' | 'pushState' | 'go'>
  /** How often the user could go back now: open screens above the first, and what lies over them. */
  readonly countSteps: () => number
  /** Goes one step back, unless something asks the user first. */
  readonly goBack: () => void
}

interface BrowserBack {
  /** To be called whenever the number of steps may have changed. */
  readonly align: () => void
  /** To be called when the browser has moved in its history, with the state that it finds there. */
  readonly onMove: (state: unknown) => void
}

export function createBrowserBack({ history, countSteps, goBack }: BrowserBackNeeds): BrowserBack {
  // After a reload the browser still has the entries of the screens that were open.
  let position = positionIn(history.state)
  let entriesAhead = 0
  let isMoving = false

  function align(): void {
    // The browser moves later, and tells when it has.
    if (isMoving) return
    const missing = countSteps() - position
    if (missing < 0 || (missing > 0 && entriesAhead > 0)) {
      isMoving = true
      history.go(Math.min(missing, entriesAhead))
      return
    }
    for (let count = 0; count < missing; count += 1) {
      position += 1
      history.pushState({ position }, '')
    }
  }

  function onMove(state: unknown): void {
    const steps = position - positionIn(state)
    position -= steps
    entriesAhead += steps
    const isOwnMove = isMoving
    isMoving = false
    for (let count = 0; !isOwnMove && count < steps; count += 1) goBack()
    // By then the application has drawn what is left. What refused to close gets its entry back.
    setTimeout(align)
  }

  return { align, onMove }
}

function positionIn(state: unknown): number {
  const isOwn = typeof state === 'object' && state !== null && 'position' in state
  return isOwn && typeof state.position === 'number' ? state.position : 0
}
