import type { SearchInputSource } from '@corvane/shared/recognition'
import { useCallback, useEffect, useState } from 'react'

export type SelectionSearch = ReturnType<typeof useSelectionSearchState>

/** What is searched for in a picker. Whenever that is hidden, its next opening begins with an empty search. */
export function useSelectionSearchState(active = true) {
  const [searchQuery, setSearchQuery] = useState('')
  const [inputSource, setInputSource] = useState<SearchInputSource>('keyboard')
  const clearSearch = useCallback(() => {
    setSearchQuery('')
    setInputSource('keyboard')
  }, [])
  useEffect(() => {
    if (!active) clearSearch()
  }, [active, clearSearch])
  return { searchQuery, setSearchQuery, inputSource, setInputSource, clearSearch }
}
