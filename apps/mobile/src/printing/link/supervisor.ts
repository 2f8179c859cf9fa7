/**
 * Keeps a network printer connected, so that a receipt comes out at once: after the start, a loss of the network, a
 * failed print or a printer's own break. Bluetooth printers are connected by each job.
 */

import { createLogger } from '../../log/logger'
import type { BleDisconnect, BleState, ConnectionKind } from '../../platform/printer/types'
import { isSamePrinter, type SavedPrinter } from '../savedPrinter'
import { type ConnectionStatus, usePrinterStore } from '../store'
import { connectPrinter, disconnectPrinter, isConnected } from './client'
import {
  logNativeBleDisconnect,
  logPrinterConn,
  markAppBleDisconnect,
  summarizePrinterTarget,
} from './connectionLog'
import { errorText, type PrinterFailure } from './failures'
import { runHealthCheck } from './heartbeat'
import { printerPorts } from './ports'
import { isPrintingInProgress, registerPrintWriteFailedHandler } from './printingFlag'
import { runPrintSerialized } from './queue'
import { rediscoverAndApply } from './rediscover'
import { transports } from './registry'
import { within } from './timing'

type ReconnectReason =
  | 'startup'
  | 'foreground'
  | 'wifi-on'
  | 'heartbeat-fail'
  | 'print-fail'
  | 'printer-changed'
  | 'long-tail'
  | 'manual'
  | 'inline'

/** They know or suspect that a connection which looks open is dead. */
const DISTRUSTFUL: ReadonlySet<ReconnectReason> = new Set([
  'manual',
  'inline',
  'heartbeat-fail',
  'print-fail',
  'wifi-on',
])

const REQUEST_DELAYS = [3_000, 6_000, 12_000, 24_000, 48_000]
const INLINE_DELAYS = [0, 1_000, 2_500]
const SAME_REASON_MS = 1_000
const LONG_TAIL_MS = 60_000
const HEARTBEAT_MS = 30_000
/** Of a deadline, for the attempt after the last wait. */
const RESERVE_MS = 100

type Timer = ReturnType<typeof setInterval>

const initialState = () => ({
  stop: undefined as (() => void) | undefined,
  isReconnecting: false,
  pairingDepth: 0,
  /** A loop of before a pairing session is a stranger after it. */
  generation: 0,
  lastPassed: new Map<ReconnectReason, number>(),
  longTail: undefined as Timer | undefined,
  /** Ends the running wait of a loop. */
  hurry: undefined as (() => void) | undefined,
})
let state = initialState()

const logger = createLogger('PrinterAutoReconnect')

/** Once, before the first shop is known. The answer ends it. */
export function startPrinterAutoReconnect(): () => void {
  if (state.stop) {
    logPrinterConn('orchestrator.already_started')
    return () => {}
  }
  const { ble, watchConnection, watchAppState } = printerPorts()
  ble.initialize().catch(() => {})
  registerPrintWriteFailedHandler(onPrintWriteFailed)
  const heartbeat = setInterval(onHeartbeat, HEARTBEAT_MS)
  const ends = [
    ble.watchState(onBleAdapterState),
    ble.watchDisconnect((event) => void onBleDisconnected(event)),
    watchConnection(onConnectionChange),
    watchAppState(onAppStateChange),
    usePrinterStore.subscribe(({ settings }, { settings: before }) => {
      onPrinterChange(settings.defaultPrinter, before.defaultPrinter)
    }),
    () => clearInterval(heartbeat),
  ]
  const stop = () => {
    for (const end of ends) end()
    stopLongTail()
    state.hurry?.()
    state = { ...initialState(), generation: state.generation + 1 }
    registerPrintWriteFailedHandler(undefined)
    logPrinterConn('orchestrator.stopped')
  }
  state.stop = stop
  logPrinterConn('orchestrator.started')
  return stop
}

/** The user is signed in to a shop, and its printer is known. */
export function notifyPrinterShopContextReady(): void {
  logPrinterConn('startup.shop_context_ready')
  void reconcileSavedPrinterLink('startup')
}

export async function triggerManualReconnect(): Promise<void> {
  state.lastPassed.delete('manual')
  state.hurry?.()
  await tryReconnect('manual')
}

