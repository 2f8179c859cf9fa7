import { useEffect } from 'react'
import { createLogger } from '../../log/logger'
import { useNetworkReconnect } from '../../services/offline/useNetworkReconnect'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { useAppStateActive } from '../../services/useAppStateActive'

const INTERVAL = 30_000
const MIN_OFFLINE_MS = 3_000

const logger = createLogger('AutoSyncTrigger')

/** Synchronises without anybody's doing, for as long as it is mounted. */
export function AutoSyncTrigger() {
  useEffect(() => {
    const timer = setInterval(() => syncInBackground('interval', logger), INTERVAL)
    return () => clearInterval(timer)
  }, [])
  useAppStateActive(() => syncInBackground('app_resume', logger))
  useNetworkReconnect(MIN_OFFLINE_MS, () => syncInBackground('network_reconnect', logger))
  return null
}
