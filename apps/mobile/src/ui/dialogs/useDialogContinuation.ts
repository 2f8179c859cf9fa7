import { useEffect, useMemo, useRef } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'

type Continuation = () => unknown

/** Keeps one action that is to run once the dialog has made way. It is dropped when its screen is closed. */
export function useDialogContinuation(onError: (error: unknown) => void) {
  const latestOnError = useLatestRef(onError)
  const pending = useRef<Continuation>(undefined)
  const operations = useMemo(() => {
    const setPending = (action: Continuation | undefined) => {
      pending.current = action
    }
    const clearPending = () => setPending(undefined)
    const runPending = () => {
      const action = pending.current
      clearPending()
      if (!action) return
      void Promise.resolve()
        .then(action)
        .catch((error: unknown) => latestOnError.current(error))
    }
    return { setPending, clearPending, runPending }
  }, [latestOnError])
  useEffect(() => operations.clearPending, [operations])
  return operations
}
