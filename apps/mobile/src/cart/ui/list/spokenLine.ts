/** The line that speech has changed: its cart goes there, at once or when it is shown next. */

import { create } from 'zustand'
import type { CartScene } from '../../scenes'

export interface VoiceCartScrollIntent {
  /** Whose cart it is. */
  readonly kind: CartScene
  readonly itemId: string
}

interface VoiceOrderContext {
  readonly voiceCartScrollIntent: VoiceCartScrollIntent | undefined
  readonly highlightedItemId: string | undefined
}

const HIGHLIGHT_MS = 2_000

let fading: ReturnType<typeof setTimeout> | undefined

export const useVoiceOrderContextStore = create<VoiceOrderContext>(() => ({
  voiceCartScrollIntent: undefined,
  highlightedItemId: undefined,
}))

export function showSpokenLine(kind: CartScene, itemId: string): void {
  useVoiceOrderContextStore.setState({ voiceCartScrollIntent: { kind, itemId } })
}

/** Of several lines none is the one to look at. */
export function showChangedLines(kind: CartScene, itemIds: readonly string[]): void {
  const [itemId, another] = itemIds
  if (itemId !== undefined && another === undefined) showSpokenLine(kind, itemId)
}

/** Once its cart has gone there. The line stands out for a moment; the user may scroll on. */
export function highlightSpokenLine(highlightedItemId: string): void {
  clearTimeout(fading)
  useVoiceOrderContextStore.setState({ voiceCartScrollIntent: undefined, highlightedItemId })
  fading = setTimeout(
    () => useVoiceOrderContextStore.setState({ highlightedItemId: undefined }),
    HIGHLIGHT_MS,
  )
}
