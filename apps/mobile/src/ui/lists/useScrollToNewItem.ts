/*
 * Gives a screen one ref for its list, a callback for the top of that list, and four callbacks
 * that bring a row into view by its index. They all read the same `listRef`, so it has to be
 * attached to the list before they can move anything. New rows go to the place passed in, the
 * place for editing is derived from that one, and those for locating and collapsing are fixed.
 */
import { useCallback, useRef } from 'react'
import type { ListHandle } from './listHandle'
import {
  FLASH_LIST_COLLAPSE_VIEW_OFFSET,
  FLASH_LIST_COLLAPSE_VIEW_POSITION,
  FLASH_LIST_LOCATE_VIEW_OFFSET,
  FLASH_LIST_LOCATE_VIEW_POSITION,
  FLASH_LIST_NEW_ITEM_VIEW_OFFSET,
  FLASH_LIST_NEW_ITEM_VIEW_POSITION,
  type RowPlace,
  resolveEditPlace,
  scrollToListTop,
  scrollToRow,
} from './scroll'

const LOCATED: RowPlace = {
  viewPosition: FLASH_LIST_LOCATE_VIEW_POSITION,
  viewOffset: FLASH_LIST_LOCATE_VIEW_OFFSET,
}
const COLLAPSED: RowPlace = {
  viewPosition: FLASH_LIST_COLLAPSE_VIEW_POSITION,
  viewOffset: FLASH_LIST_COLLAPSE_VIEW_OFFSET,
}

/** The holder for a screen's list and the ways to bring one of its rows into view. */
export function useScrollToNewItem(
  viewPosition = FLASH_LIST_NEW_ITEM_VIEW_POSITION,
  viewOffset = FLASH_LIST_NEW_ITEM_VIEW_OFFSET,
) {
  const listRef = useRef<ListHandle>(null)
  const edited = resolveEditPlace({ viewPosition, viewOffset })
  const scrollToTop = useCallback(() => scrollToListTop(listRef), [])
  return {
    listRef,
    scrollToNewItem: useScrollToPlace(listRef, { viewPosition, viewOffset }),
    scrollToItemForEdit: useScrollToPlace(listRef, edited),
    scrollToItemForLocate: useScrollToPlace(listRef, LOCATED),
    scrollToItemAfterCollapse: useScrollToPlace(listRef, COLLAPSED),
    scrollToTop,
  }
}

function useScrollToPlace(
  list: { readonly current: ListHandle | null },
  { viewPosition, viewOffset }: RowPlace,
) {
  // Depends on the two values instead of the place object, because the object for new rows is
  // built again at each render and would bring a new callback with it.
  return useCallback(
    (index: number) => scrollToRow(list, index, { viewPosition, viewOffset }),
    [list, viewPosition, viewOffset],
  )
}
