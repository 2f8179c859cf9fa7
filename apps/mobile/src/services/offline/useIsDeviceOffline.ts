import { useEffect, useState, useSyncExternalStore } from 'react'
import { watchNetwork } from '../../platform/network'
import { getCachedIsDeviceOffline, readIsOffline, subscribeOfflineCache } from './offlineFlag'

/** For screens: follows the cached answer and the network's own reports. */
export function useIsDeviceOffline(): boolean {
  const isCachedOffline = useSyncExternalStore(subscribeOfflineCache, getCachedIsDeviceOffline)
  // Until the first report the cached answer holds: a screen that opens must not flash "offline".
  const [isReportedOffline, setIsReportedOffline] = useState(getCachedIsDeviceOffline)
  useEffect(() => watchNetwork((state) => setIsReportedOffline(readIsOffline(state))), [])
  return isCachedOffline || isReportedOffline
}
