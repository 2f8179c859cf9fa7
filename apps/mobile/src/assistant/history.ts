/** What the assistant is told of the conversation so far. */

import { type AiCardAction, summarizeArtifactTitles } from '@corvane/shared/ai'
import { formatBusinessCalendarDay } from '@corvane/shared/catalog'
import type { AnalyticsChatState, AnalyticsStateMessage, RequestHistoryEntry } from './chatState'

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
const LONGEST_PAUSE = 10 * 60_000

/** The last entries of this talk, beginning with a question: an answer to nothing only confuses. */
export function recentHistory(state: AnalyticsChatState): readonly RequestHistoryEntry[] {
  // Each message has its entry.
  const recent = state.requestHistory.slice(startOfTalk(state.messages)).slice(-MOST_ENTRIES)
  return recent.slice(
    Math.max(
      0,
      recent.findIndex(({ role }) => role === 'user'),
    ),
  )
}

/** Who asks "卖了多少" in the evening doesn't mean the day that was asked about in the morning. */
function startOfTalk(messages: readonly AnalyticsStateMessage[]): number {
  return messages.reduce((start, { createdAt, requestTurn }, at) => {
    const before = messages[at - 1]?.createdAt ?? createdAt
    const [day, another] = [createdAt, before].map(formatBusinessCalendarDay)
    // The clock may have been set back.
    const isLate = day !== another || Math.abs(createdAt - before) > LONGEST_PAUSE
    // What was chosen on a card is an answer, however late.
    return isLate && requestTurn?.type === 'user_text_turn' ? at : start
  }, 0)
}
