import { useEffect } from 'react'
import { watchAppState } from '../platform/appState'
import { useLatestRef } from './tasks/useLatestRef'

/** Calls back each time the application returns to the foreground. */
export function useAppStateActive(callback: () => void): void {
  const latest = useLatestRef(callback)
  useEffect(
    () =>
      watchAppState((state) => {
        if (state === 'active') latest.current()
      }),
    [latest],
  )
}