/** Whether a receipt can be sent now. */
export async function ensureConnectedNow(timeoutMs = 5_000): Promise<boolean> {
  const target = savedPrinter()
  const begin = Date.now()
  const timeLeft = () => Math.max(0, timeoutMs - (Date.now() - begin))
  logPrinterConn('inline.ensure.begin', { timeoutMs })
  if (!target) {
    logPrinterConn('inline.ensure.no_target', { timeoutMs })
    return false
  }
  if (target.connectionType !== 'tcp') {
    logPrinterConn('inline.ensure.bluetooth_on_demand', { timeoutMs })
    return true
  }
  // What was connected a moment ago may be switched off now, and would swallow the receipt.
  if (isConnected() && (isPrintingInProgress() || (await isHealthy()))) {
    logPrinterConn('inline.ensure.already_connected', { connectionType: 'tcp' })
    return true
  }
  // The printer of before may still be printing: a new connection would cut it off.
  if (isPrintingInProgress() && !(await jobsEndWithin(timeLeft()))) return false
  if (state.isReconnecting) {
    logPrinterConn('inline.ensure.wait_in_flight', { timeoutMs })
    state.hurry?.()
    return comesUpWithin(timeLeft())
  }
  const ok = await runReconnectLoop({
    reason: 'inline',
    delays: INLINE_DELAYS,
    firstStatus: 'connecting',
    deadlineMs: timeLeft(),
  })
  logPrinterConn('inline.ensure.done', { timeoutMs, ok })
  return ok
}

/** While the user looks for a printer nothing else may connect to one. The answer ends the session. */
export function beginPrinterPairingSession(): () => void {
  state.pairingDepth += 1
  state.generation += 1
  state.isReconnecting = false
  const { pairingDepth: depth, generation } = state
  logPrinterConn('pairing.suppress.enter', { depth, generation })
  let isOpen = true
  return () => {
    if (!isOpen) return
    isOpen = false
    state.pairingDepth = Math.max(0, state.pairingDepth - 1)
    logPrinterConn('pairing.suppress.exit', { depth: state.pairingDepth })
  }
}

async function tryReconnect(reason: ReconnectReason): Promise<void> {
  const obstacle = findObstacle(reason)
  if (obstacle) {
    logger.info(`skip: ${obstacle} (reason=${reason})`)
    logPrinterConn(`reconnect.skip.${obstacle}`, { reason })
    return
  }
  logPrinterConn('reconnect.trigger', { reason })
  await runReconnectLoop({
    reason,
    delays: REQUEST_DELAYS,
    firstStatus: reason === 'manual' ? 'connecting' : 'reconnecting',
  })
}

function findObstacle(reason: ReconnectReason): string | undefined {
  const target = savedPrinter()
  if (target && target.connectionType !== 'tcp') return 'bluetooth_on_demand'
  if (state.pairingDepth > 0) return 'pairing_active'
  if (isPrintingInProgress()) return 'print_in_progress'
  if (state.isReconnecting) return 'in_flight'
  const now = Date.now()
  if (now - (state.lastPassed.get(reason) ?? Number.NEGATIVE_INFINITY) < SAME_REASON_MS) {
    return 'rate_limited'
  }
  state.lastPassed.set(reason, now)
  return isConnected() && !DISTRUSTFUL.has(reason) ? 'already_connected' : undefined
}

interface ReconnectPlan {
  readonly reason: ReconnectReason
  /** Before each attempt. */
  readonly delays: readonly number[]
  readonly firstStatus: ConnectionStatus
  /** Somebody waits for the outcome. */
  readonly deadlineMs?: number
}

async function runReconnectLoop(plan: ReconnectPlan): Promise<boolean> {
  const { reason, delays: scheduleMs, firstStatus: initialStatus } = plan
  const { generation } = state
  const printer = savedPrinter()
  if (printer?.connectionType !== 'tcp') {
    logPrinterConn('reconnect.abort.no_target', { reason })
    return false
  }
  state.isReconnecting = true
  setStatus(initialStatus)
  usePrinterStore.getState().setLastError(null)
  const target = summarizePrinterTarget(printer)
  logPrinterConn('reconnect.loop.begin', { reason, initialStatus, scheduleMs, target })
  try {
    return await runAttempts(plan, generation)
  } finally {
    // After a pairing session a newer loop may hold the mark.
    if (state.generation === generation) state.isReconnecting = false
  }
}

