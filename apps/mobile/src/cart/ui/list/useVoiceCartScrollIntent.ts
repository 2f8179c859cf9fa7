import { useEffect } from 'react'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { CartScene } from '../../scenes'
import { useVoiceOrderContextStore, type VoiceCartScrollIntent } from './spokenLine'

/**
 * Lets a cart go to the line that was spoken of. The wish is told again whenever `rerunKey` changes: the line may
 * only now have joined the list.
 */
export function useVoiceCartScrollIntent(
  kind: CartScene,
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
