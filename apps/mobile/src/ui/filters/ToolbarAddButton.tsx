/*
 * Draws a square add button that can look blocked while it still takes presses. The caller decides
 * what a press does in either state.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { blockedHint } from '../business/blockedHint'
import { PlatformPressable } from '../containers/PlatformPressable'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { INPUT_FIELD_TOKENS } from '../inputs/tokens'
import { Colors, Radius } from '../tokens'

export interface ToolbarAddButtonProps {
  /**
   * Not drawn, as the button shows only an icon. It is what a screen reader reads out.
   */
  readonly label: string
  /** Grey, but a press still arrives: it is answered with the reason. */
  readonly isBlocked: boolean
  readonly onPress: () => void
  readonly style?: StyleProp<ViewStyle>
}

/** Adds to the list below the toolbar. */
export function ToolbarAddButton({ label, isBlocked, onPress, style }: ToolbarAddButtonProps) {
  // The same token and scaling as the "action" size of `FilterTriggerButton`, so both are equally
  // high in one toolbar.
  const side = useChromeSize(INPUT_FIELD_TOKENS.searchActionSize)
  // `onPress` is passed on in both states, so the caller must check for the block itself. `style`
  // comes last and can override even the blocked background.
  return (
    <PlatformPressable
      accessibilityLabel={isBlocked ? `${label}（离线不可用）` : label}
      {...(isBlocked && blockedHint)}
      onPress={onPress}
      style={[styles.button, { width: side, height: side }, isBlocked && styles.blocked, style]}
    >
      <AppIcon
        name="Add"
        size={useChromeSize(24)}
        color={isBlocked ? Colors.text.disabled : Colors.text.onPrimary}
      />
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
    backgroundColor: Colors.primary.main,
  },
  blocked: { backgroundColor: Colors.interactive.disabled },
})
