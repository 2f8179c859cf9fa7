/** Printers paired in the system's settings, over the serial link of classic Bluetooth. */

import type { ClassicConnection, ClassicDevice } from '../../platform/printer/types'
import { logPrinterConn } from './connectionLog'
import { errorText } from './failures'
import { hasBluetoothScanPermissionGranted, type PermissionOptions } from './permissions'
import { printerPorts } from './ports'
import { within } from './timing'

export interface SppDevice {
  readonly address: string
  readonly id: string
  /** Its address when it has none. */
  readonly name: string
  readonly bonded: boolean
  readonly rssi: number | null
  readonly type: string
}

const CONNECT_MS = 15_000
/** A search takes half of it. One that another application interrupts never ends. */
const SEARCH_MS = 30_000

export async function ensureSppBluetoothReady({
  requestPermissions = true,
}: PermissionOptions): Promise<void> {
  const { spp } = androidOnly()
  const enabled = await spp.isEnabled()
  logPrinterConn('spp.adapter.enabled', { enabled })
  if (enabled) return
  logPrinterConn('spp.adapter.request_enable', { requestPermissions })
  const isNowEnabled = requestPermissions && (await spp.requestEnabled())
  logPrinterConn('spp.adapter.request_enable.result', { enabled: isNowEnabled })
  if (!isNowEnabled) throw new Error('请先开启系统蓝牙')
}

export async function getBondedSppDevices(): Promise<readonly SppDevice[]> {
  const { spp } = androidOnly()
  const list = async () =>
    (await spp.getBondedDevices()).map((device) => toSppDevice({ ...device, bonded: true }))
  return listed('spp.bonded.list', '缺少蓝牙连接权限，无法读取已配对设备', list)
}

export async function startSppDiscovery(): Promise<readonly SppDevice[]> {
  const { spp } = androidOnly()
  const denied = '缺少蓝牙扫描权限，无法搜索附近设备'
  if (!(await hasBluetoothScanPermissionGranted())) {
    logPrinterConn('spp.discovery.begin.denied', { reason: 'no_bluetooth_scan_permission' })
    throw new Error(denied)
  }
  const search = async () =>
    (await within(SEARCH_MS, '搜索蓝牙打印机失败', spp.startDiscovery())).map(toSppDevice)
  return listed('spp.discovery', denied, search)
}

export async function cancelSppDiscovery(): Promise<void> {
  const { spp, device } = printerPorts()
  if (device.system !== 'android') return
  if (!(await hasBluetoothScanPermissionGranted())) {
    logPrinterConn('spp.discovery.cancel.skipped', { reason: 'no_bluetooth_scan_permission' })
    return
  }
  try {
    await spp.cancelDiscovery()
    logPrinterConn('spp.discovery.cancel.ok')
  } catch (error) {
    logPrinterConn('spp.discovery.cancel.error', { error: errorText(error) })
  }
}

/** Many receipt printers know no secure link: that is tried second. */
export async function connectSppDevice(address: string): Promise<ClassicConnection> {
  const { spp } = androidOnly()
  logPrinterConn('spp.native.connect.attempt', { address })
  if (!(await spp.isEnabled())) throw new Error('系统蓝牙未开启')
  try {
    return await connectOnce(address, false)
  } catch (insecureError) {
    logPrinterConn('spp.native.connect.retry_secure', { address, error: errorText(insecureError) })
    try {
      return await connectOnce(address, true)
    } catch (secureError) {
      logPrinterConn('spp.native.connect.failed', {
        address,
        insecureError: errorText(insecureError),
        secureError: errorText(secureError),
      })
      throw explainSppError(secureError, '缺少蓝牙连接权限，无法连接打印机')
    }
  }
}

export async function disconnectSppDevice(address: string): Promise<void> {
  const { spp, device } = printerPorts()
  if (device.system !== 'android') return
  logPrinterConn('spp.native.disconnect.begin', { address })
  try {
    await spp.disconnect(address)
    logPrinterConn('spp.native.disconnect.ok')
  } catch (error) {
    logPrinterConn('spp.native.disconnect.error', { address, error: errorText(error) })
  }
}

export async function openSppBluetoothSettings(): Promise<void> {
  const { spp } = androidOnly()
  logPrinterConn('spp.settings.open')
  await spp.openSettings()
}

async function connectOnce(address: string, secureSocket: boolean): Promise<ClassicConnection> {
  logPrinterConn('spp.native.connect.begin', { address, secureSocket })
  const connecting = printerPorts().spp.connect(address, secureSocket)
  const device = await within(CONNECT_MS, 'Bluetooth connect timeout', connecting).catch(
    async (error: unknown) => {
      await disconnectSppDevice(address)
      throw error
    },
  )
  const { name: deviceName = null, bonded = null } = device
  logPrinterConn('spp.native.connect.ok', { address, deviceName, bonded, secureSocket })
  return device
}

async function listed(
  event: string,
  deniedMessage: string,
  list: () => Promise<readonly SppDevice[]>,
): Promise<readonly SppDevice[]> {
  logPrinterConn(`${event}.begin`)
  try {
    const devices = await list()
    logPrinterConn(`${event}.ok`, {
      count: devices.length,
      names: devices.map(({ name }) => name),
    })
    return devices
  } catch (error) {
    logPrinterConn(`${event}.error`, { error: errorText(error) })
    throw explainSppError(error, deniedMessage)
  }
}

function toSppDevice({ address, id, name, bonded, rssi, type }: ClassicDevice): SppDevice {
  return {
    address,
    id: id || address,
    name: name || address,
    bonded: bonded === true,
    rssi: rssi ?? null,
    type: type || 'UNKNOWN',
  }
}

function explainSppError(error: unknown, deniedMessage: string): Error {
  const text = errorText(error)
  if (/permission|SecurityException|BLUETOOTH_(?:CONNECT|SCAN)/iu.test(text)) {
    return new Error(deniedMessage)
  }
  return error instanceof Error ? error : new Error(text)
}

function androidOnly() {
  const ports = printerPorts()
  if (ports.device.system !== 'android') throw new Error('SPP 蓝牙打印仅支持 Android')
  return ports
}
