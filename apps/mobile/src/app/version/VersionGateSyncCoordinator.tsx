import { useEffect, useRef } from 'react'
import { createLogger } from '../../log/logger'
import { useAppSession } from '../../services/session/useAppSession'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { useVersionGateStatus } from './upgradeStore'

const logger = createLogger('VersionGateSyncCoordinator')

/** Lets the device synchronise as soon as its version is known to be good, and not before. */
export function VersionGateSyncCoordinator() {
  const { isAuthenticated } = useAppSession()
  const { isVersionGateBlocking } = useVersionGateStatus()
  const wasBlocking = useRef(isVersionGateBlocking)
  useEffect(() => {
    const hasOpened = wasBlocking.current && !isVersionGateBlocking
    wasBlocking.current = isVersionGateBlocking
    if (!hasOpened) return
    // Also while nobody is signed in: the next user would find the synchronisation halted for good.
    useSyncStore.getState().reinitializeSync()
    if (isAuthenticated) syncInBackground('post_startup', logger)
  }, [isAuthenticated, isVersionGateBlocking])
  return null
}
