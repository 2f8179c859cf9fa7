/**
 * What a question takes over from those before it: "上个月呢" asks of the same goods.
 *
 * A question asks something, of some days, of a shop, and of somebody or of goods, perhaps in one colour and size or by
 * one way to pay. Of each of these it has its own, or takes over that of the question before, unless it can't be asked
 * so: "欠多少" is of no goods. Three things end more than they replace:
 *
 * - Somebody else, or other goods, come without the colour, size or way to pay of the first.
 * - Who says both what and when asks anew: "昨天卖了多少" is of the whole shop.
 * - 一共 sets free what was named last: the colour, or else the goods, or else the shop.
 */

import { formatBusinessCalendarDay } from '@corvane/shared/catalog'
import { TOPICS } from '../../models/topics'
import { NO_WORDS, type ShopWords } from '../words/words'
import { findDays } from './days'
import { type FilterKind, type Notion, readQuestionWords } from './questionWords'

type Words = ReturnType<typeof readQuestionWords>
export type Word = Words[number]

const LONGEST_ADDITION = 20
/** Goes on, though it says when: "上个月买了多少". "付了多少货款" and "退了多少货" may be of the whole shop. */
const OF_SAME =
  /[呢吗]|[他她它]|[这那][款件条双]|几[件条双]|(?:买|拿|给|还|[付退](?![了过]?多少货))[了过]?(?:多少|什么|几)/
/** Names nobody, and ends whom was asked about. */
const OF_ALL = /谁|客户|生意|总库存|店里/
/** Asked of the whole shop and of their own days: "畅销款", but not "哪款卖得最好". */
const LISTS = /best|worst|missing|trend|monthly|compared|payable/
/** Only the present ones are known. */
const OF_NOW = /stock|owed|payable/
const DETAIL = /color|size|method/
const PASSING = /filler|hour|all|pronoun/

/** The last question, after those from which it may go on. Names are looked for later. */
export function withWhatWasAsked(questions: readonly string[], now: Date): readonly string[] {
  const isFirst = (question: string) =>
    question.length > LONGEST_ADDITION ||
    isWhole(question, readQuestionWords(question, NO_WORDS, now))
  return questions.slice(-1 - [...questions].reverse().findIndex(isFirst))
}

/** The words of the last question, and those of the others for which it has none. */
export function joinQuestions(questions: readonly string[], known: ShopWords, now: Date): Words {
  const today = formatBusinessCalendarDay(now)
  let words: Words = []
  for (const question of questions) {
    const said = readQuestionWords(question, known, now)
    const read = question === questions.at(-1) ? said : withoutMisheard(said, question)
    const before = isWhole(question, read) ? [] : words.filter(({ kind }) => !PASSING.test(kind))
    let asked = before.flatMap((word) => (word.kind === 'days' ? [word.period] : [])).at(-1)
    const own = read.map((word) => {
      if (word.kind !== 'days') return word
      asked = word.isMeant ? findDays(word.text, word.isMeant, today, asked) : word.period
      // This month has no figures yet of the days to come.
      return { ...word, period: asked && asked.to > today ? { ...asked, to: today } : asked }
    })
    words = takeOver(before, own, question, known)
  }
  return words
}

/** What wasn't understood asks nothing, but names what comes next: "昨天客流多少", "毛利呢". */
function withoutMisheard(words: Words, question: string): Words {
  // "张大妈买了多少" is of somebody.
  const isOfStranger = /[买拿付给欠]/.test(question) && !says(words, /whom|pronoun/)
  if (isOfStranger || !says(words, /unknown/)) return words
  return words.filter(({ kind }) => !/notion|unknown/.test(kind))
}

/** Says both what and when. */
function isWhole(question: string, words: Words): boolean {
  const notions = notionsOf(words).join()
  const isList = LISTS.test(notions) && !/[卖买拿退][得的了]/.test(question)
  const saysWhen = says(words, /when/) || (isList && !says(words, /unknown/))
  return notions !== '' && saysWhen && (says(words, /whom/) || !OF_SAME.test(question))
}

