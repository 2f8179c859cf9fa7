import { FlashList, type FlashListProps, type ListRenderItem } from '@shopify/flash-list'
import { type Ref, useCallback, useEffect, useMemo, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { listContentStyle } from './contentStyle'
import type { ListHandle } from './listHandle'
import { ListRest } from './listRest'
import { PausedBelow } from './PausedBelow'
import { ReusedRow } from './ReusedRow'
import { ROWS_BETWEEN_FRAMES } from './rowsBetweenFrames'
import { useMeasuredStart } from './useMeasuredStart'
import { ListRestContext } from './useValueAtRest'

export const FLASH_LIST_BASELINE = {
  keyboardShouldPersistTaps: 'handled',
  showsVerticalScrollIndicator: true,
  /** Row heights by kind of row. */
  estimatedSizes: { compact: 48, standard: 72, card: 100, largeCard: 160 },
} as const

/**
 * Without it a browser reports only where a scroll begins and ends, and the rows between stay blank. There each report
 * draws the list itself anew, which costs as much as a row: every fifth frame is enough for the rows that lie ahead.
 */
export const SCROLL_EVENT_INTERVAL_MS = Platform.OS === 'web' ? 75 : 16

/** For lists that begin with figures: rows that come in, or move, would otherwise scroll these out of sight. */
export const KEEPS_FIGURES_IN_SIGHT = { maintainVisibleContentPosition: { disabled: true } }

type OwnProps =
  | 'contentContainerStyle'
  | 'data'
  | 'keyExtractor'
  | 'onCommitLayoutEffect'
  | 'renderItem'
  | 'style'

export interface AppFlashListProps<Item> extends Omit<FlashListProps<Item>, OwnProps> {
  readonly data: readonly Item[]
  readonly renderItem: ListRenderItem<Item>
  readonly keyExtractor: (item: Item, index: number) => string
  /** What the rows are designed for. The list measures them itself. */
  readonly estimatedItemSize: number
  readonly contentContainerStyle?: StyleProp<ViewStyle>
  readonly listRef?: Ref<ListHandle> | undefined
  readonly style?: StyleProp<ViewStyle>
}

/** A list that draws only the rows in sight and reuses their views as it scrolls. */
export function AppFlashList<Item>({
  estimatedItemSize: _,
  contentContainerStyle,
  listRef,
  style,
  data,
  renderItem,
  keyExtractor,
  getItemType,
  onScroll,
  initialScrollIndex,
  ...listProps
}: AppFlashListProps<Item>) {
  const measuredStart = useMeasuredStart(data, initialScrollIndex)
  const contentStyle = useMemo(() => {
    const given = StyleSheet.flatten(contentContainerStyle)
    return given && { contentContainerStyle: listContentStyle(given) }
  }, [contentContainerStyle])
  const holdList = useCallback(
    (list: ListHandle | null) => {
      if (typeof listRef === 'function') listRef(list)
      else if (listRef) listRef.current = list
    },
    [listRef],
  )
  const renderRow: ListRenderItem<Item> = useCallback(
    (row) => <ReusedRow rowKey={keyExtractor(row.item, row.index)}>{renderItem(row)}</ReusedRow>,
    [keyExtractor, renderItem],
  )
  const [rest] = useState(() => new ListRest())
  useEffect(() => () => rest.close(), [rest])
  const handleScroll = useCallback(
    (event: NativeSyntheticEvent<NativeScrollEvent>) => {
      rest.handleScroll()
      onScroll?.(event)
    },
    [rest, onScroll],
  )
  const list = (
    <FlashList
      role="list"
      keyboardShouldPersistTaps={FLASH_LIST_BASELINE.keyboardShouldPersistTaps}
      showsVerticalScrollIndicator={FLASH_LIST_BASELINE.showsVerticalScrollIndicator}
      scrollEventThrottle={SCROLL_EVENT_INTERVAL_MS}
      {...ROWS_BETWEEN_FRAMES}
      {...listProps}
      {...KEYBOARD_STAYS}
      {...contentStyle}
      {...measuredStart}
      renderItem={renderRow}
      // A covered list that gets shorter asks once more for the rows that it had.
      keyExtractor={(item, index) => (item === undefined ? `${index}` : keyExtractor(item, index))}
      getItemType={(item, index) => (item === undefined ? undefined : getItemType?.(item, index))}
      onScroll={handleScroll}
      ref={holdList}
    />
  )
  return (
    <ListRestContext value={rest}>
      <PausedBelow>{style ? <View style={style}>{list}</View> : list}</PausedBelow>
    </ListRestContext>
  )
}

/** A browser takes every scroll for a drag: who searches would lose the field as soon as the list moves to its top. */
const KEYBOARD_STAYS = Platform.OS === 'web' ? ({ keyboardDismissMode: 'none' } as const) : {}
