import { useRef } from 'react'

/** Doesn't start an action again that is still running: one that answers with a promise. */
export function useUnlessRunning<Event>(
  action: ((event: Event) => unknown) | null | undefined,
): (event: Event) => void {
  const isRunning = useRef(false)
  return (event) => {
    if (isRunning.current) return
    const run = action?.(event)
    if (!(run instanceof Promise)) return
    isRunning.current = true
    void run.finally(() => {
      isRunning.current = false
    })
  }
}
