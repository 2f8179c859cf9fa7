import { useEffect, useState } from 'react'
import { getRuntimeConfig } from '../../services/config/runtimeConfig'
import { useAppStateActive } from '../../services/useAppStateActive'
import { createForegroundThrottle, installNewerCode, reportOtaLaunch } from './codeUpdates'
import type { UpdateClient } from './updateClient'

/** Keeps the code current: looks at the start, and later when the application is opened again. */
export function useOtaUpdates(client: UpdateClient): void {
  const [isCheckDue] = useState(() => createForegroundThrottle(Date.now))
  useEffect(() => {
    reportOtaLaunch(client)
    void installNewerCode(client, getRuntimeConfig().apiBaseUrl)
  }, [client])
  useAppStateActive(() => {
    if (isCheckDue()) void installNewerCode(client, getRuntimeConfig().apiBaseUrl)
  })
}
