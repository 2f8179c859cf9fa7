/*
 * Lists the contents of a line by colour, each colour with its sizes and counts beside it, or says
 * that there are no colours and sizes yet.
 */
import type { SkuBreakdown } from '@corvane/shared/catalog'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { Colors, Spacing } from '../../../ui/tokens'

/** How many of which colour and size a line has. */
export function SkuSummary({ breakdown }: { readonly breakdown: SkuBreakdown }) {
  if (breakdown.length === 0) {
    return (
      <AppText role="body" style={styles.sizes}>
        还没有颜色和尺码
      </AppText>
    )
  }
  // The sizes of a colour are joined into one text, so 2 of S and 1 of M read S×2  M×1. Nothing is
  // filtered here: a size with a count of 0 is written as well if the breakdown holds it.
  return (
    <View style={styles.colors}>
      {breakdown.map(({ colorId, colorName, sizes }) => (
        <View key={colorId} style={styles.color}>
          <AppText role="body">{colorName}</AppText>
          <AppText role="body" style={styles.sizes}>
            {sizes.map(({ sizeName, quantity }) => `${sizeName}×${quantity}`).join('  ')}
          </AppText>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  colors: { gap: Spacing.xs },
  color: { flexDirection: 'row', gap: Spacing.md },
  sizes: { flexShrink: 1, color: Colors.text.secondary },
})
