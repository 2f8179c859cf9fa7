/*
 * Replaces the keyboard library in browsers: the scroll view and the provider add nothing, while
 * the rider is lifted by what the visual viewport shows to be covered.
 */
import { type ReactNode, useSyncExternalStore } from 'react'
import { ScrollView, View } from 'react-native'
import type { KeyboardAwareScrollViewProps } from 'react-native-keyboard-controller'
import type { KeyboardRiderProps } from './keyboard'

/**
 * `bottomOffset` is taken out because the plain scroll view has no such property.
 */
export function KeyboardAwareScrollView({ bottomOffset, ...scroll }: KeyboardAwareScrollViewProps) {
  return <ScrollView {...scroll} />
}

export function KeyboardProvider({ children }: { readonly children: ReactNode }) {
  return children
}

export function useKeyboardHeight(): number {
  return useSyncExternalStore(watchSight, hiddenHeight)
}

export function KeyboardRider({ isRiding, heightBelow = 0, ...view }: KeyboardRiderProps) {
  // With 300 covered and 80 below the bar it rises by 220; with 50 covered it stays where it is.
  const lift = Math.max(0, useKeyboardHeight() - heightBelow)
  const isLifted = isRiding && lift > 0
  return <View {...view} style={isLifted && { transform: [{ translateY: -lift }] }} />
}

/** What the keyboard covers of the page. The browser may have moved the page up by a part of it. */
function hiddenHeight(): number {
  const sight = window.visualViewport
  // Zooming in shrinks the visible part as well, which would pass for a keyboard.
  const isZoomed = sight === null || sight.scale > 1
  if (isZoomed) return 0
  // A page 800 high, moved by 100 with 400 in sight, has 300 covered.
  return Math.round(document.documentElement.clientHeight - sight.offsetTop - sight.height)
}

function watchSight(onChange: () => void): () => void {
  const sight = window.visualViewport
  sight?.addEventListener('resize', onChange)
  // The offset can change without a change of size.
  sight?.addEventListener('scroll', onChange)
  return () => {
    sight?.removeEventListener('resize', onChange)
    sight?.removeEventListener('scroll', onChange)
  }
}
