import { useSyncExternalStore } from 'react'
import { AlertDialog } from './AlertDialog'
import { createAlertQueue, type ShowAlert } from './alertQueue'

const queue = createAlertQueue()

export const showAlert: ShowAlert = queue.show

/** Draws the alerts, since the toolkit has none for browsers. Stands once in the application's root. */
export function AlertHost() {
  const alert = useSyncExternalStore(queue.subscribe, queue.getOpen)
  return alert && <AlertDialog key={alert.id} alert={alert} />
}
