/*
 * Picks a chart for a series: a line for the kind 'line', upright columns for 'bar' with at least
 * five points, and horizontal bars for what is left. An empty series gets a message in place of a
 * chart.
 */
import type { ChartCardPayload } from '@corvane/shared/ai'
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { fillContinuousDailyPoints } from '../trend'
import { AnalyticsCardFrame } from './AnalyticsCardFrame'
import { HorizontalBarChart, TrendBarChart, TrendLineChart } from './charts'
import type { ShownCard } from './shownCard'

const FEWEST_TREND_BARS = 5

export function ChartCard({ card: { title, payload } }: ShownCard<ChartCardPayload>) {
  const { kind, series, summary, footnote } = payload
  const points = useMemo(() => fillContinuousDailyPoints(series), [series])
  // Counts the filled points and not the entries of the series: if filling turns 3 entries into 7
  // points, they are drawn as columns.
  const isTrend = kind === 'bar' && points.length >= FEWEST_TREND_BARS
  return (
    <AnalyticsCardFrame title={title} summary={summary} footnote={footnote}>
      {series.length === 0 && (
        <AppText role="body" style={styles.empty}>
          该期间暂无数据
        </AppText>
      )}
      {series.length > 0 && kind === 'line' && <TrendLineChart points={points} />}
      {series.length > 0 && isTrend && <TrendBarChart points={points} />}
      {series.length > 0 && kind !== 'line' && !isTrend && <HorizontalBarChart series={series} />}
    </AnalyticsCardFrame>
  )
}

const styles = StyleSheet.create({
  empty: { paddingVertical: Spacing.xl, color: Colors.text.secondary, textAlign: 'center' },
})
