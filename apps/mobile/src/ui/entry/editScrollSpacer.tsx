import { type ComponentType, isValidElement, type ReactElement, useCallback } from 'react'
import { View } from 'react-native'
import { resolveFlashListEditScrollSpacerHeight } from '../lists/scroll'
import { useLayoutHeight } from '../lists/useLayoutHeight'

/** What stands at the end of a list: an element, or a component that the list draws. */
export type ListEnd = ReactElement | ComponentType | null | undefined

/** A blank end as high as the list, so that its last rows, too, can move up to be edited above the keyboard. */
export function useFlashListEditScrollLayout(enabled = true) {
  const { height: listViewportHeight, handleLayout: handleListViewportLayout } = useLayoutHeight()
  const editScrollSpacerHeight = enabled
    ? resolveFlashListEditScrollSpacerHeight(listViewportHeight)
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
