import { useState } from 'react'
import { createStore, useStore } from 'zustand'

export interface LiveState<State> {
  readonly get: () => State
  readonly set: (state: State) => void
}

/** State that can be read as soon as it is changed: two changes in one event build on each other. */
export function useLiveState<State>(
  start: () => State,
): readonly [state: State, live: LiveState<State>] {
  const [live] = useState(() => {
    const store = createStore(() => ({ state: start() }))
    return {
      store,
      get: () => store.getState().state,
      set: (state: State) => store.setState({ state }),
    }
  })
  return [useStore(live.store, ({ state }) => state), live]
}
