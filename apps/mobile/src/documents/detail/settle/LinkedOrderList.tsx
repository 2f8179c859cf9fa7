/*
 * Shows the documents already linked to a receipt or payment in a bordered box that scrolls within
 * itself, under a tip about swiping. Each order becomes a Row inside a SwipeableRow, and removing
 * one only reports its id through onRemove. The list keeps no state, so a row goes away when the
 * parent passes orders without it.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { ScrollView, StyleSheet, View } from 'react-native'
import { SwipeDeleteTipBanner } from '../../../cart/ui/list/tips'
import { AppText } from '../../../ui/AppText'
import { formatDate, safeToDate } from '../../../ui/dates'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { SwipeableRow } from './SwipeableRow'

export interface LinkedOrder {
  /**
   * Serves as React key, as the row's resetKey and as the end of its testID, so it has to be
   * unique within the list.
   */
  readonly id: string
  readonly billNo: string
  /**
   * Goes through safeToDate before it is shown; when that gives nothing, the row has its number
   * without a date.
   */
  readonly billDate?: Date | number | string | undefined
  readonly unpaidAmount: number
}

export interface LinkedOrderListProps {
  readonly orders: readonly LinkedOrder[]
  /** Before each amount. */
  readonly amountLabel: string
  readonly testID: string
  readonly rowTestIDPrefix: string
  readonly tipScene: string
  readonly onRemove: (id: string) => void
}

/**
 * Decides only when the scroll indicator appears: three orders show none, four do. What limits the
 * visible height is maxHeight in the list style, so a change to one calls for a look at the other.
 */
const MOST_IN_SIGHT = 3

/** The documents that a receipt or payment settles. */
export function LinkedOrderList({
  orders,
  amountLabel,
  testID,
  rowTestIDPrefix,
  tipScene,
  onRemove,
}: LinkedOrderListProps) {
  // Without orders the tip about swiping goes too, since there would be no row to swipe.
  if (orders.length === 0) return null
  // The list has its own scrolling, and nestedScrollEnabled lets it work inside another scroll
  // view on Android. With taps "handled", a press on a row's remove button counts even while the
  // keyboard is open, instead of just closing the keyboard.
  return (
    <View testID={testID}>
      <SwipeDeleteTipBanner scene={tipScene} />
      <ScrollView
        nestedScrollEnabled
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={orders.length > MOST_IN_SIGHT}
        style={styles.list}
      >
        {orders.map((order, index) => (
          <SwipeableRow
            key={order.id}
            resetKey={order.id}
            actionLabel="移除"
            onDelete={() => onRemove(order.id)}
            testID={`${rowTestIDPrefix}-${order.id}`}
          >
            <Row {...order} amountLabel={amountLabel} isFirst={index === 0} />
          </SwipeableRow>
        ))}
      </ScrollView>
    </View>
  )
}

/**
 * The first row draws no line above itself, because the box's own border is already there.
 */
function Row({
  billNo,
  billDate,
  unpaidAmount,
  amountLabel,
  isFirst,
}: LinkedOrder & { readonly amountLabel: string; readonly isFirst: boolean }) {
  const date = safeToDate(billDate)
  return (
    <View style={[styles.row, !isFirst && styles.separated]}>
      <View style={styles.firstLine}>
        <AppText role="body" numberOfLines={1} ellipsizeMode="middle" style={styles.billNo}>
          {billNo}
        </AppText>
        {date && (
          <AppText role="label" style={styles.date}>
            {formatDate(date)}
          </AppText>
        )}
      </View>
      <AppText role="body" style={styles.amount}>
        {`${amountLabel} ${formatCurrencyCompact(unpaidAmount)}`}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  list: {
    maxHeight: 184,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.input,
  },
  row: {
    gap: Spacing.xxs,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    backgroundColor: Colors.background.primary,
  },
  separated: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: Colors.border.light },
  firstLine: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  billNo: { flex: 1, fontWeight: '700' },
  date: { color: Colors.text.tertiary, fontVariant: ['tabular-nums'] },
  amount: { color: Colors.primary.main, fontWeight: '700', fontVariant: ['tabular-nums'] },
})
