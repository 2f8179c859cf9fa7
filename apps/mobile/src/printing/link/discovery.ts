/** Printers that announce themselves in the local network. */

import type { NetworkService } from '../../platform/printer/types'
import type { TcpPrinter } from '../savedPrinter'
import { printerPorts } from './ports'

export type FoundPrinter = Pick<TcpPrinter, 'connectionType' | 'deviceName' | 'ipAddress' | 'port'>

const SERVICE_TYPES = ['pdl-datastream', 'printer'] as const
/** Those on which printers take plain data. */
const RAW_PORTS: ReadonlySet<number | undefined> = new Set([9100, 9101, 9102])

/** Devices browse for one kind of service at a time, so both have their turn. The answer ends it early. */
export function browsePrinters(
  durationMs: number,
  onFound: (printer: FoundPrinter) => void,
  onEnd: () => void,
): () => void {
  const turnMs = durationMs / SERVICE_TYPES.length
  let stopBrowser = () => {}
  let timer: ReturnType<typeof setTimeout> | undefined
  const browse = ([type, ...others]: readonly string[]) => {
    stopQuietly(stopBrowser)
    stopBrowser = () => {}
    if (type === undefined) return onEnd()
    try {
      stopBrowser = printerPorts().browseServices(type, (service) => {
        const printer = toNetworkPrinter(service)
        if (printer) onFound(printer)
      })
    } catch {
      // The other kind may still be found.
    }
    timer = setTimeout(() => browse(others), turnMs)
  }
  browse(SERVICE_TYPES)
  return () => {
    clearTimeout(timer)
    stopQuietly(stopBrowser)
  }
}

export function toNetworkPrinter({
  name,
  port,
  addresses = [],
}: NetworkService): FoundPrinter | undefined {
  const ipAddress = addresses.find((address) => /^\d+(?:\.\d+){3}$/u.test(address)) ?? addresses[0]
  if (port === undefined || !RAW_PORTS.has(port) || !ipAddress) return undefined
  return networkPrinterAt(ipAddress, port, name)
}

/** One that announces no name, or that the user has typed, is called by its address. */
export function networkPrinterAt(ipAddress: string, port: number, name?: string): FoundPrinter {
  const deviceName = name || `WiFi 打印机 ${ipAddress}`
  return { connectionType: 'tcp', deviceName, ipAddress, port }
}

function stopQuietly(stop: () => void): void {
  try {
    stop()
  } catch {
    // A browser that doesn't stop ends with its screen.
  }
}
