/*
 * Wraps a screen in an error boundary that carries the screen's name.
 */
import type { ComponentType } from 'react'
import { ErrorBoundary } from '../ErrorBoundary'

interface ScreenErrorBoundaryOptions {
  readonly screenName: string
}

/** A screen whose failure concerns no other screen. */
export function withScreenErrorBoundary(
  Screen: ComponentType,
  { screenName }: ScreenErrorBoundaryOptions,
): ComponentType {
  // Each call makes a new component type. Wrap a screen once, outside rendering, or React would
  // mount it anew each time and lose its state.
  return function BoundedScreen() {
    return (
      <ErrorBoundary name={screenName}>
        <Screen />
      </ErrorBoundary>
    )
  }
}
