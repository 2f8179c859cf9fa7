/** Answers what shops ask most, without a language model: each topic has its notions, its books and its cards. */

import { formatBusinessCalendarDay, startOfBusinessDay } from '@corvane/shared/catalog'
import { permissionDeniedMessage } from '@corvane/shared/records'
import {
  type AnswerTools,
  type AssistantModel,
  LONGEST_SENTENCE,
  type ShopAnswerTools,
  TOO_LONG,
} from '../model'
import type { QueryRow } from '../queryBooks'
import { ever, lastDays, type Period, thisMonth } from '../reading/questions/days'
import { withWhatWasAsked } from '../reading/questions/goingOn'
import {
  type AskedFor,
  nameFilter,
  readQuestion,
  WHAT_CAN_BE_ASKED,
} from '../reading/questions/question'
import { planSentence } from '../reading/sentences/planSentence'
import { TOPICS } from './topics'
import { whereMeant } from './topics/filters'
import type { Topic } from './topics/topic'

export const rulesModel: AssistantModel = {
  planScreen: planSentence,
  async answer({ turns, now }, tools) {
    const said = turns.flatMap(({ role, text }) => (role === 'user' ? text : []))
    const questions = withWhatWasAsked(said, now)
    if (questions.join().length > LONGEST_SENTENCE) return tools.say(TOO_LONG)
    const words = await tools.findWords(questions.join())
    const asked = readQuestion(questions, words, now)
    if (typeof asked === 'string') return tools.say(asked)
    const shops = await tools.shops()
    const [here, ...elsewhere] = asked.shop
      ? shops.filter(({ name }) => name === asked.shop)
      : shops
    if (!here) return tools.say(`您没有“${asked.shop}”的权限，请联系管理员开通。`)
    const topic = findTopic(asked)
    if (typeof topic === 'string') return tools.say(topic)
    const answerFor = ({ name, tools: open }: ShopAnswerTools) => {
      const isPlain = asked.shop || (shops.length === 1 && !asked.isOfAllShops)
      const about = isPlain ? asked.about : name + asked.about
      return draftAnswer(open, (draft) => answerTopic(topic, { ...asked, about }, draft, now))
    }
    const ofHere = await answerFor(here)
    // Who is asked about may work in another shop.
    const isAnswered = ofHere.hasFigures && !asked.isOfAllShops
    const others = isAnswered ? [] : await Promise.all(elsewhere.map(answerFor))
    if (asked.isOfAllShops) tools.say('各店分开算，没有合计。')
    ofHere.tell()
    for (const { hasFigures, tell } of others) if (hasFigures) tell()
    for (const { by, value } of asked.filters) {
      const namesakes = words.customers.filter((name) => by === 'customer' && name === value)
      if (namesakes[1]) tools.say(`有${namesakes.length}位客户叫“${value}”，合在一起算。`)
    }
  },
}

interface DraftAnswer {
  /** Other than 0. */
  readonly hasFigures: boolean
  readonly tell: () => void
}

/** An answer that can still be kept back, where a shop has nothing to tell. */
async function draftAnswer(
  tools: AnswerTools,
  write: (draft: AnswerTools) => Promise<void>,
): Promise<DraftAnswer> {
  const told: (() => void)[] = []
  let hasFigures = false
  await write({
    ...tools,
    queryOwn: async <Row extends QueryRow>(statement: string, since: Date) => {
      const rows = await tools.queryOwn<Row>(statement, since)
      const cells = rows.flatMap((row) => Object.values(row))
      hasFigures ||= cells.some((cell) => typeof cell === 'number' && cell !== 0)
      return rows
    },
    show: (card) => void told.push(() => tools.show(card)),
    say: (text) => void told.push(() => tools.say(text)),
  })
  return {
    hasFigures,
    tell: () => {
      for (const event of told) event()
    },
  }
}

/** A text says why there is none. */
function findTopic({ notions, filters, said }: AskedFor): Topic | string {
  const known = TOPICS.filter(
    (topic) =>
      topic.notions.every((notion) => notions.includes(notion)) &&
      notions.every((notion) => [...topic.notions, ...topic.also].includes(notion)),
  )
  const [first] = known
  if (!first) return `没听懂“${said}”问的是什么。${WHAT_CAN_BE_ASKED}`
  const kinds = filters.map(({ by }) => by)
  const isRace = notions.some((notion) => notion === 'best' || notion === 'worst')
  if (isRace && new Set(kinds).size < kinds.length) return '比较几样东西，请一样一样地问。'
  const topic = known.find((each) => filters.every(({ by }) => each.filters.includes(by)))
  const other = filters.find(({ by }) => !first.filters.includes(by))
  return topic ?? `${first.name}不能只看“${other && nameFilter(other)}”的，请换个问法。`
}

async function answerTopic(
  topic: Topic,
  { notions, filters, about, period: named, isOfEver }: AskedFor,
  tools: AnswerTools,
  now: Date,
): Promise<void> {
  const missing = topic.needs.find((column) => !hasColumn(tools, column))
  if (missing) {
    return tools.say(`${topic.name}不在您的权限内。${permissionDeniedMessage(topic.permission)}`)
  }
  const today = formatBusinessCalendarDay(now)
  const isOfToday = named?.from === today && named.to === today
  if (topic.usualDays === undefined && named && !isOfToday) {
    return tools.say(`${topic.name}只有现在的，没有${named.name}的。`)
  }
  // Of one product or customer there is seldom anything to tell of today.
  const isOfFew = filters.some(({ by }) => by !== 'method')
  const usualDays = isOfFew && topic.usualDays === 1 ? 30 : topic.usualDays
  const usual = isOfEver ? ever(today) : lastDays(today, usualDays)
  const period = named ?? (notions.includes('compared') ? thisMonth(today) : usual)
  await topic.answer({
    notions,
    filters,
    about,
    period,
    tools,
    meant: (book) => whereMeant(book, filters),
    rows: (book, statement, { from, to }: Period = period) => {
      const days = DATED.includes(book) ? `day between '${from}' and '${to}' and ` : ''
      return tools.queryOwn(statement(days + whereMeant(book, filters)), startOfBusinessDay(from))
    },
  })
  // "今天赊了多少"
  if (named && topic.name.endsWith('欠款')) tools.say('欠款是到现在一共的，不只是今天的。')
  const isOfSales = topic.needs.some((column) => /^sales|^sold_goods/.test(column))
  if (isOfSales && tools.seesOwnSalesOnly) tools.say('只算您自己开的单。')
}

/** The others tell how things are now. */
const DATED: readonly string[] = ['sales', 'sold_goods', 'purchases', 'money']

function hasColumn(tools: AnswerTools, wanted: string): boolean {
  const [name, column] = wanted.split('.')
  return tools
    .books()
    .some((book) => book.name === name && book.columns.some((known) => known.name === column))
}
