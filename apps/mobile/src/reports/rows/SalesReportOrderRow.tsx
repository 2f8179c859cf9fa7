/*
 * Draws one document of a clerk as a card: badges and customer on top, number and date below, then
 * the amount, the cost and the profit. The type of the document decides whether the badge and the
 * summary of pieces for an exchange appear, and how the amount is labelled. Cost and profit pass
 * through a mask that depends on the user's right, while the amount is shown to whoever sees the
 * row.
 */
import { formatCurrencyCompact, formatSalesExchangePieceSummary } from '@corvane/shared/money'
import { formatSensitiveValue } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import type { StaffDocument } from '../../queries/reports/staffDocuments'
import { AppText } from '../../ui/AppText'
import { BillNoDateMetaRow } from '../../ui/detail/BillNoDateMetaRow'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Spacing } from '../../ui/tokens'
import { PRESSED_OPACITY, REPORT_DETAIL_CARD_PADDING } from './cardPadding'
import { OrderStats } from './OrderStats'
import { RowBadge } from './RowBadge'

export interface SalesReportOrderRowProps {
  readonly item: StaffDocument
  /**
   * Covers the cost as well as the profit, because either one gives away the other: an amount of
   * 100 and a cost of 60 tell a profit of 40.
   */
  readonly canViewProfit: boolean
  readonly onPress: () => void
  readonly testID?: string | undefined
}

/** A sale, or goods returned and exchanged. */
export function SalesReportOrderRow({
  item,
  canViewProfit,
  onPress,
  testID,
}: SalesReportOrderRowProps) {
  // Any customerType other than 'member' gets the badge for walk-in customers. exchangePieces may
  // be absent even on an exchange, and then the line of pieces is left out.
  const { customerName, customerType, billNo, billDate, exchangePieces } = item
  const { salesAmount, costAmount, profit } = item
  // Switches three things together: the extra badge, the line of pieces and the label of the first
  // figure.
  const isExchange = item.documentType === 'sales_exchange'
  // Used for both cost and profit. The profit's colour needs the same right, since green on a
  // masked value would tell that it is above 0. A profit of 0 or a loss keeps the normal colour.
  const mask = (value: number) =>
    formatSensitiveValue({ kind: 'currency', allowed: canViewProfit, value })
  return (
    <ListItemCard
      {...REPORT_DETAIL_CARD_PADDING}
      activeOpacity={PRESSED_OPACITY}
      onPress={onPress}
      testID={testID}
    >
      <View style={styles.heading}>
        {isExchange && (
          <RowBadge
            text="退换货"
            color={Colors.warning.main}
            backgroundColor={Colors.warning.light}
          />
        )}
        {customerType === 'member' ? (
          <RowBadge text="会员" />
        ) : (
          <RowBadge
            text="散客"
            color={Colors.text.secondary}
            backgroundColor={Colors.background.secondary}
          />
        )}
        <AppText role="title" numberOfLines={1} style={styles.name}>
          {customerName}
        </AppText>
      </View>
      <BillNoDateMetaRow billNo={billNo} date={billDate} />
      {isExchange && exchangePieces && (
        <AppText role="label" style={styles.pieces}>
          {formatSalesExchangePieceSummary(exchangePieces)}
        </AppText>
      )}
      <OrderStats
        stats={[
          {
            label: isExchange
              ? reportMetricLabels.staffPerformanceAmount
              : reportMetricLabels.salesOrderAmount,
            value: formatCurrencyCompact(salesAmount, { grouping: true }),
          },
          { label: '商品成本', value: mask(costAmount) },
          {
            label: '毛利',
            value: mask(profit),
            color: canViewProfit && profit > 0 ? Colors.success.main : undefined,
          },
        ]}
      />
    </ListItemCard>
  )
}

/**
 * The badges keep their size and the name gets what is left, so with two badges a long name is cut
 * sooner.
 */
const styles = StyleSheet.create({
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    marginBottom: Spacing.xs,
  },
  name: { flex: 1, fontWeight: '600' },
  pieces: { marginTop: Spacing.xs, color: Colors.text.secondary },
})
