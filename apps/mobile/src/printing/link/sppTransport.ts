/** A classic Bluetooth printer, connected for one job. */

import type { ClassicConnection } from '../../platform/printer/types'
import { findEscPosGraphicCommands } from '../encode/graphicCommands'
import type { SppPrinter } from '../savedPrinter'
import { chunkBytes } from './chunks'
import { logPrinterConn } from './connectionLog'
import { connectSppDevice, disconnectSppDevice } from './spp'
import { wait, within } from './timing'
import type { PrinterTransport } from './transport'

const SPP_WRITE_CHUNK_SIZE = 512
const SPP_WRITE_CHUNK_DELAY_MS = 12
const CHUNK_MS = 20_000

/** The serial link says nothing when the printer is done, and a disconnect drops what it still has to print. */
const SETTLE = { base: 600, perKilobyte: 150, perQrCode: 1_500, perBand: 20, most: 10_000 }
const DOT_MATRIX_SETTLE_MS = 3_000

export class SppTransportAdapter implements PrinterTransport<SppPrinter> {
  #connection: ClassicConnection | undefined

  async connect({ address }: SppPrinter): Promise<void> {
    await this.disconnect()
    this.#connection = await connectSppDevice(address)
  }

  async disconnect(): Promise<void> {
    const connection = this.#connection
    this.#connection = undefined
    if (connection) await disconnectSppDevice(connection.address)
  }

  isConnected(printer?: SppPrinter): boolean {
    if (!this.#connection) return false
    return !printer || printer.address === this.#connection.address
  }

  async write(bytes: Uint8Array, printer: SppPrinter): Promise<void> {
    const connection = this.#connection
    if (!connection || !this.isConnected(printer)) throw new Error('The printer is not connected')
    await writeSppPayloadInChunks(connection, bytes)
    const least = printer.deviceKind === 'escp2' ? DOT_MATRIX_SETTLE_MS : 0
    const ms = computeSppPostWriteSettleMs(bytes, least)
    logPrinterConn('spp.settle_after_write.begin', { ms, totalBytes: bytes.length })
    await wait(ms)
    logPrinterConn('spp.settle_after_write.done', { ms, totalBytes: bytes.length })
  }
}

function computeSppPostWriteSettleMs(bytes: Uint8Array, least: number): number {
  const graphics = findEscPosGraphicCommands(bytes)
  const qrCodes = graphics.filter(({ kind }) => kind === 'qr-print').length
  const bands = graphics.filter(({ kind }) => kind === 'raster').length
  const ms =
    SETTLE.base +
    SETTLE.perKilobyte * Math.floor(bytes.length / 1024) +
    SETTLE.perQrCode * qrCodes +
    SETTLE.perBand * bands
  return Math.min(SETTLE.most, Math.max(least, ms))
}

async function writeSppPayloadInChunks(
  connection: ClassicConnection,
  bytes: Uint8Array,
): Promise<void> {
  const chunks = chunkBytes(bytes, SPP_WRITE_CHUNK_SIZE)
  const plan = { chunkCount: chunks.length, totalBytes: bytes.length }
  logPrinterConn('transport.spp.write.chunk_plan', {
    ...plan,
    chunkSize: SPP_WRITE_CHUNK_SIZE,
    chunkDelayMs: SPP_WRITE_CHUNK_DELAY_MS,
  })
  for (const [index, chunk] of chunks.entries()) {
    try {
      await within(CHUNK_MS, 'Write timeout', connection.write(chunk))
    } catch (error) {
      const bytesSent = index * SPP_WRITE_CHUNK_SIZE
      const failed = { ...plan, chunkIndex: index + 1, bytesSent }
      logPrinterConn('transport.spp.write.chunk_failed', failed)
      throw error
    }
    if (index < chunks.length - 1) await wait(SPP_WRITE_CHUNK_DELAY_MS)
  }
}
