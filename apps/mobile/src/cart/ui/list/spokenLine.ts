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
}

export const useVoiceOrderContextStore = create<VoiceOrderContext>(() => ({
  voiceCartScrollIntent: undefined,
}))

export function showSpokenLine(kind: CartScene, itemId: string): void {
  useVoiceOrderContextStore.setState({ voiceCartScrollIntent: { kind, itemId } })
}

/** Once it has been shown: the user may scroll on. */
export function forgetSpokenLine(): void {
  useVoiceOrderContextStore.setState({ voiceCartScrollIntent: undefined })
}
