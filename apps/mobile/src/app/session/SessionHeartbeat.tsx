import { useEffect, useState } from 'react'
import { useAppStateActive } from '../sync/useAppStateActive'
import { useNetworkReconnect } from '../sync/useNetworkReconnect'
import { api } from './authApi'
import { createHeartbeat } from './heartbeat'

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
