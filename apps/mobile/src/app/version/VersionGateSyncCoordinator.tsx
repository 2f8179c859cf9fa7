import { useEffect, useRef } from 'react'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { useVersionGateStatus } from './upgradeStore'

/** Lets the device synchronise again once its version is known to be good, and not before. */
export function VersionGateSyncCoordinator() {
  const { isVersionGateBlocking } = useVersionGateStatus()
  const wasBlocking = useRef(isVersionGateBlocking)
  useEffect(() => {
    const hasOpened = wasBlocking.current && !isVersionGateBlocking
    wasBlocking.current = isVersionGateBlocking
    // Also while nobody is signed in: the next user would find the synchronisation halted for good.
    if (hasOpened) useSyncStore.getState().reinitializeSync()
  }, [isVersionGateBlocking])
  return null
}
