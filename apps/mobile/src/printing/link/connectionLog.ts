/** Every step on the way to a printer, with how its link stood then. Users can send it to support. */

import { createLogger } from '../../log/logger'
import type { BleDisconnect } from '../../platform/printer/types'
import type { SavedPrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { printerPorts } from './ports'

type Fields = Readonly<Record<string, unknown>>

const logger = createLogger('PrinterConnection')

export function logPrinterConn(event: string, fields: Fields = {}): void {
  const { settings, connectionStatus, lastError, ...shop } = usePrinterStore.getState()
  const { defaultPrinter } = settings
  logger.info(event, {
    platform: printerPorts().device.system,
    shopId: shop.currentShopId,
    tenantId: shop.currentTenantId,
    connectionStatus,
    lastError,
    hasDefaultPrinter: defaultPrinter !== null,
    target: summarizePrinterTarget(defaultPrinter),
    ...fields,
  })
}

export function summarizePrinterTarget(printer: SavedPrinter | null): Fields | null {
  if (!printer) return null
  const { connectionType, deviceName, alias = null } = printer
  const common = { connectionType, deviceName, alias }
  switch (printer.connectionType) {
    case 'ble': {
      const { peripheralId, writeType, chunkSize } = printer
      return { ...common, peripheralId, writeType, chunkSize }
    }
    case 'spp':
      return { ...common, address: printer.address, bonded: printer.bonded ?? null }
    case 'tcp':
      return { ...common, ipAddress: printer.ipAddress, port: printer.port }
  }
}

/** A disconnect that comes sooner after our own call than this is our own. */
const OWN_DISCONNECT_MS = 4_000

let ownDisconnect: { readonly reason: string; readonly at: number } | undefined

/** Bluetooth doesn't say who ended a link: this notes that the application is about to. */
export function markAppBleDisconnect(reason: string): void {
  ownDisconnect = { reason, at: Date.now() }
}

export function logNativeBleDisconnect({ peripheral, status }: BleDisconnect): void {
  const reason = takeOwnDisconnect()
  const known = GATT_STATUSES.get(status ?? -1)
  logPrinterConn('disconnect.attribution', {
    channel: 'native_ble_disconnect_event',
    peripheral,
    initiator: reason ? 'app' : 'native_or_remote',
    appDisconnectReason: reason ?? null,
    gattStatus: status ?? null,
    gattStatusLabel: known?.label ?? (status === undefined ? 'unknown' : `GATT_${status}`),
    remoteLikely: reason ? null : (known?.initiator ?? 'ambiguous'),
    note: reason
      ? 'disconnect follows our own disconnect call'
      : 'native GATT down; status may be 0 even when remote dropped (library quirk)',
  })
}

/** Phones drop idle links without a word. */
export function logHeartbeatLinkDown(peripheral: string): void {
  logPrinterConn('disconnect.attribution', {
    channel: 'heartbeat_gatt_probe',
    peripheral,
    initiator: 'detected_passive',
    nativeUp: false,
    note: 'application held the link while the native GATT probe failed',
  })
}

function takeOwnDisconnect(): string | undefined {
  const own = ownDisconnect
  ownDisconnect = undefined
  return own && Date.now() - own.at <= OWN_DISCONNECT_MS ? own.reason : undefined
}

const GATT_STATUSES = new Map([
  [0, { label: 'GATT_SUCCESS', initiator: 'ambiguous' }],
  [8, { label: 'GATT_CONN_TIMEOUT', initiator: 'link_timeout' }],
  [19, { label: 'GATT_CONN_TERMINATE_PEER_USER', initiator: 'remote_peripheral_or_peer' }],
  [22, { label: 'GATT_CONN_TERMINATE_LOCAL_HOST', initiator: 'local_host_stack' }],
  [62, { label: 'GATT_CONN_FAIL_ESTABLISH', initiator: 'link_timeout' }],
  [133, { label: 'GATT_ERROR', initiator: 'ambiguous' }],
])
