interface NavigationAction {
  readonly type: string
  readonly payload?: object | undefined
}

interface NavigateOptions {
  readonly params?: unknown
  readonly pop?: boolean
  readonly merge?: boolean
}

/** What the router of a stack does with an action. */
interface ActionRouter<State, Action, Options, NextState> {
  getStateForAction(state: State, action: Action, options: Options): NextState
}

/**
 * `navigate` to a screen that is open goes back to it. By itself it would put a second one on top, and whoever
 * chose a customer would find two sales screens. Told nothing new, that screen keeps what it was opened with.
 */
export function returnToOpenScreens<State, Action extends NavigationAction, Options, NextState>(
  original: ActionRouter<State, Action, Options, NextState>,
): ActionRouter<State, Action, Options, NextState> {
  return {
    getStateForAction: (state, action, options) =>
      original.getStateForAction(state, returning(action), options),
  }
}

function returning<Action extends NavigationAction>(action: Action): Action {
  if (action.type !== 'NAVIGATE') return action
  const asked: NavigateOptions = action.payload ?? {}
  const { pop = true, merge = asked.params === undefined } = asked
  return { ...action, payload: { ...asked, pop, merge } }
}
