/** One value sizes every screen: dense on phones, generous on tablets, in between in a split pane and with a mouse. */

export type ContentDensity = 'compact' | 'split' | 'comfortable'

export interface ScreenFacts {
  readonly isTablet: boolean
  readonly isWideLayout: boolean
  readonly isSplitPane: boolean
  readonly hasMouse: boolean
}

export interface ContentDensityScope {
  readonly isSplitPane: boolean
  readonly override?: ContentDensity | undefined
}

/** The narrowest window, in points, that shows a list beside its details. */
export const WIDE_LAYOUT_MIN_WIDTH = 768
export const MASTER_DETAIL_MASTER_WIDTH = 380

const TABLET_MIN_SIDE = 600

export function resolveContentDensity(facts: ScreenFacts): ContentDensity {
  if (facts.isSplitPane) return 'split'
  if (!facts.isTablet && !facts.isWideLayout) return 'compact'
  return facts.hasMouse ? 'split' : 'comfortable'
}

export function resolveScopedDensity(
  layout: Omit<ScreenFacts, 'isSplitPane'>,
  { override, isSplitPane }: ContentDensityScope,
): ContentDensity {
  return override ?? resolveContentDensity({ ...layout, isSplitPane })
}

/** By the shorter side, so that a phone on its side stays a phone. */
export function isTabletWindow(width: number, height: number): boolean {
  return Math.min(width, height) >= TABLET_MIN_SIDE
}

export function isWideWindow(isTablet: boolean, width: number): boolean {
  return isTablet && width >= WIDE_LAYOUT_MIN_WIDTH
}

/** A phone held sideways: every bar takes its height from what is between them. */
export function isLowWindow(height: number): boolean {
  return height < 480
}
