/** Whether the system lets the application reach Bluetooth printers. Network printers need nobody's leave. */

import type { BleState, BluetoothPermissionStatus } from '../../platform/printer/types'
import type { ConnectionType } from '../savedPrinter'
import { createPrinterFailure, type PrinterFailure, type PrinterFailureCode } from './failures'
import { printerPorts } from './ports'
import { wait } from './timing'

/** Finding devices nearby, or only those paired in the system's settings. */
export type BluetoothScope = 'discovery' | 'bonded'

export type Permitted =
  { readonly granted: true } | { readonly granted: false; readonly failure: PrinterFailure }

export interface PermissionOptions {
  readonly scope?: BluetoothScope
  /** False where nobody is to be asked now. */
  readonly requestPermissions?: boolean
}

/** The first Android with permissions of Bluetooth's own; before, a search needed the location. */
const OWN_PERMISSIONS_API_LEVEL = 31
const GRANTED: Permitted = { granted: true }

export async function ensurePrinterPermissions(
  connectionType: ConnectionType,
  { requestPermissions }: { readonly requestPermissions: boolean },
): Promise<Permitted> {
  if (connectionType === 'tcp') return GRANTED
  const scope = connectionType === 'spp' ? 'bonded' : 'discovery'
  const permitted = await ensureBluetoothPermissions({ requestPermissions, scope })
  return permitted.granted && connectionType === 'ble' ? ensureAdapterIsOn() : permitted
}

export async function ensureBluetoothPermissions({
  requestPermissions = true,
  scope = 'discovery',
}: PermissionOptions = {}): Promise<Permitted> {
  if (printerPorts().device.system !== 'android') return ensureAdapterIsOn()
  const status = await checkBluetoothPermissions(scope)
  if (status === 'granted') return GRANTED
  if (status === 'blocked' || !requestPermissions) return denied(status)
  const purpose = purposeOf(scope)
  if (!(await printerPorts().confirmPermissionPurpose(purpose.title, purpose.message))) {
    return denied('permission purpose declined')
  }
  const answer = await requestBluetoothPermissions(scope)
  return answer === 'granted' ? GRANTED : denied(answer)
}

export async function hasBluetoothScanPermissionGranted(): Promise<boolean> {
  const { device } = printerPorts()
  if (device.system !== 'android' || isOldAndroid()) return true
  return (await device.checkPermission('scan')) === 'granted'
}

async function checkBluetoothPermissions(
  scope: BluetoothScope,
): Promise<BluetoothPermissionStatus> {
  const { device } = printerPorts()
  if (isOldAndroid()) return scope === 'bonded' ? 'granted' : device.checkPermission('location')
  const connect = await device.checkPermission('connect')
  if (scope === 'bonded') return connect
  const both = [connect, await device.checkPermission('scan')]
  if (both.every((status) => status === 'granted')) return 'granted'
  return both.includes('blocked') ? 'blocked' : 'denied'
}

async function requestBluetoothPermissions(
  scope: BluetoothScope,
): Promise<BluetoothPermissionStatus> {
  const { device } = printerPorts()
  if (isOldAndroid()) return device.requestPermission('location')
  const connect = await device.requestPermission('connect')
  return connect !== 'granted' || scope === 'bonded' ? connect : device.requestPermission('scan')
}

const SETTLE_MS = 250
const MOST_READS = 8

/** iOS asks by itself; what matters there is the adapter, which needs a moment after the start. */
async function ensureAdapterIsOn(): Promise<Permitted> {
  const { ble } = printerPorts()
  await ble.initialize()
  let state = await ble.getState()
  for (let read = 0; read < MOST_READS && isUnsettled(state); read += 1) {
    await wait(SETTLE_MS)
    state = await ble.getState()
  }
  if (state === 'on') return GRANTED
  return { granted: false, failure: createPrinterFailure(ADAPTER_FAILURES[state], state) }
}

function isUnsettled(state: BleState): boolean {
  return state === 'unknown' || state === 'resetting'
}

const ADAPTER_FAILURES: Readonly<Record<Exclude<BleState, 'on'>, PrinterFailureCode>> = {
  off: 'bluetooth_off',
  unauthorized: 'bluetooth_permission_denied',
  unsupported: 'bluetooth_unsupported',
  unknown: 'bluetooth_unavailable',
  resetting: 'bluetooth_unavailable',
}

function denied(technicalMessage: string): Permitted {
  const failure = createPrinterFailure('bluetooth_permission_denied', technicalMessage)
  return { granted: false, failure }
}

function isOldAndroid(): boolean {
  return printerPorts().device.androidApiLevel < OWN_PERMISSIONS_API_LEVEL
}

function purposeOf(scope: BluetoothScope): { readonly title: string; readonly message: string } {
  if (isOldAndroid()) {
    return {
      title: '需要位置权限',
      message: '仅用于搜索并连接附近的蓝牙打印机；我们不会获取、保存或上传您的实时位置。',
    }
  }
  return scope === 'bonded'
    ? {
        title: '需要蓝牙连接权限',
        message: '仅用于读取系统中已配对的蓝牙打印机；我们不会获取、保存或上传您的位置信息。',
      }
    : {
        title: '需要蓝牙权限',
        message: '仅用于搜索并连接附近的蓝牙打印机；我们不会获取、保存或上传您的位置信息。',
      }
}
