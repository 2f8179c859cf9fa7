/*
 * Draws one purchase document as a card: supplier on top, number and date below, and four figures
 * in an OrderStats bar. The amounts go through the purchase formatter together with the user's
 * right to see prices.
 */
import { StyleSheet, View } from 'react-native'
import type { PurchaseReportOrder } from '../../queries/reports/purchases'
import { AppText } from '../../ui/AppText'
import { BillNoDateMetaRow } from '../../ui/detail/BillNoDateMetaRow'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Spacing } from '../../ui/tokens'
import { formatPurchaseReportAmount } from '../formatMetrics'
import { PRESSED_OPACITY, REPORT_DETAIL_CARD_PADDING } from './cardPadding'
import { OrderStats } from './OrderStats'
import { RowBadge } from './RowBadge'

export interface PurchaseReportOrderRowProps {
  readonly item: PurchaseReportOrder
  /**
   * Goes along with the total, the paid and the owed amount. The quantity isn't a price and is
   * shown either way.
   */
  readonly canViewPurchasePrice: boolean
  readonly onPress: () => void
}

export function PurchaseReportOrderRow({
  item,
  canViewPurchasePrice,
  onPress,
}: PurchaseReportOrderRowProps) {
  const { supplierName, billNo, billDate, totalAmount, totalQuantity, paidAmount, owedAmount } =
    item
  // Binds the right once, so each amount below is formatted under the same rule. An amount added
  // later should go through it too, not straight to a currency formatter.
  const amount = (value: number) => formatPurchaseReportAmount(value, canViewPurchasePrice)
  return (
    <ListItemCard {...REPORT_DETAIL_CARD_PADDING} activeOpacity={PRESSED_OPACITY} onPress={onPress}>
      <View style={styles.heading}>
        <RowBadge text="供" />
        <AppText role="title" numberOfLines={1} style={styles.name}>
          {supplierName}
        </AppText>
      </View>
      <BillNoDateMetaRow billNo={billNo} date={billDate} />
      <OrderStats
        stats={[
          { label: '采购额', value: amount(totalAmount) },
          { label: '数量', value: `${totalQuantity}件` },
          { label: '已付', value: amount(paidAmount) },
          {
            label: '欠款',
            value: amount(owedAmount),
            color: owedAmount > 0 ? Colors.error.main : undefined,
          },
        ]}
      />
    </ListItemCard>
  )
}

/**
 * The name takes the room beside the badge, which doesn't shrink, so a long supplier name is cut
 * to one line.
 */
const styles = StyleSheet.create({
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    marginBottom: Spacing.xs,
  },
  name: { flex: 1, fontWeight: '600' },
})
