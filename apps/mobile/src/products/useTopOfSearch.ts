import { useEffect, useRef } from 'react'
import type { ListHolder } from '../ui/lists/listHandle'

/** What a new search finds is read from its top, however far the list was scrolled before. */
export function useTopOfSearch(
  list: ListHolder<'scrollToOffset'>,
  search: string,
  found: readonly unknown[],
): void {
  const shownSearch = useRef(search)
  const awaited = useRef<readonly unknown[]>(undefined)
  useEffect(() => {
    if (shownSearch.current !== search) {
      shownSearch.current = search
      awaited.current = found
    } else if (awaited.current && awaited.current !== found) {
      awaited.current = undefined
      list.current?.scrollToOffset({ offset: 0, animated: false })
    }
  }, [list, search, found])
}
