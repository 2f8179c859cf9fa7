/*
 * Makes a pressable with a touch margin around it, or a plain view where the surroundings are
 * still. The margin is given twice: `Pressable` heeds it on devices, `TouchMargin` stands in for
 * it in browsers.
 */
import type { ReactNode } from 'react'
import {
  type Insets,
  Pressable,
  type PressableProps,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native'
import { useUnlessRunning } from '../taps/useUnlessRunning'
import { TouchMargin } from './TouchMargin'
import { useIsStill } from './useIsStill'

export interface TouchAreaProps extends Omit<PressableProps, 'style' | 'children' | 'hitSlop'> {
  readonly children: ReactNode
  readonly style?: StyleProp<ViewStyle>
  readonly hitSlop: Insets
}

/** A button that looks smaller than a thumb needs it to be. */
export function TouchArea({ children, style, hitSlop, onPress, ...pressable }: TouchAreaProps) {
  // Stands before the early return, so the same hooks run in both cases.
  const press = useUnlessRunning(onPress)
  if (useIsStill()) return <View style={style}>{children}</View>
  return (
    <Pressable
      accessibilityRole="button"
      {...pressable}
      onPress={press}
      hitSlop={hitSlop}
      style={({ pressed }) => [style, pressed && { opacity: 0.7 }]}
    >
      <TouchMargin hitSlop={hitSlop} />
      {children}
    </Pressable>
  )
}
