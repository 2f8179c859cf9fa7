import { Alert, AppState, Platform } from 'react-native'
import { createAlertQueue, isLongChoice, type OpenAlert, type ShowAlert } from './alertQueue'
import { REACTION_TIME } from './reactionTime'

/** Devices draw their own alerts; the `AlertHost` draws those that they would cut. */
export const alerts = createAlertQueue()

export const showAlert: ShowAlert = alerts.show

let shown: OpenAlert | null = null
let showings = 0

alerts.subscribe(() => {
  const open = alerts.getOpen()
  const next = open && !isLongChoice(open) ? open : null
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
  const shownAt = performance.now()
  const buttons = alert.buttons.map((button) => ({
    text: button.text,
    style: button.style ?? 'default',
    onPress: () => {
      if (performance.now() - shownAt < REACTION_TIME) showOnDevice(alert)
      else alert.answer(button)
    },
  }))
  Alert.alert(alert.title, alert.message, buttons, {
    cancelable: true,
    // A second showing closes the first one, which is no answer of the user.
    onDismiss: () => {
      if (showing === showings) alert.dismiss()
    },
  })
}
