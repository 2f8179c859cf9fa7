import { Platform } from 'react-native'
import { check, PERMISSIONS, type Permission, RESULTS, request } from 'react-native-permissions'
import type { BluetoothPermission, BluetoothPermissionStatus, PrinterDevice } from './types'

const { ANDROID } = PERMISSIONS

const ASKED: Readonly<Record<BluetoothPermission, Permission>> = {
  connect: ANDROID.BLUETOOTH_CONNECT,
  scan: ANDROID.BLUETOOTH_SCAN,
  location: ANDROID.ACCESS_FINE_LOCATION,
}

export const device: PrinterDevice = {
  system: Platform.OS === 'ios' ? 'ios' : 'android',
  androidApiLevel:
    Platform.OS === 'android' ? Number.parseInt(String(Platform.Version), 10) || 0 : 0,
  checkPermission: async (permission) => toStatus(await check(ASKED[permission])),
  requestPermission: async (permission) => toStatus(await request(ASKED[permission])),
}

function toStatus(answer: string): BluetoothPermissionStatus {
  switch (answer) {
    case RESULTS.GRANTED:
    case RESULTS.LIMITED:
      return 'granted'
    case RESULTS.DENIED:
      return 'denied'
    case RESULTS.BLOCKED:
      return 'blocked'
    default:
      return 'unavailable'
  }
}
