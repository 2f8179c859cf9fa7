import type { ClassicBluetooth } from './types'

const refuse = () => Promise.reject(new Error('Bluetooth printing is unsupported in a browser'))

export const spp: ClassicBluetooth = {
  isEnabled: async () => false,
  requestEnabled: async () => false,
  getBondedDevices: async () => [],
  startDiscovery: async () => [],
  cancelDiscovery: () => Promise.resolve(),
  connect: refuse,
  disconnect: () => Promise.resolve(),
  openSettings: refuse,
}
