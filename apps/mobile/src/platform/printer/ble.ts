import BleManager from 'react-native-ble-manager'
import type { BleCentral, BleState } from './types'

let start: Promise<void> | undefined

export const ble: BleCentral = {
  initialize() {
    // The library must be started once, and may be asked again after a failure.
    start ??= BleManager.start({ showAlert: false }).catch((error: unknown) => {
      start = undefined
      throw error
    })
    return start
  },
  getState: async () => toState(await BleManager.checkState()),
  watchState: (listener) =>
    ending(BleManager.onDidUpdateState(({ state }) => listener(toState(state)))),
  async startScan(seconds) {
    // Android never answers a search while Bluetooth is off.
    if ((await ble.getState()) !== 'on') throw new Error('请先开启系统蓝牙')
    await BleManager.scan({ seconds, allowDuplicates: false })
  },
  stopScan: () => BleManager.stopScan(),
  watchDiscovery: (listener) => ending(BleManager.onDiscoverPeripheral(listener)),
  watchScanEnd: (listener) => ending(BleManager.onStopScan(() => listener())),
  getDiscoveredPeripherals: () => BleManager.getDiscoveredPeripherals(),
  connect: (peripheralId) => BleManager.connect(peripheralId),
  disconnect: (peripheralId, isForced) => BleManager.disconnect(peripheralId, isForced),
  getConnectedIds: async () => (await BleManager.getConnectedPeripherals()).map(({ id }) => id),
  removePeripheral: (peripheralId) => BleManager.removePeripheral(peripheralId),
  isPeripheralConnected: (peripheralId) => BleManager.isPeripheralConnected(peripheralId),
  watchDisconnect: (listener) =>
    ending(
      BleManager.onDisconnectPeripheral(({ peripheral, status }) =>
        listener({ peripheral, status }),
      ),
    ),
  async retrieveServices(peripheralId) {
    const { services = [], characteristics = [] } = await BleManager.retrieveServices(peripheralId)
    return services.map(({ uuid }) => ({
      uuid,
      characteristics: characteristics.filter(({ service }) => service === uuid),
    }))
  },
  write({ peripheralId, serviceUUID, characteristicUUID, bytes, chunkSize, ...how }) {
    const data = [...bytes]
    return how.withResponse
      ? BleManager.write(peripheralId, serviceUUID, characteristicUUID, data, chunkSize)
      : BleManager.writeWithoutResponse(
          peripheralId,
          serviceUUID,
          characteristicUUID,
          data,
          chunkSize,
          how.chunkDelayMs,
        )
  },
}

function toState(state: string): BleState {
  switch (state) {
    case 'on':
    case 'off':
    case 'unauthorized':
    case 'unsupported':
    case 'resetting':
      return state
    case 'turning_off':
      return 'off'
    default:
      return 'unknown'
  }
}

function ending(subscription: { readonly remove: () => void }): () => void {
  return () => subscription.remove()
}
