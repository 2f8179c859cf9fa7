/*
 * Draws the bar docked at the bottom: a cart button with a badge, the totals, and the confirm
 * button. It computes no totals and makes no decision about confirming; the props bring both,
 * already settled by the caller. What a scene or user should not see is left out by a flag or an
 * undefined value, so the layout needs no knowledge of scenes or permissions.
 */
import { formatScreenQty } from '@corvane/shared/catalog'
import { formatAmountCompact } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../../ui/AppText'
import { dockFooterStyles } from '../../ui/business/dockFooterStyles'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { TouchArea } from '../../ui/containers/TouchArea'
import { thumbSlop } from '../../ui/containers/thumbSlop'
import { deadButtonStyles } from '../../ui/deadButton'
import { useActionButtonChromeStyles, useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export interface SelectionFooterProps {
  readonly totalProducts: number
  /** In pieces, as the document counts them. */
  readonly totalQuantity: number
  /** Missing where there is no amount, or none that the user may see. */
  readonly totalAmount: number | undefined
  /**
   * When false, only the number of products is shown and totalQuantity is ignored.
   */
  readonly showQuantity: boolean
  /** Selected too, but nobody has said how many of which colour and size. */
  readonly unfinishedProducts: number
  /**
   * Decided by the caller, since the counts here are not enough: an emptied cart may still be a
   * change worth confirming.
   */
  readonly canConfirm: boolean
  readonly onConfirm: () => void
  /** Lists what is selected. */
  readonly onCartPress: () => void
}

/** How much is selected, and the way back with it. */
export function SelectionFooter({
  totalProducts,
  totalQuantity,
  totalAmount,
  showQuantity,
  unfinishedProducts,
  canConfirm,
  onConfirm,
  onCartPress,
}: SelectionFooterProps) {
  // The larger of this inset and the normal padding is used, not their sum. A device with no inset
  // therefore keeps the normal padding, and one with a large inset gets no extra gap.
  const { bottom } = useSafeAreaInsets()
  const { footerConfirm } = useActionButtonChromeStyles()
  // One scaled size serves both the drawn circle and its touch slop, so the two stay in step when
  // the density changes.
  const cartSize = useChromeSize(44)
  // Shared by both forms of the count: 4 products read "4款" alone, or "4款" followed by the pieces.
  const products = `${totalProducts}款`
  // The amount is compared with undefined and not tested for truth, so a total of 0 is still
  // shown. The badge does the opposite and disappears at 0. The icon size comes from a hook called
  // within the JSX, so it must not move into a conditional part such as the badge. The negated
  // canConfirm drives the disabled state and both dead styles together, so the button never looks
  // usable while it ignores presses.
  return (
    <View style={[dockFooterStyles.dockSurface, { paddingBottom: Math.max(bottom, Spacing.md) }]}>
      <View style={[contentColumn, styles.row]}>
        <TouchArea
          accessibilityLabel={`已选商品，${totalProducts} 款`}
          hitSlop={thumbSlop(cartSize, cartSize)}
          onPress={onCartPress}
          style={[styles.cart, { width: cartSize, height: cartSize }]}
        >
          <AppIcon name="Sales" size={useChromeSize(22)} color={Colors.primary.main} />
          {totalProducts > 0 && (
            <View style={styles.badge}>
              <AppText role="meta" compact style={styles.badgeText}>
                {totalProducts}
              </AppText>
            </View>
          )}
        </TouchArea>
        <View style={styles.totals}>
          {totalAmount !== undefined && (
            <AppText role="title" numberOfLines={1} style={styles.amount}>
              {`¥ ${formatAmountCompact(totalAmount)}`}
            </AppText>
          )}
          <AppText role="label" numberOfLines={1} style={styles.count}>
            {showQuantity ? `${products} ${formatScreenQty(totalQuantity)}件` : products}
          </AppText>
          {unfinishedProducts > 0 && (
            <AppText role="label" numberOfLines={1} style={styles.unfinished}>
              {`${unfinishedProducts}款还没填数量`}
            </AppText>
          )}
        </View>
        <PlatformPressable
          accessibilityLabel="选好了"
          disabled={!canConfirm}
          onPress={onConfirm}
          style={[styles.confirm, footerConfirm, !canConfirm && deadButtonStyles.box]}
        >
          <AppText
            role="action"
            style={[styles.confirmText, !canConfirm && deadButtonStyles.label]}
          >
            选好了
          </AppText>
        </PlatformPressable>
      </View>
    </View>
  )
}

/**
 * The badge is positioned absolutely, overlapping the circle's corner without taking space in it.
 * The totals take the remaining width and may shrink, so long single-line texts are cut before
 * they push the confirm button out.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
  },
  cart: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.primary.light,
  },
  badge: {
    position: 'absolute',
    top: -2,
    right: -4,
    minWidth: 18,
    alignItems: 'center',
    paddingHorizontal: Spacing.xs,
    borderRadius: Radius.round,
    backgroundColor: Colors.danger,
  },
  badgeText: { color: Colors.text.onPrimary, fontWeight: '700' },
  totals: { flex: 1, minWidth: 0 },
  amount: { fontWeight: '700' },
  count: { color: Colors.text.secondary },
  unfinished: { color: Colors.danger },
  confirm: {
    minWidth: 120,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.primary.main,
  },
  confirmText: { color: Colors.text.onPrimary, fontWeight: '600' },
})
