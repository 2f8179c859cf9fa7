import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { PrinterDecoder } from '../../../../../tools/virtualPrinter/decoder'
import { PRINTER_MODELS } from '../../../../../tools/virtualPrinter/models'
import type {
  BleCentral,
  BleCharacteristic,
  BleWrite,
  ClassicBluetooth,
} from '../../platform/printer/types'
import type { PrintCommand } from '../paper/commands'
import type { BlePrinter, SavedPrinter, SppPrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { connectAndDiscoverServices } from './client'
import { providePrinterPorts } from './ports'
import { executePrintCommands } from './printJob'
import { testPorts } from './testPorts'

const SLIP: readonly PrintCommand[] = [
  { type: 'text', content: `${'小票'.repeat(300)}\n` },
  { type: 'cut' },
]

const ble: BlePrinter = {
  connectionType: 'ble',
  deviceName: 'MPT-II',
  peripheralId: 'old',
  serviceUUID: 'FF00',
  characteristicUUID: 'FF02',
  writeType: 'withResponse',
  chunkSize: 20,
  textEncoding: 'gb18030',
}
const spp: SppPrinter = {
  connectionType: 'spp',
  deviceName: 'MPT-II',
  address: '00:11',
  textEncoding: 'gb18030',
}

const WITHOUT_ANSWER = { WriteWithoutResponse: 'WriteWithoutResponse' }

/** A phone with one printer nearby, which takes so many bytes at a time. */
function fakePhone(
  peripheralId: string,
  system: 'android' | 'ios' = 'android',
  properties: BleCharacteristic['properties'] = WITHOUT_ANSWER,
) {
  const decoder = new PrinterDecoder(PRINTER_MODELS['58mm'])
  const receipts: unknown[] = []
  const log: string[] = []
  const take = (bytes: Uint8Array, most: number) => {
    if (bytes.length > most) throw new Error('The data is too long')
    receipts.push(...decoder.push(bytes).receipts)
  }
  let connected: string | undefined
  const central: BleCentral = {
    ...testPorts.ble,
    getState: async () => 'on',
    startScan: async () => {},
    getDiscoveredPeripherals: async () => [
      { id: peripheralId, name: ' mpt-ii ', rssi: -50, advertising: {} },
    ],
    connect: async (id) => {
      log.push(`connect ${id}`)
      if (id !== peripheralId) throw new Error('No such device')
      connected = id
    },
    disconnect: async (id) => {
      log.push(`disconnect ${id}`)
      connected = undefined
    },
    retrieveServices: async () => [
      {
        uuid: '0000180a-0000-1000-8000-00805f9b34fb',
        characteristics: [{ characteristic: '2a29', properties: { Write: 'Write' } }],
      },
      {
        uuid: '0000ff00-0000-1000-8000-00805f9b34fb',
        characteristics: [{ characteristic: 'ff02', properties }],
      },
    ],
    write: async ({ bytes, withResponse }: BleWrite) => {
      const isOffered = withResponse ? properties.Write : properties.WriteWithoutResponse
      if (!connected || !isOffered) throw new Error('The write was refused')
      take(bytes, 20)
      log.push(withResponse ? 'answered piece' : 'piece')
    },
  }
  const classic: ClassicBluetooth = {
    ...testPorts.spp,
    isEnabled: async () => true,
    connect: async (address, isSecure) => {
      log.push(`connect ${isSecure ? 'secure' : 'insecure'}`)
      if (!isSecure) throw new Error('read failed, socket might be closed')
      return { address, write: async (bytes) => take(bytes, 512) }
    },
    disconnect: async (address) => void log.push(`disconnect ${address}`),
  }
  const device = { ...testPorts.device, system }
  providePrinterPorts({ ...testPorts, device, ble: central, spp: classic })
  return { receipts, log }
}

const savedPrinter = () => usePrinterStore.getState().settings.defaultPrinter

async function print(printer: SavedPrinter) {
  usePrinterStore.getState().setDefaultPrinter(printer)
  const printing = executePrintCommands(SLIP, '58mm')
  await vi.runAllTimersAsync()
  return printing
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('finds a Bluetooth printer by its name when it has a new identity, and writes as it now wants', async () => {
  const { receipts, log } = fakePhone('new')
  expect(await print(ble)).toEqual({ success: true })
  expect(receipts).toMatchObject([{ errors: [], complete: true }])
  expect(savedPrinter()).toMatchObject({ peripheralId: 'new', writeType: 'withoutResponse' })
  // Others may want the printer, too.
  expect(log.at(-1)).toBe('disconnect new')
})

it.each([
  ['ios', 8],
  ['android', Number.POSITIVE_INFINITY],
] as const)('waits on %s for an answer after each %s pieces and the last', async (system, most) => {
  const { receipts, log } = fakePhone('old', system, { ...WITHOUT_ANSWER, Write: 'Write' })
  expect(await print(ble)).toEqual({ success: true })
  expect(receipts).toMatchObject([{ errors: [], complete: true }])
  const pieces = log.filter((entry) => entry.endsWith('piece'))
  expect(pieces.length).toBeGreaterThan(16)
  const isDue = (count: number) => count === pieces.length || count % most === 0
  expect(pieces).toEqual(pieces.map((_, index) => (isDue(index + 1) ? 'answered piece' : 'piece')))
})

it('says that Bluetooth is off, and looks for no printer then', async () => {
  const { log } = fakePhone('old')
  providePrinterPorts({ ...testPorts, ble: { ...testPorts.ble, getState: async () => 'off' } })
  for (const printer of [ble, spp]) {
    expect(await print(printer)).toMatchObject({ failure: { code: 'bluetooth_off' } })
  }
  expect(log).toEqual([])
})

it('prints over classic Bluetooth, with a secure link where the printer takes no other', async () => {
  const { receipts, log } = fakePhone('new')
  expect(await print(spp)).toEqual({ success: true })
  expect(receipts).toMatchObject([{ errors: [], complete: true }])
  expect(log).toEqual([
    'connect insecure',
    'disconnect 00:11',
    'connect secure',
    'disconnect 00:11',
  ])
})

it.each([
  ['connection', { connect: () => new Promise<void>(() => {}) }],
  ['reading', { connect: async () => {}, retrieveServices: () => new Promise<[]>(() => {}) }],
])('prints the next receipt after a Bluetooth %s that never ended', async (_, silent) => {
  const central = { ...testPorts.ble, getState: async () => 'on' as const, ...silent }
  providePrinterPorts({ ...testPorts, ble: central })
  expect(await print(ble)).toMatchObject({ success: false, failure: { retryable: true } })
  const { receipts } = fakePhone('old')
  const usual: BlePrinter = { ...ble, writeType: 'withoutResponse' }
  expect(await print(usual)).toEqual({ success: true })
  expect(receipts).toHaveLength(1)
})

it('offers a second try when a printer takes no more data in time', async () => {
  const write = () => new Promise<void>(() => {})
  const connect = async (address: string) => ({ address, write })
  const isEnabled = async () => true
  providePrinterPorts({ ...testPorts, spp: { ...testPorts.spp, isEnabled, connect } })
  const failure = { code: 'connection_timeout', retryable: true }
  expect(await print(spp)).toMatchObject({ failure })
})

it('asks nobody for a permission while it prints', async () => {
  fakePhone('old')
  const confirmPermissionPurpose = vi.fn(async () => true)
  const device = { ...testPorts.device, checkPermission: async () => 'denied' as const }
  providePrinterPorts({ ...testPorts, device, confirmPermissionPurpose })
  expect(await print(ble)).toMatchObject({ failure: { code: 'bluetooth_permission_denied' } })
  expect(confirmPermissionPurpose).not.toHaveBeenCalled()
})

it('knows where a new printer takes its data', async () => {
  fakePhone('new')
  const discovering = connectAndDiscoverServices('new')
  await vi.runAllTimersAsync()
  expect(await discovering).toMatchObject({
    candidates: [{ characteristicUUID: 'ff02', displayName: '0000FF00 / FF02' }],
  })
})
