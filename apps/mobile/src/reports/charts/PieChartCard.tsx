/*
 * Draws a card with a ring of the shares, the total beside it and a legend line for each slice
 * drawn. drawnSlices first drops values of zero or less and settles the colours; ring and legend
 * both use its result, so their colours match. If nothing is left, a round placeholder takes the
 * ring's place and the total reads as zero.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { AppText } from '../../ui/AppText'
import { FigureText } from '../../ui/text/FigureText'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import {
  type ChartSlice,
  type ColoredSlice,
  donutArcs,
  donutStrokeWidth,
  drawnSlices,
} from './donut'

export interface PieChartCardProps {
  readonly title: string
  /**
   * Shown as given, not summed from the slices: for 3 and -2 a caller may pass 1, while ring and
   * legend know only the 3.
   */
  readonly totalValue: number
  /**
   * The labels have to differ, as they are the keys of the legend lines.
   */
  readonly data: readonly ChartSlice[]
  /**
   * Colours the total and nothing else; without slices it has no effect.
   */
  readonly isIncome?: boolean | undefined
  /** Under the title, over the whole width. */
  readonly headerRight?: ReactNode
}

/** The shares of a total. */
export function PieChartCard({
  title,
  totalValue,
  data,
  isIncome = true,
  headerRight,
}: PieChartCardProps) {
  const slices = drawnSlices(data)
  const hasSlices = slices.length > 0
  return (
    <View style={styles.card}>
      <AppText role="body" style={styles.title}>
        {title}
      </AppText>
      {headerRight}
      <View style={styles.row}>
        {hasSlices ? (
          <DonutChart size={SIZE} data={slices} />
        ) : (
          <View style={styles.placeholder}>
            <AppText role="label" style={styles.muted}>
              暂无数据
            </AppText>
          </View>
        )}
        <View style={styles.figures}>
          <FigureText role="display" style={[styles.total, hasSlices && isIncome && styles.income]}>
            {formatYuan(hasSlices ? totalValue : 0)}
          </FigureText>
          {slices.map((slice) => (
            <LegendLine key={slice.label} {...slice} />
          ))}
        </View>
      </View>
    </View>
  )
}

/**
 * An arc is an open path drawn by its stroke alone; a fill would colour the area between the arc
 * and the line that joins its ends.
 */
function DonutChart({
  size,
  data,
}: {
  readonly size: number
  readonly data: readonly ColoredSlice[]
}) {
  // donutArcs takes its radius from the same function, so the stroke just reaches the edge of the
  // Svg: at size 100 it is 17.5 wide around radius 41.25, and 41.25 + 8.75 = 50.
  const strokeWidth = donutStrokeWidth(size)
  return (
    <Svg width={size} height={size}>
      {donutArcs(data, size).map(({ path, color }) => (
        <Path key={path} d={path} fill="none" stroke={color} strokeWidth={strokeWidth} />
      ))}
    </Svg>
  )
}

function LegendLine({ label, value, color }: ColoredSlice) {
  return (
    <View style={styles.line}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <AppText role="label" numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
      <AppText role="label" style={styles.value}>
        {formatYuan(value)}
      </AppText>
    </View>
  )
}

function formatYuan(value: number): string {
  return formatCurrencyCompact(value, { grouping: true })
}

/**
 * Shared by ring and placeholder, so the figures beside them keep their place when data arrives.
 */
const SIZE = 100

const styles = StyleSheet.create({
  card: {
    gap: Spacing.md,
    marginHorizontal: Spacing.lg,
    marginTop: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  title: { fontWeight: '600' },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.lg },
  placeholder: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    backgroundColor: Colors.background.secondary,
  },
  muted: { color: Colors.text.secondary },
  figures: { flex: 1, minWidth: 0, gap: Spacing.xs },
  total: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  income: { color: Colors.success.main },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  label: { flex: 1, color: Colors.text.secondary },
  value: { fontVariant: ['tabular-nums'] },
})
