/** What the assistant is told of the conversation so far. */

import { type AiCardAction, summarizeArtifactTitles } from '@corvane/shared/ai'
import type { AnalyticsStateMessage, RequestHistoryEntry } from './chatState'

/** Prose stands for itself; only an answer without any is told by the titles of its cards. */
export function buildAssistantRequestHistoryEntry(
  text: string,
  cards: readonly AiCardAction[] = [],
): RequestHistoryEntry | null {
  const content = text.trim() || (cards.length > 0 ? summarizeArtifactTitles(cards) : '')
  return content ? { role: 'assistant', content } : null
}

export function rebuildRequestHistory(
  messages: readonly AnalyticsStateMessage[],
): readonly RequestHistoryEntry[] {
  return messages.flatMap(({ role, text, requestTurn, cards }): readonly RequestHistoryEntry[] => {
    if (role === 'user') {
      const turn = requestTurn ?? { type: 'user_text_turn' as const, text }
      return [{ role, turn }]
    }
    const entry = buildAssistantRequestHistoryEntry(text, cards)
    return entry ? [entry] : []
  })
}

const MOST_ENTRIES = 20

/** The last entries, beginning with a question: an answer to nothing only confuses. */
export function recentHistory(
  history: readonly RequestHistoryEntry[],
): readonly RequestHistoryEntry[] {
  const recent = history.slice(-MOST_ENTRIES)
  return recent.slice(
    Math.max(
      0,
      recent.findIndex(({ role }) => role === 'user'),
    ),
  )
}
