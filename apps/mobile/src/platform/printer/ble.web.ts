import type { BleCentral } from './types'

const refuse = () => Promise.reject(new Error('Bluetooth printing is unsupported in a browser'))
const watchNothing = () => () => {}

export const ble: BleCentral = {
  initialize: () => Promise.resolve(),
  getState: async () => 'unsupported',
  watchState: watchNothing,
  startScan: refuse,
  stopScan: () => Promise.resolve(),
  watchDiscovery: watchNothing,
  watchScanEnd: watchNothing,
  getDiscoveredPeripherals: async () => [],
  connect: refuse,
  disconnect: () => Promise.resolve(),
  getConnectedIds: async () => [],
  removePeripheral: () => Promise.resolve(),
  isPeripheralConnected: async () => false,
  watchDisconnect: watchNothing,
  retrieveServices: refuse,
  write: refuse,
}
