/** Whether a printer is really there: a connection can look alive long after its printer was switched off. */

import { createLogger } from '../../log/logger'
import type { BlePrinter, TcpPrinter } from '../savedPrinter'
import { getSavedPrinter } from '../store'
import { logHeartbeatLinkDown, logPrinterConn } from './connectionLog'
import { errorText } from './failures'
import { printerPorts } from './ports'
import { isTransportConnected, transports } from './registry'
import { STATUS_REQUEST } from './tcpTransport'

const ANSWER_MS = 1_500

const logger = createLogger('PrinterHeartbeat')

let running: Promise<boolean> | undefined

/** Of the saved printer. Who asks while it is being asked gets the same answer. */
export function runHealthCheck(): Promise<boolean> {
  running ??= check()
    .catch((error: unknown) => {
      logger.info('heartbeat threw', { error })
      logPrinterConn('heartbeat.tick.error', { error: errorText(error) })
      return false
    })
    .finally(() => {
      running = undefined
    })
  return running
}

async function check(): Promise<boolean> {
  const defaultPrinter = getSavedPrinter()
  if (!defaultPrinter) {
    logPrinterConn('healthcheck.skip.no_target')
    return false
  }
  const { connectionType } = defaultPrinter
  const transportConnected = isTransportConnected(defaultPrinter)
  logPrinterConn('healthcheck.begin', { connectionType, transportConnected })
  if (connectionType === 'ble') return probeBle(defaultPrinter)
  return connectionType === 'tcp' ? probeTcp(defaultPrinter) : false
}

async function probeTcp(printer: TcpPrinter): Promise<boolean> {
  const { tcp } = transports
  if (!tcp.isConnected(printer)) {
    const endpoint = `${printer.ipAddress}:${printer.port}`
    logPrinterConn('healthcheck.tcp.skip.not_connected', { endpoint })
    return false
  }
  // A dot-matrix printer doesn't know the question, and would print it.
  if (printer.deviceKind === 'escp2') return true
  try {
    await tcp.write(STATUS_REQUEST, printer)
  } catch (error) {
    logger.info('TCP healthcheck write failed', { err: error })
    logPrinterConn('healthcheck.tcp.write_failed', { error: errorText(error) })
    return false
  }
  const answer = await tcp.readOnce(ANSWER_MS)
  if (answer) {
    logPrinterConn('healthcheck.tcp.ok', { responseBytes: answer.length })
    return true
  }
  logger.info('TCP healthcheck silent')
  logPrinterConn('healthcheck.tcp.silent', { timeoutMs: ANSWER_MS })
  return false
}

async function probeBle({ peripheralId }: BlePrinter): Promise<boolean> {
  if (!transports.ble.isConnected()) {
    logPrinterConn('healthcheck.ble.skip.not_connected', { peripheralId })
    return false
  }
  try {
    const nativeUp = await printerPorts().ble.isPeripheralConnected(peripheralId)
    const probe = { peripheralId, nativeUp, transportConnected: true }
    logPrinterConn('healthcheck.ble.native_probe', probe)
    if (nativeUp) return true
    logHeartbeatLinkDown(peripheralId)
    transports.ble.syncFromNativeDisconnect(peripheralId)
    logPrinterConn('healthcheck.ble.cleared_stale_transport', { peripheralId })
  } catch (error) {
    logger.info('BLE link probe failed', { err: error, peripheralId })
    logPrinterConn('healthcheck.ble.error', { peripheralId, error: errorText(error) })
  }
  return false
}
