/*
 * Draws the lines of a cart as a list whose data are nothing but item ids. Each row comes from the
 * caller's `renderRow`, which gets the id and the index and finds the line by itself. The same ids
 * decide whether the swipe tip may show above the rows, and turn a line changed by speech into the
 * index to scroll to.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { type ComponentType, isValidElement, type ReactElement, useCallback, useMemo } from 'react'
import {
  FlashListStickyLayout,
  type FlashListStickyLayoutProps,
} from '../../../ui/entry/FlashListStickyLayout'
import { revealRow } from '../../../ui/lists/scroll'
import type { CartScene } from '../../scenes'
import { resolveColumnHeaderBatchFillTipSceneFromCart as resolveTipScene } from '../matrix/tipScenes'
import { useCartStore } from '../stores/cartStore'
import type { RenderCartRow } from './CartListRow'
import { highlightSpokenLine } from './spokenLine'
import { SwipeDeleteTipBanner } from './tips'
import { useVoiceCartScrollIntent } from './useVoiceCartScrollIntent'

type OwnProps =
  | 'data'
  | 'renderItem'
  | 'keyExtractor'
  | 'estimatedItemSize'
  | 'keyboardBumpScopeId'
  | 'listTestID'
  | 'ListHeaderComponent'

export interface CartDocumentFlashListProps
  extends Omit<FlashListStickyLayoutProps<string>, OwnProps> {
  readonly scene: CartScene
  readonly renderRow: RenderCartRow
  /** Above the first line. */
  readonly ListHeaderComponent?: ReactElement | ComponentType | null | undefined
}

/** What the rows are designed for. */
const ROW_HEIGHT = 180

/** The lines of a cart in the frame of the screen that writes its document. */
export function CartDocumentFlashList({
  scene,
  renderRow,
  ListHeaderComponent: extraHeader,
  ...layout
}: CartDocumentFlashListProps) {
  const itemIds = useCartItemIds(scene)
  const hasLines = itemIds.length > 0
  useVoiceCartScrollIntent(
    scene,
    ({ itemId }) => {
      const index = itemIds.indexOf(itemId)
      // Leaves before `highlightSpokenLine`, which clears the intent, so a line that isn't in the
      // list yet doesn't use it up here.
      if (index < 0) return
      highlightSpokenLine(itemId)
      revealRow(layout.listRef, index)
    },
    itemIds,
  )
  const renderItem: ListRenderItem<string> = useCallback(
    ({ item, index }) => renderRow({ itemId: item, index }),
    [renderRow],
  )
  const listHeader = useMemo(
    () => (
      <>
        <SwipeDeleteTipBanner scene={resolveTipScene(scene)} enabled={hasLines} />
        {drawHeader(extraHeader)}
      </>
    ),
    [scene, hasLines, extraHeader],
  )
  // The caller's props are spread first, so that the ones set here win.
  return (
    <FlashListStickyLayout
      {...layout}
      data={itemIds}
      renderItem={renderItem}
      keyExtractor={String}
      estimatedItemSize={ROW_HEIGHT}
      keyboardBumpScopeId={`cart-${scene}`}
      listTestID={`${scene}-cart-list`}
      ListHeaderComponent={listHeader}
    />
  )
}

/** The same list until a line comes, goes or moves. */
export function useCartItemIds(scene: CartScene): readonly string[] {
  return useCartStore(({ carts }) => carts[scene].ids)
}

/**
 * Takes an element as it is and lets null or undefined through. A component is rendered as JSX and
 * not called, because its hooks need a place of their own.
 */
function drawHeader(header: CartDocumentFlashListProps['ListHeaderComponent']) {
  if (!header || isValidElement(header)) return header
  const Header = header
  return <Header />
}
