import { type ComponentType, isValidElement, type ReactElement, useCallback } from 'react'
import { View } from 'react-native'
import {
  FLASH_LIST_EDIT_VIEW_OFFSET,
  FLASH_LIST_EDIT_VIEW_POSITION,
  resolveFlashListEditScrollSpacerHeight,
} from '../lists/scroll'
import { useLayoutHeight } from '../lists/useLayoutHeight'

/** What stands at the end of a list: an element, or a component that the list draws. */
export type ListEnd = ReactElement | ComponentType | null | undefined

/**
 * A blank end that lets the last row, too, move up to its place for editing, above the keyboard, and no further: a
 * list that shows nothing looks empty.
 */
export function useFlashListEditScrollLayout(rowHeight: number, enabled = true) {
  const { height: listViewportHeight, handleLayout: handleListViewportLayout } = useLayoutHeight()
  const editScrollSpacerHeight = enabled
    ? resolveFlashListEditScrollSpacerHeight(wayToEditPlace(listViewportHeight - rowHeight))
    : 0
  const mergeListFooterComponent = useCallback(
    (end: ListEnd) => mergeFlashListFooterWithEditSpacer(end, editScrollSpacerHeight),
    [editScrollSpacerHeight],
  )
  return {
    listViewportHeight,
    editScrollSpacerHeight,
    handleListViewportLayout,
    mergeListFooterComponent,
  }
}

function wayToEditPlace(roomBesideRow: number): number {
  return roomBesideRow * (1 - FLASH_LIST_EDIT_VIEW_POSITION) + FLASH_LIST_EDIT_VIEW_OFFSET
}

export function mergeFlashListFooterWithEditSpacer(end: ListEnd, height: number): ListEnd {
  if (height <= 0) return end
  if (!end) return <FlashListEditScrollSpacer height={height} />
  const withSpacer = (content: ReactElement) => (
    <View>
      {content}
      <FlashListEditScrollSpacer height={height} />
    </View>
  )
  if (isValidElement(end)) return withSpacer(end)
  const End = end
  return withSpacer(<End />)
}

export function FlashListEditScrollSpacer({ height }: { readonly height: number }) {
  return <View style={{ height, pointerEvents: 'none' }} />
}
