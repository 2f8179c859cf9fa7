/*
 * Shows its children only while `expanded`, fading and sliding them into place. Closing removes
 * them in the same render, while the animated values go on running back unseen. Those values
 * belong to the section and not to the panel, so they outlast it and the next opening starts from
 * them.
 */
import { type ReactNode, useEffect } from 'react'
import { StyleSheet } from 'react-native'
import Animated, {
  Easing,
  LinearTransition,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { Colors, Radius, Spacing } from '../tokens'

export interface ExpandableSectionProps {
  readonly expanded: boolean
  readonly children: ReactNode
  /** Where the panel moves to as it opens. */
  readonly direction?: 'down' | 'up'
  readonly backgroundColor?: string
  readonly borderRadius?: number
  readonly showShadow?: boolean
  readonly duration?: number
}

const SLIDE = 20

/** Comes in softly and leaves at once: what lies below moves up without waiting. */
export function ExpandableSection({
  expanded,
  children,
  direction = 'down',
  backgroundColor = Colors.background.primary,
  borderRadius = Radius.item,
  showShadow = true,
  duration = 250,
}: ExpandableSectionProps) {
  // Has to run before the early return, as hooks must run in every render. A panel that opens
  // downwards starts 20 points above its place, one that opens upwards 20 below.
  const entrance = useEntrance(expanded, direction === 'up' ? SLIDE : -SLIDE, duration)
  // The children are unmounted here, so state they hold themselves is lost on closing.
  if (!expanded) return null
  return (
    <Animated.View
      layout={LinearTransition.duration(duration)}
      style={[
        styles.section,
        { backgroundColor, borderRadius },
        showShadow && styles.shadow,
        entrance,
      ]}
    >
      {children}
    </Animated.View>
  )
}

/** Opened again while it still goes back, the panel comes in from where it is. */
function useEntrance(expanded: boolean, hiddenOffset: number, duration: number) {
  // A section that is expanded from the first render stands in place at once, without an entrance.
  const opacity = useSharedValue(expanded ? 1 : 0)
  const offset = useSharedValue(expanded ? 0 : hiddenOffset)
  useEffect(() => {
    // The way back takes 0.6 of the time: 150 ms for an entrance of 250.
    const timing = expanded
      ? { duration, easing: Easing.out(Easing.ease) }
      : { duration: duration * 0.6, easing: Easing.in(Easing.ease) }
    opacity.set(withTiming(expanded ? 1 : 0, timing))
    offset.set(withTiming(expanded ? 0 : hiddenOffset, timing))
  }, [expanded, hiddenOffset, duration, opacity, offset])
  return useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateY: offset.get() }],
  }))
}

const styles = StyleSheet.create({
  section: { overflow: 'hidden', marginVertical: Spacing.sm },
  shadow: {
    shadowColor: Colors.text.primary,
    shadowOffset: { width: 0, height: 2 },
    shadowOpacity: 0.1,
    shadowRadius: 8,
    elevation: 4,
  },
})
