/*
 * Draws one section of a detail page as a card: an optional tinted strip with an accent bar and
 * the title, then an optional padded box for the content. Each half appears only when it is given,
 * so a card can be a strip alone or content alone. The caller's style comes after the card's own
 * and wins where both set the same property.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { useChromeSize } from '../density/useDensityTokens'
import { heading } from '../heading'
import { Colors, Radius, Shadows, Spacing } from '../tokens'

export interface DetailCardProps {
  readonly title?: string | undefined
  readonly children?: ReactNode
  readonly style?: StyleProp<ViewStyle>
}

/** One subject of a detail page. Without content it is the head of what follows it. */
export function DetailCard({ title, children, style }: DetailCardProps) {
  // Only the height of the accent bar goes through the density hook; its width stays at 3.
  const accentHeight = useChromeSize(14)
  return (
    <View style={[styles.card, style]}>
      {title && (
        <View style={styles.titleStrip}>
          <View style={[styles.accent, { height: accentHeight }]} />
          <AppText role="body" {...heading(2)} style={styles.title}>
            {title}
          </AppText>
        </View>
      )}
      {children && <View style={styles.content}>{children}</View>}
    </View>
  )
}

/**
 * The card does not clip its children, so the strip rounds its own top corners to the same radius;
 * otherwise its tint would stick out there.
 */
const styles = StyleSheet.create({
  card: {
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  titleStrip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderTopLeftRadius: Radius.large,
    borderTopRightRadius: Radius.large,
    backgroundColor: Colors.primary.light,
  },
  accent: { width: 3, borderRadius: 2, backgroundColor: Colors.primary.main },
  title: { flexShrink: 1, color: Colors.text.secondary, fontWeight: '600' },
  content: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.md },
})
