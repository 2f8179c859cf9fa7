import { create } from 'zustand'
import { isLowWindow } from '../density/density'
import { CONTENT_MAX_WIDTH } from '../layout/contentColumn'

interface Dock {
  readonly id: string
  readonly height: number
}

interface VoiceFabDock {
  /** The latest counts: while one screen follows another, both may have published theirs. */
  readonly docks: readonly Dock[]
  /** One for each screen, also for those below the top one: theirs must not move when the user comes back. */
  readonly buttonCount: number
  readonly publish: (id: string, height: number) => void
  readonly clear: (id: string) => void
  readonly addButton: () => void
  readonly removeButton: () => void
}

export const VOICE_FAB_SIZE = 56
/** Between the button and the bars. */
export const VOICE_FAB_GAP = 8

/** How high the bars at the bottom of the screen are, for the voice button that rests above them. */
export const useVoiceFabDockStore = create<VoiceFabDock>((set) => ({
  docks: [],
  publish: (id, height) => set(({ docks }) => ({ docks: [...without(id, docks), { id, height }] })),
  clear: (id) => set(({ docks }) => ({ docks: without(id, docks) })),
  buttonCount: 0,
  addButton: () => set(({ buttonCount }) => ({ buttonCount: buttonCount + 1 })),
  removeButton: () => set(({ buttonCount }) => ({ buttonCount: buttonCount - 1 })),
}))

/** 0 on screens without such bars. */
export function useVoiceFabDockHeight(): number {
  return useVoiceFabDockStore(({ docks }) => docks.at(-1)?.height ?? 0)
}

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
