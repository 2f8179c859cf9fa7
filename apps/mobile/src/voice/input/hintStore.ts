/** Asks for a hint about a voice control. The same hint again is another request. */

import { create } from 'zustand'

interface VoiceHints {
  readonly trackingId: string | null
  /** What the hint is about, as the user knows it. */
  readonly target: string | null
  readonly triggerId: number
  readonly show: (trackingId: string, target?: string | null) => void
}

export const useVoiceHintStore = create<VoiceHints>((set) => ({
  trackingId: null,
  target: null,
  triggerId: 0,
  show: (trackingId, target = null) =>
    set(({ triggerId }) => ({ trackingId, target, triggerId: triggerId + 1 })),
}))
