/** What was said on each screen, for as long as the application runs and nobody else signs in. */

import type { AiChatMessage } from '@corvane/shared/ai'
import { create } from 'zustand'
import { registerSessionCache } from '../../services/session/sessionCaches'

/** More would make each request longer and no answer better. */
const KEPT_MESSAGES = 20

interface Conversations {
  /** By the key of the conversation. */
  readonly messages: Readonly<Record<string, readonly AiChatMessage[]>>
  readonly append: (conversationKey: string, message: AiChatMessage) => void
  readonly resetAllSessions: () => void
}

export const useScreenAgentConversationStore = create<Conversations>((set) => ({
  messages: {},
  append: (key, message) =>
    set(({ messages }) => {
      const kept = [...(messages[key] ?? []), message].slice(-KEPT_MESSAGES)
      return { messages: { ...messages, [key]: kept } }
    }),
  resetAllSessions: () => set({ messages: {} }),
}))

registerSessionCache(useScreenAgentConversationStore.getState().resetAllSessions)
