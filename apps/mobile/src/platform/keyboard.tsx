/** Keeps what is being typed in sight. The browser scrolls to it by itself. */

import type { ReactNode } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import { useKeyboardState, useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'

export { KeyboardAwareScrollView, KeyboardProvider } from 'react-native-keyboard-controller'

export interface KeyboardRiderProps {
  readonly isRiding: boolean
  /** Of what lies below it and stays behind the keyboard. */
  readonly heightBelow?: number | undefined
  readonly onLayout?: ((event: LayoutChangeEvent) => void) | undefined
  readonly children: ReactNode
}

/** 0 while it is closed. */
export function useKeyboardHeight(): number {
  return useKeyboardState(({ isVisible, height }) => (isVisible ? height : 0))
}

/** A bar at the bottom of the screen. While it rides, it rests on the keyboard and moves with it. */
export function KeyboardRider({ isRiding, heightBelow = 0, ...view }: KeyboardRiderProps) {
  const { height, progress } = useReanimatedKeyboardAnimation()
  const ride = useAnimatedStyle(() => {
    // With a keyboard or scanner at the device, only a low strip comes up: the bar never sinks to it.
    const lift = Math.min(0, height.get() + progress.get() * heightBelow)
    return { transform: [{ translateY: isRiding ? lift : 0 }] }
  }, [isRiding, heightBelow])
  return <Animated.View {...view} style={ride} />
}
