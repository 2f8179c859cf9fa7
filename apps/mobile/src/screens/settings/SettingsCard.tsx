/*
 * Stacks its children in a rounded card with a thin line between them and an optional title above.
 * The children are first flattened into a list of rows, and an empty list removes the card
 * together with its title, so callers can pass conditions and filtered lists as they are.
 */
import { Children, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { heading } from '../../ui/heading'
import { Colors, Radius, Spacing } from '../../ui/tokens'

interface SettingsCardProps {
  readonly title?: string | undefined
  readonly children: ReactNode
}

/** Settings of one subject, one below the other. Without any it isn't there. */
export function SettingsCard({ title, children }: SettingsCardProps) {
  // toArray drops null, undefined and booleans, so false next to two rows gives two. It counts
  // elements and not what they render: a component that returns null still takes up a row.
  const rows = Children.toArray(children)
  if (rows.length === 0) return null
  return (
    <View>
      {title && (
        <AppText role="label" {...heading(2)} style={styles.title}>
          {title}
        </AppText>
      )}
      <View style={styles.card}>
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows have keys of their own
          <View key={index} style={index > 0 && styles.divided}>
            {row}
          </View>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  title: {
    marginBottom: Spacing.xs,
    paddingHorizontal: Spacing.lg,
    color: Colors.text.secondary,
  },
  card: {
    overflow: 'hidden',
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: Colors.border.light },
})
