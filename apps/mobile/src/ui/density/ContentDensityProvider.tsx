/*
 * Hands the scope set around part of a screen down to the hooks that pick its density.
 * useContentDensity joins the nearest scope with the layout facts and leaves the choice to
 * resolveScopedDensity, where an override wins over everything else.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { type ContentDensity, type ContentDensityScope, resolveScopedDensity } from './density'
import { useLayoutWide } from './LayoutProvider'

const ScopeContext = createContext<ContentDensityScope>({ isSplitPane: false })

export interface ContentDensityProviderProps {
  readonly isSplitPane?: boolean
  readonly density?: ContentDensity | undefined
  readonly children: ReactNode
}

/** Replaces the scope around it; nothing is inherited. */
export function ContentDensityProvider({
  isSplitPane = false,
  density,
  children,
}: ContentDensityProviderProps) {
  const scope = useMemo(() => ({ isSplitPane, override: density }), [isSplitPane, density])
  return <ScopeContext value={scope}>{children}</ScopeContext>
}

export const useContentDensityScope = () => useContext(ScopeContext)

export function useIsSplitPane(): boolean {
  return useContentDensityScope().isSplitPane
}

export function useContentDensity(): ContentDensity {
  // Reads the facts and not the dimensions, so a resize that changes no fact doesn't redraw the
  // caller.
  return resolveScopedDensity(useLayoutWide(), useContentDensityScope())
}
