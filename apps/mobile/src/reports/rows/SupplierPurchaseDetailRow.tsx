/*
 * Draws one supplier of the purchase ranking in a single line: rank, name with the number of
 * documents, net amount and net quantity. The amount goes through the purchase formatter with the
 * user's right to see prices. The card has the padding of the detail rows, though it begins with a
 * rank.
 */
import type { SupplierPurchaseRow } from '@corvane/shared/ledger'
import { StyleSheet, View } from 'react-native'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import { AppText } from '../../ui/AppText'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Spacing } from '../../ui/tokens'
import { formatPurchaseReportAmount } from '../formatMetrics'
import { PRESSED_OPACITY, REPORT_DETAIL_CARD_PADDING } from './cardPadding'
import { RankBadge } from './RankBadge'
import { RowFigure } from './RowFigure'

export interface SupplierPurchaseDetailRowProps {
  readonly item: SupplierPurchaseRow
  /**
   * Counted from 1, as RankBadge looks up its medals by it.
   */
  readonly rank: number
  /**
   * Concerns the amount alone; the number of documents and the quantity are shown without it.
   */
  readonly canViewPurchasePrice: boolean
  readonly onPress: () => void
}

export function SupplierPurchaseDetailRow({
  item: { supplierName, orderCount, purchaseAmount, purchaseQuantity },
  rank,
  canViewPurchasePrice,
  onPress,
}: SupplierPurchaseDetailRowProps) {
  return (
    <ListItemCard {...REPORT_DETAIL_CARD_PADDING} activeOpacity={PRESSED_OPACITY} onPress={onPress}>
      <View style={styles.row}>
        <View style={styles.rank}>
          <RankBadge rank={rank} />
        </View>
        <View style={styles.supplier}>
          <AppText role="body" numberOfLines={1}>
            {supplierName}
          </AppText>
          <AppText role="meta" style={styles.muted}>
            {orderCount}单
          </AppText>
        </View>
        <RowFigure
          style={styles.figure}
          label={reportMetricLabels.supplierNetPurchaseAmount}
          value={formatPurchaseReportAmount(purchaseAmount, canViewPurchasePrice)}
        />
        <RowFigure
          style={styles.figure}
          label={reportMetricLabels.supplierNetPurchaseQuantity}
          value={String(purchaseQuantity)}
        />
      </View>
    </ListItemCard>
  )
}

/**
 * The rank column has a fixed width, so the names line up with or without a medal. The figures are
 * at least 50 wide and grow with their text to the left, their right edges being aligned; the
 * supplier gives way and its name is cut to one line.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  rank: { width: 28, alignItems: 'center' },
  supplier: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  muted: { color: Colors.text.tertiary },
  figure: { minWidth: 50, alignItems: 'flex-end', gap: Spacing.xxs },
})
