/** What was said on each screen, for as long as the application runs and nobody else signs in. */

import type { AiChatMessage, ScreenAgentScreenId } from '@corvane/shared/ai'
import { create } from 'zustand'
import { conversationKeyBelongsToScreen } from './conversationKeys'
import { ScreenAgentTelemetry } from './telemetry'

/** More would make each request longer and no answer better. */
const KEPT_MESSAGES = 20

interface Conversations {
  readonly messages: Readonly<Record<string, readonly AiChatMessage[]>>
  readonly append: (conversationKey: string, message: AiChatMessage) => void
  readonly resetAllSessions: () => void
  readonly resetPurchaseScreenAgentSessions: () => void
}

const PURCHASE_SCREENS: readonly ScreenAgentScreenId[] = [
  'purchase',
  'purchaseOcr',
  'purchaseDraft',
]

export const useScreenAgentConversationStore = create<Conversations>((set) => ({
  messages: {},
  append: (key, message) =>
    set(({ messages }) => {
      const kept = [...(messages[key] ?? []), message].slice(-KEPT_MESSAGES)
      return { messages: { ...messages, [key]: kept } }
    }),
  resetAllSessions: () => set({ messages: {} }),
  resetPurchaseScreenAgentSessions: () =>
    set(({ messages }) => {
      const others = Object.entries(messages).filter(
        ([key]) => !PURCHASE_SCREENS.some((screen) => conversationKeyBelongsToScreen(key, screen)),
      )
      return { messages: Object.fromEntries(others) }
    }),
}))

export function resetPurchaseConversations(reason: string): void {
  useScreenAgentConversationStore.getState().resetPurchaseScreenAgentSessions()
  ScreenAgentTelemetry.emit('session_reset', { reason })
}
