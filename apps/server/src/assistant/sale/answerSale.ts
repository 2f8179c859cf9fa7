/** A sale in one sentence: the device opens it, or asks the user which goods or customer were meant. */

import {
  type AiChatBody,
  type AssistantEvent,
  applySalesDecisionReplyToToolInput,
  isSalesResolveToolInput,
  runSalesResolver,
  type SalesResolveToolInput,
} from '@corvane/shared/ai'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import type { CounterModel, SaleWish } from '../model'
import { EMPTY_SALE, stepsOf } from '../models/spokenSale'
import { askIfUnusual } from '../reading/sentences/unusual'
import { findShopWords } from '../reading/words/words'
import { recallSalesMatches } from './recallMatches'
import type { SaleLog } from './sizeDetach'

/** So many sales may wait for an answer. */
const MOST_OPEN_SALES = 200

export function createSaleAnswers(sql: Sql, model: Pick<CounterModel, 'readSale'>, log: SaleLog) {
  // Read anew, the same sentence could become another sale while the user answers a question about it.
  const openSales = new Map<string, SalesResolveToolInput>()

  async function read(key: string, wish: SaleWish): Promise<SalesResolveToolInput> {
    const sale = openSales.get(key) ?? (await readSale(model, wish))
    openSales.delete(key)
    openSales.set(key, sale)
    const [oldest = ''] = openSales.keys()
    if (openSales.size > MOST_OPEN_SALES) openSales.delete(oldest)
    return sale
  }

  return async (
    caller: Caller,
    { messages, conversationId = '' }: Pick<AiChatBody, 'messages' | 'conversationId'>,
    signal: AbortSignal,
  ): Promise<AssistantEvent> => {
    const { tenantId, userId } = caller
    const turns = messages.flatMap(({ role, turn }) => (role === 'user' && turn ? [turn] : []))
    const texts = turns.flatMap((turn) => (turn.type === 'user_text_turn' ? [turn] : []))
    const said = texts.at(-1)
    const replies = turns.slice(said ? turns.indexOf(said) + 1 : 0)
    const text = said?.text ?? ''
    const findWords = (spoken: string) => findShopWords(sql, tenantId, spoken)
    const key = JSON.stringify([tenantId, userId, conversationId, text])
    let sale = await read(key, { text, findWords, signal })
    for (const reply of replies) {
      if (reply.type === 'card_reply_turn') sale = applySalesDecisionReplyToToolInput(sale, reply)
    }
    if (sale.followUp && !sale.lines?.length) return { type: 'text', delta: sale.followUp }
    const known = await recallSalesMatches(sql, caller, sale, log)
    const action = runSalesResolver(known.sale, known.recalled)
    if (!action) throw new Error('The sale led to no action')
    return action.kind === 'card' ? { type: 'card', card: action } : { type: 'navigate', action }
  }
}

/** A model may try again, once, knowing what was wrong. */
async function readSale(
  model: Pick<CounterModel, 'readSale'>,
  wish: SaleWish,
): Promise<SalesResolveToolInput> {
  const first = await model.readSale(wish)
  const isClear = isSalesResolveToolInput(first)
  const sale = isClear ? first : await model.readSale({ ...wish, refusal: '不符合规定的格式' })
  if (!isSalesResolveToolInput(sale)) return { followUp: '没听懂，请换个说法' }
  const screen = { ...wish, screenId: 'sales', snapshot: EMPTY_SALE } as const
  const unusual = await askIfUnusual(stepsOf(sale), screen)
  return unusual ? { followUp: `${unusual.decision.title}没错的话，请到开单页上说` } : sale
}
