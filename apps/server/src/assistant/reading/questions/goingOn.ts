/** What a question takes over from those before it: "上个月呢" asks of the same goods. */

import { formatBusinessCalendarDay } from '@corvane/shared/catalog'
import { TOPICS } from '../../models/topics'
import { NO_WORDS, type ShopWords } from '../words/words'
import { findDays } from './days'
import { type FilterKind, isOfGoods, type Notion, readQuestionWords } from './questionWords'

type Words = ReturnType<typeof readQuestionWords>
export type Word = Words[number]

const LONGEST_ADDITION = 20
/** Also where it says when: "上个月买了多少". "付了多少货款" and "退了多少货" may be of the whole shop. */
const OF_SOMEBODY =
  /[他她它]|[这那][款件条双]|(?:买|拿|给|[付退](?![了过]?多少货))[了过]?(?:多少|什么|几)/
/** "上个月卖了几件", after "26001还有几件" */
const OF_GOODS = /卖了?几[件条双]/
const OF_SHOP = /生意|总库存|店里.*有|谁.*欠/
/** "店员业绩" and "畅销款" are asked of the whole shop, and "哪款卖得最好" isn't. */
const LISTS = 'best|worst|missing|trend|monthly|compared|customers|clerks|categories|payable'

/** The last question, after those from which it may go on. Names are looked for later. */
export function withWhatWasAsked(questions: readonly string[], now: Date): readonly string[] {
  const isFirst = (question: string) =>
    question.length > LONGEST_ADDITION ||
    !(OF_GOODS.test(question) || goesOn(question, readQuestionWords(question, NO_WORDS, now)))
  return questions.slice(-1 - [...questions].reverse().findIndex(isFirst))
}

/** The words of the last question, and those of the others for which it has none. */
export function joinQuestions(questions: readonly string[], known: ShopWords, now: Date): Words {
  const today = formatBusinessCalendarDay(now)
  let words: Words = []
  for (const question of questions) {
    const read = readQuestionWords(question, known, now)
    if (!goesOn(question, read)) words = OF_GOODS.test(question) ? words.filter(isOfGoods) : []
    let asked = words.flatMap((word) => (word.kind === 'days' ? [word.period] : [])).at(-1)
    const own = read.map((word) => {
      if (word.kind !== 'days') return word
      asked = word.isMeant ? findDays(word.text, word.isMeant, today, asked) : word.period
      // This month has no figures yet of the days to come.
      return { ...word, period: asked && asked.to > today ? { ...asked, to: today } : asked }
    })
    words = takeOver(words, own, question, known)
  }
  return words
}

function takeOver(before: Words, own: Words, question: string, known: ShopWords): Words {
  const isOfSomebody = OF_SOMEBODY.test(question)
  const isOfSupplier = before.some((word) => word.kind === 'filter' && word.by === 'supplier')
  // "现金多少", after "昨天卖了多少": sales aren't known by it.
  const isOfMore = own.some(
    (word) =>
      word.kind === 'filter' && /clerk|method/.test(word.by) && !hasFigures(before, word.by),
  )
  const left = before.filter(
    (word) =>
      !(isOfMore && word.kind === 'notion') &&
      !own.some((each) => isInsteadOf(each, word, isOfSomebody)),
  )
  // "上个月一共呢" and "两个店一共呢" are of the same, and so is "一共多少钱", after "裤子卖了几条".
  const told = notionsOf(before)
  const isSum =
    own.some(({ kind }) => /days|ever|shop/.test(kind)) ||
    (/共多少钱/.test(question) && told.includes('sold'))
  const isOfAll = !isSum && own.some(({ kind }) => kind === 'all')
  const meant = isOfAll ? withoutNames(left, isOfSomebody ? [] : own, told) : left
  return [...meant, ...own].flatMap((word, _, all) => {
    if (word.kind !== 'filter') return word
    // A supplier may buy here, too: "欠锦绣制衣厂多少", "他欠我多少".
    const isA = (role: 'customer' | 'supplier') =>
      /customer|supplier/.test(word.by) &&
      hasFigures(all, role) &&
      known[`${role}s`].some((name) => name.includes(word.value))
    const verb = question.charAt(question.indexOf(word.text) - 1)
    const isPaid = isA('supplier') && (isOfSupplier || /[欠付给了]/.test(verb) || !isA('customer'))
    const by = isPaid ? 'supplier' : isA('customer') ? 'customer' : word.by
    const isLeft = hasFigures(all, isOfSomebody ? by : word.by) && !/谁/.test(question)
    return isLeft || own.includes(word) ? { ...word, by } : []
  })
}

