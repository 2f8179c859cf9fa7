/*
 * Draws a translucent circle while it is active and nothing otherwise; the motion comes from the
 * caller's style.
 */
import type { ComponentProps } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'

export interface RippleAnimationProps {
  readonly isActive: boolean
  /**
   * Comes last in the style list, so it wins over the ring's own values.
   */
  readonly animatedStyle?: ComponentProps<typeof Animated.View>['style']
}

/** The red ring around a button that listens. */
export function RippleAnimation({ isActive, animatedStyle }: RippleAnimationProps) {
  // Going inactive unmounts the ring.
  return isActive ? <Animated.View style={[styles.ring, animatedStyle]} /> : null
}

/**
 * Lying outside the layout, it moves no neighbour and lets touches through.
 */
const styles = StyleSheet.create({
  ring: {
    position: 'absolute',
    top: -10,
    left: -10,
    width: 80,
    height: 80,
    borderRadius: 40,
    borderWidth: 2,
    borderColor: 'rgba(255, 59, 48, 0.5)',
    backgroundColor: 'rgba(255, 59, 48, 0.1)',
    pointerEvents: 'none',
  },
})
