/** What a question about the business is about: its notions, its days, and whose figures are meant. */

import { formatPaymentMethodLabel } from '@corvane/shared/ledger'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { shadesOf } from '../words/specs'
import type { ProductWords, ShopWords } from '../words/words'
import { joinQuestions, type Word } from './goingOn'
import { type FilterKind, type FilterWord, isProductNumber, PEOPLE } from './questionWords'

export type AskedFor = Exclude<ReturnType<typeof readQuestion>, string>

const MOST_NAMES = 5

export const WHAT_CAN_BE_ASKED =
  '可以问销售额、销售趋势、畅销和滞销商品、毛利、库存、客户欠款、店员业绩、进货和收支，例如“本月畅销款”。'

/** A text says which words were not understood: the figure of something else is worse than none. */
export function readQuestion(questions: readonly string[], known: ShopWords, now: Date) {
  const words = joinQuestions(questions, known, now)
  const namesNothing = words.every(({ kind }) => kind !== 'filter')
  const unknown = words.filter(
    ({ kind }) => kind === 'unknown' || (kind === 'pronoun' && namesNothing),
  )
  if (unknown.length > 0) {
    return `没听懂${unknown.map(({ text }) => `“${text}”`).join('')}。${WHAT_CAN_BE_ASKED}`
  }
  if (words.some(({ kind }) => kind === 'hour')) return '账上只记到哪一天，没有几点，请按天问。'
  const days = words.flatMap((word) => (word.kind === 'days' ? (word.period ?? []) : []))
  const period = days.at(-1)
  const shops = words.flatMap((word) => (word.kind === 'shop' ? word.name || [] : []))
  // 上月 and 上月15号 are one, and so are 上周 and its 7月15号.
  if (days.some(({ name }) => !period?.name.startsWith(name) && period?.whole?.name !== name))
    return '请一次问一段时间。'
  if (period && period.from > period.to) return `${period.name}还没到。`
  if (new Set(shops).size > 1) return '请一次问一家店。'
  if (words.some((_, at) => joinsOthers(words.slice(at, at + 3)))) return '请一样一样地问。'
  const names = words.flatMap((word) => (word.kind === 'filter' ? word : []))
  const filters = names.flatMap((name) => (name.value ? nameAsKnown(name, known) : []))
  const unclear = filters.find((filter) => typeof filter === 'string')
  if (typeof unclear === 'string') return unclear
  const named = filters.filter((filter) => typeof filter !== 'string')
  if (areTwoKinds(named, known)) return '请一样一样地问。'
  const shaded = named.map((each) => (each.by === 'color' ? nameShades(each, named, known) : each))
  const meant = joinNames(shaded, known)
  const notions = new Set(words.flatMap((word) => (word.kind === 'notion' ? word.notions : [])))
  const isOf = (kind: FilterKind) => names.some(({ by }) => by === kind)
  // 欠锦绣制衣厂多少 is about suppliers, though nobody says so.
  if (isOf('supplier')) notions.add('suppliers')
  // "张芳欠我多少"
  if (notions.has('owedToUs')) notions.add('owed')
  // What a customer has spent, the shop has received.
  if (isOf('customer') && notions.delete('spent')) notions.add('received').delete('suppliers')
  // "会员赵丽买了多少", "店员小周的业绩"
  if (isOf('customer') && notions.delete('customers') && notions.size === 0) notions.add('sold')
  // "小周呢", after "谁卖得最多"
  if (isOf('clerk') && (notions.delete('clerks') || notions.size === 0))
    notions.add('sold').delete('best')
  // "今天现金多少"
  if (notions.size === 0 && isOf('method')) notions.add('received')
  // "26011几件"
  if (notions.size === 0 && meant[0] && questions.at(-1)?.includes('几')) notions.add('stock')
  // "昨天呢"
  if (notions.size === 0 && meant.length === 0 && period) notions.add('sold')
  const about = [...shops, ...meant.map(nameFilter)]
  return {
    said: questions.at(-1) ?? '',
    notions: [...notions],
    filters: meant,
    period,
    // Where no period is named: "总共"
    isOfEver: words.some(({ kind }) => kind === 'ever'),
    // Another shop, or this one by its name.
    shop: shops[0],
    isOfAllShops: words.some((word) => word.kind === 'shop' && !word.name),
    // For titles: "东街分店裤子", and "26011 28 7月15号"
    about: about
      .map((name, at) =>
        /\d \d/.test(`${name} ${about[at + 1] ?? period?.name}`) ? `${name} ` : name,
      )
      .join(''),
  }
}

