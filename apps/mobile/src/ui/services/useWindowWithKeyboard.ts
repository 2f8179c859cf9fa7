import { useEffect, useState } from 'react'
import { Keyboard, Platform, useWindowDimensions } from 'react-native'

/** The size of the window, and how much of it the keyboard covers. */
export function useWindowWithKeyboard() {
  const { width, height } = useWindowDimensions()
  return { width, height, keyboardHeight: useKeyboardHeight() }
}

function useKeyboardHeight(): number {
  const [height, setHeight] = useState(currentHeight)
  useEffect(() => {
    // Only iOS tells before the keyboard moves.
    const when = Platform.OS === 'ios' ? 'Will' : 'Did'
    const subscriptions = [
      Keyboard.addListener(`keyboard${when}Show`, ({ endCoordinates }) =>
        setHeight(Math.abs(endCoordinates.height)),
      ),
      Keyboard.addListener(`keyboard${when}Hide`, () => setHeight(0)),
    ]
    setHeight(currentHeight())
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  }, [])
  return height
}

function currentHeight(): number {
  return Keyboard.isVisible() ? Math.abs(Keyboard.metrics()?.height ?? 0) : 0
}
