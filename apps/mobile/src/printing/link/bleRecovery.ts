/** Puts right what was saved about a Bluetooth printer when the printer has changed. */

import type { BlePeripheral } from '../../platform/printer/types'
import { type BlePrinter, isSamePrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { readBleServices } from './bleTransport'
import { findSavedCharacteristic } from './characteristics'
import { logPrinterConn, summarizePrinterTarget } from './connectionLog'
import { errorText } from './failures'
import { printerPorts } from './ports'
import { wait } from './timing'

const SCAN_SECONDS = 6
const SCAN_MS = 6_500
const AFTER_SCAN_MS = 500

/** The same identity, or else the only printer nearby with the saved name. */
export async function findMovedBlePrinter(
  printer: BlePrinter,
  originalError: unknown,
): Promise<BlePrinter | undefined> {
  const target = summarizePrinterTarget(printer)
  const begin = { target, originalError: errorText(originalError), scanSeconds: SCAN_SECONDS }
  logPrinterConn('client.connect.ble_scan_retry.begin', begin)
  try {
    const found = selectPeripheral(printer, await scan())
    if (!found) return undefined
    return { ...printer, peripheralId: found.id, deviceName: found.name || printer.deviceName }
  } catch (error) {
    const failed = { target, error: errorText(error) }
    logPrinterConn('client.connect.ble_scan_retry.failed', failed)
    return undefined
  }
}

export function keepMovedPrinter(previous: BlePrinter, next: BlePrinter): void {
  const { settings, setDefaultPrinter } = usePrinterStore.getState()
  const { defaultPrinter: saved } = settings
  const { peripheralId, deviceName } = next
  const isMoved = peripheralId !== previous.peripheralId || deviceName !== previous.deviceName
  if (!isMoved || saved?.connectionType !== 'ble' || !isSamePrinter(saved, previous)) return
  logPrinterConn('client.connect.ble_scan_retry.persist', {
    previousPeripheralId: previous.peripheralId,
    nextPeripheralId: peripheralId,
    previousDeviceName: previous.deviceName,
    nextDeviceName: deviceName,
  })
  setDefaultPrinter({ ...saved, peripheralId, deviceName })
}

/** A printer with new software may want its data another way. */
export async function keepWriteType(printer: BlePrinter): Promise<void> {
  const services = await readBleServices(printer.peripheralId).catch(() => [])
  const own = findSavedCharacteristic(services, printer)
  const { settings, setDefaultPrinter } = usePrinterStore.getState()
  const { defaultPrinter: saved } = settings
  if (!own || saved?.connectionType !== 'ble' || !isSamePrinter(saved, printer)) return
  if (own.writeType !== saved.writeType) {
    setDefaultPrinter({ ...saved, writeType: own.writeType })
  }
}

async function scan(): Promise<readonly BlePeripheral[]> {
  const { ble } = printerPorts()
  await ble.stopScan().catch(() => {})
  await ble.startScan(SCAN_SECONDS)
  await wait(SCAN_MS)
  const found = await ble.getDiscoveredPeripherals()
  await ble.stopScan().catch(() => {})
  await wait(AFTER_SCAN_MS)
  return found
}

function selectPeripheral(
  { peripheralId, deviceName }: BlePrinter,
  discovered: readonly BlePeripheral[],
): BlePeripheral | undefined {
  const unique = [...new Map([...discovered].reverse().map((found) => [found.id, found])).values()]
  const wantedName = plainName(deviceName)
  const exact = unique.find(({ id }) => id === peripheralId)
  const sameName = unique.filter(({ name }) => wantedName && plainName(name) === wantedName)
  const selected = exact ?? (sameName.length === 1 ? sameName[0] : undefined)
  logPrinterConn('client.connect.ble_scan_retry.result', {
    peripheralId,
    deviceName,
    discoveredCount: discovered.length,
    uniqueDiscoveredCount: unique.length,
    discovered: unique.map(({ id, name, rssi }) => ({ id, name, rssi })),
    exactFound: exact !== undefined,
    sameNameCount: sameName.length,
    selectedPeripheralId: selected?.id,
    selectedName: selected?.name,
  })
  return selected
}

function plainName(name = ''): string {
  return name.trim().toLowerCase()
}
