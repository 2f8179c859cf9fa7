import { useEffect, useRef } from 'react'
import type { GestureResponderEvent } from 'react-native'
import type { FieldSpeech } from './fieldSpeech'
import { VOICE_LONG_PRESS_DELAY_MS } from './pressConstants'

/** Whoever moves the finger further scrolls. */
const STILL_WITHIN = 10

/**
 * Hears a field that a finger rests on. A mouse selects text by resting, and a field that is being edited offers to
 * paste: both are left to the system.
 */
export function useTouchToSpeak(speech: FieldSpeech | undefined, isEdited: boolean) {
  const touch = useRef<Touch>(undefined)
  useEffect(() => () => clearTimeout(touch.current?.timer), [])
  if (!speech) return undefined
  const end = () => {
    clearTimeout(touch.current?.timer)
    if (touch.current?.isHeld) speech.release()
    touch.current = undefined
  }
  return {
    onTouchStart: ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
      if (isEdited) return
      const begun: Touch = { pageX, pageY, isHeld: false }
      begun.timer = setTimeout(() => {
        begun.isHeld = true
        speech.press()
      }, VOICE_LONG_PRESS_DELAY_MS)
      touch.current = begun
    },
    onTouchMove: ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
      const begun = touch.current
      if (!begun || begun.isHeld) return
      if (Math.hypot(pageX - begun.pageX, pageY - begun.pageY) > STILL_WITHIN) end()
    },
    onTouchEnd: end,
    onTouchCancel: end,
  }
}

interface Touch {
  readonly pageX: number
  readonly pageY: number
  timer?: ReturnType<typeof setTimeout>
  isHeld: boolean
}
