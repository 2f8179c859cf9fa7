/*
 * Builds a working sale page out of a list of codes, a sticky search bar and a totals footer, all
 * handed to one layout component. The list of codes is the central state: adding puts a code at
 * the front and scrolls to it, and clearing or confirming empties it, which brings up the empty
 * state and disables the confirm button. Search text and remark are held only so that their inputs
 * can be typed in, and do not affect the list.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { BusinessDocumentFooter } from '../business/BusinessDocumentFooter'
import { EmptyState } from '../business/EmptyState'
import { SearchBar } from '../business/SearchBar'
import { FlashListStickyLayout } from '../entry/FlashListStickyLayout'
import { useVoiceFabDockHeight } from '../entry/voiceFabDock'
import { SmartVoiceInput } from '../inputs/SmartVoiceInput'
import { useKeyboardAvoidanceTarget } from '../lists/keyboardBump/useKeyboardAvoidance'
import { findNewSceneItemIndex } from '../lists/newItemIndex'
import { useScrollToNewItem } from '../lists/useScrollToNewItem'
import { useSmartLayout } from '../services/useSmartLayout'
import { Colors, Radius, Spacing } from '../tokens'
import { GalleryButtons } from './GalleryButtons'

/**
 * Each code is both the row's content and its list key, so the codes must stay distinct.
 */
const LINES = ['A1024', 'A1025', 'A1026', 'A1027', 'A1028', 'A1029', 'A1030', 'A1031']

/** A sale as its screen will frame it. */
export function EntrySection() {
  // The ref goes to the list below. Without that link the scroll function would have no list to
  // move.
  const { listRef, scrollToNewItem } = useScrollToNewItem()
  const { isFooterFocused, footerFocusProps } = useSmartLayout()
  // A second instance, apart from the footer's, so that focus in the search bar and focus in the
  // remark are tracked separately and reach the layout as two flags.
  const search = useSmartLayout()
  const dockHeight = useVoiceFabDockHeight()
  const [lines, setLines] = useState<readonly string[]>(LINES)
  const [searchText, setSearchText] = useState('')
  const [remark, setRemark] = useState('')
  const add = () => {
    // The number comes from the current length: eight lines give B1008, the next add gives B1009,
    // and after clearing it starts again at B1000. Lines are removed only all at once, so the
    // codes cannot collide.
    const next = [`B${1000 + lines.length}`, ...lines]
    setLines(next)
    // Still the old array here, since a state setter does not change the variable of the running
    // render. The comparison needs both arrays, with the new code at index 0 of next.
    scrollToNewItem(findNewSceneItemIndex(lines, next))
  }
  return (
    <FlashListStickyLayout
      data={lines}
      renderItem={renderLine}
      keyExtractor={String}
      estimatedItemSize={72}
      listRef={listRef}
      keyboardBumpScopeId="gallery-entry"
      reportVoiceFabDock
      contentContainerStyle={styles.content}
      ListEmptyComponent={
        <EmptyState icon="Sales" title="还没有商品" description="扫码或搜索商品" />
      }
      header={
        <View style={styles.header}>
          <GalleryButtons actions={{ 加一行: add, 清空: () => setLines([]) }} />
          <AppText role="meta">{`语音按钮上方 ${Math.round(dockHeight)}`}</AppText>
        </View>
      }
      isStickyFooterFocused={search.isFooterFocused}
      stickyFooter={
        <SearchBar
          {...search.footerFocusProps}
          searchText={searchText}
          onSearchTextChange={setSearchText}
          containerStyle={styles.search}
        />
      }
      isFooterFocused={isFooterFocused}
      footer={
        <BusinessDocumentFooter
          flatDock
          totalLabel="应收"
          totalValue="¥580.50"
          remark={remark}
          onRemarkChange={setRemark}
          footerFocusProps={footerFocusProps}
          topContent={<AppText role="meta">{`${lines.length}款 · 12件`}</AppText>}
          actionLabel="确认开单"
          isActionDisabled={lines.length === 0}
          onAction={() => setLines([])}
        />
      }
    />
  )
}

/**
 * Defined outside the component so that the list gets the same function on every render.
 */
const renderLine: ListRenderItem<string> = ({ item }) => <Line code={item} />

function Line({ code }: { readonly code: string }) {
  // The code identifies this row as the thing to keep clear of the keyboard. The ref sits on the
  // wrapper around the input, and collapsable={false} stops Android from flattening that view
  // away, which would leave nothing to measure.
  const { targetRef, registerFocus, registerBlur } = useKeyboardAvoidanceTarget(code)
  const [quantity, setQuantity] = useState('1')
  return (
    <View style={styles.line}>
      <AppText role="body" style={styles.code}>
        {code}
      </AppText>
      <View ref={targetRef} collapsable={false} style={styles.quantity}>
        <SmartVoiceInput
          value={quantity}
          onChangeText={setQuantity}
          onFocus={registerFocus}
          onBlur={registerBlur}
          voiceFeedbackLabel={`${code} 数量`}
          keyboardType="number-pad"
          selectTextOnFocus
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  header: { padding: Spacing.sm, gap: Spacing.xs },
  content: { paddingHorizontal: Spacing.lg },
  search: { shadowOpacity: 0, elevation: 0 },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 64,
    marginBottom: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  code: { flex: 1 },
  quantity: { width: 96 },
})
