/*
 * Draws one movement of money as a card that can be pressed. The sign of the amount decides the
 * colours and the word in the badge, while the amount itself is written out by the shared
 * formatter. Kind and time stand in the middle, amount and payment method at the right. A footer
 * with the document number and the remark follows only if at least one of them has text.
 */
import { formatLabeledImpactAmount } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import type { AccountMovement } from '../../queries/reports/finance'
import { AppText } from '../../ui/AppText'
import { formatDateTime } from '../../ui/dates'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { MONO_FONT_FAMILY } from '../../ui/typography'
import { getReportPaymentMethodColor } from '../charts/paymentMethodColors'
import { PRESSED_OPACITY, REPORT_DETAIL_CARD_PADDING } from './cardPadding'

/**
 * The row keeps no state: what it shows comes from item, and what a press opens is left to the
 * caller.
 */
export interface AccountFlowDetailRowProps {
  readonly item: AccountMovement
  readonly onPress: () => void
}

/** Money that came in or went out. */
export function AccountFlowDetailRow({ item, onPress }: AccountFlowDetailRowProps) {
  const { amount, typeName, flowDate, paymentMethod, paymentMethodName, referenceNo, remark } = item
  // Zero counts as money that came in. The main shade colours the badge's word and the amount, the
  // light one lies behind the word. An amount of -20 gives the error pair and 支. The badge repeats
  // the test amount >= 0, so both have to change together, or word and colour would disagree.
  const { main, light } = amount >= 0 ? Colors.success : Colors.error
  return (
    <ListItemCard {...REPORT_DETAIL_CARD_PADDING} activeOpacity={PRESSED_OPACITY} onPress={onPress}>
      <View style={styles.row}>
        <View style={[styles.badge, { backgroundColor: light }]}>
          <AppText compact role="label" style={[styles.strong, { color: main }]}>
            {amount >= 0 ? '收' : '支'}
          </AppText>
        </View>
        <View style={styles.kind}>
          <AppText role="title" numberOfLines={1} style={styles.strong}>
            {typeName}
          </AppText>
          <AppText role="meta" style={styles.muted}>
            {formatDateTime(flowDate).slice(YEAR_PREFIX)}
          </AppText>
        </View>
        <View style={styles.money}>
          <AppText role="numeric" style={[styles.strong, { color: main }]}>
            {formatLabeledImpactAmount(amount)}
          </AppText>
          <View style={styles.method}>
            <View
              style={[styles.dot, { backgroundColor: getReportPaymentMethodColor(paymentMethod) }]}
            />
            <AppText role="meta" style={styles.muted}>
              {paymentMethodName}
            </AppText>
          </View>
        </View>
      </View>
      {(referenceNo || remark) && (
        <View style={styles.footer}>
          {referenceNo && (
            <AppText role="meta" numberOfLines={1} style={[styles.muted, styles.number]}>
              单号: {referenceNo}
            </AppText>
          )}
          {remark && (
            <AppText role="meta" numberOfLines={1} style={styles.muted}>
              备注: {remark}
            </AppText>
          )}
        </View>
      )}
    </ListItemCard>
  )
}

/**
 * Only the length matters, which is 5: '2024-03-05 14:20' becomes '03-05 14:20'. It relies on
 * formatDateTime beginning with a year of four digits and one separator; with another format the
 * cut would fall in the wrong place.
 */
const YEAR_PREFIX = '2024-'.length

/**
 * The middle column takes the room that is left and may shrink below the width of its text, so a
 * long kind is cut to one line and the amount keeps its place. The dot's radius is half its side,
 * which makes it a circle.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  badge: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.medium,
  },
  kind: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  strong: { fontWeight: '600' },
  muted: { color: Colors.text.tertiary },
  money: { alignItems: 'flex-end', gap: Spacing.xxs },
  method: { flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  dot: { width: 6, height: 6, borderRadius: 3 },
  footer: {
    gap: Spacing.xxs,
    marginTop: Spacing.md,
    paddingTop: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  number: { fontFamily: MONO_FONT_FAMILY },
})
