/** A Bluetooth Low Energy printer, connected for one job. */

import type { BleService } from '../../platform/printer/types'
import type { BlePrinter } from '../savedPrinter'
import { findSavedCharacteristic } from './characteristics'
import { chunkBytes } from './chunks'
import { logPrinterConn } from './connectionLog'
import { errorText } from './failures'
import { printerPorts } from './ports'
import { wait, within } from './timing'
import type { ConnectOptions, PrinterTransport } from './transport'

export const DEFAULT_CHUNK_SIZE = 20
const BLE_CHUNK_DELAY_MS = 8
const BLE_POST_CONNECT_SETTLE_MS = 800
const BLE_POST_WRITE_SETTLE_MS = 600
/** iOS tries to connect for ever. */
const CONNECT_MS = 10_000
/** A busy printer takes its time. */
const CHUNK_MS = 20_000
/** An iPhone takes all pieces at once and drops those that it can't hold: after so many it waits for an answer. */
const MOST_ON_IPHONE = 8

export class BleTransportAdapter implements PrinterTransport<BlePrinter> {
  #peripheralId: string | undefined
  #givesAnswers = false

  async connect(printer: BlePrinter, options: ConnectOptions = {}): Promise<void> {
    const { peripheralId } = printer
    await this.disconnect()
    if (!options.skipStalePurge) await purgeStaleBlePeripheral(peripheralId)
    await connectBle(peripheralId)
    this.#peripheralId = peripheralId
    // Android writes only to services that it has read for this connection.
    const services = await readBleServices(peripheralId)
    this.#givesAnswers = findSavedCharacteristic(services, printer)?.givesAnswers === true
  }

  async disconnect(): Promise<void> {
    const peripheralId = this.#peripheralId
    this.#peripheralId = undefined
    if (peripheralId) await printerPorts().ble.disconnect(peripheralId, false)
  }

  isConnected(printer?: BlePrinter): boolean {
    if (this.#peripheralId === undefined) return false
    return !printer || printer.peripheralId === this.#peripheralId
  }

  async write(bytes: Uint8Array, printer: BlePrinter): Promise<void> {
    if (!this.isConnected(printer)) throw new Error('The printer is not connected')
    await writeWithChunking(bytes, printer, this.#givesAnswers)
    await settle('ble.settle_after_write', BLE_POST_WRITE_SETTLE_MS)
    // Without an answer, nobody is told what has been lost with the link.
    if (!this.isConnected(printer)) throw new Error('The printer has disconnected')
  }

  /** The system reports that the link is gone. */
  syncFromNativeDisconnect(peripheralId: string): void {
    if (this.#peripheralId === peripheralId) this.#peripheralId = undefined
  }
}

/** Until the printer can be asked for its services. */
export async function connectBle(peripheralId: string): Promise<void> {
  const { ble } = printerPorts()
  await ble.initialize()
  try {
    await within(CONNECT_MS, 'Bluetooth connect timeout', ble.connect(peripheralId))
  } catch (error) {
    // The system would go on trying, and hold the printer once it has it.
    await ble.disconnect(peripheralId, true).catch(() => {})
    throw error
  }
  await settle('ble.settle', BLE_POST_CONNECT_SETTLE_MS)
}

export function readBleServices(peripheralId: string): Promise<readonly BleService[]> {
  const { ble } = printerPorts()
  return within(CONNECT_MS, 'Bluetooth services timeout', ble.retrieveServices(peripheralId))
}

/**
 * No piece is sent twice, and nothing after one that failed. The answer to the last one tells that all have arrived:
 * a disconnect would drop what a busy printer hasn't taken yet.
 */
async function writeWithChunking(
  bytes: Uint8Array,
  { peripheralId, serviceUUID, characteristicUUID, writeType, chunkSize }: BlePrinter,
  givesAnswers: boolean,
): Promise<void> {
  const chunks = chunkBytes(bytes, chunkSize)
  const isIphone = printerPorts().device.system === 'ios'
  const chunkDelayMs = BLE_CHUNK_DELAY_MS
  for (const [chunkIndex, chunk] of chunks.entries()) {
    const count = chunkIndex + 1
    const isDue = count === chunks.length || (isIphone && count % MOST_ON_IPHONE === 0)
    const withResponse = writeType === 'withResponse' || (givesAnswers && isDue)
    const target = { peripheralId, serviceUUID, characteristicUUID, withResponse }
    const write = { ...target, bytes: chunk, chunkSize, chunkDelayMs }
    try {
      await within(CHUNK_MS, 'Write timeout', printerPorts().ble.write(write))
    } catch (error) {
      const reason = errorText(error)
      logPrinterConn('transport.ble.chunk_write.failed', {
        chunkIndex,
        chunkCount: chunks.length,
        chunkSize,
        chunkDelayMs,
        writeType,
        withResponse,
        bytesBeforeFailure: chunkIndex * chunkSize,
        totalBytes: bytes.length,
        error: reason,
      })
      throw new Error(
        `写入失败 (分片 ${chunkIndex + 1}/${chunks.length}): ${reason}. 建议: 尝试减小分片大小(当前=${chunkSize})或切换写入模式(当前=${writeType})`,
      )
    }
    if (chunkIndex < chunks.length - 1) await wait(chunkDelayMs)
  }
}

/** A link that only the system still holds would block a new one. */
async function purgeStaleBlePeripheral(peripheralId: string): Promise<void> {
  const { ble, device } = printerPorts()
  await ble.initialize()
  const connectedIds = await ble.getConnectedIds()
  const nativeListed = connectedIds.includes(peripheralId)
  logPrinterConn('ble.purge.begin', {
    peripheralId,
    nativeListed,
    nativeConnectedCount: connectedIds.length,
    nativeConnectedIds: connectedIds,
  })
  if (nativeListed) await ble.disconnect(peripheralId, device.system === 'ios')
  // It also fails for one that isn't there, as after each start.
  if (device.system === 'android') await ble.removePeripheral(peripheralId).catch(() => {})
  logPrinterConn('ble.purge.done', { peripheralId, hadNativeListing: nativeListed })
}

async function settle(event: string, ms: number): Promise<void> {
  logPrinterConn(`${event}.begin`, { ms })
  await wait(ms)
  logPrinterConn(`${event}.done`, { ms })
}
