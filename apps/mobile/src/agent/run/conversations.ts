/** What was said on each screen, for as long as the application runs and nobody else signs in. */

import type { AiChatMessage, ScreenAgentScreenId } from '@corvane/shared/ai'
import { create } from 'zustand'
import { registerSessionCache } from '../../services/session/sessionCaches'
import { conversationKeyBelongsToScreen } from './conversationKeys'

/** More would make each request longer and no answer better. */
const KEPT_MESSAGES = 20

interface Conversations {
  /** By the key of the conversation. */
  readonly messages: Readonly<Record<string, readonly AiChatMessage[]>>
  readonly append: (conversationKey: string, message: AiChatMessage) => void
  readonly resetAllSessions: () => void
  /** The goods that were spoken of are on another purchase, or on none. */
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
      const isOfPurchase = (key: string) =>
        PURCHASE_SCREENS.some((screen) => conversationKeyBelongsToScreen(key, screen))
      const kept = Object.entries(messages).filter(([key]) => !isOfPurchase(key))
      return { messages: Object.fromEntries(kept) }
    }),
}))

registerSessionCache(useScreenAgentConversationStore.getState().resetAllSessions)
