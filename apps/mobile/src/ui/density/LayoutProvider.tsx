import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { Dimensions, Platform, useWindowDimensions } from 'react-native'
import { isTabletWindow, isWideWindow } from './density'

export interface LayoutWide {
  readonly isWideLayout: boolean
  readonly isTablet: boolean
}

export interface LayoutDimensions {
  readonly width: number
  readonly height: number
}

/** Decided once: a tablet stays one when the keyboard or another window takes part of the screen. */
export const isTablet = isTabletDevice()

const LayoutWideContext = createContext<LayoutWide>({ isWideLayout: false, isTablet: false })
const LayoutDimensionsContext = createContext<LayoutDimensions>({ width: 0, height: 0 })

/** Two contexts, so that readers of the facts aren't drawn again at every change of the window. */
export function LayoutProvider({ children }: { readonly children: ReactNode }) {
  const { width, height } = useWindowDimensions()
  const isWideLayout = isWideWindow(isTablet, width)
  const wide = useMemo(() => ({ isWideLayout, isTablet }), [isWideLayout])
  const dimensions = useMemo(() => ({ width, height }), [width, height])
  return (
    <LayoutWideContext value={wide}>
      <LayoutDimensionsContext value={dimensions}>{children}</LayoutDimensionsContext>
    </LayoutWideContext>
  )
}

export const useLayoutWide = () => useContext(LayoutWideContext)
export const useLayoutDimensions = () => useContext(LayoutDimensionsContext)

/** A browser goes by its window, as Android does. */
function isTabletDevice(): boolean {
  if (Platform.OS === 'ios') return Platform.isPad
  const { width, height } = Dimensions.get('window')
  return isTabletWindow(width, height)
}
