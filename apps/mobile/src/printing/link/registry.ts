/** One adapter for each way to a printer, for as long as the application runs. */

import type { ConnectionType, SavedPrinter } from '../savedPrinter'
import { BleTransportAdapter } from './bleTransport'
import { logPrinterConn } from './connectionLog'
import { errorText } from './failures'
import { SppTransportAdapter } from './sppTransport'
import { TcpTransportAdapter } from './tcpTransport'
import type { ConnectOptions } from './transport'

export const transports = {
  ble: new BleTransportAdapter(),
  spp: new SppTransportAdapter(),
  tcp: new TcpTransportAdapter(),
} as const

export const CONNECTION_TYPES: readonly ConnectionType[] = ['ble', 'spp', 'tcp']

export function connectTransport(printer: SavedPrinter, options?: ConnectOptions): Promise<void> {
  switch (printer.connectionType) {
    case 'ble':
      return transports.ble.connect(printer, options)
    case 'spp':
      return transports.spp.connect(printer)
    case 'tcp':
      return transports.tcp.connect(printer)
  }
}

/** To this very printer. */
export function isTransportConnected(printer: SavedPrinter): boolean {
  switch (printer.connectionType) {
    case 'ble':
      return transports.ble.isConnected(printer)
    case 'spp':
      return transports.spp.isConnected(printer)
    case 'tcp':
      return transports.tcp.isConnected(printer)
  }
}

export async function writeToTransport(bytes: Uint8Array, printer: SavedPrinter): Promise<void> {
  switch (printer.connectionType) {
    case 'ble':
      return transports.ble.write(bytes, printer)
    case 'spp':
      return transports.spp.write(bytes, printer)
    case 'tcp':
      await transports.tcp.write(bytes, printer)
      return transports.tcp.confirm(printer)
  }
}

/** Never fails: one that doesn't close must not keep the others open. */
export async function disconnectAllTransports(): Promise<void> {
  logPrinterConn('transport.disconnect_all.begin')
  for (const connectionType of CONNECTION_TYPES) {
    await transports[connectionType].disconnect().catch((error: unknown) => {
      const failed = { connectionType, error: errorText(error) }
      logPrinterConn('transport.disconnect_all.error', failed)
    })
  }
  logPrinterConn('transport.disconnect_all.done')
}
