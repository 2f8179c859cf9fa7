import { type ComponentType, Suspense } from 'react'
import { LoadingView } from '../../ui/LoadingView'
import { ErrorBoundary } from '../ErrorBoundary'

interface ScreenErrorBoundaryOptions {
  readonly screenName: string
}

/** A screen whose failure, and whose loading, concerns no other screen. */
export function withScreenErrorBoundary(
  Screen: ComponentType,
  { screenName }: ScreenErrorBoundaryOptions,
): ComponentType {
  return function BoundedScreen() {
    return (
      <ErrorBoundary name={screenName}>
        <Suspense fallback={<LoadingView />}>
          <Screen />
        </Suspense>
      </ErrorBoundary>
    )
  }
}
