/*
 * Lays out label and value pairs side by side on a tinted bar. The values arrive as finished
 * texts, so formatting and hiding of amounts is done by the rows that use it.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { FigureText } from '../../ui/text/FigureText'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export interface OrderStat {
  /**
   * Also the React key of its column, so no two figures of one document may share a label.
   */
  readonly label: string
  readonly value: string
  /**
   * Undefined gives the primary text colour, so a caller can pass the result of a condition
   * straight on.
   */
  readonly color?: string | undefined
}

/** The figures of one document, in equal columns. */
export function OrderStats({ stats }: { readonly stats: readonly OrderStat[] }) {
  return (
    <View style={styles.bar}>
      {stats.map(({ label, value, color = Colors.text.primary }) => (
        <View key={label} style={styles.column}>
          <AppText role="meta" numberOfLines={1} style={styles.label}>
            {label}
          </AppText>
          <FigureText role="numeric" style={[styles.value, { color }]}>
            {value}
          </FigureText>
        </View>
      ))}
    </View>
  )
}

/**
 * Tabular digits are equally wide, which keeps figures steady from card to card.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    gap: Spacing.xs,
    marginTop: Spacing.sm,
    padding: Spacing.sm,
    borderRadius: Radius.medium,
    backgroundColor: Colors.background.secondary,
  },
  column: { flex: 1, minWidth: 0, alignItems: 'center', gap: Spacing.xxs },
  label: { color: Colors.text.tertiary },
  value: { fontWeight: '600', fontVariant: ['tabular-nums'], textAlign: 'center' },
})
