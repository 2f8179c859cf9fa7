/*
 * Draws one figure of a report as a small card with a colored bar, a label and a value that
 * shrinks to fit. The value is turned into text by the formatter of its type, unless the caller
 * supplies the text. StatCardGrid only wraps and spaces its children; that two of them fit in a
 * row comes from the width of the card itself.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { FittingText } from '../text/FittingText'
import { Colors, Radius, Shadows, Spacing } from '../tokens'

export interface StatCardProps {
  readonly label: string
  /**
   * Required even with a displayValue, but then it is neither formatted nor shown.
   */
  readonly value: number
  /** In place of the value, such as a mask. */
  readonly displayValue?: string | undefined
  /**
   * Picks the formatter. The default of displayValue reads it, so it has to be destructured before
   * displayValue.
   */
  readonly valueType?: 'currency' | 'percent' | 'number' | undefined
  /** Behind the value, such as a unit. */
  readonly suffix?: string | undefined
  /** Of the bar at the left. */
  readonly color?: string | undefined
}

/** One figure of a report. */
export function StatCard({
  label,
  value,
  valueType = 'currency',
  displayValue = VALUE_TEXTS[valueType](value),
  suffix,
  color = Colors.primary.main,
}: StatCardProps) {
  // The display size of the current density is the upper bound, and the lower bound is derived
  // from it.
  const { fontSize } = useTypeRoleStyle('display')
  return (
    <View style={styles.card}>
      <View style={[styles.bar, { backgroundColor: color }]} />
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      <View testID="stat-card-value-row" style={styles.valueRow}>
        <FittingText
          hugsText
          adjustsFontSizeToFit
          maxFontSize={fontSize}
          minFontSize={fontSize * SMALLEST_SCALE}
          minimumFontScale={SMALLEST_SCALE_OF_ALL}
          testID="stat-card-value"
          style={styles.value}
        >
          {displayValue}
        </FittingText>
        {suffix && (
          <AppText role="label" testID="stat-card-suffix" style={styles.suffix}>
            {suffix}
          </AppText>
        )}
      </View>
    </View>
  )
}

/** Two to a row. */
export function StatCardGrid({ children }: { readonly children: ReactNode }) {
  return <View style={styles.grid}>{children}</View>
}

/**
 * A share of the display size: at 30 points the minFontSize is 21, while the scale of 0.4 below
 * would correspond to 12.
 */
const SMALLEST_SCALE = 0.7
/** A figure of millions rather becomes small than loses its last digits. */
const SMALLEST_SCALE_OF_ALL = 0.4
/**
 * Also added to the left padding of the card: the bar is positioned absolutely and takes no room,
 * so the text would otherwise come closer to it.
 */
const BAR_WIDTH = 3

const VALUE_TEXTS = {
  currency: (value: number) => formatCurrencyCompact(value, { grouping: true }),
  // Expects a value that is already in percent: 12.5 becomes "12.50%".
  percent: (value: number) => `${value.toFixed(2)}%`,
  // Separators follow the locale of the device; in US English 1234.5 becomes "1,234.5".
  number: (value: number) => value.toLocaleString(),
} as const

/**
 * Two cards of 48 percent leave 4 percent between them, and a third one wraps. A last card without
 * a partner keeps its width and stays at the left.
 */
const styles = StyleSheet.create({
  grid: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    rowGap: 10,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
  },
  card: {
    width: '48%',
    gap: Spacing.xs,
    paddingVertical: Spacing.md,
    paddingLeft: Spacing.md + BAR_WIDTH,
    paddingRight: Spacing.sm,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  bar: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: 0,
    width: BAR_WIDTH,
    borderTopLeftRadius: Radius.item,
    borderBottomLeftRadius: Radius.item,
  },
  label: { color: Colors.text.secondary, fontWeight: '500' },
  valueRow: { flexDirection: 'row', alignItems: 'baseline', gap: Spacing.xxs },
  value: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  suffix: { flexShrink: 0, color: Colors.text.secondary },
})
