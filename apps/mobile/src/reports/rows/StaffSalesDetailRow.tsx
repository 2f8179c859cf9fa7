/*
 * Draws one clerk of the sales ranking as a card: rank and name on top, the number of documents
 * and the amount below. The row doesn't sort or count; rank and figures come from the caller.
 * Whether it can be opened depends on onPress alone.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import type { StaffSales } from '../../queries/reports/staffSales'
import { AppText } from '../../ui/AppText'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { PRESSED_OPACITY, REPORT_RANKING_CARD_PADDING } from './cardPadding'
import { RankBadge } from './RankBadge'
import { RowFigure } from './RowFigure'

export interface StaffSalesDetailRowProps {
  readonly item: StaffSales
  /**
   * It also decides on the arrow at the right, so a row that leads nowhere doesn't look as if it
   * did.
   */
  readonly rank: number
  /** Undefined where the documents are not the user's to see, or nobody's. */
  readonly onPress: (() => void) | undefined
  readonly testID?: string | undefined
}

export function StaffSalesDetailRow({ item, rank, onPress, testID }: StaffSalesDetailRowProps) {
  // The count becomes text with String, as RowFigure takes only texts, and the amount is written
  // with grouped digits.
  const { staffName, orderCount, salesAmount } = item
  return (
    <ListItemCard
      {...REPORT_RANKING_CARD_PADDING}
      activeOpacity={PRESSED_OPACITY}
      onPress={onPress}
      testID={testID}
    >
      <View style={styles.heading}>
        <RankBadge rank={rank} />
        <AppText role="body" numberOfLines={1} style={styles.name}>
          {staffName}
        </AppText>
        {onPress && <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />}
      </View>
      <View style={styles.figures}>
        <RowFigure style={styles.figure} label="单数" value={String(orderCount)} />
        <RowFigure
          style={styles.figure}
          label={reportMetricLabels.staffPerformanceAmount}
          value={formatCurrencyCompact(salesAmount, { grouping: true })}
        />
      </View>
    </ListItemCard>
  )
}

/**
 * Both figures take an equal share of the width, so they begin at the same places on each card,
 * whatever the length of the numbers.
 */
const styles = StyleSheet.create({
  heading: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  name: { flex: 1, fontWeight: '600' },
  figures: { flexDirection: 'row', gap: Spacing.lg, marginTop: Spacing.md },
  figure: { flex: 1, gap: Spacing.xs },
})
