/*
 * Turns the window size, the tablet check and the mouse check into layout facts for the tree
 * below. The provider derives isWideLayout from them and hands out facts and dimensions
 * separately; the two hooks at the end read them back. Outside a provider they give a narrow phone
 * without a mouse and a window of 0 by 0.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import { isWideWindow } from './density'
import { useHasMouse } from './useHasMouse'
import { useIsTablet } from './useIsTablet'

export interface LayoutWide {
  readonly isWideLayout: boolean
  readonly isTablet: boolean
  readonly hasMouse: boolean
}

export interface LayoutDimensions {
  readonly width: number
  readonly height: number
}

const LayoutWideContext = createContext<LayoutWide>({
  isWideLayout: false,
  isTablet: false,
  hasMouse: false,
})
const LayoutDimensionsContext = createContext<LayoutDimensions>({ width: 0, height: 0 })

/** Two contexts, so that readers of the facts aren't drawn again at every change of the window. */
export function LayoutProvider({ children }: { readonly children: ReactNode }) {
  const { width, height } = useWindowDimensions()
  const isTablet = useIsTablet()
  const hasMouse = useHasMouse()
  const isWideLayout = isWideWindow(isTablet, width)
  // Memoized on the three booleans, so a tablet window going from 1280 to 1000 wide keeps the same
  // object, while crossing 768 makes a new one.
  const wide = useMemo(
    () => ({ isWideLayout, isTablet, hasMouse }),
    [isWideLayout, isTablet, hasMouse],
  )
  const dimensions = useMemo(() => ({ width, height }), [width, height])
  return (
    <LayoutWideContext value={wide}>
      <LayoutDimensionsContext value={dimensions}>{children}</LayoutDimensionsContext>
    </LayoutWideContext>
  )
}

export const useLayoutWide = () => useContext(LayoutWideContext)
export const useLayoutDimensions = () => useContext(LayoutDimensionsContext)
