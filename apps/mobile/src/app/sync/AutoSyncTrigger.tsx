import { useEffect } from 'react'
import { createLogger } from '../../log/logger'
import { SHORTEST_OUTAGE_MS, useNetworkReconnect } from '../../services/offline/useNetworkReconnect'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { useAppStateActive } from '../../services/useAppStateActive'
import { useVersionGateStatus } from '../version/upgradeStore'

const INTERVAL = 30_000

const logger = createLogger('AutoSyncTrigger')

/** Synchronises without anybody's doing, for as long as it is mounted. */
export function AutoSyncTrigger() {
  const { isVersionGateBlocking } = useVersionGateStatus()
  useEffect(() => {
    // As soon as the version is known to be good: figures may be old, and work of the last time unsent.
    if (!isVersionGateBlocking) syncInBackground('post_startup', logger)
  }, [isVersionGateBlocking])
  useEffect(() => {
    const timer = setInterval(() => syncInBackground('interval', logger), INTERVAL)
    return () => clearInterval(timer)
  }, [])
  const isPullUnfinished = useSyncStore((state) => state.isPullUnfinished)
  useEffect(() => {
    // One that was cut off with the application goes on at once: until then no figure is whole.
    const isRunning = useSyncStore.getState().runtimeStatus === 'running'
    if (isPullUnfinished && !isRunning) syncInBackground('interval', logger)
  }, [isPullUnfinished])
  useAppStateActive(() => syncInBackground('app_resume', logger))
  useNetworkReconnect(SHORTEST_OUTAGE_MS, () => syncInBackground('network_reconnect', logger))
  return null
}
