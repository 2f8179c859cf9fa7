import { useEffect } from 'react'
import type { useReloadQuestion as useQuestionOfDevice } from './useReloadQuestion'

/** Browsers ask in their own words before the page is reloaded or closed. */
export const useReloadQuestion: typeof useQuestionOfDevice = (hasChanges) => {
  useEffect(() => {
    if (!hasChanges) return
    const ask = (event: BeforeUnloadEvent) => event.preventDefault()
    window.addEventListener('beforeunload', ask)
    return () => window.removeEventListener('beforeunload', ask)
  }, [hasChanges])
}
