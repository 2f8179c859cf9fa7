import { useWindowDimensions } from 'react-native'
import type { useWindowWithKeyboard as useWindowOfDevice } from './useWindowWithKeyboard'

/** Phones lay the keyboard over the page, and the toolkit counts only what is left of it in sight. */
export const useWindowWithKeyboard: typeof useWindowOfDevice = () => {
  const inSight = useWindowDimensions()
  const height = Math.max(inSight.height, document.documentElement.clientHeight)
  return { width: inSight.width, height, keyboardHeight: height - inSight.height }
}
