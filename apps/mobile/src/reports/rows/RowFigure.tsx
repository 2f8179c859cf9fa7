/*
 * Stacks a muted label over a one-line value, for the ranking rows of staff and suppliers.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'

interface RowFigureProps {
  readonly label: string
  /**
   * Already formatted; numbers are turned into text by the caller.
   */
  readonly value: string
  /** Its place in the row. */
  readonly style: StyleProp<ViewStyle>
}

export function RowFigure({ label, value, style }: RowFigureProps) {
  return (
    <View style={style}>
      <AppText role="meta" style={styles.label}>
        {label}
      </AppText>
      <AppText role="numeric" numberOfLines={1} style={styles.value}>
        {value}
      </AppText>
    </View>
  )
}

/**
 * Only the looks of the texts are set here; width, gap and alignment come with the style passed
 * in.
 */
const styles = StyleSheet.create({
  label: { color: Colors.text.tertiary },
  value: { fontWeight: '600' },
})
