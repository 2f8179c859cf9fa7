/*
 * Draws one row with a document's date, a divider and its number. The date goes through safeToDate
 * and then the chosen formatter, and the number through FittingText, whose bounds follow the
 * density around the row.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { formatDate, formatDateTime, safeToDate } from '../dates'
import { useScaledCompactFontPair } from '../density/useDensityTokens'
import { FittingText } from '../text/FittingText'
import { Colors, Spacing } from '../tokens'

export interface BillNoDateMetaRowProps {
  readonly billNo: string
  readonly date: Date | number | string
  readonly dateFormat?: 'date' | 'datetime' | undefined
  readonly style?: StyleProp<ViewStyle>
  /**
   * Goes to the row itself; the number gets it with a suffix, so `row` gives `row-bill-fit`.
   * Without it neither has one.
   */
  readonly testID?: string | undefined
}

/** When a document was made and its number. The number shrinks before the date does. */
export function BillNoDateMetaRow({
  billNo,
  date,
  dateFormat = 'datetime',
  style,
  testID,
}: BillNoDateMetaRowProps) {
  // The number is drawn between these: 13 down to 9 on a phone, 21 down to 14 in comfortable.
  const fonts = useScaledCompactFontPair(13, 9)
  // Only 'date' leaves out the time.
  const format = dateFormat === 'date' ? formatDate : formatDateTime
  // A date that yields nothing here is shown as two dashes, and the formatter isn't called.
  const shownDate = safeToDate(date)
  const number = `单号：${billNo}`
  return (
    <View testID={testID} style={[styles.row, style]}>
      <AppText role="meta" style={[styles.meta, styles.fixed]}>
        {shownDate ? format(shownDate) : '--'}
      </AppText>
      <AppText role="body" style={[styles.divider, styles.fixed]}>
        |
      </AppText>
      <FittingText
        testID={testID && `${testID}-bill-fit`}
        maxFontSize={fonts.max}
        minFontSize={fonts.min}
        fixedOverhead={4}
        lineHeightOffset={5}
        adjustsFontSizeToFit
        style={styles.meta}
      >
        {number}
      </FittingText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  fixed: { flexShrink: 0 },
  meta: { color: Colors.text.tertiary, fontVariant: ['tabular-nums'] },
  divider: { marginHorizontal: Spacing.sm, color: Colors.border.light },
})
