import { useCallback, useEffect, useRef, useState } from 'react'
import { useAppStateActive } from '../../services/useAppStateActive'
import { logPrinterConn } from '../link/connectionLog'
import { errorText } from '../link/failures'
import { ensureBluetoothPermissions, type PermissionOptions } from '../link/permissions'
import {
  cancelSppDiscovery,
  ensureSppBluetoothReady,
  getBondedSppDevices,
  type SppDevice,
  startSppDiscovery,
} from '../link/spp'
import { mergeSppDevices, syncSavedSppPrinterNameFromBonded } from './devices'

/** Devices paired in the system's settings, read again whenever the user comes back from there. */
export function useSppDiscovery() {
  const [isLoadingBonded, setLoadingBonded] = useState(true)
  const [isDiscovering, setDiscovering] = useState(false)
  const [devices, setDevices] = useState<readonly SppDevice[]>([])
  const [error, setError] = useState<string | null>(null)
  const isSearching = useRef(false)

  const add = useCallback((found: readonly SppDevice[]) => {
    setDevices((known) => mergeSppDevices(known, found))
  }, [])

  const refreshBonded = useCallback(
    async (options: PermissionOptions = {}) => {
      setError(null)
      setLoadingBonded(true)
      try {
        const permitted = await ensureBluetoothPermissions({ scope: 'bonded', ...options })
        if (!permitted.granted) throw new Error('没有蓝牙权限')
        await ensureSppBluetoothReady(options)
        const bonded = await getBondedSppDevices()
        syncSavedSppPrinterNameFromBonded(bonded)
        add(bonded)
      } catch (failure) {
        logPrinterConn('spp.bonded.failed', { error: errorText(failure) })
        setError(errorText(failure) || '读取已配对设备失败')
      } finally {
        setLoadingBonded(false)
      }
    },
    [add],
  )

  const search = useCallback(async () => {
    setError(null)
    setDiscovering(true)
    isSearching.current = true
    try {
      if ((await ensureBluetoothPermissions()).granted) add(await startSppDiscovery())
    } catch (failure) {
      logPrinterConn('spp.discovery.failed', { error: errorText(failure) })
      setError(errorText(failure) || '搜索蓝牙打印机失败')
    } finally {
      isSearching.current = false
      setDiscovering(false)
    }
  }, [add])

  useEffect(() => {
    void refreshBonded()
    return () => {
      if (isSearching.current) void cancelSppDiscovery()
    }
  }, [refreshBonded])
  // It also comes back from each question of the system's, and would ask it again.
  useAppStateActive(() => void refreshBonded({ requestPermissions: false }))

  return { search, isLoadingBonded, isDiscovering, devices, error }
}
