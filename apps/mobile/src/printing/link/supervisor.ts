/**
 * Keeps a network printer connected, so that a receipt comes out at once: after the start, a loss of the network, a
 * failed print or a printer's own break. Bluetooth printers are connected by each job.
 */

import type { BleDisconnect, BleState, ConnectionKind } from '../../platform/printer/types'
import { isSamePrinter, type SavedPrinter } from '../savedPrinter'
import { getSavedPrinter, usePrinterStore } from '../store'
import { disconnectPrinter, isConnected } from './client'
import {
  logNativeBleDisconnect,
  logPrinterConn,
  markAppBleDisconnect,
  summarizePrinterTarget,
} from './connectionLog'
import { runHealthCheck } from './heartbeat'
import { setLinkStatus } from './linkStatus'
import { forgetPairingSessions, isPairing } from './pairing'
import { printerPorts } from './ports'
import { isPrintingInProgress, registerPrintWriteFailedHandler } from './printingFlag'
import { runPrintSerialized } from './queue'
import {
  hurryReconnect,
  isReconnecting,
  REQUEST_DELAYS,
  runReconnectLoop,
  stopReconnecting,
  tryReconnect,
} from './reconnect'
import { transports } from './registry'

const HEARTBEAT_MS = 30_000
/** A printer that hangs up sooner serves somebody else, and would only be asked again and again. */
const SHORTEST_CONNECTION_MS = 10_000

let isStarted = false

/** Once, before the first shop is known. The answer ends it. */
export function startPrinterAutoReconnect(): () => void {
  if (isStarted) {
    logPrinterConn('orchestrator.already_started')
    return () => {}
  }
  isStarted = true
  const { ble, watchConnection, watchAppState } = printerPorts()
  ble.initialize().catch(() => {})
  registerPrintWriteFailedHandler(onPrintWriteFailed)
  transports.tcp.onLost = onLinkLost
  const heartbeat = setInterval(onHeartbeat, HEARTBEAT_MS)
  const ends = [
    ble.watchState(onBleAdapterState),
    ble.watchDisconnect((event) => void onBleDisconnected(event)),
    watchConnection(onConnectionChange),
    watchAppState(onAppStateChange),
    usePrinterStore.subscribe(({ settings }, { settings: { defaultPrinter: before } }) => {
      if (before && !isSamePrinter(settings.defaultPrinter, before)) void onPrinterChange(before)
    }),
    () => clearInterval(heartbeat),
  ]
  logPrinterConn('orchestrator.started')
  return () => {
    for (const end of ends) end()
    stopReconnecting()
    forgetPairingSessions()
    registerPrintWriteFailedHandler(undefined)
    transports.tcp.onLost = undefined
    isStarted = false
    logPrinterConn('orchestrator.stopped')
  }
}

/** The user is signed in to a shop, and its printer is known. */
export function notifyPrinterShopContextReady(): void {
  logPrinterConn('startup.shop_context_ready')
  void reconcileSavedPrinterLink('startup')
}

async function reconcileSavedPrinterLink(reason: 'startup' | 'foreground'): Promise<void> {
  const target = getSavedPrinter()
  logPrinterConn('reconcile.begin', { reason, reconnecting: isReconnecting() })
  if (!target || isReconnecting() || isPrintingInProgress()) return
  if (target.connectionType === 'ble')
    await printerPorts()
      .ble.initialize()
      .catch(() => {})
  if (target.connectionType !== 'tcp') return
  await (isConnected() ? reconnectUnlessHealthy() : tryReconnect(reason))
}

async function reconnectUnlessHealthy(): Promise<void> {
  if (getSavedPrinter()?.connectionType !== 'tcp' || isPrintingInProgress()) return
  logPrinterConn('heartbeat.tick.begin')
  const healthy = await runHealthCheck()
  logPrinterConn('heartbeat.tick.result', { healthy })
  if (!healthy) await tryReconnect('heartbeat-fail')
}

function onHeartbeat(): void {
  if (isConnected() && !isReconnecting()) void reconnectUnlessHealthy()
}

/** Another printer, or a shop with another one: the old one is free for others now. */
async function onPrinterChange(before: SavedPrinter): Promise<void> {
  // What is being printed comes out whole where it began.
  while (isPrintingInProgress()) await runPrintSerialized(async () => {})
  const printer = getSavedPrinter()
  if (isSamePrinter(printer, before)) return
  const reason = 'printer-changed'
  logPrinterConn('event.printer_changed', { previous: summarizePrinterTarget(before) })
  if (isReconnecting()) {
    hurryReconnect()
  } else if (printer?.connectionType === 'tcp' && !isPairing()) {
    const delays = [0, ...REQUEST_DELAYS]
    void runReconnectLoop({ reason, delays, firstStatus: 'connecting' })
  } else {
    void disconnectPrinter(reason).then(() => setLinkStatus('disconnected'))
  }
}

/** It was switched off, or closes what is quiet for long. */
function onLinkLost(connectedMs: number): void {
  logPrinterConn('event.link_lost', { connectedMs })
  if (isPrintingInProgress() || isReconnecting()) return
  setLinkStatus('disconnected')
  if (connectedMs >= SHORTEST_CONNECTION_MS) void tryReconnect('link-lost')
}

function onPrintWriteFailed(): void {
  logPrinterConn('event.print_write_failed')
  // The job that failed still holds the printing mark.
  setTimeout(() => void tryReconnect('print-fail'), 0)
}

function onConnectionChange(kind: ConnectionKind): void {
  logPrinterConn('event.netinfo', { kind })
  if (getSavedPrinter()?.connectionType !== 'tcp') return
  if (kind === 'wifi') void tryReconnect('wifi-on')
  if (kind !== 'none') return
  setLinkStatus('reconnecting')
  void disconnectPrinter('transport_teardown')
}

function onAppStateChange(to: 'active' | 'background'): void {
  logPrinterConn('event.appstate.change', { to, screenLikelyOff: to === 'background' })
  if (to === 'active') void reconcileSavedPrinterLink('foreground')
}

function onBleAdapterState(adapter: BleState): void {
  logPrinterConn('event.ble_adapter', { state: adapter })
  const isGone = adapter === 'off' || adapter === 'unauthorized' || adapter === 'unsupported'
  if (!isGone || getSavedPrinter()?.connectionType !== 'ble') return
  setLinkStatus('disconnected')
  void disconnectPrinter('adapter_off')
}

async function onBleDisconnected(event: BleDisconnect): Promise<void> {
  const { peripheral } = event
  logNativeBleDisconnect(event)
  const target = getSavedPrinter()
  if (target?.connectionType !== 'ble' || target.peripheralId !== peripheral) return
  if (isPairing()) return
  transports.ble.syncFromNativeDisconnect(peripheral)
  if (!isPrintingInProgress() && transports.ble.isConnected()) {
    markAppBleDisconnect('ble_disc_cleanup')
    await disconnectPrinter('ble_disc_cleanup')
  }
  setLinkStatus('disconnected')
}
