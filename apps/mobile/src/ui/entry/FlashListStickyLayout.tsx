import { type RefObject, useMemo, useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { useLayoutDimensions } from '../density/LayoutProvider'
import { columnPadding } from '../layout/contentColumn'
import { AppFlashList, type AppFlashListProps } from '../lists/AppFlashList'
import { FlashListKeyboardBumpProvider } from '../lists/keyboardBump/FlashListKeyboardBumpProvider'
import { useKeyboardAvoidanceListProps } from '../lists/keyboardBump/useKeyboardAvoidance'
import type { ListHandle } from '../lists/listHandle'
import { EntryFrame, type EntryFrameProps } from './EntryFrame'
import { useFlashListEditScrollLayout } from './editScrollSpacer'

export interface FlashListStickyLayoutProps<Item>
  extends Omit<AppFlashListProps<Item>, 'listRef' | 'style'>,
    Omit<EntryFrameProps, 'children'> {
  readonly listRef: RefObject<ListHandle | null>
  readonly listTestID?: string | undefined
  /** With it, the fields in the rows stay above the keyboard. */
  readonly keyboardBumpScopeId?: string | undefined
  /** Each time the list has been laid out with a size. */
  readonly onViewportReady?: (() => void) | undefined
}

/** An entry frame around a recycled list, be its lines edited in place or only read. */
export function FlashListStickyLayout<Item>({
  header,
  stickyFooter,
  isStickyFooterFocused,
  footer,
  isFooterFocused,
  reportVoiceFabDock,
  style,
  keyboardBumpScopeId,
  ...list
}: FlashListStickyLayoutProps<Item>) {
  const frame = (
    <EntryFrame
      header={header}
      stickyFooter={stickyFooter}
      isStickyFooterFocused={isStickyFooterFocused}
      footer={footer}
      isFooterFocused={isFooterFocused}
      reportVoiceFabDock={reportVoiceFabDock}
      style={style}
    >
      <LineList {...list} isEdited={keyboardBumpScopeId !== undefined} />
    </EntryFrame>
  )
  if (keyboardBumpScopeId === undefined) return frame
  return (
    <FlashListKeyboardBumpProvider scopeId={keyboardBumpScopeId} listRef={list.listRef}>
      {frame}
    </FlashListKeyboardBumpProvider>
  )
}

type LineListProps<Item> = Omit<
  FlashListStickyLayoutProps<Item>,
  Exclude<keyof EntryFrameProps, 'children'> | 'keyboardBumpScopeId'
> & {
  /** Its last fields need room to move up. */
  readonly isEdited: boolean
}

function LineList<Item>({
  listRef,
  listTestID,
  onViewportReady,
  contentContainerStyle,
  ListFooterComponent,
  isEdited,
  ...list
}: LineListProps<Item>) {
  const scopedListProps = useKeyboardAvoidanceListProps(listRef)
  const { handleListViewportLayout, mergeListFooterComponent } = useFlashListEditScrollLayout(
    list.estimatedItemSize,
    isEdited && list.data.length > 0,
  )
  const { width: windowWidth } = useLayoutDimensions()
  const [width, setWidth] = useState(windowWidth)
  const handleLayout = (event: LayoutChangeEvent) => {
    const { layout } = event.nativeEvent
    handleListViewportLayout(event)
    setWidth(layout.width)
    if (layout.width > 0 && layout.height > 0) onViewportReady?.()
  }
  const contentStyle = useMemo(() => {
    const own = { ...styles.content, ...StyleSheet.flatten(contentContainerStyle) }
    return { ...own, ...columnPadding(own, width) }
  }, [contentContainerStyle, width])
  return (
    <View testID={listTestID} onLayout={handleLayout} style={styles.viewport}>
      <AppFlashList
        {...list}
        {...scopedListProps}
        contentContainerStyle={contentStyle}
        ListFooterComponent={mergeListFooterComponent(ListFooterComponent)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  viewport: { flex: 1 },
  content: { paddingBottom: 20 },
})
