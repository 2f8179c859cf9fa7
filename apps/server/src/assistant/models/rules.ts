/** Answers what shops ask most, without a language model: each topic has its words, its books and its cards. */

import { BUSINESS_TIME_ZONE_OFFSET } from '@corvane/shared/catalog'
import { permissionDeniedMessage } from '@corvane/shared/records'
import type { AnswerTools, AssistantModel } from '../model'
import { planSentence } from '../reading/plans/planScreen'
import { readSpokenSale } from '../reading/plans/spokenSale'
import { LONGEST_SENTENCE } from '../reading/reply'
import { lastDays, readPeriod } from './periods'
import { TOPICS } from './topics'

const TOO_LONG = '说得太长了，请分几次说'

export const rulesModel: AssistantModel = {
  async planScreen(wish) {
    if (wish.text.length <= LONGEST_SENTENCE) return planSentence(wish)
    const sourceText = wish.text.slice(0, 20)
    const clarifications = [{ groupRef: 'all', sourceText, question: TOO_LONG }]
    return { result: 'intent', intents: [], clarifications }
  },
  readSale: async (wish) =>
    wish.text.length <= LONGEST_SENTENCE ? readSpokenSale(wish) : { followUp: TOO_LONG },
  async answer({ turns, now }, tools) {
    const question = turns.at(-1)?.text ?? ''
    if (question.length > LONGEST_SENTENCE) return tools.say(TOO_LONG)
    const topic = TOPICS.find(({ words }) => words.test(question))
    if (!topic) return tools.say(WHAT_CAN_BE_ASKED)
    const missing = topic.needs.find((column) => !hasColumn(tools, column))
    if (missing)
      return tools.say(`${topic.name}不在您的权限内。${permissionDeniedMessage(topic.permission)}`)
    const period = readPeriod(question, now) ?? lastDays(now, topic.usualDays)
    await topic.answer({
      question,
      period,
      tools,
      rows: (statement, { from, to } = period) =>
        tools.queryOwn(statement(`day between '${from}' and '${to}'`), startOfDay(from)),
    })
  },
}

function startOfDay(day: string): Date {
  return new Date(`${day}T00:00:00${BUSINESS_TIME_ZONE_OFFSET}`)
}

function hasColumn(tools: AnswerTools, wanted: string): boolean {
  const [name, column] = wanted.split('.')
  return tools
    .books()
    .some((book) => book.name === name && book.columns.some((known) => known.name === column))
}

const WHAT_CAN_BE_ASKED =
  '没听懂。可以问销售额、销售趋势、畅销和滞销商品、毛利、库存、客户欠款、店员业绩、进货和收支，例如“本月畅销款”。'
