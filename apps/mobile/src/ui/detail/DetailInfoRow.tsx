/*
 * Draws one line of a detail page, with the label at the left and the value at the right. Strings
 * and numbers go through FittingText, which may shrink them between two font sizes; other nodes
 * are placed in a plain box at the right end. The divider follows the row as a sibling, so the
 * row's padding stays above it.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native'
import { AppText } from '../AppText'
import { useScaledCompactFontPair } from '../density/useDensityTokens'
import { FittingText } from '../text/FittingText'
import { Colors, Spacing } from '../tokens'

export interface DetailInfoRowProps {
  readonly label: string
  /** A text, or a badge or the like that is drawn as it is. */
  readonly value: ReactNode
  /**
   * Colors text values only; a drawn node brings its own colors. A color in valueStyle wins,
   * because that style is applied later.
   */
  readonly valueColor?: string | undefined
  readonly showDivider?: boolean | undefined
  readonly valueStyle?: StyleProp<TextStyle>
  /**
   * Works as a switch: 1 leaves wrapping off, another number turns it on.
   */
  readonly valueNumberOfLines?: number | undefined
}

export function DetailInfoRow({
  label,
  value,
  valueColor = Colors.text.primary,
  showDivider = false,
  valueStyle,
  valueNumberOfLines = 1,
}: DetailInfoRowProps) {
  // The largest and the smallest size of the value, 15 and 11 before scaling.
  const fonts = useScaledCompactFontPair(15, 11)
  return (
    <>
      <View style={styles.row}>
        <AppText role="body" style={styles.label}>
          {label}
        </AppText>
        {typeof value === 'string' || typeof value === 'number' ? (
          <FittingText
            maxFontSize={fonts.max}
            minFontSize={fonts.min}
            adjustsFontSizeToFit
            allowWrapOnTruncation={valueNumberOfLines !== 1}
            containerStyle={[styles.value, valueStyle]}
            style={[styles.valueText, { color: valueColor }, valueStyle]}
          >
            {String(value)}
          </FittingText>
        ) : (
          <View style={[styles.value, styles.drawnValue, valueStyle]}>{value}</View>
        )}
      </View>
      {showDivider && <View style={styles.divider} />}
    </>
  )
}

/**
 * With 1 to 2.2 parts the label gets about 31 percent of the free width and the value about 69.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingVertical: Spacing.sm },
  label: { flex: 1, marginRight: Spacing.md, color: Colors.text.secondary },
  value: { flex: 2.2, minWidth: 0 },
  drawnValue: { alignItems: 'flex-end' },
  valueText: { fontWeight: '600', fontVariant: ['tabular-nums'], textAlign: 'right' },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: Colors.border.light },
})
