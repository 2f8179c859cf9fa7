import { useEffect } from 'react'
import { create } from 'zustand'
import { useLatestRef } from '../../../services/tasks/useLatestRef'

/** Which cart is meant, and whatever its list needs to find the line. */
export interface VoiceCartScrollIntent {
  readonly kind: string
  readonly itemId?: string | undefined
}

interface VoiceOrderContext {
  readonly voiceCartScrollIntent: VoiceCartScrollIntent | undefined
}

/** What a spoken order wants of the screen on which it is entered. */
export const useVoiceOrderContextStore = create<VoiceOrderContext>(() => ({
  voiceCartScrollIntent: undefined,
}))

/**
 * Lets a cart go to the line that was spoken of. The wish stays until speech replaces it, and is told again whenever
 * `rerunKey` changes: the line may only now have joined the list.
 */
export function useVoiceCartScrollIntent(
  kind: string,
  handle: (intent: VoiceCartScrollIntent) => void,
  rerunKey?: unknown,
): void {
  const intent = useVoiceOrderContextStore((context) => context.voiceCartScrollIntent)
  const latest = useLatestRef(handle)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key tells the same wish again
  useEffect(() => {
    if (intent?.kind === kind) latest.current(intent)
  }, [intent, kind, rerunKey, latest])
}
