import { Buffer } from 'buffer'
import { Linking, Platform } from 'react-native'
import BluetoothClassic, { type BluetoothDevice } from 'react-native-bluetooth-classic'
import type { ClassicBluetooth, ClassicDevice } from './types'

export const spp: ClassicBluetooth = {
  isEnabled: () => BluetoothClassic.isBluetoothEnabled(),
  // Who doesn't want to is an error to the library.
  requestEnabled: () => BluetoothClassic.requestBluetoothEnabled().catch(() => false),
  getBondedDevices: async () => (await BluetoothClassic.getBondedDevices()).map(toDevice),
  startDiscovery: async () => (await BluetoothClassic.startDiscovery()).map(toDevice),
  cancelDiscovery: async () => void (await BluetoothClassic.cancelDiscovery()),
  async connect(address, isSecure) {
    const device = await BluetoothClassic.connectToDevice(address, {
      connectorType: 'rfcomm',
      connectionType: 'binary',
      readSize: 8192,
      // The library's types name it secureSocket, which its Android half doesn't know.
      secure: isSecure,
    })
    return {
      ...toDevice(device),
      write: async (bytes) => {
        if (!(await device.write(Buffer.from(bytes)))) throw new Error('The device took no data')
      },
    }
  },
  disconnect: async (address) => void (await BluetoothClassic.disconnectFromDevice(address)),
  openSettings: async () => {
    const opening =
      Platform.OS === 'ios'
        ? Linking.openURL('App-Prefs:Bluetooth')
        : Linking.sendIntent('android.settings.BLUETOOTH_SETTINGS')
    await opening.catch(() => Linking.openSettings())
  },
}

function toDevice({ address, id, name, bonded, rssi, type }: BluetoothDevice): ClassicDevice {
  return {
    address,
    id,
    name,
    bonded: bonded === undefined ? undefined : Boolean(bonded),
    rssi: typeof rssi === 'number' ? rssi : undefined,
    type,
  }
}
