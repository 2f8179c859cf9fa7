import { useEffect, useRef } from 'react'
import { useLatestRef } from '../../../services/tasks/useLatestRef'

/** Calls back when the last line of a document has gone. */
export function useWhenEmptied(lineCount: number, onEmptied: () => void): void {
  const latest = useLatestRef(onEmptied)
  const hadLines = useRef(false)
  useEffect(() => {
    if (hadLines.current && lineCount === 0) latest.current()
    hadLines.current = lineCount > 0
  }, [lineCount, latest])
}
