import { type ComponentType, useEffect, useState } from 'react'
import { createLogger } from '../../log/logger'
import { LoadFailedView } from '../LoadFailedView'
import { LoadingView } from '../LoadingView'

interface ScreenCode {
  readonly download: () => Promise<ComponentType>
  /** Once it has arrived, the screen opens without a wait. */
  Screen?: ComponentType
}

const logger = createLogger('LazyScreen')

/**
 * A screen whose code is downloaded when it is first opened. React's `lazy` would remember a failed download
 * until the application restarts; here the user can try again.
 */
export function lazyScreen(download: ScreenCode['download']): ComponentType {
  const code: ScreenCode = { download }
  return () => <LazyScreen code={code} />
}

function LazyScreen({ code }: { readonly code: ScreenCode }) {
  const [Screen, setScreen] = useState(() => code.Screen)
  const [hasFailed, setFailed] = useState(false)
  useEffect(() => {
    if (Screen || hasFailed) return
    code.download().then(
      (arrived) => {
        code.Screen = arrived
        setScreen(() => arrived)
      },
      (error: unknown) => {
        logger.warn('The code of a screen could not be downloaded', error)
        setFailed(true)
      },
    )
  }, [code, Screen, hasFailed])

  if (Screen) return <Screen />
  return hasFailed ? (
    <LoadFailedView needsNetwork onRetry={() => setFailed(false)} />
  ) : (
    <LoadingView />
  )
}
