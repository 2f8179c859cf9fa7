import { useEffect, useState } from 'react'
import { useNetworkReconnect } from '../../services/offline/useNetworkReconnect'
import { api } from '../../services/session/authApi'
import { createHeartbeat } from '../../services/session/heartbeat'
import { useAppStateActive } from '../../services/useAppStateActive'

const INTERVAL = 30_000
const MIN_OFFLINE_MS = 3_000

export function SessionHeartbeat() {
  const [check] = useState(() => createHeartbeat({ api }))
  useEffect(() => {
    void check()
    const timer = setInterval(check, INTERVAL)
    return () => clearInterval(timer)
  }, [check])
  useAppStateActive(check)
  useNetworkReconnect(MIN_OFFLINE_MS, check)
  return null
}
