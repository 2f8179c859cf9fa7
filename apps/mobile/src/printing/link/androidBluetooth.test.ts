import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { PrinterDecoder } from '../../../../../tools/virtualPrinter/decoder'
import { PRINTER_MODELS } from '../../../../../tools/virtualPrinter/models'
import { ble } from '../../platform/printer/ble'
import type { PrintCommand } from '../paper/commands'
import type { BlePrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { providePrinterPorts } from './ports'
import { executePrintCommands } from './printJob'
import { startPrinterAutoReconnect } from './supervisor'
import { testPorts } from './testPorts'

/** The library's Android half, as its source has it: one thing after another. */
const android = vi.hoisted(() => {
  const phone = {
    isOn: true,
    connected: '',
    losesLink: false,
    properties: {},
    take: (_: number[]) => {},
  }
  let tellLost = (_: { peripheral: string }) => {}
  const known = new Set<string>()
  /** What the radio has taken over. It goes out when the printer has room for it. */
  const queue: (() => void)[] = []
  const check = (id: string) => {
    if (!known.has(id)) throw 'Peripheral not found'
    if (!phone.connected) throw 'Peripheral not connected'
  }
  const subscription = { remove() {} }
  const manager = {
    start: async () => {},
    checkState: async () => (phone.isOn ? 'on' : 'off'),
    stopScan: async () => {},
    // Switched off, it never answers.
    scan: () => (phone.isOn ? Promise.resolve(void known.add('00:11')) : new Promise(() => {})),
    getDiscoveredPeripherals: async () =>
      [...known].map((id) => ({ id, name: 'MPT-II', rssi: -50, advertising: {} })),
    getConnectedPeripherals: async () => [],
    async removePeripheral(id: string) {
      if (!known.delete(id)) throw 'Peripheral not found'
    },
    async connect(id: string) {
      if (!phone.isOn) throw 'Connection failed to start: connectGatt returned null'
      known.add(id)
      phone.connected = id
    },
    async disconnect() {
      queue.length = 0
      phone.connected = ''
    },
    retrieveServices: async () => ({
      services: [{ uuid: 'ff00' }],
      characteristics: [{ service: 'ff00', characteristic: 'ff02', properties: phone.properties }],
    }),
    async write(id: string, _service: string, _place: string, data: number[]) {
      check(id)
      await new Promise<void>((answer) => {
        queue.push(() => answer(phone.take(data)))
      })
    },
    async writeWithoutResponse(peripheral: string, _: string, _place: string, data: number[]) {
      check(peripheral)
      queue.push(() => phone.take(data))
      if (!phone.losesLink || data.length === 20) return
      void manager.disconnect()
      tellLost({ peripheral })
    },
    onDidUpdateState: () => subscription,
    onDisconnectPeripheral(listener: typeof tellLost) {
      tellLost = listener
      return subscription
    },
  }
  return { phone, known, manager, takeTurn: () => queue.shift()?.() }
})
vi.mock('react-native-ble-manager', () => ({ default: android.manager }))

const printer: BlePrinter = {
  connectionType: 'ble',
  deviceName: 'MPT-II',
  peripheralId: '00:11',
  serviceUUID: 'ff00',
  characteristicUUID: 'ff02',
  writeType: 'withoutResponse',
  chunkSize: 20,
  textEncoding: 'gb18030',
}
const SLIP: readonly PrintCommand[] = [
  { type: 'text', content: `${'小票'.repeat(300)}\n` },
  { type: 'cut' },
]
const WITHOUT_ANSWER = { WriteWithoutResponse: 'WriteWithoutResponse' }
/** So often a busy printer has room for one more piece. */
const TURN_MS = 30

let receipts: unknown[]
let stop: () => void

beforeEach(() => {
  vi.useFakeTimers()
  const decoder = new PrinterDecoder(PRINTER_MODELS['58mm'])
  receipts = []
  android.known.clear()
  const properties = { ...WITHOUT_ANSWER, Write: 'Write' }
  Object.assign(android.phone, { isOn: true, losesLink: false, properties })
  android.phone.take = (data) => receipts.push(...decoder.push(Uint8Array.from(data)).receipts)
  setInterval(android.takeTurn, TURN_MS)
  providePrinterPorts({ ...testPorts, ble })
  usePrinterStore.getState().setDefaultPrinter(printer)
  stop = startPrinterAutoReconnect()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

async function print() {
  const late = new Promise((end) => setTimeout(() => end('late'), 60_000))
  const answer = Promise.race([executePrintCommands(SLIP, '58mm'), late])
  await vi.advanceTimersByTimeAsync(60_000)
  return answer
}

it('calls a receipt printed when a busy printer has all of it', async () => {
  const search = vi.spyOn(android.manager, 'scan')
  expect(await print()).toEqual({ success: true })
  expect(receipts).toMatchObject([{ errors: [], complete: true }])
  expect(search).not.toHaveBeenCalled()
})

it('calls no receipt printed whose end was lost with the link', async () => {
  Object.assign(android.phone, { losesLink: true, properties: WITHOUT_ANSWER })
  expect(await print()).toMatchObject({ failure: { code: 'write_failed', mayHavePrinted: true } })
})

it('prints again once Bluetooth is back on', async () => {
  android.phone.isOn = false
  expect(await print()).toMatchObject({ failure: { code: 'bluetooth_off' } })
  android.phone.isOn = true
  expect(await print()).toEqual({ success: true })
})
