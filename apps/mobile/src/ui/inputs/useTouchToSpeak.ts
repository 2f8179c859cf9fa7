import { useEffect, useRef, useState } from 'react'
import type { GestureResponderEvent } from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { type FieldSpeech, openFieldSpeech, type SpokenField } from './fieldSpeech'
import { VOICE_LONG_PRESS_DELAY_MS } from './pressConstants'

/** Whoever moves the finger further scrolls. */
const STILL_WITHIN = 10

/**
 * Hears a field that a finger rests on. A mouse selects text by resting, and a field that is being edited offers to
 * paste: both are left to the system. Long carts are full of fields that nobody touches: each gets its ear when it is
 * first needed.
 */
export function useTouchToSpeak(field: SpokenField, isEdited: boolean) {
  const latest = useLatestRef(field)
  const [isListening, setListening] = useState(false)
  const ear = useRef<FieldSpeech>(undefined)
  const touch = useRef<Touch>(undefined)
  useEffect(
    () => () => {
      clearTimeout(touch.current?.timer)
      ear.current?.close()
      ear.current = undefined
    },
    [],
  )
  const openEar = () => {
    // A password is typed, and may be.
    if (!field.isEditable) return undefined
    ear.current ??= openFieldSpeech(() => latest.current, setListening)
    return ear.current
  }
  const press = () => openEar()?.press()
  const release = () => ear.current?.release()
  const end = () => {
    clearTimeout(touch.current?.timer)
    if (touch.current?.isHeld) release()
    touch.current = undefined
  }
  return {
    isListening,
    press,
    release,
    allowsFocus: () => openEar()?.allowsFocus() ?? true,
    touches: {
      onTouchStart: ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
        if (isEdited) return
        const begun: Touch = { pageX, pageY, isHeld: false }
        begun.timer = setTimeout(() => {
          begun.isHeld = true
          press()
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
    },
  }
}

interface Touch {
  readonly pageX: number
  readonly pageY: number
  timer?: ReturnType<typeof setTimeout>
  isHeld: boolean
}
