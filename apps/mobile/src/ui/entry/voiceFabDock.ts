import { create } from 'zustand'
import { isLowWindow } from '../density/density'
import { CONTENT_MAX_WIDTH } from '../layout/contentColumn'

interface Dock {
  readonly id: string
  readonly height: number
  /** Of the column at the right edge in whose middle a row has been kept for the button. */
  readonly columnWidth?: number | undefined
}

interface VoiceFabDock {
  /** The latest counts: while one screen follows another, both may have published theirs. */
  readonly docks: readonly Dock[]
  /** One for each screen, also for those below the top one: theirs must not move when the user comes back. */
  readonly buttonCount: number
  /** What now lies over the place of the button. */
  readonly coverCount: number
  readonly publish: (dock: Dock) => void
  readonly clear: (id: string) => void
  readonly addButton: () => void
  readonly removeButton: () => void
  readonly cover: () => void
  readonly uncover: () => void
}

export const VOICE_FAB_SIZE = 56
/** Between the button and the bars. */
export const VOICE_FAB_GAP = 8

/** How high the bars at the bottom of the screen are, for the voice button that rests above them. */
export const useVoiceFabDockStore = create<VoiceFabDock>((set) => ({
  docks: [],
  publish: (dock) => set(({ docks }) => ({ docks: [...without(dock.id, docks), dock] })),
  clear: (id) => set(({ docks }) => ({ docks: without(id, docks) })),
  buttonCount: 0,
  coverCount: 0,
  cover: () => set(({ coverCount }) => ({ coverCount: coverCount + 1 })),
  uncover: () => set(({ coverCount }) => ({ coverCount: coverCount - 1 })),
  addButton: () => set(({ buttonCount }) => ({ buttonCount: buttonCount + 1 })),
  removeButton: () => set(({ buttonCount }) => ({ buttonCount: buttonCount - 1 })),
}))

/** 0 on screens without such bars, and while something lies over the place of the button. */
export function useVoiceFabDockHeight(): number {
  return useVoiceFabDockStore(({ docks, coverCount }) =>
    coverCount > 0 ? 0 : (docks.at(-1)?.height ?? 0),
  )
}

export function useVoiceFabColumnWidth(): number | undefined {
  return useVoiceFabDockStore(({ docks }) => docks.at(-1)?.columnWidth)
}

/** For a footer that has the button in its first row: what lies below, as the button counts from there. */
export function dockBelowSlot(footerHeight: number): number {
  return Math.max(0, footerHeight - VOICE_FAB_SLOT_TOP - VOICE_FAB_SIZE - VOICE_FAB_GAP)
}

/** The button is a little higher than the row, which has space above and below it. */
const VOICE_FAB_SLOT_TOP = 4
export const VOICE_FAB_SLOT = { width: VOICE_FAB_SIZE, height: 48 } as const

/**
 * How far from the left the button stands beside the column of lines; undefined where the column needs the width. On a
 * low screen the column leaves it the room.
 */
export function findPlaceBesideColumn({
  width,
  height,
}: {
  readonly width: number
  readonly height: number
}): number | undefined {
  const rightmost = width - VOICE_FAB_GAP - VOICE_FAB_SIZE
  if (isLowWindow(height)) return rightmost
  const x = (width + CONTENT_MAX_WIDTH) / 2 + VOICE_FAB_GAP
  return x <= rightmost ? x : undefined
}

function without(id: string, docks: readonly Dock[]): readonly Dock[] {
  return docks.filter((dock) => dock.id !== id)
}
