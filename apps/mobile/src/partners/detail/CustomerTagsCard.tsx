/*
 * Shows a customer's tags as round chips that wrap onto further lines. The record holds them as
 * one string, which is parsed into names on each render. A customer without tags gets no card.
 */
import { StyleSheet, View } from 'react-native'
import { parseCustomerTagNames } from '../../queries/partners/customerTags'
import { AppText } from '../../ui/AppText'
import { DetailCard } from '../../ui/detail/DetailCard'
import { Colors, Radius, Spacing } from '../../ui/tokens'

/** `tags` as the customer's record holds them. They are changed where the customer is edited. */
export function CustomerTagsCard({ tags }: { readonly tags: string }) {
  // Each name is also the React key of its chip, so the names have to differ from one another.
  const names = parseCustomerTagNames(tags)
  if (names.length === 0) return null
  return (
    <DetailCard title="标签">
      <View style={styles.tags}>
        {names.map((name) => (
          <View key={name} style={styles.tag}>
            <AppText role="label" style={styles.name}>
              {name}
            </AppText>
          </View>
        ))}
      </View>
    </DetailCard>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  tag: {
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.round,
    backgroundColor: Colors.primary.light,
  },
  name: { color: Colors.primary.dark, fontWeight: '600' },
})
