import { useEffect, useState } from 'react'
import { createLatestTask, type LatestTask } from './latestTask'

/** Lets only the newest of several overlapping loads deliver, and none after its screen was closed. */
export function useLatestTask(): LatestTask {
  const [{ task, open, close }] = useState(createLatestTask)
  // Strict mode closes and opens a component once before it is used.
  useEffect(() => {
    open()
    return close
  }, [open, close])
  return task
}
