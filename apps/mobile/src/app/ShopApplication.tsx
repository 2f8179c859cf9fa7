import { QueryClientProvider } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { DatabaseProvider } from '../database/DatabaseProvider'
import { createLogger } from '../log/logger'
import { queryClient } from '../services/network/queryClient'
import { LoadingView } from '../ui/LoadingView'
import { ErrorBoundary } from './ErrorBoundary'
import { useOtaUpdates } from './ota/useOtaUpdates'
import { SessionApplication } from './SessionApplication'
import { AuthProvider } from './session/AuthProvider'
import { GlobalStoresBootstrap } from './session/GlobalStoresBootstrap'
import { DatabaseStartView } from './start/DatabaseStartView'
import { registerMobileServices } from './start/registerMobileServices'
import { startUp } from './start/startUp'

const databaseLog = createLogger('DatabaseBootstrap')

/** Configuration first, then the database, then the session, then the screens. */
export function ShopApplication() {
  return useStartUp() ? <StartedApplication /> : <LoadingView />
}

function useStartUp(): boolean {
  const [start, setStart] = useState<{ readonly error?: unknown }>()
  useEffect(() => {
    startUp().then(
      () => setStart({}),
      (error: unknown) => setStart({ error }),
    )
  }, [])
  // For the boundary around the application, which offers another attempt.
  if (start && 'error' in start) throw start.error
  return start !== undefined
}

function StartedApplication() {
  // Outside the database: code that can't open it can still be replaced.
  useOtaUpdates()
  return (
    <DatabaseProvider
      registerServices={registerMobileServices}
      log={databaseLog}
      renderStart={(start) => <DatabaseStartView start={start} />}
    >
      <QueryClientProvider client={queryClient}>
        <AuthProvider>
          <GlobalStoresBootstrap />
          {/* Inside the database: another attempt must not open it a second time. */}
          <ErrorBoundary name="SessionApplication">
            <SessionApplication />
          </ErrorBoundary>
        </AuthProvider>
      </QueryClientProvider>
    </DatabaseProvider>
  )
}
