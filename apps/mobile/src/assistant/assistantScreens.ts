/** Where the owner asks about the business. */

import { lazyScreen } from '../ui/navigation/lazyScreen'
import { createScreens } from '../ui/navigation/screens'

interface AssistantRoutes {
  AiChat: undefined
}

/**
 * Merges AiChat into the app's route types, so that its name is known there and parameters for it
 * are refused.
 */
declare module '../ui/navigation/routes' {
  interface Routes extends AssistantRoutes {}
}

export const assistantScreens = createScreens<AssistantRoutes>({
  AiChat: {
    title: '经营分析',
    component: lazyScreen(async () => (await import('./AiChatScreen')).AiChatScreen),
    access: { permission: 'assistant.use' },
  },
})