/** "裤子和毛衣", a category and a name, would be goods that are both. */
function joinsOthers([one, and, another]: readonly Word[]): boolean {
  const areGoods = one?.kind === 'filter' && another?.kind === 'filter'
  return areGoods && and?.text === '和' && one.by !== another.by
}

/** "裙子裤子": no goods are both. Nor are any 针织裤子 where the shop has none, but those are of one kind. */
function areTwoKinds(filters: readonly FilterWord[], { products }: ShopWords): boolean {
  const isAny = (kind: FilterKind, isMeant: (value: string) => boolean) =>
    filters.some(({ by, value }) => by === kind && isMeant(value))
  const called = products.filter(({ number, name }) =>
    isAny('product', (value) => number === value || name.toUpperCase().endsWith(value)),
  )
  const isOther = (value: string) => called.every(({ category }) => category !== value)
  return called.length > 0 && isAny('category', isOther)
}

export function nameFilter({ by, value }: FilterWord): string {
  return by === 'method' ? formatPaymentMethodLabel(value) : value
}

/** 简约阔腿裤 are goods that are both; no goods are 阔腿裤 and 直筒裤, so either are meant. */
function joinNames(filters: readonly FilterWord[], { products }: ShopWords) {
  const joined: FilterWord[] = []
  for (const filter of filters) {
    const last = joined.at(-1)
    const parts = last ? [...last.value.split(' '), filter.value] : []
    const isOne =
      last?.by === 'product' &&
      filter.by === 'product' &&
      products.some(({ number, name }) =>
        parts.every((part) => (number + name).toUpperCase().includes(part)),
      )
    if (isOne) joined.pop()
    joined.push(isOne ? { ...filter, value: parts.join(' ') } : filter)
  }
  return joined
}

/** 绿色 is the 墨绿 and the 豆绿 of goods that come in no plain green. */
function nameShades(color: FilterWord, asked: readonly FilterWord[], known: ShopWords): FilterWord {
  const isAsked = ({ number, name }: ProductWords) =>
    asked.some(({ by, value }) => by === 'product' && (number + name).toUpperCase().includes(value))
  const ofGoods = known.products.filter(isAsked).flatMap(({ colors = [] }) => colors)
  const shades = shadesOf(color.value, ofGoods[0] ? ofGoods : known.colors)
  const isPlain = !shades[0] || shades.includes(color.value)
  return isPlain ? color : { ...color, value: shades.join('、') }
}

/** A part of a name or number will do where only one has it, and 大码 is the L of the shop. */
function nameAsKnown(filter: FilterWord, words: ShopWords): FilterWord | string {
  const { by, value } = filter
  if (by === 'size') {
    const own = words.sizes.filter((size) => isSameSpecValue(value, size, 'size'))
    return { ...filter, value: own.find((size) => size === value) ?? own[0] ?? value }
  }
  const person = PEOPLE.find((each) => each === by)
  if (!person && (by !== 'product' || !isProductNumber(value))) return filter
  const names = person ? words[`${person}s`] : words.products.map(({ number }) => number)
  if (names.includes(value)) return filter
  // "AMY" stays, where the customer is called Amy.
  const [name = person && value, ...others] = new Set(names.filter((each) => each.includes(value)))
  if (!name) return `没有货号“${value}”的商品。`
  if (!others[0]) return { ...filter, value: name }
  if (!person) return `有多款商品的货号含“${value}”，请说全。`
  return `“${value}”有几位：${[name, ...others].slice(0, MOST_NAMES).join('、')}，请说全名。`
}
