/*
 * Dims a pressable and shrinks it slightly while it is held. The held state lives here, set by the
 * press-in and press-out handlers, which then call those of the caller. With reduced motion the
 * shrinking is left out and the dimming stays.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native'
import Animated, { useReducedMotion } from 'react-native-reanimated'
import { useUnlessRunning } from '../taps/useUnlessRunning'

export interface BouncingPressableProps extends Omit<PressableProps, 'style' | 'children'> {
  readonly children?: ReactNode
  readonly style?: StyleProp<ViewStyle>
  readonly pressedOpacity: number
}

/**
 * Made once for the module: made during a render it would be a new component type each time, and
 * React would mount the button afresh.
 */
const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

/** Gives way a little under the finger. */
export function BouncingPressable({
  pressedOpacity,
  style,
  onPress,
  onPressIn,
  onPressOut,
  ...pressable
}: BouncingPressableProps) {
  const [isHeld, setHeld] = useState(false)
  const isStill = useReducedMotion()
  // A button that becomes disabled under the finger stops looking pressed at once, without waiting
  // for the finger to lift.
  const isPressed = isHeld && !pressable.disabled
  return (
    <AnimatedPressable
      accessibilityRole="button"
      {...pressable}
      onPress={useUnlessRunning(onPress)}
      onPressIn={(event) => {
        setHeld(true)
        onPressIn?.(event)
      }}
      onPressOut={(event) => {
        setHeld(false)
        onPressOut?.(event)
      }}
      style={[
        BOUNCE,
        style,
        isPressed && { opacity: pressedOpacity },
        isPressed && !isStill && { transform: [{ scale: 0.98 }] },
      ]}
    />
  )
}

/**
 * Names the scale at rest, so the transition has a value to start from and return to. Opacity
 * isn't listed and changes at once.
 */
const BOUNCE = {
  transform: [{ scale: 1 }],
  transitionProperty: 'transform',
  transitionDuration: 120,
} as const
