/*
 * Shows a list of ten thousand editable lines with buttons that make it scroll, and a footer below
 * it. ListsSection holds the lines and the scroll commands, and hands its listRef both to the
 * keyboard provider and to LineList, so all of them act on the same list. A typed quantity travels
 * from LineRow up through onQuantityChange into the lines state and comes back down as the field's
 * value. Adding a line first stores the longer array and then asks for a scroll to the index of
 * the new id.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { type RefObject, useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { BusinessDocumentFooter } from '../business/BusinessDocumentFooter'
import { SmartVoiceInput } from '../inputs/SmartVoiceInput'
import { AppFlashList, FLASH_LIST_BASELINE } from '../lists/AppFlashList'
import { FlashListKeyboardBumpProvider } from '../lists/keyboardBump/FlashListKeyboardBumpProvider'
import {
  useKeyboardAvoidanceListProps,
  useKeyboardAvoidanceTarget,
} from '../lists/keyboardBump/useKeyboardAvoidance'
import type { ListHandle } from '../lists/listHandle'
import { findNewSceneItemIndex } from '../lists/newItemIndex'
import { useScrollToNewItem } from '../lists/useScrollToNewItem'
import { Colors, Radius, Spacing } from '../tokens'
import { GalleryButtons } from './GalleryButtons'

/**
 * The starting length is also the base from which addLine counts earlier additions, so the state
 * has to be filled with exactly this many lines.
 */
const ROW_COUNT = 10_000
const FAR_DOWN = 8_000

interface Line {
  readonly id: string
  readonly name: string
  readonly quantity: string
}

function createLine(number: number): Line {
  const isLong = number % 7 === 0
  const name = isLong
    ? '加厚羊毛呢双面大衣秋冬新款中长款宽松显瘦气质外套配腰带可拆卸毛领送同色围巾一条'
    : '黑色衬衫'
  return { id: `A${String(number).padStart(5, '0')}`, name, quantity: String(number % 12) }
}

const idOf = (line: Line) => line.id

export function ListsSection() {
  const { listRef, ...scroll } = useScrollToNewItem()
  const [lines, setLines] = useState(() =>
    Array.from({ length: ROW_COUNT }, (_, index) => createLine(index + 1)),
  )
  const [remark, setRemark] = useState('')
  const addLine = () => {
    // Each new line lands right below the one added before it: the first press gives 8000 + 10000
    // - 10000 = 8000, the second 8001. Lines are never removed here, so the length plus one is
    // always an unused number.
    const at = FAR_DOWN + lines.length - ROW_COUNT
    const next = [...lines.slice(0, at), createLine(lines.length + 1), ...lines.slice(at)]
    setLines(next)
    // The name lines still means the array from before the press, because setLines takes effect
    // with the next render. The two id lists therefore differ by just the added id.
    scroll.scrollToNewItem(findNewSceneItemIndex(lines.map(idOf), next.map(idOf)))
  }
  // Works on the held state instead of the rendered lines, so it needs no dependencies and keeps
  // its identity. The renderItem of LineList depends on that identity and would otherwise change
  // with each keystroke. Lines with another id stay the same objects.
  const setQuantity = useCallback(
    (id: string, quantity: string) =>
      setLines((held) => held.map((line) => (line.id === id ? { ...line, quantity } : line))),
    [],
  )
  return (
    <View style={styles.page}>
      <View style={styles.actions}>
        <GalleryButtons
          actions={{
            新增: addLine,
            // The number is an index from 0, not a line number: at first it points at A08001, and
            // after one added line at A10001.
            编辑: () => scroll.scrollToItemForEdit(FAR_DOWN),
            定位: () => scroll.scrollToItemForLocate(lines.length / 2),
            收起: () => scroll.scrollToItemAfterCollapse(FAR_DOWN),
            回到顶部: scroll.scrollToTop,
          }}
        />
      </View>
      <FlashListKeyboardBumpProvider scopeId="gallery" listRef={listRef}>
        <LineList lines={lines} listRef={listRef} onQuantityChange={setQuantity} />
      </FlashListKeyboardBumpProvider>
      <BusinessDocumentFooter
        totalLabel="款数"
        totalValue={String(lines.length)}
        remark={remark}
        onRemarkChange={setRemark}
        actionLabel="结算"
        onAction={scroll.scrollToTop}
      />
    </View>
  )
}

/**
 * A component of its own, so that its keyboard hook runs beneath FlashListKeyboardBumpProvider;
 * ListsSection itself stands above that provider.
 */
function LineList({
  lines,
  listRef,
  onQuantityChange,
}: {
  readonly lines: readonly Line[]
  readonly listRef: RefObject<ListHandle | null>
  readonly onQuantityChange: (id: string, quantity: string) => void
}) {
  const listProps = useKeyboardAvoidanceListProps(listRef)
  const renderItem: ListRenderItem<Line> = useCallback(
    ({ item }) => <LineRow line={item} onQuantityChange={onQuantityChange} />,
    [onQuantityChange],
  )
  return (
    <AppFlashList
      {...listProps}
      data={lines}
      renderItem={renderItem}
      keyExtractor={idOf}
      estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
      contentContainerStyle={styles.content}
      style={styles.list}
    />
  )
}

/**
 * Keeps no state of its own. FlashList reuses a row's component for other lines while scrolling,
 * and anything held here would then show up under the wrong line. The focus target is registered
 * under line.id for the same reason.
 */
function LineRow({
  line,
  onQuantityChange,
}: {
  readonly line: Line
  readonly onQuantityChange: (id: string, quantity: string) => void
}) {
  const { targetRef, registerFocus, registerBlur } = useKeyboardAvoidanceTarget(line.id)
  return (
    <View style={styles.row}>
      <View style={styles.product}>
        <AppText role="body">{line.name}</AppText>
        <AppText role="meta" style={styles.code}>
          {line.id}
        </AppText>
      </View>
      <View ref={targetRef} collapsable={false} style={styles.quantity}>
        <SmartVoiceInput
          value={line.quantity}
          onChangeText={(quantity) => onQuantityChange(line.id, quantity)}
          onFocus={registerFocus}
          onBlur={registerBlur}
          voiceFeedbackLabel={`${line.id} 数量`}
          keyboardType="number-pad"
          selectTextOnFocus
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  actions: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
  list: { flex: 1 },
  content: { paddingHorizontal: Spacing.lg, paddingBottom: Spacing.xl },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    minHeight: FLASH_LIST_BASELINE.estimatedSizes.standard,
    marginBottom: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  product: { flex: 1, minWidth: 0 },
  code: { color: Colors.text.secondary },
  quantity: { width: 72 },
})
