/** Opens and closes the way to a printer. */

import { isSamePrinter, type SavedPrinter } from '../savedPrinter'
import { getSavedPrinter, usePrinterStore } from '../store'
import { findMovedBlePrinter, keepMovedPrinter, keepWriteType } from './bleRecovery'
import { connectBle, readBleServices } from './bleTransport'
import { findWritableCharacteristics, type WritableCharacteristic } from './characteristics'
import { logPrinterConn, markAppBleDisconnect, summarizePrinterTarget } from './connectionLog'
import { translatePrinterError } from './errorTexts'
import {
  classifyPrinterFailure,
  errorText,
  type PrinterFailure,
  type PrintResult,
} from './failures'
import { ensureBluetoothPermissions, ensurePrinterPermissions } from './permissions'
import { printerPorts } from './ports'
import { runBleOperation, runPrintSerialized } from './queue'
import {
  CONNECTION_TYPES,
  connectTransport,
  disconnectAllTransports,
  isTransportConnected,
  transports,
} from './registry'

export async function connectPrinter(
  printer: SavedPrinter,
  /** Not while nobody expects a question. */
  { requestPermissions }: { readonly requestPermissions: boolean },
): Promise<PrintResult> {
  const target = summarizePrinterTarget(printer)
  const { connectionType } = printer
  logPrinterConn('client.connect.begin', { target, requestPermissions })
  try {
    const permitted = await ensurePrinterPermissions(connectionType, { requestPermissions })
    if (!permitted.granted) {
      const { failure } = permitted
      const denied = { connectionType, code: failure.code }
      logPrinterConn('client.connect.permission_denied', denied)
      return { success: false, failure }
    }
    await disconnectOtherTransports(printer)
    const connect = () => connectTransport(printer)
    const connected = await runBleOperation(`connect-${connectionType}`, connect).then(
      () => printer,
      (error: unknown) => {
        // Only jobs look for a printer by themselves; who sets one up chooses it.
        if (requestPermissions) throw error
        return connectMoved(printer, error)
      },
    )
    if (connected.connectionType === 'ble') await keepWriteType(connected)
    stampConnection(connected)
    logPrinterConn('client.connect.ok', { target: summarizePrinterTarget(connected) })
    return { success: true }
  } catch (error) {
    const failure = classifyPrinterFailure(error, 'connect')
    const failed = { target, error: translatePrinterError(error), code: failure.code }
    logPrinterConn('client.connect.failed', failed)
    return { success: false, failure }
  }
}

export async function disconnectPrinter(reason = 'unknown'): Promise<void> {
  markAppBleDisconnect(reason)
  logPrinterConn('client.disconnect.begin', { reason })
  await disconnectAllTransports()
  logPrinterConn('client.disconnect.done', { reason })
}

/** To the saved printer: an open connection to the one before it doesn't count. */
export function isConnected(): boolean {
  const defaultPrinter = getSavedPrinter()
  return defaultPrinter !== null && isTransportConnected(defaultPrinter)
}

type DiscoveredServices =
  { readonly candidates: readonly WritableCharacteristic[] } | { readonly failure: PrinterFailure }

/** Where a newly found Bluetooth printer takes its data, likeliest first. */
export async function connectAndDiscoverServices(
  peripheralId: string,
): Promise<DiscoveredServices> {
  logPrinterConn('client.discover.begin', { peripheralId })
  const discover = () => discoverServices(peripheralId)
  // It closes all connections: that of a running job has to end first.
  return runPrintSerialized(() => runBleOperation('discover-services', discover))
}

async function discoverServices(peripheralId: string): Promise<DiscoveredServices> {
  const { ble } = printerPorts()
  try {
    const permitted = await ensureBluetoothPermissions()
    if (!permitted.granted) return { failure: permitted.failure }
    await ble.initialize()
    await disconnectAllTransports()
    await ble.stopScan().catch(() => {})
    await connectBle(peripheralId)
    const services = await readBleServices(peripheralId)
    const candidates = findWritableCharacteristics(services)
    markAppBleDisconnect('discovery_teardown')
    await ble.disconnect(peripheralId, false).catch(() => {})
    const found = { serviceCount: services.length, candidateCount: candidates.length }
    logPrinterConn('client.discover.ok', { peripheralId, ...found })
    return { candidates }
  } catch (error) {
    const failed = { peripheralId, error: translatePrinterError(error) }
    logPrinterConn('client.discover.failed', failed)
    return { failure: classifyPrinterFailure(error, 'connect') }
  }
}

/** Some printers change their Bluetooth identity when they are switched on. */
async function connectMoved(printer: SavedPrinter, error: unknown): Promise<SavedPrinter> {
  if (printer.connectionType !== 'ble') throw error
  return runBleOperation('connect-ble-scan-retry', async () => {
    const moved = await findMovedBlePrinter(printer, error)
    if (!moved) throw new Error(`Printer not found: ${printer.deviceName}`)
    await connectTransport(moved, { skipStalePurge: true })
    keepMovedPrinter(printer, moved)
    return moved
  })
}

async function disconnectOtherTransports({ connectionType: active }: SavedPrinter): Promise<void> {
  for (const closing of CONNECTION_TYPES) {
    if (closing === active || !transports[closing].isConnected()) continue
    logPrinterConn('client.disconnect_other_transport', { closing, active })
    if (closing === 'ble') markAppBleDisconnect('transport_switch')
    await transports[closing].disconnect().catch((error: unknown) => {
      const failed = { closing, error: errorText(error) }
      logPrinterConn('client.disconnect_other_transport.error', failed)
    })
  }
}

function stampConnection(connected: SavedPrinter): void {
  const { settings, setDefaultPrinter } = usePrinterStore.getState()
  const { defaultPrinter } = settings
  if (!defaultPrinter || !isSamePrinter(defaultPrinter, connected)) return
  setDefaultPrinter({ ...defaultPrinter, lastConnectedAt: new Date().toISOString() })
}