/** "一共还有几件", after 黑色, is of all colours, and "一共欠多少", after 赵丽, of everybody. */
function withoutNames(words: Words, own: Words, told: readonly Notion[]): Words {
  const nameOf = (word: Word) => (word.kind === 'filter' ? word.by : word.kind)
  const details = words.filter((word) => /color|size|method/.test(nameOf(word)))
  const asked = notionsOf(own)
  if (details[0] || !asked[0] || own.some(({ kind }) => kind === 'filter'))
    return words.filter((word) => !details.includes(word))
  // "一共赚了多少", after "裤子卖了几条", is of those.
  const isSame = !told[0] || asked.every((notion) => told.includes(notion))
  const isFreed = isSame ? /./ : /customer|supplier|clerk|unknown|pronoun/
  return words.flatMap((word) => {
    if (!/filter|unknown|pronoun/.test(word.kind) || !isFreed.test(nameOf(word))) return word
    const isOwed = nameOf(word) === 'supplier' && asked.includes('owed')
    return isOwed ? ({ ...word, kind: 'notion', notions: ['suppliers'] } as const) : []
  })
}

function notionsOf(words: Words) {
  return words.flatMap((word) => (word.kind === 'notion' ? word.notions : []))
}

/** Who doesn't say when, or not of what, means what was asked about before: "上个月呢", "退了多少货", "白色还有吗". */
function goesOn(question: string, words: Words): boolean {
  const said = words.flatMap((word) => {
    if (word.kind === 'filter') return word.by
    return word.kind === 'notion' ? ['notion', ...word.notions] : word.kind
  })
  const says = (labels: string) => new RegExp(`\\b(?:${labels})\\b`).test(said.join(' '))
  const isOfShop = OF_SHOP.test(question) || (says(LISTS) && !/[卖买拿][得的了]/.test(question))
  const isOpen = !says('days|ever|hour') || says('stock')
  const isOfOthers = says('product|category|customer|supplier|clerk')
  if (!isOfOthers && ((isOpen && !isOfShop) || OF_SOMEBODY.test(question))) return true
  // "今天怎么样" and "26011有几件" say all.
  return says('notion') ? /呢/.test(question) : !/怎|如何|\d有/.test(question)
}

/** After "26011黑色还有几件", 白色 is another colour of it, and 裤子 are other goods. */
function isInsteadOf(word: Word, before: Word, isOfSomebody: boolean): boolean {
  const isSubject = word.kind === 'filter' && !/color|size/.test(word.by)
  const notions = word.kind === 'notion' ? word.notions.join() : ''
  const saysWhen = ({ kind }: Word) => /days|ever/.test(kind)
  // Who was told that the books know no hours asks by the day. Stock and debts are known of now only.
  if (before.kind === 'hour') return true
  if (saysWhen(before)) return saysWhen(word) || /stock|owed|payable/.test(notions)
  // It may be the name of who buys or owes.
  if (before.kind === 'unknown' && word.kind !== 'unknown')
    return isSubject || (notions !== '' && !isOfSomebody && !/owed|received/.test(notions))
  if (before.kind !== 'filter') return word.kind === before.kind && word.kind !== 'filler'
  // "哪款卖得最好" is of others than 26011.
  const isBest = /best/.test(notions) && !/category|customer|clerk/.test(before.by)
  return isSubject || isBest || (word.kind === 'filter' && word.by === before.by)
}

/** 付了多少 is about no goods. */
function hasFigures(words: Words, by: FilterKind): boolean {
  const ofSuch = TOPICS.filter(({ filters }) => filters.includes(by))
  const told = ofSuch.flatMap(({ notions, also }) => [...notions, ...also, 'untold'])
  return words.every(
    (word) => word.kind !== 'notion' || word.notions.every((each) => told.includes(each)),
  )
}
