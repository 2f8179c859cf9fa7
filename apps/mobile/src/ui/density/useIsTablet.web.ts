import { useWindowWithKeyboard } from '../services/useWindowWithKeyboard'
import { isTabletWindow } from './density'

/** A browser goes by its window, which may have been opened low and be enlarged later. */
export function useIsTablet(): boolean {
  const { width, height } = useWindowWithKeyboard()
  return isTabletWindow(width, height)
}
