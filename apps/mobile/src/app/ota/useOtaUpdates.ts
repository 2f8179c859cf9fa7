import { useEffect, useState } from 'react'
import { useAppStateActive } from '../../services/useAppStateActive'
import { createForegroundThrottle, installNewerCode, reportOtaLaunch } from './codeUpdates'
import { updateClient } from './updateClient'

/** Keeps the code current: looks at the start, and later when the application is opened again. */
export function useOtaUpdates(): void {
  const [isCheckDue] = useState(() => createForegroundThrottle(Date.now))
  useEffect(() => {
    reportOtaLaunch(updateClient)
    void installNewerCode(updateClient)
  }, [])
  useAppStateActive(() => {
    if (isCheckDue()) void installNewerCode(updateClient)
  })
}
