import { useEffect, useId, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { FadeIn } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { RippleAnimation } from '../RippleAnimation'
import { askInWriting } from '../recorder/writtenSpeech'
import { usePressHoldVoiceSession } from '../session/usePressHoldVoiceSession'
import { VoiceButton } from '../VoiceButton'
import {
  type FirstVoiceButtonPlace,
  GLOBAL_VOICE_BUTTON_SIZE,
  getGlobalVoiceButtonBounds,
  getInitialGlobalVoiceButtonPosition,
  type Rect,
  shouldHideVoiceButtonUntilParked,
} from './placement'
import { useDraggableGesture } from './useDraggableGesture'
import { usePark } from './usePark'

export interface FloatingVoiceButtonProps
  extends Pick<
    FirstVoiceButtonPlace,
    'dockHeight' | 'columnWidth' | 'homeRest' | 'homeRestSource'
  > {
  readonly routeName: string
  /** For those who don't see it, and above the field for those who write. */
  readonly name: string
  readonly face?: string | undefined
  readonly disabled?: boolean | undefined
  /** Given while what was said is thought about: after a moment, a touch stops that. */
  readonly onCancel?: (() => void) | undefined
  readonly onSpoken: (text: string) => void
  readonly testID?: string | undefined
}

/** The view that the button lies in, in the window. */
type Host = Rect

/** Listens while it is held, takes its sentence in writing when it is touched, and can be dragged out of the way. */
export function FloatingVoiceButton(props: FloatingVoiceButtonProps) {
  const insets = useSafeAreaInsets()
  const layer = useRef<View>(null)
  const [host, setHost] = useState<Host>({ x: 0, y: 0, width: 0, height: 0 })
  const { routeName, dockHeight, columnWidth, homeRest, homeRestSource } = props
  const place = {
    // Below a header, the button counts from there.
    viewport: host,
    insets: { ...insets, top: Math.max(0, insets.top - host.y) },
    routeName,
    dockHeight,
    columnWidth,
    homeRest,
    homeRestSource,
    hostHeight: host.height,
    hostOrigin: host,
  }
  return (
    <View
      ref={layer}
      style={styles.layer}
      onLayout={() =>
        layer.current?.measureInWindow((x, y, width, height) => setHost({ x, y, width, height }))
      }
    >
      {host.height > 0 && !shouldHideVoiceButtonUntilParked(place) && (
        <Button {...props} place={place} />
      )}
    </View>
  )
}

function Button({
  place,
  name,
  face,
  disabled = false,
  onCancel,
  onSpoken,
  testID,
}: FloatingVoiceButtonProps & { readonly place: FirstVoiceButtonPlace }) {
  const [hold] = useState(() => new Hold())
  const cancel = useAfterAMoment(onCancel)
  /** Of the drawing in which somebody began to speak: the words take a while to be recognised. */
  const hear = useRef(onSpoken)
  const { session, isThisInputRecording } = usePressHoldVoiceSession({
    ownerId: useId(),
    disabled,
    targetLabel: name,
    preferCloudAsr: true,
    onTranscript: (text) => hear.current(text),
  })
  useEffect(() => () => hold.end(), [hold])
  const bounds = getGlobalVoiceButtonBounds(place)
  const { gesture, animatedStyle, position } = useDraggableGesture({
    initialPosition: getInitialGlobalVoiceButtonPosition(place),
    bounds,
    minDistance: DRAG_DISTANCE,
    isFixed: isThisInputRecording,
    onTouchStart: () =>
      hold.begin(() => {
        hear.current = onSpoken
        void session.handleLongPress()
      }),
    onTouchMove: () => hold.drag(),
    onTouchEnd: () => {
      hold.end()
      session.handleStopRecording()
    },
    onTouchCancel: () => {
      hold.end()
      session.handleStopRecording()
    },
  })
  usePark(place, position, () => hold.hasBeenMoved)
  const write = async () => {
    if (!hold.isTouch()) return
    if (cancel) return cancel()
    const text = await askInWriting(name)
    if (text) onSpoken(text)
  }
  return (
    <GestureDetector gesture={gesture}>
      <Animated.View entering={FadeIn.duration(160)} style={[styles.button, animatedStyle]}>
        <RippleAnimation isActive={isThisInputRecording} animatedStyle={RIPPLE} />
        <PlatformPressable
          accessibilityRole="button"
          accessibilityLabel={cancel ? CANCEL : name}
          accessibilityHint={cancel ? undefined : '按住说话，点一下输入文字'}
          disabled={disabled && !cancel}
          onPress={() => void write()}
          style={disabled && !cancel && styles.busy}
          testID={testID}
        >
          <VoiceButton {...(cancel ? { label: CANCEL } : face && { label: face })} />
        </PlatformPressable>
      </Animated.View>
    </GestureDetector>
  )
}

const CANCEL = '取消'
/** Most answers are there before: the button would only flicker. */
const PATIENCE_MS = 1_000

function useAfterAMoment(onCancel: (() => void) | undefined): (() => void) | undefined {
  const isBusy = onCancel !== undefined
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    if (!isBusy) return undefined
    const timer = setTimeout(() => setLong(true), PATIENCE_MS)
    return () => {
      clearTimeout(timer)
      setLong(false)
    }
  }, [isBusy])
  return isLong ? onCancel : undefined
}

/** What the finger on the button has turned out to be: a touch, a drag or the beginning of a sentence. */
class Hold {
  #timer: ReturnType<typeof setTimeout> | undefined
  #wasMoreThanATouch = false
  hasBeenMoved = false

  begin(speak: () => void): void {
    this.#wasMoreThanATouch = false
    this.#timer = setTimeout(() => {
      this.#timer = undefined
      this.#wasMoreThanATouch = true
      speak()
    }, FLOATING_LONG_PRESS_DELAY_MS)
  }

  drag(): void {
    if (this.#timer === undefined) return
    this.end()
    this.#wasMoreThanATouch = true
    this.hasBeenMoved = true
  }

  end(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  /** Asked when the button reports a press. The next one may come from a keyboard, without any finger. */
  isTouch(): boolean {
    const isTouch = !this.#wasMoreThanATouch
    this.#wasMoreThanATouch = false
    return isTouch
  }
}

/** Longer than for a text field: the finger may be about to drag. */
const FLOATING_LONG_PRESS_DELAY_MS = 350
const DRAG_DISTANCE = 8

const RIPPLE = {
  animationName: { to: { opacity: 0.2, transform: [{ scale: 1.3 }] } },
  animationDuration: 900,
  animationIterationCount: 'infinite',
  animationDirection: 'alternate',
} as const

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  button: {
    ...GLOBAL_VOICE_BUTTON_SIZE,
    position: 'absolute',
    top: 0,
    left: 0,
    // A long press on it is speech, not the choice of a text.
    userSelect: 'none',
  },
  busy: { opacity: 0.5 },
})
