/** The printer that a shop's device prints to, and how it is reached. */

import { z } from 'zod'

export const DEFAULT_TEXT_ENCODING = 'gb18030'

const common = {
  deviceName: z.string(),
  /** What the user calls it. */
  alias: z.string().optional(),
  /** The language it speaks: "escpos" (thermal) unless given. */
  deviceKind: z.enum(['escpos', 'escp2']).optional(),
  textEncoding: z.string().default(DEFAULT_TEXT_ENCODING),
  lastConnectedAt: z.string().optional(),
}

const blePrinterSchema = z.object({
  ...common,
  connectionType: z.literal('ble'),
  peripheralId: z.string(),
  serviceUUID: z.string(),
  characteristicUUID: z.string(),
  writeType: z.enum(['withResponse', 'withoutResponse']),
  chunkSize: z.number().int().positive(),
})

const sppPrinterSchema = z.object({
  ...common,
  connectionType: z.literal('spp'),
  address: z.string(),
  bonded: z.boolean().optional(),
})

const tcpPrinterSchema = z.object({
  ...common,
  connectionType: z.literal('tcp'),
  ipAddress: z.string(),
  port: z.number().int(),
  /** It has told its state before, which some printers never do: silence is a fault then. */
  answers: z.boolean().optional(),
})

export const savedPrinterSchema = z.discriminatedUnion('connectionType', [
  blePrinterSchema,
  sppPrinterSchema,
  tcpPrinterSchema,
])

export type SavedPrinter = z.infer<typeof savedPrinterSchema>
export type BlePrinter = z.infer<typeof blePrinterSchema>
export type SppPrinter = z.infer<typeof sppPrinterSchema>
export type TcpPrinter = z.infer<typeof tcpPrinterSchema>
export type ConnectionType = SavedPrinter['connectionType']

export function isSamePrinter(a: SavedPrinter | null, b: SavedPrinter | null): boolean {
  return a !== null && b !== null && identityOf(a) === identityOf(b)
}

export function getPrinterDisplayName({ alias, deviceName }: SavedPrinter): string {
  return alias?.trim() || deviceName
}

function identityOf(printer: SavedPrinter): string {
  switch (printer.connectionType) {
    case 'ble':
      return `ble ${printer.peripheralId}`
    case 'spp':
      return `spp ${printer.address}`
    case 'tcp':
      return `tcp ${printer.ipAddress} ${printer.port}`
  }
}
