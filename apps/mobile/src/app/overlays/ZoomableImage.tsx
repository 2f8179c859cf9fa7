/*
 * Shows one picture that can be pinched, double-tapped, dragged and swept away. The gestures write
 * scale and offsets into shared values, from which the animated style draws without a render of
 * React. Whether the picture counts as zoomed is kept by the parent: a gesture's end reports it,
 * and the answer comes back as a property that decides how a drag behaves.
 */
import { Image, StyleSheet } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

interface ZoomableImageProps {
  readonly uri: string
  readonly width: number
  readonly height: number
  readonly isZoomed: boolean
  readonly onZoomChange: (isZoomed: boolean) => void
  /** The picture was swept up or down. */
  readonly onSweep: () => void
}

const DOUBLE_TAP_ZOOM = 2.5
const GREATEST_ZOOM = 5
const SWEEP_DISTANCE = 120
const SWEEP_SPEED = 900

/** Two fingers or a double tap bring the cloth closer. */
export function ZoomableImage(props: ZoomableImageProps) {
  const { uri, width, height, isZoomed, onZoomChange, onSweep } = props
  const scale = useSharedValue(1)
  const left = useSharedValue(0)
  const top = useSharedValue(0)
  const start = useSharedValue({ scale: 1, left: 0, top: 0 })

  // A pinch that ends at 7 springs back to 5; one that ends at 0.8 returns to 1 and to the middle,
  // since an offset left behind would show the picture off its page.
  const settle = (zoom: number) => {
    'worklet'
    const isCloser = zoom > 1
    scale.value = withTiming(isCloser ? Math.min(zoom, GREATEST_ZOOM) : 1)
    if (!isCloser) {
      left.value = withTiming(0)
      top.value = withTiming(0)
    }
    scheduleOnRN(onZoomChange, isCloser)
  }
  const remember = () => {
    'worklet'
    // Gestures report their change since they began, so each needs the values it began with.
    start.value = { scale: scale.value, left: left.value, top: top.value }
  }

  const pinch = Gesture.Pinch()
    .onStart(remember)
    .onUpdate((event) => {
      scale.value = start.value.scale * event.scale
    })
    .onEnd(() => settle(scale.value))
  const doubleTap = Gesture.Tap()
    .numberOfTaps(2)
    .onEnd(() => settle(isZoomed ? 1 : DOUBLE_TAP_ZOOM))
  const move = Gesture.Pan()
    .maxPointers(1)
    .onStart(remember)
    .onUpdate(({ translationX, translationY }) => {
      // An unzoomed picture follows the finger up and down only.
      if (isZoomed) left.value = start.value.left + translationX
      top.value = start.value.top + translationY
    })
    .onEnd(({ translationY, velocityY }) => {
      if (isZoomed) return
      // Either is enough: a slow drag of 130, or a short flick at 1000. Less than both lets the
      // picture glide back.
      const isSweep = Math.abs(translationY) > SWEEP_DISTANCE || Math.abs(velocityY) > SWEEP_SPEED
      if (isSweep) scheduleOnRN(onSweep)
      else top.value = withTiming(0)
    })
  // Sideways the pages move, unless the picture is larger than its page.
  if (!isZoomed) move.activeOffsetY([-16, 16]).failOffsetX([-16, 16])

  const place = useAnimatedStyle(() => ({
    transform: [{ translateX: left.value }, { translateY: top.value }, { scale: scale.value }],
  }))
  return (
    <GestureDetector gesture={Gesture.Simultaneous(pinch, doubleTap, move)}>
      <Animated.View style={[{ width, height }, place]}>
        {uri !== '' && <Image source={{ uri }} resizeMode="contain" style={styles.image} />}
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({ image: { width: '100%', height: '100%' } })
