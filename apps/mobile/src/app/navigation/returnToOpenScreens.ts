interface NavigationAction {
  readonly type: string
  readonly payload?: object | undefined
}

/** What the router of a stack does with an action. */
interface ActionRouter<State, Action, Options, NextState> {
  getStateForAction(state: State, action: Action, options: Options): NextState
}

/**
 * `navigate` to a screen that is open goes back to it. By itself it would put a second one on top, and whoever
 * chose a customer would find two sales screens.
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
  const asked = action.payload && 'pop' in action.payload ? action.payload.pop : undefined
  return { ...action, payload: { ...action.payload, pop: asked ?? true } }
}
