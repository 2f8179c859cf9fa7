import { useEffect, useState } from 'react'

export const DOCUMENT_LIST_KEYWORD_DEBOUNCE_MS = 300
/** Shorter: the catalogue answers within a few hundredths of a second. */
export const CATALOGUE_KEYWORD_DEBOUNCE_MS = 150

/**
 * What is typed, once the user has paused. An emptied search counts at once, and its word is forgotten:
 * the next word must not show the hits of the last one while it is typed.
 */
export function useKeywordInForce(
  typed: string,
  debounceMs: number = DOCUMENT_LIST_KEYWORD_DEBOUNCE_MS,
): string {
  const [settled, setSettled] = useState(typed)
  const isAtOnce = typed === '' || debounceMs <= 0
  if (isAtOnce && settled !== typed) setSettled(typed)
  useEffect(() => {
    if (isAtOnce) return
    const timer = setTimeout(() => setSettled(typed), debounceMs)
    return () => clearTimeout(timer)
  }, [typed, isAtOnce, debounceMs])
  return isAtOnce ? typed : settled
}