function takeOver(before: Words, own: Words, question: string, known: ShopWords): Words {
  const all = [...findLeft(before, own, question), ...own]
  const wasPaid = before.some((word) => word.kind === 'filter' && word.by === 'supplier')
  return all.flatMap((word) => {
    if (word.kind !== 'filter') return word
    // A supplier may buy here, too: "欠锦绣制衣厂多少", "他欠我多少".
    const isA = (role: 'customer' | 'supplier') =>
      /customer|supplier/.test(word.by) &&
      isAskedOf(all, role) &&
      known[`${role}s`].some((name) => name.includes(word.value))
    const verb = question.charAt(question.indexOf(word.text) - 1)
    const isPaid = isA('supplier') && (wasPaid || /[欠付给了]/.test(verb) || !isA('customer'))
    const by = isPaid ? 'supplier' : isA('customer') ? 'customer' : word.by
    return own.includes(word) || isAskedOf(all, by) ? { ...word, by } : []
  })
}

/** What the questions before leave to this one. */
function findLeft(before: Words, own: Words, question: string): Words {
  const freed = findFreed(before, own, question)
  const isOfOthers = says(own, /whom/) || OF_ALL.test(question)
  // "现金多少", after "昨天卖了多少": sales aren't known by it.
  const isAnew = own.some(
    (word) => word.kind === 'filter' && /clerk|method/.test(word.by) && !isAskedOf(before, word.by),
  )
  const isOfNow = OF_NOW.test(notionsOf(own).join())
  return before.flatMap((word) => {
    const place = placeOf(word)
    if (freed?.test(place)) return withoutName(word)
    if (own.some((each) => placeOf(each) === place)) return []
    if (place === 'notion') return isAnew ? [] : word
    if (place === 'when') return isOfNow ? [] : word
    return isOfOthers && place !== 'shop' ? [] : word
  })
}

/** What was named last, where 一共 asks for all. */
function findFreed(before: Words, own: Words, question: string): RegExp | undefined {
  const [told, asked] = [notionsOf(before), notionsOf(own)]
  // 总共 is since the first day, where days are known.
  const isOfNow = OF_NOW.test((asked[0] ? asked : told).join())
  const isOfAll = says(own, isOfNow ? /all|when/ : /all/)
  // "上个月一共呢" is a sum of the same, and so is "一共多少钱", after "裤子卖了几条".
  const isOfSame =
    own.some(({ kind }) => /days|shop/.test(kind)) ||
    (question.includes('共多少钱') && told.includes('sold'))
  if (!isOfAll || isOfSame) return undefined
  // "一共赚了多少" is still of the trousers.
  const isOther = told[0] && asked.some((notion) => !told.includes(notion))
  const places = isOther ? [DETAIL] : [DETAIL, /whom|unknown/, /shop/]
  return places.find((place) => says([...before, ...own], place))
}

/** All of that kind. */
function withoutName(word: Word): Word | [] {
  if (word.kind === 'filter') return { ...word, value: '' }
  return word.kind === 'shop' ? { ...word, name: '' } : []
}

/** Of each of these a question has one. */
function placeOf(word: Word): string {
  if (word.kind === 'days' || word.kind === 'ever') return 'when'
  if (word.kind === 'all') return word.by ?? 'all'
  if (word.kind !== 'filter') return word.kind
  // Only its kind is left: "一共多少", after "现金多少", is what was received.
  if (!word.value) return 'notion'
  return DETAIL.test(word.by) ? word.by : 'whom'
}

function says(words: Words, place: RegExp): boolean {
  return words.some((word) => place.test(placeOf(word)))
}

function notionsOf(words: Words): readonly Notion[] {
  return words.flatMap((word) => (word.kind === 'notion' ? word.notions : []))
}

/** 付了多少 is of no goods, customers buy and don't sell, and "哪款卖得最好" is of others than 26011. */
function isAskedOf(words: Words, by: FilterKind): boolean {
  const notions = notionsOf(words)
  if (notions.includes('sold') && by === 'customer') return false
  if (notions.includes('best') && !/category|customer|clerk/.test(by)) return false
  const ofSuch = TOPICS.filter(({ filters }) => filters.includes(by))
  const told = ofSuch.flatMap((topic) => [...topic.notions, ...topic.also, 'untold'])
  return notions.every((notion) => told.includes(notion))
}
