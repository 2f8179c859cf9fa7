import { useEffect, useRef } from 'react'
import { type SharedValue, withSpring } from 'react-native-reanimated'
import {
  type Bounds,
  clampInto,
  type FirstVoiceButtonPlace,
  getGlobalVoiceButtonBounds,
  getInitialGlobalVoiceButtonPosition,
  type Point,
} from './placement'

/** Where the button is drawn, on the thread that moves it. */
interface FloatingPosition {
  readonly x: SharedValue<number>
  readonly y: SharedValue<number>
}

/** Follows its bars and its entry until the user has put it somewhere else; then it only stays on the screen. */
export function usePark(
  place: FirstVoiceButtonPlace,
  position: FloatingPosition,
  hasBeenMoved: () => boolean,
): void {
  const { x, y } = getInitialGlobalVoiceButtonPosition(place)
  const { minX, maxX, minY, maxY } = getGlobalVoiceButtonBounds(place)
  const isFirst = useRef(true)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another place moves the button
  useEffect(() => {
    if (isFirst.current) isFirst.current = false
    else if (hasBeenMoved()) springVoiceFabIntoBounds(position, { minX, maxX, minY, maxY })
    else applyVoiceFabPark(position, { x, y })
  }, [x, y, minX, maxX, minY, maxY])
}

function applyVoiceFabPark(position: FloatingPosition, target: Point): void {
  position.x.set(withSpring(target.x))
  position.y.set(withSpring(target.y))
}

/** What is inside already stays where the user put it. */
function springVoiceFabIntoBounds(position: FloatingPosition, bounds: Bounds): void {
  const held = { x: position.x.get(), y: position.y.get() }
  const inside = clampInto(bounds, held)
  if (inside.x !== held.x) position.x.set(withSpring(inside.x))
  if (inside.y !== held.y) position.y.set(withSpring(inside.y))
}
