import type { PrinterDevice } from './types'

export const device: PrinterDevice = {
  system: 'web',
  androidApiLevel: 0,
  checkPermission: async () => 'unavailable',
  requestPermission: async () => 'unavailable',
}
