import { type ReactNode, useEffect, useRef, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { navigationRef } from '../navigation/navigationRef'
import { openOverlays } from '../services/openOverlays'
import { createStrayTaps } from './strayTaps'
import { touches } from './touches'

type Place = NonNullable<GestureResponderEvent['target']['parentElement']>

/** Keeps a second tap from what has only just appeared under the finger. Stands once, around the application. */
export function TapGuard({ children }: { readonly children: ReactNode }) {
  const [taps] = useState(createStrayTaps<Place>)
  const shownAt = useRef(Number.NEGATIVE_INFINITY)
  useEffect(() => {
    const noteChange = () => {
      shownAt.current = performance.now()
    }
    const stops = [
      navigationRef.addListener('state', noteChange),
      openOverlays.subscribe(noteChange),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return (
    <View
      // Who takes a touch keeps it from everything within.
      onStartShouldSetResponderCapture={(event) => {
        touches.tell()
        return (
          event.nativeEvent.touches.length === 1 &&
          taps.begin(tapOf(event), performance.now() - shownAt.current)
        )
      }}
      onTouchEndCapture={(event) => taps.end(tapOf(event))}
      style={styles.window}
    >
      {children}
    </View>
  )
}

function tapOf({ target, nativeEvent }: GestureResponderEvent) {
  const { pageX: x, pageY: y, timestamp: time } = nativeEvent
  return { on: target, x, y, time }
}

const styles = StyleSheet.create({ window: { flex: 1 } })