async function runAttempts(
  { reason, delays, deadlineMs = Number.POSITIVE_INFINITY }: ReconnectPlan,
  generation: number,
): Promise<boolean> {
  const begin = Date.now()
  const isInline = reason === 'inline'
  let lastError = 'unknown'
  const isStale = (attempt: number) => {
    if (state.generation === generation && state.pairingDepth === 0) return false
    logPrinterConn('reconnect.abort.pairing_active', { reason, attempt, generation })
    return true
  }
  for (const [index, delay] of delays.entries()) {
    const attempt = index + 1
    if (isStale(attempt)) return false
    const timeLeft = deadlineMs - (Date.now() - begin)
    if (timeLeft <= 0) break
    await disconnectPrinter('reconnect_loop')
    const delayMs = Math.max(0, Math.min(delay, timeLeft - RESERVE_MS))
    logPrinterConn('reconnect.attempt.start', { reason, attempt, delayMs })
    await waitUnlessHurried(delayMs)
    if (isStale(attempt)) return false
    const printer = savedPrinter()
    if (printer?.connectionType !== 'tcp') {
      logger.info('abort: target cleared or not TCP mid-loop')
      setStatus('disconnected')
      stopLongTail()
      return false
    }
    // The router may have given the printer another address.
    const target = !isInline && attempt === 2 ? await rediscoverAndApply(printer) : printer
    const requestPermissions = reason === 'manual' || isInline
    const connection = await connectPrinter(target, { requestPermissions })
    if (isStale(attempt)) return false
    // The user may have chosen another printer meanwhile.
    if (connection.success && isConnected()) {
      logPrinterConn('reconnect.attempt.success', { reason, attempt })
      setStatus('connected')
      stopLongTail()
      return true
    }
    lastError = connection.success ? 'another printer' : describeFailure(connection.failure)
    logPrinterConn('reconnect.attempt.failed', { reason, attempt, error: lastError })
    if (!isInline) setStatus('reconnecting')
  }
  if (isStale(delays.length)) return false
  logPrinterConn('reconnect.long_tail.enter', { reason, lastError })
  setStatus('reconnecting')
  startLongTail()
  return false
}

function describeFailure({ technicalMessage, code }: PrinterFailure): string {
  return technicalMessage || code
}

function waitUnlessHurried(ms: number): Promise<void> {
  if (ms === 0) return Promise.resolve()
  return new Promise((done) => {
    const finish = () => {
      clearTimeout(timer)
      if (state.hurry === finish) state.hurry = undefined
      done()
    }
    const timer = setTimeout(finish, ms)
    state.hurry = finish
  })
}

function jobsEndWithin(ms: number): Promise<boolean> {
  const turn = runPrintSerialized(async () => true)
  return within(ms, 'late', turn).catch(() => false)
}

async function comesUpWithin(ms: number): Promise<boolean> {
  let stopWatching = () => {}
  const isUp = new Promise<void>((up) => {
    stopWatching = usePrinterStore.subscribe(() => {
      if (isConnected()) up()
    })
  })
  await within(ms, 'late', isUp).catch(() => {})
  stopWatching()
  return isConnected()
}

function startLongTail(): void {
  if (state.longTail) return
  logPrinterConn('reconnect.long_tail.timer.start')
  state.longTail = setInterval(() => {
    const hasTarget = savedPrinter()?.connectionType === 'tcp'
    const transportConnected = isConnected()
    logPrinterConn('reconnect.long_tail.timer.tick', { hasTarget, transportConnected })
    if (!hasTarget || transportConnected) stopLongTail()
    else void tryReconnect('long-tail')
  }, LONG_TAIL_MS)
}

function stopLongTail(): void {
  clearInterval(state.longTail)
  state.longTail = undefined
}

