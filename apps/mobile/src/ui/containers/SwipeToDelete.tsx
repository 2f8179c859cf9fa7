/*
 * Lets a row be swept aside to uncover a delete button behind it. `useSweep` owns the offset, from
 * 0 when closed to -80 when open: the finger moves it directly, and on release a timed glide takes
 * it to one of the two ends. The button is mounted only while the offset is below 0.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import {
  PanResponder,
  type PanResponderGestureState,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { AppText } from '../AppText'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Spacing } from '../tokens'
import { TouchArea } from './TouchArea'

export interface SwipeToDeleteProps {
  readonly enabled?: boolean | undefined
  readonly label?: string | undefined
  /**
   * Called by a press on the uncovered button, never by the sweep itself. The row stays open
   * afterwards until it is swept back or removed.
   */
  readonly onDelete: () => void
  readonly style?: StyleProp<ViewStyle>
  readonly children: ReactNode
}

/**
 * Uncovers a button when its content is swept to the left. Until then it is a mere box: a list of rows scrolls by,
 * and the gesture library would take as long for each as half of its content.
 */
export function SwipeToDelete({
  enabled = true,
  label = '删除',
  onDelete,
  style,
  children,
}: SwipeToDeleteProps) {
  const { offset, handlers } = useSweep(enabled)
  return (
    <View style={[styles.clip, style]}>
      {offset < 0 && (
        <View style={styles.uncovered}>
          <TouchArea hitSlop={{}} onPress={onDelete} style={styles.button}>
            <AppIcon name="Delete" size={20} color={Colors.text.onPrimary} />
            <AppText role="label" style={styles.label}>
              {label}
            </AppText>
          </TouchArea>
        </View>
      )}
      <View
        {...handlers}
        style={[styles.card, offset < 0 && { transform: [{ translateX: offset }] }]}
      >
        {children}
      </View>
    </View>
  )
}

/**
 * Both the width of the button and how far the content moves, so an open row uncovers exactly the
 * button.
 */
const BUTTON_WIDTH = 80
const GLIDE_MS = 160
const FLICK_MS = 100
/** So much further than up or down, or the thumb means to scroll. */
const SWEEP_START = 10

function useSweep(enabled: boolean) {
  const [offset, setOffset] = useState(0)
  // The responder below is made once and would otherwise see the offset and `enabled` of the first
  // render for good.
  const latest = useLatestRef({ offset, enabled })
  const frame = useRef(0)
  // The initializer runs once, so `start` and the handlers survive the renders that each step of a
  // sweep causes.
  const [{ panHandlers }] = useState(() => {
    let start = 0
    // Moves evenly from wherever the row is: from -50 to -80 it stands at -65 after 80 of the 160
    // ms.
    const glideTo = (end: number) => {
      const from = latest.current.offset
      const begun = performance.now()
      const move = () => {
        const share = Math.min(1, (performance.now() - begun) / GLIDE_MS)
        setOffset(from + (end - from) * share)
        if (share < 1) frame.current = requestAnimationFrame(move)
      }
      move()
    }
    // Opens beyond -40, half the button, with the speed in points per ms counted 100 ms ahead.
    // From rest, 25 points to the left at 0.3 give -25 - 30 = -55 and open; the same 25 with no
    // speed left close again.
    const settle = (_: unknown, { dx, vx }: PanResponderGestureState) => {
      // A short quick flick means the same as a long slow sweep.
      const isOpen = start + dx + FLICK_MS * vx < -BUTTON_WIDTH / 2
      glideTo(isOpen ? -BUTTON_WIDTH : 0)
    }
    return PanResponder.create({
      // With 30 points sideways and 8 down the sweep begins, as 30 > 10 + 16; with 12 down it
      // doesn't. A sweep to the right counts only when the row is at least partly open.
      onMoveShouldSetPanResponder: (_, { dx, dy }) =>
        latest.current.enabled &&
        Math.abs(dx) > SWEEP_START + 2 * Math.abs(dy) &&
        (dx < 0 || latest.current.offset < 0),
      // A glide still running would go on moving the row against the finger. The sweep then starts
      // from where the row was caught.
      onPanResponderGrant: () => {
        cancelAnimationFrame(frame.current)
        start = latest.current.offset
      },
      onPanResponderMove: (_, { dx }) =>
        setOffset(Math.min(0, Math.max(-BUTTON_WIDTH, start + dx))),
      // Once begun, the sweep isn't handed to a list that asks for it. Should it be taken away all
      // the same, the row settles as on release.
      onPanResponderTerminationRequest: () => false,
      onPanResponderRelease: settle,
      onPanResponderTerminate: settle,
    })
  })
  // A frame still due after unmounting would set state on a row that is gone.
  useEffect(() => () => cancelAnimationFrame(frame.current), [])
  return { offset, handlers: panHandlers }
}

const styles = StyleSheet.create({
  clip: { overflow: 'hidden' },
  card: { backgroundColor: Colors.background.primary },
  uncovered: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    width: BUTTON_WIDTH,
  },
  button: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.xs,
    backgroundColor: Colors.error.main,
  },
  label: { color: Colors.text.onPrimary },
})
