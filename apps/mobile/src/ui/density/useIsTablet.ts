import { Dimensions, Platform } from 'react-native'
import { isTabletWindow } from './density'

/** Decided once: a tablet stays one when the keyboard or another window takes part of the screen. */
const isTablet = isTabletDevice()

export const useIsTablet = () => isTablet

function isTabletDevice(): boolean {
  if (Platform.OS === 'ios') return Platform.isPad
  const { width, height } = Dimensions.get('window')
  return isTabletWindow(width, height)
}
