/*
 * Draws the header of a product: badges and code on the left, and on the right the edit button,
 * the stock and what the caller passes as children. Stock asks for the permission and works out
 * the pack gloss, then hands plain values to a memoized component. A new pack object that leads to
 * the same texts therefore doesn't draw them again.
 */
import { inventoryMetricGloss, type PackFields } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import { memo, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import { Colors } from '../../../ui/tokens'
import { useInlineEditContext } from '../edit/InlineEditContext'
import {
  createAccuracyBadge,
  type InlineBadge,
  InlineBadgeView,
  NEW_PRODUCT_DRAFT_INLINE_BADGE,
  toInlineBadge,
} from './badges'
import type { LineBadge } from './config'
import { unifiedStyles } from './styles'

export interface ProductHeaderProps {
  readonly productCode: string
  /** In pieces. */
  readonly inventory?: number | undefined
  readonly badges?: readonly LineBadge[] | undefined
  readonly leadingBadge?: InlineBadge | undefined
  /**
   * Not enough by itself: a draft or an undefined inventory hides the stock as well. An inventory
   * of 0 is shown.
   */
  readonly showInventory: boolean
  /** From 0 to 1, on lines that were read from a slip. */
  readonly accuracy?: number | undefined
  readonly showAccuracyWarning?: boolean | undefined
  /**
   * Takes effect together with onEditDraft; either one alone gives neither link nor button.
   */
  readonly showEditDraftAction?: boolean | undefined
  readonly onEditDraft?: (() => void) | undefined
  readonly isNewProductDraft?: boolean | undefined
  /** Says the stock in packs, too. */
  readonly inventoryReadPack?: PackFields | undefined
  /** Stands at the end. */
  readonly children?: ReactNode
}

/**
 * In pieces, and itself no longer low: 9 is drawn as low, 10 is not.
 */
const LOW_STOCK = 10

export function ProductHeader(props: ProductHeaderProps) {
  const { productCode, inventory, showInventory, isNewProductDraft = false, children } = props
  const { runWithFinalizedEdits } = useInlineEditContext()
  // One handler serves both the product code and the edit button, and it goes through
  // runWithFinalizedEdits because other fields may still be in the middle of an edit. Where it is
  // undefined, the code loses its press and its link style, and the button is left out.
  const editDraft =
    props.showEditDraftAction && props.onEditDraft
      ? runWithFinalizedEdits(props.onEditDraft)
      : undefined
  return (
    <View style={unifiedStyles.header}>
      <View style={unifiedStyles.headerLeft}>
        {badgesOf(props).map((badge) => (
          <InlineBadgeView key={badge.label} badge={badge} />
        ))}
        <AppText
          role="title"
          numberOfLines={1}
          onPress={editDraft}
          style={[unifiedStyles.productCode, editDraft && unifiedStyles.productCodeDraftLink]}
        >
          {formatIdentifierCodeForDisplay(productCode)}
        </AppText>
      </View>
      <View style={unifiedStyles.headerRight}>
        {editDraft && <EditDraftButton onPress={editDraft} />}
        {showInventory && !isNewProductDraft && inventory !== undefined && (
          <Stock inventory={inventory} pack={props.inventoryReadPack} />
        )}
        {children}
      </View>
    </View>
  )
}

/**
 * The order here is the order on screen: draft, leading badge, the line's own, accuracy. The
 * header uses the labels as React keys, so they have to differ within one line. An accuracy of 0
 * still gets its badge, as the test is for undefined.
 */
function badgesOf({
  isNewProductDraft = false,
  leadingBadge,
  badges = [],
  showAccuracyWarning = false,
  accuracy,
}: ProductHeaderProps): readonly InlineBadge[] {
  return [
    ...(isNewProductDraft ? [NEW_PRODUCT_DRAFT_INLINE_BADGE] : []),
    ...(leadingBadge ? [leadingBadge] : []),
    ...badges.map(toInlineBadge),
    ...(showAccuracyWarning && accuracy !== undefined ? [createAccuracyBadge(accuracy)] : []),
  ]
}

function EditDraftButton({ onPress }: { readonly onPress: () => void }) {
  // The link has no fixed box, so its touch slop is reckoned from the line height of its text: a
  // height of 20 gives thumbSlop(20, 28).
  const { lineHeight } = useTypeRoleStyle('action')
  return (
    <TouchArea hitSlop={thumbSlop(lineHeight, lineHeight * 1.4)} onPress={onPress}>
      <AppText role="action" style={styles.edit}>
        编辑
      </AppText>
    </TouchArea>
  )
}

/**
 * Kept apart from StockTexts because the pack is often the whole cart line, which would defeat a
 * memo whenever some other field of the line changes.
 */
function Stock(props: { readonly inventory: number; readonly pack: PackFields | undefined }) {
  const { inventory, pack } = props
  const maySee = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const gloss = pack && inventoryMetricGloss(inventory, pack, maySee)
  // An empty gloss becomes undefined, so that StockTexts gets either a text to draw or nothing.
  return <StockTexts inventory={inventory} maySee={maySee} gloss={gloss || undefined} />
}

/** A colour would tell those who may not see it how much there is. */
const StockTexts = memo(function StockTexts(props: {
  readonly inventory: number
  readonly maySee: boolean
  readonly gloss: string | undefined
}) {
  const { inventory, maySee, gloss } = props
  return (
    <View style={styles.stock}>
      <AppText role="label" style={[unifiedStyles.inventoryText, maySee && stockStyle(inventory)]}>
        {`库存:${formatSensitiveInventory(inventory, maySee)}件`}
      </AppText>
      {gloss && (
        <AppText role="meta" style={styles.gloss}>
          {gloss}
        </AppText>
      )}
    </View>
  )
})

/**
 * Stock can fall below zero and is then drawn like 0. From 10 upwards the result is false, which
 * React Native skips in a style list: -3 gives the zero style, 4 the low one, 25 none.
 */
function stockStyle(inventory: number) {
  if (inventory <= 0) return unifiedStyles.inventoryZero
  return inventory < LOW_STOCK && unifiedStyles.inventoryLow
}

const styles = StyleSheet.create({
  edit: { color: Colors.primary.main, fontWeight: '600' },
  stock: { alignItems: 'flex-end' },
  gloss: { color: Colors.text.tertiary },
})
