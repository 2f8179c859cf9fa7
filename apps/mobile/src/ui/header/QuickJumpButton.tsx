import { useNavigation } from '@react-navigation/native'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import type { RouteName, Routes } from '../navigation/routes'
import { Colors, Spacing } from '../tokens'
import { HEADER_ACTION_BUTTON_HIT_SLOP } from './headerActionStyle'

interface QuickJumpButtonLook {
  readonly accessibilityLabel?: string
  readonly iconName?: string
  readonly color?: string
  readonly size?: number
  readonly style?: StyleProp<ViewStyle>
}

type QuickJump = {
  [Name in RouteName]: undefined extends Routes[Name]
    ? { readonly targetRoute: Name; readonly params?: Routes[Name] }
    : { readonly targetRoute: Name; readonly params: Routes[Name] }
}[RouteName]

/** With a handler of its own the button leaves the jump to it. */
export type QuickJumpButtonProps = QuickJumpButtonLook &
  (
    | (QuickJump & { readonly onPress?: undefined })
    | (Partial<QuickJump> & { readonly onPress: () => void })
  )

/** Opens another screen from the header. */
export function QuickJumpButton({
  accessibilityLabel = '历史记录',
  iconName = 'History',
  color = Colors.primary.main,
  size = 24,
  style,
  ...target
}: QuickJumpButtonProps) {
  const navigation = useNavigation()
  const jump = () => {
    if (target.onPress) return target.onPress()
    const { targetRoute: name, params } = target
    // Back to an open one would close this screen, with all that was typed.
    navigation.dispatch({ type: 'PUSH', payload: { name, params } })
  }
  return (
    <TouchArea
      accessibilityLabel={accessibilityLabel}
      hitSlop={HEADER_ACTION_BUTTON_HIT_SLOP}
      onPress={jump}
      style={[styles.button, style]}
    >
      <AppIcon name={iconName} color={color} size={size} />
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  button: { alignItems: 'center', justifyContent: 'center', padding: Spacing.xs },
})
