import type { ReactNode } from 'react'
import { Platform, type PressableProps, type StyleProp, View, type ViewStyle } from 'react-native'
import { Colors } from '../tokens'
import { BouncingPressable } from './BouncingPressable'
import { useIsStill } from './useIsStill'

export interface PlatformPressableProps
  extends Omit<PressableProps, 'style' | 'android_ripple' | 'children'> {
  readonly children?: ReactNode
  readonly style?: StyleProp<ViewStyle>
  readonly rippleColor?: string | undefined
  /** For iOS; elsewhere the ripple shows the press. */
  readonly activeOpacity?: number | undefined
}

/** A surface that answers a press the way its platform does. */
export function PlatformPressable({
  rippleColor = Colors.overlay.rippleDark,
  activeOpacity = 0.7,
  ...pressable
}: PlatformPressableProps) {
  if (useIsStill()) return <View style={pressable.style}>{pressable.children}</View>
  return (
    <BouncingPressable
      {...pressable}
      android_ripple={pressable.disabled ? null : rippleOf(rippleColor)}
      pressedOpacity={Platform.OS === 'ios' ? activeOpacity : 0.95}
    />
  )
}

/** Over the contents: under a gradient or a picture nobody would see it. */
function rippleOf(color: string) {
  return { color, borderless: false, foreground: true }
}
