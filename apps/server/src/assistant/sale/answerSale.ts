/** A sale in one sentence: the device opens it, or asks the user what was meant. */

import {
  type AiChatBody,
  type AssistantEvent,
  applySalesDecisionReplyToToolInput,
  isSalesResolverDecisionCard,
  runSalesResolver,
  type SalesResolveToolInput,
} from '@corvane/shared/ai'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { findShopWords } from '../reading/words/words'
import type { ScreenPlanner } from '../screenAgent/planner'
import { recallSalesMatches } from './recallMatches'
import type { SaleLog } from './sizeDetach'
import { readSpokenSale } from './spokenSale'

/** So many sales may wait for an answer. */
const MOST_OPEN_SALES = 200

export function createSaleAnswers(sql: Sql, planner: ScreenPlanner, log: SaleLog) {
  // Read anew, the same sentence could become another sale while the user answers a question about it.
  const openSales = new Map<string, SalesResolveToolInput>()

  function keep(key: string, sale: SalesResolveToolInput): void {
    openSales.delete(key)
    openSales.set(key, sale)
    const [oldest = ''] = openSales.keys()
    if (openSales.size > MOST_OPEN_SALES) openSales.delete(oldest)
  }

  return async (
    caller: Caller,
    { messages, conversationId = '' }: Pick<AiChatBody, 'messages' | 'conversationId'>,
    signal: AbortSignal,
  ): Promise<readonly AssistantEvent[]> => {
    const { tenantId, userId } = caller
    const turns = messages.flatMap(({ role, turn }) => (role === 'user' && turn ? [turn] : []))
    // What may have been meant is offered as sentences: the one that is chosen is said.
    const sentences = turns.flatMap((turn) => {
      if (turn.type === 'user_text_turn') return { turn, text: turn.text }
      return isSalesResolverDecisionCard(turn.cardId)
        ? []
        : { turn, text: turn.selectedLabel ?? '' }
    })
    const said = sentences.at(-1)
    const replies = turns.slice(said ? turns.indexOf(said.turn) + 1 : 0)
    const text = said?.text ?? ''
    const findWords = (spoken: string) => findShopWords(sql, caller, spoken)
    const key = JSON.stringify([tenantId, userId, conversationId, text])
    const open = openSales.get(key)
    const heard = open
      ? { sale: open, told: [] }
      : await readSpokenSale(planner, text, { findWords, signal })
    if (!heard.sale) return heard.told
    keep(key, heard.sale)
    let { sale } = heard
    for (const reply of replies) {
      if (reply.type === 'card_reply_turn') sale = applySalesDecisionReplyToToolInput(sale, reply)
    }
    const known = await recallSalesMatches(sql, caller, sale, log)
    const action = runSalesResolver(known.sale, known.recalled)
    if (!action) throw new Error('The sale led to no action')
    const answer: AssistantEvent =
      action.kind === 'card' ? { type: 'card', card: action } : { type: 'navigate', action }
    return [...heard.told, answer]
  }
}
