/*
 * Draws a round close button whose size follows the density of the interface. Circle and touch
 * margin come from the same converted size, so a smaller circle gets a wider margin.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius } from '../tokens'
import { TouchArea } from './TouchArea'
import { thumbSlop } from './thumbSlop'

export interface CloseButtonProps {
  readonly onPress: () => void
  readonly iconSize?: number | undefined
  readonly iconColor?: string | undefined
  /**
   * Comes last, so it can place the button. A width or height in it wouldn't change the touch
   * margin.
   */
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

/** The round button at the top right of whatever lies above the screen. */
export function CloseButton({
  onPress,
  iconSize = 18,
  iconColor = Colors.text.secondary,
  style,
  testID,
}: CloseButtonProps) {
  // If this comes to 32, the margin is (44 - 32) / 2 = 6 points on all four sides.
  const size = useChromeSize(CLOSE_BUTTON_SIZE)
  return (
    <TouchArea
      accessibilityLabel="关闭"
      hitSlop={thumbSlop(size, size)}
      onPress={onPress}
      style={[styles.button, { width: size, height: size }, style]}
      testID={testID}
    >
      <AppIcon name="Close" size={useChromeSize(iconSize)} color={iconColor} />
    </TouchArea>
  )
}

/**
 * The size before `useChromeSize`: whoever leaves room for the button has to convert it likewise.
 */
export const CLOSE_BUTTON_SIZE = 32

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.background.tertiary,
  },
})
