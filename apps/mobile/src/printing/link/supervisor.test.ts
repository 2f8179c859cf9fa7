import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ConnectionKind, SocketListener } from '../../platform/printer/types'
import { usePrinterStore } from '../store'
import { disconnectPrinter, isConnected } from './client'
import { ensureConnectedNow } from './ensureConnected'
import { beginPrinterPairingSession } from './pairing'
import { providePrinterPorts } from './ports'
import { triggerManualReconnect } from './reconnect'
import { notifyPrinterShopContextReady, startPrinterAutoReconnect } from './supervisor'
import { printerAt, testPorts } from './testPorts'

/** A network with one printer, which may be switched off. */
const network = {
  isPrinterOn: false,
  /** Nobody refuses the connection either, as at an address that nothing has. */
  isSilent: false,
  /** Seconds since the start of the test. */
  attempts: [] as number[],
  /** The printer closes the connection. */
  hangUp: () => {},
  change: (_kind: ConnectionKind) => {},
}

function openSocket(_endpoint: unknown, { onOpen, onData, onClose }: SocketListener) {
  network.attempts.push(Math.round((Date.now() - begin) / 1000))
  const close = () => queueMicrotask(() => onClose())
  network.hangUp = close
  const answer = () => (network.isPrinterOn ? onOpen() : onClose(new Error('ECONNREFUSED')))
  if (!network.isSilent) queueMicrotask(answer)
  const write = async () => queueMicrotask(() => onData(Uint8Array.of(0x12)))
  return { write, end: close, destroy: close }
}

let begin: number
let stop: () => void

beforeEach(() => {
  vi.useFakeTimers()
  begin = Date.now()
  Object.assign(network, { isPrinterOn: false, isSilent: false, attempts: [] })
  const watchConnection = (listener: typeof network.change) => {
    network.change = listener
    return () => {}
  }
  providePrinterPorts({ ...testPorts, openSocket, watchConnection })
  usePrinterStore.getState().setDefaultPrinter(printerAt(9100))
  stop = startPrinterAutoReconnect()
})

afterEach(async () => {
  stop()
  await disconnectPrinter('end of test')
  usePrinterStore.getState().setDefaultPrinter(null)
  vi.useRealTimers()
})

it('looks for a lost printer less and less often, and never gives up', async () => {
  notifyPrinterShopContextReady()
  await vi.advanceTimersByTimeAsync(240_000)
  // The search for a new address takes 4 seconds before the second attempt.
  expect(network.attempts).toEqual([3, 13, 25, 49, 97, 160, 170, 182, 206])
  network.isPrinterOn = true
  await vi.advanceTimersByTimeAsync(120_000)
  expect(isConnected()).toBe(true)
  expect(usePrinterStore.getState().connectionStatus).toBe('connected')
})

it('tries at once when somebody prints, however long it wanted to wait', async () => {
  notifyPrinterShopContextReady()
  await vi.advanceTimersByTimeAsync(60_000)
  network.isPrinterOn = true
  const isReady = ensureConnectedNow()
  await vi.advanceTimersByTimeAsync(100)
  expect(await isReady).toBe(true)
})

it('tries at once also when it still waits for an answer that never comes', async () => {
  network.isSilent = true
  notifyPrinterShopContextReady()
  await vi.advanceTimersByTimeAsync(34_000)
  expect(network.attempts.at(-1)).toBe(33)
  Object.assign(network, { isPrinterOn: true, isSilent: false })
  const isReady = ensureConnectedNow()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(await isReady).toBe(true)
})

it('says after five seconds that the printer is off, also when nothing answers', async () => {
  network.isSilent = true
  let answer: boolean | undefined
  void ensureConnectedNow().then((isReady) => {
    answer = isReady
  })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(answer).toBe(false)
  // The attempt that has begun takes its time.
  await vi.advanceTimersByTimeAsync(5_000)
})

it('tries at once when the user asks for it', async () => {
  notifyPrinterShopContextReady()
  await vi.advanceTimersByTimeAsync(60_000)
  network.isPrinterOn = true
  void triggerManualReconnect()
  await vi.advanceTimersByTimeAsync(100)
  expect(isConnected()).toBe(true)

  // Also when nothing looks for the printer yet.
  await disconnectPrinter('transport_teardown')
  void triggerManualReconnect()
  await vi.advanceTimersByTimeAsync(100)
  expect(isConnected()).toBe(true)
})

it('notices that the printer has hung up, and is soon there again', async () => {
  network.isPrinterOn = true
  void triggerManualReconnect()
  await vi.advanceTimersByTimeAsync(20_000)
  network.hangUp()
  await vi.advanceTimersByTimeAsync(100)
  expect(usePrinterStore.getState().connectionStatus).toBe('reconnecting')
  await vi.advanceTimersByTimeAsync(3_000)
  expect(usePrinterStore.getState().connectionStatus).toBe('connected')

  // One that serves somebody else is left alone until there is something to print.
  network.hangUp()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(usePrinterStore.getState().connectionStatus).toBe('disconnected')
  expect(network.attempts).toHaveLength(2)
})

it('keeps away while the user looks for a printer, and is there again afterwards', async () => {
  notifyPrinterShopContextReady()
  const end = beginPrinterPairingSession()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(network.attempts).toEqual([])
  end()
  network.isPrinterOn = true
  const isReady = ensureConnectedNow()
  await vi.advanceTimersByTimeAsync(100)
  expect(await isReady).toBe(true)
})

it('lets go of the printer without a network, and comes back with the Wi-Fi', async () => {
  network.isPrinterOn = true
  const isReady = ensureConnectedNow()
  await vi.advanceTimersByTimeAsync(100)
  expect(await isReady).toBe(true)
  network.change('none')
  await vi.advanceTimersByTimeAsync(100)
  expect(isConnected()).toBe(false)
  network.change('wifi')
  await vi.advanceTimersByTimeAsync(3_100)
  expect(isConnected()).toBe(true)
})
