import { type ReactNode, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { createStrayTaps } from './strayTaps'

type Place = NonNullable<GestureResponderEvent['target']['parentElement']>

/** Keeps a second tap from what has only just appeared under the finger. Stands once, around the application. */
export function TapGuard({ children }: { readonly children: ReactNode }) {
  const [taps] = useState(createStrayTaps<Place>)
  return (
    <View
      // Who takes a touch keeps it from everything within.
      onStartShouldSetResponderCapture={(event) =>
        event.nativeEvent.touches.length === 1 && taps.begin(tapOf(event))
      }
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
