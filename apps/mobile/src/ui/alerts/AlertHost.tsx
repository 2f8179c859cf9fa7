import { useSyncExternalStore } from 'react'
import { alerts } from '../../platform/alert'
import { isLongChoice } from '../../platform/alertQueue'
import { AppOverlayModal } from '../services/AppOverlayModal'
import { AlertFrame } from './AlertFrame'

/** Draws the alerts that devices can't. Stands once in the application's root. */
export function AlertHost() {
  const alert = useSyncExternalStore(alerts.subscribe, alerts.getOpen)
  const choice = alert && isLongChoice(alert) ? alert : null
  return (
    <AppOverlayModal visible={choice !== null} onRequestClose={choice?.dismiss}>
      {choice && <AlertFrame alert={choice} />}
    </AppOverlayModal>
  )
}
