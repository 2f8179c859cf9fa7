/** A receipt printer that the phone is paired with. As many cheap ones, it takes no secure connection. */

import { PrinterDecoder } from '../virtualPrinter/decoder'
import { PRINTER_MODELS } from '../virtualPrinter/models'
import type { Device } from './device'

type Answer = (...answer: unknown[]) => void

const PRINTER = { name: 'MPT-II', address: 'AA:BB:CC:00:11:22', bonded: true, type: 'CLASSIC' }

export function classicModule({ bluetooth }: Device) {
  const decoder = new PrinterDecoder(PRINTER_MODELS['58mm'])
  let isConnected = false
  return {
    isBluetoothEnabled: async () => bluetooth.isOn,
    getBondedDevices: async () => [{ ...PRINTER, id: PRINTER.address }],
    async connectToDevice(_address: string, options: { readonly secure?: boolean }) {
      if (options.secure !== false) throw new Error('read failed, socket might closed or timeout')
      isConnected = true
      return { ...PRINTER, id: PRINTER.address }
    },
    async disconnectFromDevice(_address: string) {
      isConnected = false
      return true
    },
    async writeToDevice(_address: string, base64: string) {
      if (!isConnected) throw new Error('Not connected')
      bluetooth.receipts.push(...decoder.push(Buffer.from(base64, 'base64')).receipts)
      return true
    },
  }
}

const listen = (_listener: Answer) => ({ remove() {} })

/** Bluetooth Low Energy: nobody is near. */
export function lowEnergyModule({ bluetooth }: Device) {
  return {
    start: (_options: object, answer: Answer) => answer(null),
    checkState: (answer: Answer) => answer(bluetooth.isOn ? 'on' : 'off'),
    scan(_options: object, answer: Answer) {
      // Android never answers while Bluetooth is off.
      if (bluetooth.isOn) answer(null)
    },
    stopScan: (answer: Answer) => answer(null),
    onDidUpdateState: listen,
    onDiscoverPeripheral: listen,
    onStopScan: listen,
    onDisconnectPeripheral: listen,
  }
}
