/*
 * Draws a list row as a raised card with an optional header strip. The content is built once and
 * then placed in a Pressable or, without onPress, in a plain View, so that a card that does
 * nothing is not announced as a button. The outer box carries margins and shadow, the inner one
 * rounds off the content.
 */
import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Colors, Radius, Shadows, Spacing } from '../tokens'

export interface ListItemCardProps {
  readonly children: ReactNode
  readonly onPress?: (() => void) | undefined
  /**
   * Matters only together with onPress; it stops the presses but leaves the look unchanged.
   */
  readonly disabled?: boolean | undefined
  readonly activeOpacity?: number | undefined
  readonly contentPaddingHorizontal?: number | undefined
  /** Above the content; below it there is always the same room. */
  readonly contentPaddingVertical?: number | undefined
  readonly header?: ReactNode
  /**
   * Without it the header has no background of its own and the card shows through.
   */
  readonly headerTint?: string | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

/** One row of a list of documents, figures or ranks. */
export function ListItemCard({
  children,
  onPress,
  disabled = false,
  activeOpacity = 0.65,
  contentPaddingHorizontal = Spacing.lg,
  contentPaddingVertical,
  header,
  headerTint,
  style,
  testID,
}: ListItemCardProps) {
  // Under a header the top padding is 0 and contentPaddingVertical is ignored, so the header has
  // to bring its own spacing. Without a header an undefined value means no top padding.
  const content = (
    <View style={styles.clip}>
      {header && (
        <View style={[styles.header, headerTint !== undefined && { backgroundColor: headerTint }]}>
          {header}
        </View>
      )}
      <View
        style={{
          paddingHorizontal: contentPaddingHorizontal,
          paddingTop: header ? 0 : contentPaddingVertical,
          paddingBottom: Spacing.lg,
        }}
      >
        {children}
      </View>
    </View>
  )
  if (!onPress) {
    return (
      <View testID={testID} style={[styles.card, style]}>
        {content}
      </View>
    )
  }
  // The pressed opacity comes last, so it also wins over an opacity in the caller's style.
  return (
    <Pressable
      testID={testID}
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.card, style, pressed && { opacity: activeOpacity }]}
    >
      {content}
    </Pressable>
  )
}

/**
 * Vertical margins do not collapse in React Native, so two cards in a row stand 12 points apart.
 */
const styles = StyleSheet.create({
  card: {
    marginHorizontal: Spacing.lg,
    marginVertical: 6,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.medium,
  },
  // Clipped here: a surface that clips loses its shadow on iOS.
  clip: { borderRadius: Radius.large, overflow: 'hidden' },
  header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
})