async function reconcileSavedPrinterLink(reason: 'startup' | 'foreground'): Promise<void> {
  const target = savedPrinter()
  logPrinterConn('reconcile.begin', { reason, reconnecting: state.isReconnecting })
  if (!target || state.isReconnecting || isPrintingInProgress()) return
  if (target.connectionType === 'ble')
    await printerPorts()
      .ble.initialize()
      .catch(() => {})
  if (target.connectionType !== 'tcp') return
  await (isConnected() ? reconnectUnlessHealthy() : tryReconnect(reason))
}

async function reconnectUnlessHealthy(): Promise<void> {
  if (savedPrinter()?.connectionType !== 'tcp' || isPrintingInProgress()) return
  logPrinterConn('heartbeat.tick.begin')
  const healthy = await isHealthy()
  logPrinterConn('heartbeat.tick.result', { healthy })
  if (!healthy) await tryReconnect('heartbeat-fail')
}

async function isHealthy(): Promise<boolean> {
  try {
    return await runHealthCheck()
  } catch (error) {
    logger.info('heartbeat threw', { error })
    logPrinterConn('heartbeat.tick.error', { error: errorText(error) })
    return false
  }
}

function onHeartbeat(): void {
  if (isConnected() && !state.isReconnecting) void reconnectUnlessHealthy()
}

/** Another printer, or a shop with another one: the old one is free for others now. */
function onPrinterChange(printer: SavedPrinter | null, before: SavedPrinter | null): void {
  if (!before || isSamePrinter(printer, before) || isPrintingInProgress()) return
  const reason = 'printer-changed'
  logPrinterConn('event.printer_changed', { previous: summarizePrinterTarget(before) })
  if (state.isReconnecting) {
    state.hurry?.()
  } else if (printer?.connectionType === 'tcp' && state.pairingDepth === 0) {
    const delays = [0, ...REQUEST_DELAYS]
    void runReconnectLoop({ reason, delays, firstStatus: 'connecting' })
  } else {
    void disconnectPrinter(reason).then(() => setStatus('disconnected'))
  }
}

function onPrintWriteFailed(): void {
  logPrinterConn('event.print_write_failed')
  // The job that failed still holds the printing mark.
  setTimeout(() => void tryReconnect('print-fail'), 0)
}

function onConnectionChange(kind: ConnectionKind): void {
  logPrinterConn('event.netinfo', { kind })
  if (savedPrinter()?.connectionType !== 'tcp') return
  if (kind === 'wifi') void tryReconnect('wifi-on')
  if (kind !== 'none') return
  setStatus('reconnecting')
  void disconnectPrinter('transport_teardown')
}

function onAppStateChange(to: 'active' | 'background'): void {
  logPrinterConn('event.appstate.change', { to, screenLikelyOff: to === 'background' })
  if (to === 'active') void reconcileSavedPrinterLink('foreground')
}

function onBleAdapterState(adapter: BleState): void {
  logPrinterConn('event.ble_adapter', { state: adapter })
  const isGone = adapter === 'off' || adapter === 'unauthorized' || adapter === 'unsupported'
  if (!isGone || savedPrinter()?.connectionType !== 'ble') return
  setStatus('disconnected')
  void disconnectPrinter('adapter_off')
}

async function onBleDisconnected(event: BleDisconnect): Promise<void> {
  const { peripheral } = event
  logNativeBleDisconnect(event)
  const target = savedPrinter()
  if (target?.connectionType !== 'ble' || target.peripheralId !== peripheral) return
  if (state.pairingDepth > 0) return
  transports.ble.syncFromNativeDisconnect(peripheral)
  if (!isPrintingInProgress() && transports.ble.isConnected()) {
    markAppBleDisconnect('ble_disc_cleanup')
    await disconnectPrinter('ble_disc_cleanup')
  }
  setStatus('disconnected')
}

function savedPrinter(): SavedPrinter | null {
  return usePrinterStore.getState().settings.defaultPrinter
}

function setStatus(to: ConnectionStatus): void {
  const { connectionStatus: from, setConnectionStatus } = usePrinterStore.getState()
  if (from === to) return
  logPrinterConn('store.status.change', { from, to })
  setConnectionStatus(to)
}
