import { createContext, type ReactNode, useContext } from 'react'
import type { DetailPresentation } from './masterDetail'

const PresentationContext = createContext<DetailPresentation>('stack')

export interface DetailPresentationProviderProps {
  readonly presentation: DetailPresentation
  readonly children: ReactNode
}

/** Tells the detail inside whether it is a screen or a pane. */
export function DetailPresentationProvider({
  presentation,
  children,
}: DetailPresentationProviderProps) {
  return <PresentationContext value={presentation}>{children}</PresentationContext>
}

export const useDetailPresentation = () => useContext(PresentationContext)
