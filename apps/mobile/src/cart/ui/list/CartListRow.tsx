/*
 * Draws one row of a cart list from an item id and reads the line itself from the cart store. The
 * renderer hook binds what all rows share into one function, and the memoized row adds the line's
 * highlight, badge and scene settings. While a new id hasn't settled in the row, a still picture
 * can stand in for the full line, until the list rests or the user touches it. Both forms sit in
 * an error boundary that can remove the line from its cart.
 */
import { ownValue } from '@corvane/shared/sync'
import { memo, type ReactElement, useCallback, useMemo, useState } from 'react'
import { useValueAtRest } from '../../../ui/lists/useValueAtRest'
import type { CartItem } from '../../line'
import { policyOf } from '../../policies/policies'
import { quotedStyleOf } from '../../quotes/quotes'
import type { CartScene } from '../../scenes'
import { type InlineBadge, REPURCHASE_INLINE_BADGE } from '../line/badges'
import { type LineItemOverrides, resolveProductItemSceneConfig } from '../line/config'
import { ProductItemErrorBoundary } from '../line/LineErrorBoundary'
import { UnifiedProductItemV2 } from '../line/LineItem'
import type { ProductItemProviderProps } from '../line/LineProvider'
import { canStandStill, LineStill } from '../line/LineStill'
import { useCartStore } from '../stores/cartStore'
import { useCartListSession } from './cartListSession'
import { useVoiceOrderContextStore } from './spokenLine'

interface CartListHost
  extends Pick<ProductItemProviderProps, 'onCreateAttribute' | 'onDeleteAttribute'> {
  readonly scene: CartScene
  readonly config?: LineItemOverrides | undefined
  /** In place of the one for products that the customer has bought before. */
  readonly headerLeadingBadge?: InlineBadge | undefined
  readonly onEditNewProductDraft?: ((line: CartItem) => void) | undefined
}

export interface CartRowPlace {
  readonly itemId: string
  readonly index: number
}

export type RenderCartRow = (place: CartRowPlace) => ReactElement

/** Draws the rows of a cart list. The same function until one of the inputs changes. */
export function useCartListRowRenderer({
  scene,
  scrollToItemForEdit,
  onCreateAttribute,
  onDeleteAttribute,
  config,
  headerLeadingBadge,
  onEditNewProductDraft,
}: CartListHost & {
  readonly scrollToItemForEdit?: ((index: number) => void) | undefined
}): RenderCartRow {
  // Callers should keep the handlers and `config` the same between renders: a new one makes a new
  // function and new props, and the memoized rows all draw again.
  return useCallback(
    (place) => (
      <CartListRow
        {...place}
        scene={scene}
        onInteractionStart={scrollToItemForEdit}
        onCreateAttribute={onCreateAttribute}
        onDeleteAttribute={onDeleteAttribute}
        config={config}
        headerLeadingBadge={headerLeadingBadge}
        onEditNewProductDraft={onEditNewProductDraft}
      />
    ),
    [
      scene,
      scrollToItemForEdit,
      onCreateAttribute,
      onDeleteAttribute,
      config,
      headerLeadingBadge,
      onEditNewProductDraft,
    ],
  )
}

type CartListRowProps = CartListHost &
  CartRowPlace & { readonly onInteractionStart?: ((index: number) => void) | undefined }

export const CartListRow = memo(function CartListRow({
  scene,
  itemId,
  index,
  onInteractionStart,
  onCreateAttribute,
  onDeleteAttribute,
  config,
  headerLeadingBadge,
  onEditNewProductDraft,
}: CartListRowProps) {
  // Undefined once the line has left the cart, which is why the reads below are guarded.
  const line = useCartStore(({ carts }) => ownValue(carts[scene].byId, itemId))
  // Selects a boolean and not the id, so that a moving highlight redraws only the row it leaves
  // and the row it reaches.
  const isHighlighted = useVoiceOrderContextStore(
    ({ highlightedItemId }) => highlightedItemId === itemId,
  )
  const { tradedProductIds } = useCartListSession()
  const marksTraded = policyOf(scene).partnerQuote?.showTradedBadge === true
  // Compared by the line's quoted style, not by its item id, so several lines of one style all get
  // the badge.
  const isTraded = marksTraded && line && tradedProductIds.has(quotedStyleOf(line))
  const sceneConfig = useMemo(() => resolveProductItemSceneConfig(scene, config), [scene, config])
  const startInteraction = useMemo(
    () =>
      onInteractionStart &&
      // The list doesn't draw a line anew when others come or go above it.
      (() => onInteractionStart(useCartStore.getState().carts[scene].ids.indexOf(itemId))),
    [onInteractionStart, scene, itemId],
  )
  // Holds the line as it is now and is made anew when that changes; otherwise the editor would
  // open with an older draft.
  const editDraft = useMemo(
    () =>
      line?.isNewProductDraft && onEditNewProductDraft
        ? () => onEditNewProductDraft(line)
        : undefined,
    [line, onEditNewProductDraft],
  )
  const leadingBadge = headerLeadingBadge ?? (isTraded ? REPURCHASE_INLINE_BADGE : undefined)
  // A line that moves into the row while the list is thrown gets its fields when that rests.
  const settledId = useValueAtRest(itemId)
  // Keeps the id and not a flag, so that a touch counts for that line alone. After a touch on `a`,
  // a row that moves on to `b` can stand still again.
  const [touchedId, setTouchedId] = useState('')
  const isStill = settledId !== itemId && touchedId !== itemId && line && canStandStill(line)
  // All still pictures share one key, so the row reuses the same view as ids pass through it. A
  // full line is keyed by its id: it mounts afresh for another line, and neither typed text nor a
  // caught error is carried over.
  return (
    <ProductItemErrorBoundary
      key={isStill ? 'still' : itemId}
      productCode={line?.productCode ?? ''}
      index={index}
      onRemove={() => useCartStore.getState().removeItem(scene, itemId)}
    >
      {isStill ? (
        <LineStill
          scene={scene}
          itemId={itemId}
          config={sceneConfig}
          headerLeadingBadge={leadingBadge}
          onTouchStart={() => setTouchedId(itemId)}
        />
      ) : (
        <UnifiedProductItemV2
          scene={scene}
          itemId={itemId}
          index={index}
          isHighlighted={isHighlighted}
          headerLeadingBadge={leadingBadge}
          onInteractionStart={startInteraction}
          onCreateAttribute={onCreateAttribute}
          onDeleteAttribute={onDeleteAttribute}
          config={sceneConfig}
          onEditNewProductDraft={editDraft}
        />
      )}
    </ProductItemErrorBoundary>
  )
})
