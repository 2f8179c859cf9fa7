import { AppState, type AppStateStatus } from 'react-native'

/** `active`: in front and usable. Everything else is `background`, a browser tab that is hidden included. */
export type ApplicationState = 'active' | 'background'

/** Calls the listener at every change from now on; the answer ends that. */
export function watchAppState(listener: (state: ApplicationState) => void): () => void {
  const subscription = AppState.addEventListener('change', (status) =>
    listener(toApplicationState(status)),
  )
  return () => subscription.remove()
}

function toApplicationState(status: AppStateStatus): ApplicationState {
  return status === 'active' ? 'active' : 'background'
}
