/** Every print goes through here: one job after another, to the printer that is saved when its turn comes. */

import { encodeForConfig } from '../encode/encodeForConfig'
import { ESCP2_LEFT_MARGIN_COLUMNS, ESCP2_PAGE_COLUMNS, ESCP2_PAGE_LINES } from '../encode/escp2'
import {
  inspectEscPosBytes,
  summarizeEscP2Bytes,
  summarizeEscP2Layout,
  summarizePrintCommands,
} from '../encode/inspect'
import type { PrintCommand } from '../paper/commands'
import {
  buildEscP2SmokeCommands,
  buildQrSelfTestCommands,
  buildTestReceipt,
} from '../paper/selfTests'
import type { PaperSize } from '../paper/templates'
import type { SavedPrinter } from '../savedPrinter'
import { getSavedPrinter, usePrinterStore } from '../store'
import { connectPrinter, disconnectPrinter } from './client'
import { logPrinterConn, summarizePrinterTarget } from './connectionLog'
import { translatePrinterError } from './errorTexts'
import { classifyPrinterFailure, failedPrintResult, type PrintResult } from './failures'
import { notifyPrintWriteFailed, setPrintingInProgress } from './printingFlag'
import { runPrintSerialized } from './queue'
import { isTransportConnected, writeToTransport } from './registry'

let jobCount = 0

export function executePrintCommands(
  commands: readonly PrintCommand[],
  paperSize: PaperSize,
): Promise<PrintResult> {
  return runPrintSerialized(async () => {
    const printer = getSavedPrinter()
    if (!printer) {
      logPrinterConn('client.print.skip.no_config')
      return failedPrintResult('printer_not_configured', '未连接打印机')
    }
    setPrintingInProgress(true)
    try {
      const print = () => writePrintPayload(printer, commands, paperSize)
      return await (printer.connectionType === 'tcp' ? print() : runPrintSession(printer, print))
    } finally {
      setPrintingInProgress(false)
    }
  })
}

export function printTestReceipt(paperSize: PaperSize): Promise<PrintResult> {
  const defaultPrinter = getSavedPrinter()
  const isDotMatrix = defaultPrinter?.deviceKind === 'escp2'
  const page = isDotMatrix ? buildEscP2SmokeCommands() : buildTestReceipt(new Date())
  return executePrintCommands(page, paperSize)
}

export function printQrSelfTest(paperSize: PaperSize): Promise<PrintResult> {
  return executePrintCommands(buildQrSelfTestCommands(paperSize), paperSize)
}

/** Over Bluetooth a printer is connected for one job only: others may want it, too. */
async function runPrintSession(
  printer: SavedPrinter,
  print: () => Promise<PrintResult>,
): Promise<PrintResult> {
  const { setConnectionStatus } = usePrinterStore.getState()
  const target = summarizePrinterTarget(printer)
  logPrinterConn('client.print_session.begin', { target })
  setConnectionStatus('connecting')
  try {
    const connection = await connectPrinter(printer, { requestPermissions: false })
    if (!connection.success) return connection
    setConnectionStatus('connected')
    return await print()
  } finally {
    await disconnectPrinter('print_session_teardown')
    setConnectionStatus('disconnected')
    logPrinterConn('client.print_session.done', { target })
  }
}

async function writePrintPayload(
  connected: SavedPrinter,
  commands: readonly PrintCommand[],
  paperSize: PaperSize,
): Promise<PrintResult> {
  const printer = latestRecordOf(connected)
  const target = summarizePrinterTarget(printer)
  const { connectionType } = printer
  if (!isTransportConnected(printer)) {
    logPrinterConn('client.print.skip.not_connected', { target })
    return failedPrintResult('printer_disconnected', '未连接打印机')
  }
  jobCount += 1
  const jobId = jobCount
  const begin = performance.now()
  try {
    const bytes = encodeAndLog(jobId, printer, commands, paperSize)
    await writeToTransport(bytes, printer)
    const elapsedMs = Math.round(performance.now() - begin)
    logPrinterConn('print.job.written', { jobId, totalBytes: bytes.length, elapsedMs })
    return { success: true }
  } catch (error) {
    const failure = classifyPrinterFailure(error, 'write')
    const reason = { error: translatePrinterError(error), code: failure.code }
    logPrinterConn('client.print.write_failed', { jobId, target, connectionType, ...reason })
    if (connectionType === 'tcp') notifyPrintWriteFailed()
    return { success: false, failure }
  }
}

/** Connecting may have found out more about a Bluetooth printer than was saved. */
function latestRecordOf(printer: SavedPrinter): SavedPrinter {
  const defaultPrinter = getSavedPrinter()
  const isConnectedNow = defaultPrinter !== null && isTransportConnected(defaultPrinter)
  return isConnectedNow && defaultPrinter.connectionType === printer.connectionType
    ? defaultPrinter
    : printer
}

function encodeAndLog(
  jobId: number,
  printer: SavedPrinter,
  commands: readonly PrintCommand[],
  paperSize: PaperSize,
): Uint8Array {
  const { deviceKind = 'escpos', textEncoding, connectionType } = printer
  const summary = summarizePrintCommands(commands)
  const job = { jobId, paperSize, textEncoding }
  logPrinterConn('print.job.commands', { ...job, deviceKind, connectionType, ...summary })
  const bytes = encodeForConfig(commands, printer, paperSize)
  if (deviceKind === 'escp2') {
    logPrinterConn('print.dm.layout', {
      jobId,
      columns: ESCP2_PAGE_COLUMNS,
      leftMarginColumns: ESCP2_LEFT_MARGIN_COLUMNS,
      pageLines: ESCP2_PAGE_LINES,
      ...summarizeEscP2Layout(commands, ESCP2_PAGE_COLUMNS, ESCP2_PAGE_LINES),
    })
    const encoded = summarizeEscP2Bytes(bytes, ESCP2_PAGE_LINES)
    logPrinterConn('print.dm.encoded', { jobId, ...encoded })
  } else {
    const qrCommandCount = summary.qr.length
    logPrinterConn('print.job.encoded', { ...job, qrCommandCount, ...inspectEscPosBytes(bytes) })
  }
  return bytes
}
