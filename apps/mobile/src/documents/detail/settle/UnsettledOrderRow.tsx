/*
 * Draws one order of the picker as a checkbox row: number, date and a second line on the left,
 * open and total amount on the right. The row holds no state; the parent says whether it is chosen
 * and reacts to the press. Labels and second line are passed in, so the same row serves sales,
 * purchases and exchanges.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { formatDate } from '../../../ui/dates'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'

/**
 * The least that a row needs of an order. Anything else that an order has is reached through
 * secondaryLine, which gets the whole object.
 */
interface OrderShown {
  readonly billNo: string
  /**
   * Has to be text that the Date constructor can read, such as an ISO string.
   */
  readonly billDate: string
  readonly finalAmount: number
  readonly unpaidAmount: number
}

export interface UnsettledOrderRowTexts<Order> {
  /**
   * May return an empty text. The filter then leaves it out together with its separator, so the
   * date stands alone without a trailing dot.
   */
  readonly secondaryLine: (order: Order) => string
  readonly amountLabelTotal: string
  readonly amountLabelUnpaid: string
}

interface UnsettledOrderRowProps<Order> extends UnsettledOrderRowTexts<Order> {
  readonly order: Order
  /**
   * Sets the icon, its colour and aria-checked alike, so what is seen and what is announced agree.
   */
  readonly isChosen: boolean
  readonly onPress: () => void
}

export function UnsettledOrderRow<Order extends OrderShown>({
  order,
  isChosen,
  onPress,
  secondaryLine,
  amountLabelTotal,
  amountLabelUnpaid,
}: UnsettledOrderRowProps<Order>) {
  const { billNo, billDate, finalAmount, unpaidAmount } = order
  // The aria-label stands in for the texts inside when a screen reader announces the row. It names
  // the number and the open amount; date, second line and total are not in it. A long number is
  // cut in the middle, so that both its beginning and its end stay visible.
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChosen}
      aria-label={`${billNo} ${amountLabelUnpaid} ${formatCurrencyCompact(unpaidAmount)}`}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <AppIcon
        name={isChosen ? 'checkbox-marked' : 'checkbox-blank-outline'}
        size={24}
        color={isChosen ? Colors.primary.main : Colors.text.tertiary}
      />
      <View style={styles.words}>
        <AppText role="body" numberOfLines={1} ellipsizeMode="middle" style={styles.billNo}>
          {billNo}
        </AppText>
        <AppText role="label" numberOfLines={1} style={styles.muted}>
          {[formatDate(new Date(billDate)), secondaryLine(order)].filter(Boolean).join(' · ')}
        </AppText>
      </View>
      <View style={styles.amounts}>
        <AppText role="body" style={styles.unpaid}>
          {`${amountLabelUnpaid} ${formatCurrencyCompact(unpaidAmount)}`}
        </AppText>
        <AppText role="label" style={styles.muted}>
          {`${amountLabelTotal} ${formatCurrencyCompact(finalAmount)}`}
        </AppText>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  pressed: { backgroundColor: Colors.background.secondary },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  billNo: { fontWeight: '600' },
  muted: { color: Colors.text.secondary, fontVariant: ['tabular-nums'] },
  amounts: { alignItems: 'flex-end', gap: Spacing.xxs },
  unpaid: { color: Colors.danger, fontWeight: '700', fontVariant: ['tabular-nums'] },
})
