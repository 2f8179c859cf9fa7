/*
 * Runs one session check at once, every 30 seconds, when the application becomes active and when
 * the network returns after an outage.
 */
import { useEffect, useState } from 'react'
import { SHORTEST_OUTAGE_MS, useNetworkReconnect } from '../../services/offline/useNetworkReconnect'
import { api } from '../../services/session/authApi'
import { createHeartbeat } from '../../services/session/heartbeat'
import { useAppStateActive } from '../../services/useAppStateActive'

const INTERVAL = 30_000

export function SessionHeartbeat() {
  // Kept in state, so all four occasions share one heartbeat and a new render doesn't restart the
  // timer.
  const [check] = useState(() => createHeartbeat({ api }))
  useEffect(() => {
    void check()
    const timer = setInterval(check, INTERVAL)
    return () => clearInterval(timer)
  }, [check])
  useAppStateActive(check)
  useNetworkReconnect(SHORTEST_OUTAGE_MS, check)
  return null
}
