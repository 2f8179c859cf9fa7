/*
 * Draws a round button that floats over its parent at the lower right. The named size decides both
 * circle and glyph, the safe area decides the distance from the edges, and the caller's style has
 * the last word.
 */
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors } from '../../ui/tokens'

interface FloatingActionButtonProps {
  readonly icon: string
  readonly label: string
  readonly onPress: () => void
  readonly style?: StyleProp<ViewStyle>
  readonly size?: keyof typeof SIZES
  readonly color?: string
  readonly backgroundColor?: string
}

/** The main action of a screen, above whatever lies in its lower right corner. */
export function FloatingActionButton({
  icon,
  label,
  onPress,
  style,
  size = 'normal',
  color = Colors.text.onPrimary,
  backgroundColor = Colors.primary.main,
}: FloatingActionButtonProps) {
  // Each edge keeps at least 24, and more where the inset asks for it: a bottom inset of 34 gives
  // 34 + 16 = 50, while 0 gives 24.
  const { bottom, right } = useSafeAreaInsets()
  const { circle, glyph } = SIZES[size]
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        {
          width: circle,
          height: circle,
          borderRadius: circle / 2,
          right: Math.max(24, right + 16),
          bottom: Math.max(24, bottom + 16),
          backgroundColor,
        },
        pressed && styles.pressed,
        style,
      ]}
    >
      <AppIcon name={icon} size={glyph} color={color} />
    </Pressable>
  )
}

/**
 * The size prop takes its allowed names from these keys, so a new entry here is at once a valid
 * size.
 */
const SIZES = {
  normal: { circle: 56, glyph: 24 },
  large: { circle: 64, glyph: 28 },
} as const

const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    shadowColor: Colors.misc.shadow,
    shadowOffset: { width: 0, height: 4 },
    shadowOpacity: 0.25,
    shadowRadius: 8,
    elevation: 6,
  },
  pressed: { opacity: 0.85 },
})
