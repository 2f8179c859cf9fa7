import { useCallback, useEffect, useState } from 'react'
import { logPrinterConn } from '../link/connectionLog'
import { errorText } from '../link/failures'
import { ensureBluetoothPermissions } from '../link/permissions'
import { printerPorts } from '../link/ports'

const SCAN_SECONDS = 10

export interface NamedPeripheral {
  readonly id: string
  readonly name: string
}

/** Bluetooth devices nearby that have a name, as long as the screen is open. */
export function useBleDiscovery() {
  const [isDiscovering, setDiscovering] = useState(false)
  const [peripherals, setPeripherals] = useState<readonly NamedPeripheral[]>([])
  const [error, setError] = useState<string | null>(null)
  const [hasSearched, setSearched] = useState(false)

  useEffect(() => {
    const { ble } = printerPorts()
    let isShown = true
    ble.initialize().catch((failure: unknown) => {
      logPrinterConn('discovery.init.failed', { error: errorText(failure) })
      if (isShown) setError(errorText(failure) || '蓝牙初始化失败')
    })
    const ends = [
      ble.watchDiscovery(({ id, name }) => {
        if (!name) return
        setPeripherals((known) =>
          known.some((found) => found.id === id) ? known : [...known, { id, name }],
        )
      }),
      ble.watchScanEnd(() => {
        logPrinterConn('discovery.scan_ui_stopped')
        setDiscovering(false)
        setSearched(true)
      }),
    ]
    return () => {
      isShown = false
      for (const end of ends) end()
      ble.stopScan().catch(() => {})
    }
  }, [])

  const start = useCallback(async () => {
    setError(null)
    setPeripherals([])
    setSearched(false)
    setDiscovering(true)
    logPrinterConn('discovery.scan_ui_start', { scanSeconds: SCAN_SECONDS })
    try {
      const permitted = await ensureBluetoothPermissions()
      if (permitted.granted) return await printerPorts().ble.startScan(SCAN_SECONDS)
      setError('没有蓝牙权限，或蓝牙没有打开')
    } catch (failure) {
      logPrinterConn('discovery.scan_ui_failed', { error: errorText(failure) })
      setError(errorText(failure) || '扫描失败')
    }
    setDiscovering(false)
  }, [])

  /** The search has ended without any. */
  const foundNone = hasSearched && peripherals.length === 0
  return { start, isDiscovering, peripherals, foundNone, error }
}
