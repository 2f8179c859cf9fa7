import NetInfo, { type NetInfoState } from '@react-native-community/netinfo'
import { watchAppState } from '../appState'
import { ble } from './ble'
import { browseServices } from './browseServices'
import { device } from './device'
import { openSocket } from './socket'
import { spp } from './spp'
import type { ConnectionKind, PrinterPorts, WatchConnection } from './types'

/** The library also reports what hasn't changed: each report would tear a living link down. */
const watchConnection: WatchConnection = (listener) => {
  let last: ConnectionKind | undefined
  return NetInfo.addEventListener((state) => {
    const kind = kindOf(state)
    if (kind === last) return
    last = kind
    listener(kind)
  })
}

/** Browsers rarely say by what they are connected. */
function kindOf({ isConnected, type }: NetInfoState): ConnectionKind {
  if (!isConnected) return 'none'
  return type === 'wifi' || device.system === 'web' ? 'wifi' : 'other'
}

export const devicePrinterPorts: PrinterPorts = {
  openSocket,
  ble,
  spp,
  browseServices,
  device,
  watchConnection,
  watchAppState,
}
