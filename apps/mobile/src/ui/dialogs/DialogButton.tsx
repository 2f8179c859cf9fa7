/*
 * Draws one button of a dialog. Its colors come from one of two tables, looked up by rank, while
 * its height and vertical padding follow the density. State styles are laid over that look in a
 * fixed order: disabled, then pressed, then the caller's own style, which wins.
 */
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { deadButtonStyles } from '../deadButton'
import { useActionButtonChromeStyles } from '../density/useDensityTokens'
import { Colors, Radius, Spacing } from '../tokens'

export interface DialogButtonProps {
  readonly label: string
  readonly onPress: () => void
  /** "main" answers the dialog, "choice" is one of several answers of the same rank. */
  readonly rank: 'cancel' | 'choice' | 'main'
  readonly isDestructive?: boolean | undefined
  /** Of several choices, the one that holds now. */
  readonly isChosen?: boolean | undefined
  readonly isDisabled?: boolean | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

export function DialogButton({
  label,
  onPress,
  rank,
  isDestructive = false,
  isChosen = false,
  isDisabled = false,
  style,
  testID,
}: DialogButtonProps) {
  // Only these two measures are taken over; color and radius are settled here.
  const { minHeight, paddingVertical } = useActionButtonChromeStyles().dockPrimary
  // Destructive goes before chosen: a chosen destructive choice keeps the look of a choice, while
  // any other chosen button looks like the main one. Frame and font weight still follow the real
  // rank.
  const look = isDestructive ? DESTRUCTIVE_LOOKS[rank] : LOOKS[isChosen ? 'main' : rank]
  // The selected state is left out rather than set to false, so that ordinary buttons are not
  // announced as options that are not selected.
  return (
    <Pressable
      accessibilityRole="button"
      aria-selected={isChosen || undefined}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { minHeight, paddingVertical, backgroundColor: look.background },
        rank === 'cancel' && styles.framed,
        isDisabled && deadButtonStyles.box,
        pressed && styles.pressed,
        style,
      ]}
      testID={testID}
    >
      <AppText
        role="action"
        style={[
          styles.label,
          { color: look.text },
          rank !== 'cancel' && styles.strong,
          isDisabled && deadButtonStyles.label,
        ]}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

/**
 * The keys have to cover every rank, as the lookup has no fallback.
 */
const LOOKS = {
  cancel: { background: Colors.background.tertiary, text: Colors.text.secondary },
  choice: { background: Colors.primary.light, text: Colors.primary.main },
  main: { background: Colors.primary.main, text: Colors.text.onPrimary },
} as const

/**
 * Reads LOOKS while the module loads and so has to stand below it. Cancel shares the same entry,
 * so isDestructive does not change its look.
 */
const DESTRUCTIVE_LOOKS = {
  cancel: LOOKS.cancel,
  choice: { background: Colors.error.light, text: Colors.danger },
  main: { background: Colors.danger, text: Colors.text.onPrimary },
} as const

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.item,
  },
  // Keeps its shape on a grey row.
  framed: { borderWidth: 1, borderColor: Colors.border.light },
  pressed: { opacity: 0.7 },
  label: { textAlign: 'center' },
  strong: { fontWeight: '600' },
})
