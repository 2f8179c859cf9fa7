import { type ConnectionStatus, usePrinterStore } from '../store'
import { logPrinterConn } from './connectionLog'

/** Of the saved printer, as the user sees it. */
export function setLinkStatus(to: ConnectionStatus): void {
  const { connectionStatus: from, setConnectionStatus } = usePrinterStore.getState()
  if (from === to) return
  logPrinterConn('store.status.change', { from, to })
  setConnectionStatus(to)
}
