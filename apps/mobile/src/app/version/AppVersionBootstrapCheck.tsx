import { useEffect, useState } from 'react'
import { useAppStateActive } from '../../services/useAppStateActive'
import { fetchAppVersionPolicy } from './fetchPolicy'
import { getVersionGateStatus } from './upgradeStore'
import { createVersionCheck } from './versionCheck'

const INTERVAL = 30_000

/** While the application is blocked it asks again and again, so that nobody has to restart it. */
export function AppVersionBootstrapCheck() {
  const [check] = useState(() =>
    createVersionCheck({ fetchPolicy: fetchAppVersionPolicy, now: Date.now }),
  )
  useEffect(() => {
    void check()
    const timer = setInterval(() => {
      if (getVersionGateStatus().isVersionGateBlocking) void check()
    }, INTERVAL)
    return () => clearInterval(timer)
  }, [check])
  useAppStateActive(check)
  return null
}
