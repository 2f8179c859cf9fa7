/** The place beside an entry of the home where the voice button rests. */

import { create } from 'zustand'
import {
  getHomeVoiceFabRestFromAnchor,
  HOME_VOICE_FAB_REST_ANCHOR_ID,
  type Point,
  type Rect,
} from './placement'

interface VoiceFabHomeRest {
  /** In the window. Undefined, like its source, while the entry is not on the screen. */
  readonly homeRest: Point | undefined
  readonly homeRestSource: string | undefined
  readonly publish: (x: number, y: number, source: string) => void
  readonly markUnavailable: () => void
}

export const useVoiceFabHomeRestStore = create<VoiceFabHomeRest>((set) => ({
  homeRest: undefined,
  homeRestSource: undefined,
  publish: (x, y, source) => set({ homeRest: { x, y }, homeRestSource: source }),
  markUnavailable: () => set({ homeRest: undefined, homeRestSource: undefined }),
}))

/** What is only a few points wide has not been laid out yet. */
const LEAST_ANCHOR_SIZE = 8

export function publishVoiceFabHomeRestFromWindowRect(rect: Rect): void {
  if (rect.width < LEAST_ANCHOR_SIZE || rect.height < LEAST_ANCHOR_SIZE) return
  const { x, y } = getHomeVoiceFabRestFromAnchor(rect)
  useVoiceFabHomeRestStore.getState().publish(x, y, HOME_VOICE_FAB_REST_ANCHOR_ID)
}
