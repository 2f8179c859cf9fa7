/** Series as lines, columns and bars. Labels may repeat, so points are told apart by their place. */

import { formatQuantityDisplay } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Polyline, Text as SvgText } from 'react-native-svg'
import { AppText } from '../../ui/AppText'
import { useTypeRoleStyle } from '../../ui/density/useDensityTokens'
import { Colors, Spacing } from '../../ui/tokens'
import {
  buildTrendLinePoints,
  formatTrendAxisLabel,
  formatTrendValue,
  getSparseLabelIndices,
  getTrendBarHeightPercent,
  getTrendChartContentWidth,
  getTrendColumnWidth,
  isDay,
  maxSeriesValue,
  TREND_BAR_PLOT_HEIGHT,
  TREND_CHART_HEIGHT,
  TREND_COLUMN_GAP,
  type TrendPoint,
  tellLabelsApart,
} from '../trend'
import { AnalyticsCardViewport } from './AnalyticsCardViewport'

/**
 * A floor, not a limit: a line of few points is still drawn this wide.
 */
const SMALLEST_LINE_WIDTH = 240
/** Names may be cut, days may not. */
const DAY = '12-31'
const NARROWEST_LABEL = 72
/** A whole date fits, also in the larger letters of tablets. */
const LETTERS_OF_LABEL = 6.5

/**
 * Draws a line with a dot at each point. The steps depend on each other: the letter size gives the
 * width of a step, the steps give the width of the chart, and that width gives the coordinates.
 */
export function TrendLineChart({ points }: { readonly points: readonly TrendPoint[] }) {
  const { fontSize } = useTypeRoleStyle('label')
  // Measured on a day alone, since this chart writes no values next to its points.
  const stepWidth = getTrendColumnWidth([DAY], fontSize)
  // Points that need 180 are spread over 240; points that need 600 get 600, and the viewport
  // scrolls if the card is narrower.
  const width = Math.max(getTrendChartContentWidth(points.length, stepWidth), SMALLEST_LINE_WIDTH)
  const plotted = buildTrendLinePoints(points, width, TREND_CHART_HEIGHT)
  // Holds places, to be compared with the index that map passes below. Points outside the set keep
  // their dot and go without a label.
  const labelled = new Set(getSparseLabelIndices(points.length))
  return (
    <AnalyticsCardViewport contentMinWidth={width} opensAtEnd>
      <Svg width={width} height={TREND_CHART_HEIGHT}>
        <Polyline
          points={plotted.map(({ x, y }) => `${x},${y}`).join(' ')}
          fill="none"
          stroke={Colors.primary.main}
          strokeWidth={2}
        />
        {plotted.map(({ x, y }) => (
          <Circle key={x} cx={x} cy={y} r={3} fill={Colors.primary.main} />
        ))}
        {plotted.map(({ x, point }, place) =>
          labelled.has(place) ? (
            <SvgText
              key={x}
              x={x}
              y={TREND_CHART_HEIGHT - 4}
              fontSize={fontSize}
              fill={Colors.text.secondary}
              textAnchor={anchorOf(place, points.length)}
            >
              {formatTrendAxisLabel(point.label)}
            </SvgText>
          ) : null,
        )}
      </Svg>
    </AnalyticsCardViewport>
  )
}

/** Centred, the first and the last label would be cut. */
function anchorOf(place: number, count: number): 'start' | 'middle' | 'end' {
  // Of seven labels, place 0 starts at its point, place 6 ends at it and 1 to 5 are centred. A
  // single label is first and last at once and counts as first, as this test comes before the
  // other.
  if (place === 0) return 'start'
  return place === count - 1 ? 'end' : 'middle'
}

