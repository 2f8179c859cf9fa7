/** The history of a browser gets an entry for each step that the application can go back. */

interface BrowserBackNeeds {
  readonly history: Pick<History, 'state' | 'pushState' | 'replaceState' | 'go'>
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
  // A reload leaves the entries of the screens that were open before this one. They stay there until the user goes
  // back over them: a page that is reloaded while it moves finds the state of another entry than the one where the
  // browser is, and would take itself out of the application with them.
  let first = positionIn(history.state)
  let position = first
  let isMoving = false
  history.replaceState({ position }, '')

  function align(): void {
    // The browser moves later, and tells when it has.
    if (isMoving) return
    const missing = first + countSteps() - position
    if (missing < 0) {
      isMoving = true
      history.go(missing)
    }
    for (let count = 0; count < missing; count += 1) {
      position += 1
      history.pushState({ position }, '')
    }
  }

  function onMove(state: unknown): void {
    const steps = position - Math.max(positionIn(state), first)
    const isOwnMove = isMoving
    position = positionIn(state)
    isMoving = false
    for (let count = 0; !isOwnMove && count < steps; count += 1) goBack()
    if (position < first) {
      first = position
      // Nothing was open any more: who goes back then leaves.
      if (steps === 0) history.go(-1)
    }
    // By then the application has drawn what is left. What refused to close gets its entry back.
    setTimeout(align)
  }

  return { align, onMove }
}

function positionIn(state: unknown): number {
  const isOwn = typeof state === 'object' && state !== null && 'position' in state
  return isOwn && typeof state.position === 'number' ? state.position : 0
}
