import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeIn, FadeOut, SlideInDown, SlideOutDown } from 'react-native-reanimated'

export interface ScreenLayerProps {
  /** Drawn, but out of reach for keyboard and screen reader, since another layer lies above it. */
  readonly isCovered: boolean
  readonly children: ReactNode
}

export interface OverlayLayerProps extends ScreenLayerProps {
  readonly animationType: 'fade' | 'slide' | 'none'
  readonly onRequestClose: (() => void) | undefined
}

export function ScreenLayer({ isCovered, children }: ScreenLayerProps) {
  return (
    <View {...hiddenWhen(isCovered)} style={styles.layer}>
      {children}
    </View>
  )
}

export function OverlayLayer(props: OverlayLayerProps) {
  const [animations] = useState(ANIMATIONS[props.animationType])
  return (
    <Animated.View
      {...animations}
      {...hiddenWhen(props.isCovered)}
      accessibilityViewIsModal
      onAccessibilityEscape={props.onRequestClose}
      style={styles.layer}
    >
      {props.children}
    </Animated.View>
  )
}

const ANIMATIONS = {
  fade: () => ({ entering: FadeIn.duration(180), exiting: FadeOut.duration(140) }),
  slide: () => ({ entering: SlideInDown.duration(220), exiting: SlideOutDown.duration(180) }),
  none: () => ({}),
}

function hiddenWhen(isCovered: boolean) {
  return {
    accessibilityElementsHidden: isCovered,
    importantForAccessibility: isCovered ? 'no-hide-descendants' : 'auto',
  } as const
}

const styles = StyleSheet.create({ layer: { flex: 1 } })