export function TrendBarChart({ points }: { readonly points: readonly TrendPoint[] }) {
  // Taken once over all values, so that the columns share one scale.
  const most = maxSeriesValue(points.map(({ value }) => value))
  const { fontSize } = useTypeRoleStyle('meta')
  // Formatted as they are shown, because the columns have to fit the text and not the number.
  const values = points.map(({ value }) => formatTrendValue(value))
  // The day is measured along with the values: with '3' and '12' alone, the columns could be too
  // narrow for a date beneath them.
  const columnWidth = getTrendColumnWidth([...values, DAY], fontSize)
  const width = getTrendChartContentWidth(points.length, columnWidth)
  // Opens at the end only if at least one point is a day. Columns of names open at their first,
  // which would otherwise be scrolled out of view.
  return (
    <AnalyticsCardViewport contentMinWidth={width} opensAtEnd={points.some(isDay)}>
      <View style={[styles.columns, { width }]}>
        {points.map(({ label, value }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and points keep their place
          <View key={`${place} ${label}`} style={[styles.column, { width: columnWidth }]}>
            <View style={styles.well}>
              <View style={[styles.rise, { height: getTrendBarHeightPercent(value, most) }]} />
            </View>
            <AppText role="meta" style={styles.columnValue}>
              {formatTrendValue(value)}
            </AppText>
            <AppText role="meta" numberOfLines={1} style={styles.columnLabel}>
              {formatTrendAxisLabel(label)}
            </AppText>
          </View>
        ))}
      </View>
    </AnalyticsCardViewport>
  )
}

/**
 * ChartCard hands over the series as it came, without filled-in days, so there is one bar for each
 * entry.
 */
export function HorizontalBarChart({ series }: { readonly series: readonly TrendPoint[] }) {
  const most = maxSeriesValue(series.map(({ value }) => value))
  const { fontSize } = useTypeRoleStyle('meta')
  // Grows with the letters but never falls below 72: a font size of 10 would give 65 and gets 72,
  // while 14 gives 91.
  const labelWidth = Math.max(NARROWEST_LABEL, fontSize * LETTERS_OF_LABEL)
  // Takes all labels together, since a label can only be told apart by comparing it with the
  // others. The result is read by place and so has to keep the order and number of the series.
  const labels = tellLabelsApart(series.map(({ label }) => label))
  // A bar's width is its share of the greatest value, but at least 8% so that small values stay
  // visible. With a greatest value of 200, 50 gives 25%, while 4 would give 2% and is raised to
  // 8%, as is 0.
  return (
    <View style={styles.bars}>
      {series.map(({ label, value }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and entries keep their place
        <View key={`${place} ${label}`} style={styles.bar}>
          <AppText role="meta" numberOfLines={2} style={[styles.barLabel, { width: labelWidth }]}>
            {labels[place]}
          </AppText>
          <View style={styles.track}>
            <View style={[styles.fill, { width: `${Math.max(8, (value / most) * 100)}%` }]} />
          </View>
          <AppText role="meta" style={styles.barValue}>
            {formatQuantityDisplay(value, { grouping: true })}
          </AppText>
        </View>
      ))}
    </View>
  )
}

/**
 * The well has a fixed height for the rise to take its share of, and flex-end makes it stand on
 * the bottom. Hidden overflow in the well and the track cuts the coloured part to their round
 * corners.
 */
const styles = StyleSheet.create({
  columns: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: TREND_COLUMN_GAP,
    minHeight: 120,
  },
  column: { alignItems: 'center', gap: Spacing.xs },
  well: {
    width: '100%',
    height: TREND_BAR_PLOT_HEIGHT,
    justifyContent: 'flex-end',
    borderRadius: 6,
    backgroundColor: Colors.background.secondary,
    overflow: 'hidden',
  },
  rise: { width: '100%', borderRadius: 6, backgroundColor: Colors.primary.main },
  columnValue: { fontWeight: '600', textAlign: 'center' },
  columnLabel: {
    width: '100%',
    color: Colors.text.secondary,
    textAlign: 'center',
  },
  bars: { gap: Spacing.sm },
  bar: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  barLabel: { color: Colors.text.secondary },
  track: {
    flex: 1,
    height: 10,
    borderRadius: 5,
    backgroundColor: Colors.background.secondary,
    overflow: 'hidden',
  },
  fill: { height: '100%', borderRadius: 5, backgroundColor: Colors.primary.main },
  barValue: { minWidth: 48, fontWeight: '600', textAlign: 'right' },
})
