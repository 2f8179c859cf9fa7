import { Alert, AppState, Platform } from 'react-native'
import { createAlertQueue, type OpenAlert, type ShowAlert } from './alertQueue'

const queue = createAlertQueue()

export const showAlert: ShowAlert = queue.show

/** Stands once in the application's root. Devices draw their own alerts; in a browser this draws them. */
export function AlertHost() {
  return null
}

let shown: OpenAlert | null = null
let showings = 0

queue.subscribe(() => {
  const next = queue.getOpen()
  if (next === shown) return
  shown = next
  if (next !== null) showOnDevice(next)
})

/**
 * Android drops an alert that is raised in the background, and loses an open one when it rebuilds the window
 * (after a change of the font size, say). It reports neither, so an unanswered alert is shown anew on return.
 */
if (Platform.OS === 'android') {
  AppState.addEventListener('change', (state) => {
    if (state === 'active' && shown !== null) showOnDevice(shown)
  })
}

function showOnDevice(alert: OpenAlert): void {
  const showing = ++showings
  const buttons = alert.buttons.map((button) => ({
    text: button.text,
    style: button.style ?? 'default',
    onPress: () => alert.answer(button),
  }))
  Alert.alert(alert.title, alert.message, buttons, {
    cancelable: true,
    // A second showing closes the first one, which is no answer of the user.
    onDismiss: () => {
      if (showing === showings) alert.dismiss()
    },
  })
}
