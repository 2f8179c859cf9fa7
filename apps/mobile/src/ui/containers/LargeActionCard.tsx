/*
 * Draws a large card with an icon and a title on a diagonal gradient, and answers a press in the
 * manner of the platform. The pressable surface carries the shadow and, on Android, the ripple;
 * the gradient within it fills the card and lays out the contents.
 */
import { LinearGradient } from 'expo-linear-gradient'
import { Platform, StyleSheet } from 'react-native'
import { AppText } from '../AppText'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { PlatformPressable } from './PlatformPressable'

export interface LargeActionCardProps {
  readonly title: string
  readonly icon: string
  /**
   * At least two colours. The first one also fills the card behind the gradient.
   */
  readonly gradientColors: readonly [string, string, ...string[]]
  readonly onPress: () => void
}

/** One of the few things that a shop does all day. */
export function LargeActionCard({ title, icon, gradientColors, onPress }: LargeActionCardProps) {
  return (
    <PlatformPressable
      accessibilityLabel={title}
      rippleColor={Colors.interactive.ripple.lightOnDarkStrong}
      onPress={onPress}
      style={[styles.card, { backgroundColor: gradientColors[0] }]}
    >
      <LinearGradient
        colors={gradientColors}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={styles.gradient}
      >
        <AppIcon name={icon} size={28} color={Colors.text.onPrimary} />
        <AppText role="title" numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
      </LinearGradient>
    </PlatformPressable>
  )
}

/**
 * The gradient rounds and clips its own corners, because the card doesn't clip on iOS and square
 * corners would stand out there. With `flex: 1` cards in one row share its width equally, and 80
 * points is the least height of the gradient.
 */
const styles = StyleSheet.create({
  card: {
    flex: 1,
    borderRadius: Radius.card,
    // Keeps the ripple within the corners; on iOS a surface that clips would lose its shadow.
    overflow: Platform.OS === 'android' ? 'hidden' : 'visible',
    ...Shadows.elevated,
  },
  gradient: {
    flex: 1,
    minHeight: 80,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.sm,
    paddingVertical: 16,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.card,
    overflow: 'hidden',
  },
  title: { color: Colors.text.onPrimary, fontWeight: '700', letterSpacing: 0.5 },
})
