/*
 * Ties a pan to a button's place: shared values hold where it is drawn, the gesture writes them as
 * the finger moves, and the animated style reads them. A touch sets isActive when it begins, and
 * whichever of onEnd and onFinalize comes first clears it, so one touch reports its end or its
 * cancel, not both. The listeners are called on the React Native thread through scheduleOnRN.
 */
import { Gesture } from 'react-native-gesture-handler'
import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { Bounds, Point } from './placement'

type TouchListener = (x: number, y: number) => void

export interface DraggableOptions {
  readonly initialPosition: Point
  readonly bounds: Bounds
  /** The finger must have gone this far before the button follows. */
  readonly minDistance: number
  /** The button stays where it is, whatever the finger does. */
  readonly isFixed: boolean
  readonly onTouchStart: TouchListener
  readonly onTouchMove: TouchListener
  readonly onTouchEnd: TouchListener
  /** The touch has ended without a drag. */
  readonly onTouchCancel: TouchListener
}

/** Lets a button follow the finger. Let go, it springs back to where it may be. */
export function useDraggableGesture(options: DraggableOptions) {
  const { initialPosition, bounds, minDistance, isFixed } = options
  const { onTouchStart, onTouchMove, onTouchEnd, onTouchCancel } = options
  const x = useSharedValue(initialPosition.x)
  const y = useSharedValue(initialPosition.y)
  const start = useSharedValue(initialPosition)
  const isActive = useSharedValue(false)
  const gesture = Gesture.Pan()
    .minDistance(minDistance)
    .shouldCancelWhenOutside(false)
    .onBegin(({ absoluteX, absoluteY }) => {
      isActive.set(true)
      // The translation is the whole way gone so far, not the last step, so it is added to where
      // the button stood at the touch: from 100, translations of 10 and then 15 lead to 115, not
      // 125.
      start.set({ x: x.get(), y: y.get() })
      scheduleOnRN(onTouchStart, absoluteX, absoluteY)
    })
    .onUpdate(({ translationX, translationY, absoluteX, absoluteY }) => {
      if (!isActive.get()) return
      if (!isFixed) {
        x.set(start.get().x + translationX)
        y.set(start.get().y + translationY)
      }
      scheduleOnRN(onTouchMove, absoluteX, absoluteY)
    })
    .onEnd(() => {
      if (!isActive.get()) return
      isActive.set(false)
      const restX = Math.min(Math.max(x.get(), bounds.minX), bounds.maxX)
      const restY = Math.min(Math.max(y.get(), bounds.minY), bounds.maxY)
      x.set(withSpring(restX))
      y.set(withSpring(restY))
      // Unlike the other listeners, this one gets the button's resting place, not the finger's:
      // with a maxX of 300, a button let go at 340 reports 300 while it still springs there.
      scheduleOnRN(onTouchEnd, restX, restY)
    })
    .onFinalize(({ absoluteX, absoluteY }) => {
      if (!isActive.get()) return
      isActive.set(false)
      scheduleOnRN(onTouchCancel, absoluteX, absoluteY)
    })
  const animatedStyle = useAnimatedStyle(() => ({
    transform: [{ translateX: x.get() }, { translateY: y.get() }],
  }))
  return { gesture, animatedStyle, position: { x, y } }
}
