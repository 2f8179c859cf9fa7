import { waitAtMost } from '../../services/tasks/waitAtMost'
import { getSavedPrinter, usePrinterStore } from '../store'
import { isConnected } from './client'
import { logPrinterConn } from './connectionLog'
import { runHealthCheck } from './heartbeat'
import { isPrintingInProgress } from './printingFlag'
import { runPrintSerialized } from './queue'
import { hurryReconnect, isReconnecting, runReconnectLoop } from './reconnect'
import { within } from './timing'

const DELAYS = [0, 1_000, 2_500]

/** Whether a receipt can be sent now. */
export async function ensureConnectedNow(timeoutMs = 5_000): Promise<boolean> {
  const target = getSavedPrinter()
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
  if (isConnected() && (isPrintingInProgress() || (await runHealthCheck()))) {
    logPrinterConn('inline.ensure.already_connected', { connectionType: 'tcp' })
    return true
  }
  // The printer of before may still be printing: a new connection would cut it off.
  if (isPrintingInProgress() && !(await jobsEndWithin(timeLeft()))) return false
  if (isReconnecting()) {
    logPrinterConn('inline.ensure.wait_in_flight', { timeoutMs })
    hurryReconnect()
    return comesUpWithin(timeLeft())
  }
  const attempts = runReconnectLoop({
    reason: 'inline',
    delays: DELAYS,
    firstStatus: 'connecting',
    deadlineMs: timeLeft(),
  })
  // An attempt that has begun runs to its end, and its connection serves the next receipt.
  const ok = await within(timeLeft(), 'late', attempts).catch(() => false)
  logPrinterConn('inline.ensure.done', { timeoutMs, ok })
  return ok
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
  await waitAtMost(ms, isUp)
  stopWatching()
  return isConnected()
}
