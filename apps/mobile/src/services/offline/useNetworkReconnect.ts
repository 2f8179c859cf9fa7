import { useEffect } from 'react'
import { watchNetwork } from '../../platform/network'
import { useLatestRef } from '../tasks/useLatestRef'
import { createReconnectDetector } from './reconnect'

/** A phone that goes from one network to another is without any for a moment. */
export const SHORTEST_OUTAGE_MS = 3_000

/** Calls back when the network is usable again after at least this time without. */
export function useNetworkReconnect(minOfflineMs: number, callback: () => void): void {
  const latest = useLatestRef(callback)
  useEffect(() => {
    const onReconnect = () => latest.current()
    return watchNetwork(createReconnectDetector({ minOfflineMs, now: Date.now, onReconnect }))
  }, [minOfflineMs, latest])
}
