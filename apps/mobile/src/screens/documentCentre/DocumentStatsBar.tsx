/*
 * Shows a document's labelled figures in columns whose layout follows the measured width. The bar
 * measures itself on layout, the width goes into responsiveDocumentStatsRows, and the rows that
 * come back hold positions in items and not the items themselves. Within a column the value may
 * then shrink between a largest and a smallest font size.
 */
import { useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, useWindowDimensions, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import {
  useChromeSize,
  useScaledCompactFontPair,
  useTypeRoleStyle,
} from '../../ui/density/useDensityTokens'
import { FittingText } from '../../ui/text/FittingText'
import { APP_MAX_FONT_SIZE_MULTIPLIER, Colors, Radius, Spacing } from '../../ui/tokens'
import type { DocumentStatsItem } from './cardContent'
import { responsiveDocumentStatsRows, statsColumnWeights } from './statsRows'

interface DocumentStatsBarProps {
  readonly items: readonly DocumentStatsItem[]
  /** For a document that is no longer in force. */
  readonly isFaded: boolean
}

/** The figures of a document side by side, in two rows where they would not fit. */
export function DocumentStatsBar({ items, isFaded }: DocumentStatsBarProps) {
  // Zero until the first layout, so the first render divides the rows without knowing the real
  // width and may be corrected right after.
  const [width, setWidth] = useState(0)
  // Each pair holds the largest and smallest size of a value, scaled from the two numbers given.
  // Primary figures get the bigger pair.
  const primary = useScaledCompactFontPair(17, 11)
  const secondary = useScaledCompactFontPair(15, 10)
  const { fontSize: labelSize } = useTypeRoleStyle('meta')
  const { fontScale } = useWindowDimensions()
  const minHeight = useChromeSize(52)
  // Reckons with the smallest sizes, because a value can still shrink that far before a second row
  // is needed. The font scale is capped at the multiplier the app allows, so a larger system
  // setting does not force a split that the drawn text would not need.
  const rows = responsiveDocumentStatsRows(items, width, {
    primarySize: primary.min,
    secondarySize: secondary.min,
    labelSize,
    fontScale: Math.min(fontScale, APP_MAX_FONT_SIZE_MULTIPLIER),
  })
  // Ignores changes of less than one unit: from 320 to 320.4 nothing happens, from 320 to 321 the
  // rows are worked out again. Without the threshold, rounding in the layout could set off
  // needless renders.
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (Math.abs(layout.width - width) >= 1) setWidth(layout.width)
  }
  return (
    <View onLayout={measure} style={[styles.bar, { minHeight }]}>
      {rows.map((places) => {
        // Weights depend on how many figures share the row, so a row of two is divided by its own
        // count and not by that of the row above.
        const weights = statsColumnWeights(places.length)
        return (
          <View key={places[0]} style={styles.row}>
            {places.map((place, column) => {
              // A place is an index into items, and column is its position within this row;
              // weights go by column. The first place of a row serves as its key, and the label as
              // the key of a column, so labels within a row have to differ.
              const item = items[place]
              if (!item) return null
              // A figure without a colour of its own takes the primary text colour, but isFaded
              // overrides both.
              const { label, value, isPrimary = false, valueColor = Colors.text.primary } = item
              const { max, min } = isPrimary ? primary : secondary
              return (
                <View key={label} style={[styles.column, { flex: weights[column] }]}>
                  <AppText role="meta" numberOfLines={1} style={styles.label}>
                    {label}
                  </AppText>
                  <FittingText
                    adjustsFontSizeToFit
                    maxFontSize={max}
                    minFontSize={min}
                    style={[
                      styles.value,
                      isPrimary && styles.primary,
                      { color: isFaded ? Colors.text.disabled : valueColor },
                    ]}
                  >
                    {value}
                  </FittingText>
                </View>
              )
            })}
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    justifyContent: 'center',
    gap: Spacing.sm,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.small,
    backgroundColor: Colors.background.secondary,
  },
  row: { flexDirection: 'row' },
  // As wide as its share: a text in a centred box has no bounds to fit into.
  column: { minWidth: 0, paddingHorizontal: Spacing.xs },
  label: { marginBottom: Spacing.xxs, color: Colors.text.tertiary, textAlign: 'center' },
  value: { fontWeight: '600', fontVariant: ['tabular-nums'], textAlign: 'center' },
  primary: { fontWeight: '700' },
})
