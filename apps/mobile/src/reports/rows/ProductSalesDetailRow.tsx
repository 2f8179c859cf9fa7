import { UNCATEGORIZED_CATEGORY_NAME } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import {
  REPORT_METRIC_VALUE_MAX_LINES,
  type ReportMetric,
  reportMetricColumnLayout,
} from '../reportMetric'
import { PRESSED_OPACITY, REPORT_RANKING_CARD_PADDING } from './cardPadding'
import { RankBadge } from './RankBadge'
import { RowBadge } from './RowBadge'

export interface ProductSalesDetailRowProps {
  readonly rank: number
  readonly productCode: string
  /**
   * Left out, empty or only blanks all lead to the name for uncategorized products.
   */
  readonly categoryName?: string | undefined
  /**
   * The order matters: with four or more metrics the width goes by position, and the first column
   * is the narrowest. The label is the React key.
   */
  readonly metrics: readonly ReportMetric[]
  readonly onPress: () => void
  readonly testID?: string | undefined
}

export function ProductSalesDetailRow({
  rank,
  productCode,
  categoryName = '',
  metrics,
  onPress,
  testID = 'product-sales-row',
}: ProductSalesDetailRowProps) {
  // One gloss is enough to reserve its line in every column. If the first of three metrics has a
  // gloss and the others don't, those two get an empty view of at least 14 with the same top
  // margin of 2, so the columns stay about equally high. An empty text counts as no gloss.
  const hasGloss = metrics.some(({ gloss }) => gloss)
  return (
    <ListItemCard
      {...REPORT_RANKING_CARD_PADDING}
      activeOpacity={PRESSED_OPACITY}
      onPress={onPress}
      testID={testID}
    >
      <View style={styles.heading}>
        <View style={styles.rank}>
          <RankBadge rank={rank} />
        </View>
        <AppText role="body" numberOfLines={1} style={styles.code}>
          {formatIdentifierCodeForDisplay(productCode) || '无款号'}
        </AppText>
        <RowBadge text={categoryName.trim() || UNCATEGORIZED_CATEGORY_NAME} />
      </View>
      <View style={styles.metrics}>
        {metrics.map(({ label, value, gloss, align = 'left' }, index) => {
          // With the default testID the first value is 'product-sales-row-metric-0-value', so
          // reordering the metrics moves the ids too.
          const ids = `${testID}-metric-${index}`
          // The value fills the whole column, so alignItems can't move its text; that's why
          // textAlign is set from the same align.
          return (
            <View
              key={label}
              testID={`${ids}-column`}
              style={reportMetricColumnLayout(align, index, metrics.length)}
            >
              <AppText role="meta" style={styles.label}>
                {label}
              </AppText>
              <AppText
                role="numeric"
                numberOfLines={REPORT_METRIC_VALUE_MAX_LINES}
                testID={`${ids}-value`}
                style={[styles.value, { textAlign: align }]}
              >
                {value}
              </AppText>
              {gloss && (
                <AppText
                  role="meta"
                  testID={`${ids}-gloss`}
                  style={[styles.gloss, { textAlign: align }]}
                >
                  {gloss}
                </AppText>
              )}
              {hasGloss && !gloss && (
                <View testID={`${ids}-gloss-placeholder`} style={styles.noGloss} />
              )}
            </View>
          )
        })}
        <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />
      </View>
    </ListItemCard>
  )
}

/**
 * The rank column is 24 wide, a little more than the medal's 22, so the codes begin at the same
 * place with or without a medal.
 */
const styles = StyleSheet.create({
  heading: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  rank: { width: 24, alignItems: 'center' },
  code: { flex: 1, fontWeight: '600' },
  metrics: { flexDirection: 'row', columnGap: 4, marginTop: 12 },
  label: { marginBottom: 4, color: Colors.text.tertiary },
  value: { width: '100%', fontWeight: '600' },
  gloss: { marginTop: 2, color: Colors.text.tertiary },
  noGloss: { minHeight: 14, marginTop: 2 },
})
