/*
 * Draws a card of equal columns, each a value with its label below. Both arrive as finished
 * strings, so formatting and the sign for an unknown figure are up to the caller.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'

interface SummaryMetric {
  readonly value: string
  readonly label: string
}

/**
 * A column after the first gets a line on its left, so two metrics have one line between them and
 * a single metric has none. Labels serve as keys and must differ within a card.
 */
export function PartnerSummaryCard({ metrics }: { readonly metrics: readonly SummaryMetric[] }) {
  return (
    <View style={styles.card}>
      {metrics.map(({ value, label }, index) => (
        <View key={label} style={[styles.metric, index > 0 && styles.divided]}>
          <AppText role="title" numberOfLines={1} style={styles.value}>
            {value}
          </AppText>
          <AppText role="label" style={styles.label}>
            {label}
          </AppText>
        </View>
      ))}
    </View>
  )
}

/**
 * Tabular digits have equal widths, so a figure doesn't jitter when it changes.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    marginHorizontal: Spacing.lg,
    marginVertical: 6,
    paddingVertical: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.medium,
  },
  metric: { flex: 1, minWidth: 0, alignItems: 'center', paddingHorizontal: Spacing.sm },
  divided: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: Colors.border.light },
  value: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  label: { marginTop: Spacing.xxs, color: Colors.text.secondary },
})
