/** Connects to the saved network printer again: less and less often, but never giving up. */

import { createLogger } from '../../log/logger'
import { type ConnectionStatus, getSavedPrinter, usePrinterStore } from '../store'
import { connectPrinter, disconnectPrinter, isConnected } from './client'
import { logPrinterConn, summarizePrinterTarget } from './connectionLog'
import type { PrinterFailure } from './failures'
import { setLinkStatus } from './linkStatus'
import { isPairing, pairingGeneration } from './pairing'
import { isPrintingInProgress } from './printingFlag'
import { rediscoverAndApply } from './rediscover'

export type ReconnectReason =
  | 'startup'
  | 'foreground'
  | 'wifi-on'
  | 'heartbeat-fail'
  | 'print-fail'
  | 'printer-changed'
  | 'link-lost'
  | 'long-tail'
  | 'manual'
  | 'inline'

export interface ReconnectPlan {
  readonly reason: ReconnectReason
  /** Before each attempt. */
  readonly delays: readonly number[]
  readonly firstStatus: ConnectionStatus
  /** Somebody waits for the outcome. */
  readonly deadlineMs?: number
}

export const REQUEST_DELAYS: readonly number[] = [3_000, 6_000, 12_000, 24_000, 48_000]

/** They know or suspect that a connection which looks open is dead. */
const DISTRUSTFUL: ReadonlySet<ReconnectReason> = new Set([
  'manual',
  'inline',
  'heartbeat-fail',
  'print-fail',
  'wifi-on',
])

const SAME_REASON_MS = 1_000
const LONG_TAIL_MS = 60_000
/** Of a deadline, for the attempt after the last wait. */
const RESERVE_MS = 100

const logger = createLogger('PrinterAutoReconnect')

/** Of the running loop. One of before a pairing session ends by itself, and counts no more. */
let loopGeneration: number | undefined
/** The next wait of the loop is left out: somebody asked while it was connecting. */
let isHurried = false
/** Ends the running wait of a loop. */
let endWait: (() => void) | undefined
let longTail: ReturnType<typeof setInterval> | undefined
const lastPassed = new Map<ReconnectReason, number>()

export function isReconnecting(): boolean {
  return loopGeneration === pairingGeneration()
}

/** The next attempt is made now, however long the loop wanted to wait. */
export function hurryReconnect(): void {
  isHurried = true
  endWait?.()
}

/** The user asks for it. */
export async function triggerManualReconnect(): Promise<void> {
  hurryReconnect()
  await tryReconnect('manual')
}

export async function tryReconnect(reason: ReconnectReason): Promise<void> {
  const obstacle = findObstacle(reason)
  if (obstacle) {
    logger.info(`skip: ${obstacle} (reason=${reason})`)
    logPrinterConn(`reconnect.skip.${obstacle}`, { reason })
    return
  }
  logPrinterConn('reconnect.trigger', { reason })
  const isAwaited = reason === 'manual'
  await runReconnectLoop({
    reason,
    delays: isAwaited ? [0, ...REQUEST_DELAYS] : REQUEST_DELAYS,
    firstStatus: isAwaited ? 'connecting' : 'reconnecting',
  })
}

/** Whether the printer is connected now. */
export async function runReconnectLoop(plan: ReconnectPlan): Promise<boolean> {
  const { reason, delays: scheduleMs, firstStatus: initialStatus } = plan
  const generation = pairingGeneration()
  const printer = getSavedPrinter()
  if (printer?.connectionType !== 'tcp') {
    logPrinterConn('reconnect.abort.no_target', { reason })
    return false
  }
  loopGeneration = generation
  isHurried = false
  setLinkStatus(initialStatus)
  usePrinterStore.getState().setLastError(null)
  const target = summarizePrinterTarget(printer)
  logPrinterConn('reconnect.loop.begin', { reason, initialStatus, scheduleMs, target })
  try {
    return await runAttempts(plan, generation)
  } finally {
    // After a pairing session a newer loop may hold the mark.
    if (loopGeneration === generation) loopGeneration = undefined
  }
}

export function stopReconnecting(): void {
  stopLongTail()
  hurryReconnect()
  lastPassed.clear()
}

function findObstacle(reason: ReconnectReason): string | undefined {
  const target = getSavedPrinter()
  if (target && target.connectionType !== 'tcp') return 'bluetooth_on_demand'
  if (isPairing()) return 'pairing_active'
  if (isPrintingInProgress()) return 'print_in_progress'
  if (isReconnecting()) return 'in_flight'
  const now = Date.now()
  const sinceLast = now - (lastPassed.get(reason) ?? Number.NEGATIVE_INFINITY)
  if (reason !== 'manual' && sinceLast < SAME_REASON_MS) return 'rate_limited'
  lastPassed.set(reason, now)
  return isConnected() && !DISTRUSTFUL.has(reason) ? 'already_connected' : undefined
}

async function runAttempts(
  { reason, delays, deadlineMs = Number.POSITIVE_INFINITY }: ReconnectPlan,
  generation: number,
): Promise<boolean> {
  const begin = Date.now()
  const isInline = reason === 'inline'
  let lastError = 'unknown'
  const isStale = (attempt: number) => {
    if (pairingGeneration() === generation && !isPairing()) return false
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
    const printer = getSavedPrinter()
    if (printer?.connectionType !== 'tcp') {
      logger.info('abort: target cleared or not TCP mid-loop')
      setLinkStatus('disconnected')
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
      setLinkStatus('connected')
      stopLongTail()
      return true
    }
    lastError = connection.success ? 'another printer' : describeFailure(connection.failure)
    logPrinterConn('reconnect.attempt.failed', { reason, attempt, error: lastError })
    if (!isInline) setLinkStatus('reconnecting')
  }
  if (isStale(delays.length)) return false
  logPrinterConn('reconnect.long_tail.enter', { reason, lastError })
  setLinkStatus('reconnecting')
  startLongTail()
  return false
}

function describeFailure({ technicalMessage, code }: PrinterFailure): string {
  return technicalMessage || code
}

function waitUnlessHurried(ms: number): Promise<void> {
  return new Promise((done) => {
    const finish = () => {
      clearTimeout(timer)
      if (endWait === finish) endWait = undefined
      isHurried = false
      done()
    }
    const timer = setTimeout(finish, isHurried ? 0 : ms)
    endWait = finish
  })
}

function startLongTail(): void {
  if (longTail) return
  logPrinterConn('reconnect.long_tail.timer.start')
  longTail = setInterval(() => {
    const hasTarget = getSavedPrinter()?.connectionType === 'tcp'
    const transportConnected = isConnected()
    logPrinterConn('reconnect.long_tail.timer.tick', { hasTarget, transportConnected })
    if (!hasTarget || transportConnected) stopLongTail()
    else void tryReconnect('long-tail')
  }, LONG_TAIL_MS)
}

function stopLongTail(): void {
  clearInterval(longTail)
  longTail = undefined
}
