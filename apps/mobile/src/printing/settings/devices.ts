/** Printers that were found, and what is saved of the chosen one. */

import { DEFAULT_CHUNK_SIZE } from '../link/bleTransport'
import type { WritableCharacteristic } from '../link/characteristics'
import { logPrinterConn } from '../link/connectionLog'
import { type FoundPrinter, networkPrinterAt } from '../link/discovery'
import type { SppDevice } from '../link/spp'
import {
  type BlePrinter,
  DEFAULT_TEXT_ENCODING,
  type SavedPrinter,
  type SppPrinter,
  type TcpPrinter,
} from '../savedPrinter'
import { usePrinterStore } from '../store'

export interface PrinterChoiceProps {
  readonly onChoose: (printer: SavedPrinter) => void
}

const chineseOrder = new Intl.Collator('zh-CN')

/** Paired devices first. One that was found again keeps the name that it was paired under. */
export function mergeSppDevices(
  current: readonly SppDevice[],
  incoming: readonly SppDevice[],
): readonly SppDevice[] {
  const merged = new Map(current.map((device) => [device.address, device]))
  for (const device of incoming) {
    const known = merged.get(device.address)
    const keepsName = known?.bonded && !device.bonded && known.name !== ''
    const name = (keepsName ? known.name : device.name) || known?.name || device.address
    // A search knows nothing of pairings.
    const bonded = known?.bonded === true || device.bonded
    merged.set(device.address, { ...known, ...device, name, bonded })
  }
  return [...merged.values()].sort(
    (a, b) => Number(b.bonded) - Number(a.bonded) || chineseOrder.compare(a.name, b.name),
  )
}

/** A printer renamed in the system's settings has its new name here, too. */
export function syncSavedSppPrinterNameFromBonded(bonded: readonly SppDevice[]): void {
  const { settings, setDefaultPrinter } = usePrinterStore.getState()
  const { defaultPrinter: saved } = settings
  if (saved?.connectionType !== 'spp') return
  const device = bonded.find(({ address }) => address === saved.address)
  const deviceName = device && (device.name.trim() || device.address)
  if (!deviceName || deviceName === saved.deviceName) return
  const { address, deviceName: previousName } = saved
  logPrinterConn('spp.saved_name.sync', { address, previousName, nextName: deviceName })
  setDefaultPrinter({ ...saved, deviceName })
}

export function toSppSavedConfig({ address, name, bonded }: SppDevice): SppPrinter {
  return {
    connectionType: 'spp',
    address,
    deviceName: name || address,
    bonded,
    textEncoding: DEFAULT_TEXT_ENCODING,
  }
}

export function toTcpSavedConfig(printer: FoundPrinter): TcpPrinter {
  return { ...printer, textEncoding: DEFAULT_TEXT_ENCODING }
}

export function toBleSavedConfig(
  { id, name }: { readonly id: string; readonly name: string },
  { serviceUUID, characteristicUUID, writeType }: WritableCharacteristic,
): BlePrinter {
  return {
    connectionType: 'ble',
    peripheralId: id,
    deviceName: name,
    serviceUUID,
    characteristicUUID,
    writeType,
    chunkSize: DEFAULT_CHUNK_SIZE,
    textEncoding: DEFAULT_TEXT_ENCODING,
  }
}

/** What the user typed as a printer's address; undefined if there can't be one. */
export function parseTypedPrinter(address: string, port: string): FoundPrinter | undefined {
  const ipAddress = address.trim()
  const portNumber = Number(port.trim())
  const parts = ipAddress.split('.').map((part) => (/^\d{1,3}$/u.test(part) ? Number(part) : 256))
  const isAddress = parts.length === 4 && parts.every((part) => part <= 255)
  const isPort = Number.isInteger(portNumber) && portNumber > 0 && portNumber < 65_536
  if (!isAddress || !isPort) return undefined
  return networkPrinterAt(ipAddress, portNumber)
}
