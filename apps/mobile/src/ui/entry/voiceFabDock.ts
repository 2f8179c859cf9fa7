import { create } from 'zustand'

interface Dock {
  readonly id: string
  readonly height: number
}

interface VoiceFabDock {
  /** The latest counts: while one screen follows another, both may have published theirs. */
  readonly docks: readonly Dock[]
  readonly publish: (id: string, height: number) => void
  readonly clear: (id: string) => void
}

/** How high the bars at the bottom of the screen are, for the voice button that rests above them. */
export const useVoiceFabDockStore = create<VoiceFabDock>((set) => ({
  docks: [],
  publish: (id, height) => set(({ docks }) => ({ docks: [...without(id, docks), { id, height }] })),
  clear: (id) => set(({ docks }) => ({ docks: without(id, docks) })),
}))

/** 0 on screens without such bars. */
export function useVoiceFabDockHeight(): number {
  return useVoiceFabDockStore(({ docks }) => docks.at(-1)?.height ?? 0)
}

function without(id: string, docks: readonly Dock[]): readonly Dock[] {
  return docks.filter((dock) => dock.id !== id)
}
