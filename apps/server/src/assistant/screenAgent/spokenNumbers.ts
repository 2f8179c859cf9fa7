/** Numbers, counts and prices as people say them. */

import { chineseToArabic, normalizeSpokenDigitSequences } from '@corvane/shared/recognition'

export interface SpokenPrices {
  /** What the goods cost in this document: nobody said of which price he speaks. */
  readonly price?: number
  readonly cost?: number
  readonly retail?: number
}

/** Single pieces, and what holds several. For character classes. */
export const PIECES = '件个条双套只'
export const PACKS = '盒包箱手打袋捆扎'
export const UNIT = `[${PIECES}${PACKS}]`
/** Any number, where only a number can stand. */
export const FIGURE = '[\\d.零一二两三四五六七八九十百千万]+'

export const ON_CREDIT = /^(?:先?欠着?|赊账?|挂账|记账)$/

const ONES = '[一二三四五六七八九]'
/** 两 only counts: 一百二两件 are two pieces at 120. */
const DIGIT = '[一二两三四五六七八九]'
const BELOW_HUNDRED = `零?${ONES}(?:十${ONES}?)?`
const BELOW_THOUSAND = `(?:${DIGIT}百(?:${BELOW_HUNDRED})?|${BELOW_HUNDRED})`
/** Ends where a number ends: 二六二四六两件 are two pieces behind a number that is read out digit by digit. */
export const NUMBER = `(?:\\d+(?:\\.\\d+)?|${ONES}?十${ONES}?|${DIGIT}(?:百(?:${BELOW_HUNDRED})?|千(?:${BELOW_THOUSAND})?)?)`
/** 三十五十件 may be ten at 35 or fifty at 30, and 三千五百件 may say no count at all. */
const UNCLEAR_END = `${ONES}[十百千]|(?<=${ONES})[十百千]`
/** 三十块五 is 30.5; but 三十块五十件 may be ten of these or fifty at 30. */
const TENTHS = `(${DIGIT}|\\d)(?:[毛角]|(?!\\d|${UNIT}|[十百千毛角]))`
/** In 三十两件 the price ends before the count. */
const YUAN = `(${NUMBER})(?!${UNIT}|${UNCLEAR_END}|块${ONES}十)(?:块(?:钱|${TENTHS})?|元)?`
/** "进2001三件" and "卖2001三件" speak of goods. */
const BOUGHT_OR_SOLD_AT = `(?<=.)[进卖]|^[进卖](?!.*${UNIT})`
const PRICE_NAME = `进货?价|批发价|成本价?|拿货价?|零售价?|售价|单价|每件|${BOUGHT_OR_SOLD_AT}`
const NAMED_PRICE = new RegExp(`(${PRICE_NAME})是?\\s*${YUAN}`, 'g')
/**
 * Two at 180 are 两件180一件, and 一百二一件 is 120 for one; but 八十一件 are 81 pieces, and in 两件88一双
 * 88 are socks.
 */
const PRICE_OF_ONE = new RegExp(
  [
    `(${NUMBER}(?=块|元)|${DIGIT}[百千]${ONES})(?:块钱?|元)?[一每]${UNIT}`,
    `(?<=(${UNIT}))(\\d{1,3}|(?!\\d)${NUMBER}(?<![十百千万]))[一每]\\2`,
  ].join('|'),
  'g',
)
const PRICE = new RegExp(`^${YUAN}$`)
/** An amount that can't be a count: 九十九块九. */
export const MONEY = `${FIGURE}(?:块(?:钱|[\\d一二三四五六七八九][毛角]?)?|元)`

const COUNT = new RegExp(`(?:(各|每样|每个)|一共|总共|合计)?(${NUMBER})(${UNIT})`, 'g')

/** 二零零五十件 may be ten of 2005 or fifty of 200. */
const UNCLEAR_COUNT = new RegExp(`(?:${ONES}|(?<!千)零)${ONES}十${ONES}?${UNIT}`)

export interface SpokenCount {
  /** What stands before it: the goods, or some colours of them. */
  readonly said: string
  readonly quantity: number
  readonly unit: string
  /** "各两件": of each colour and size. */
  readonly isEach: boolean
}

/** "红色两件黑色三件八十": two counts, and the rest behind them. */
export function takeCounts(text: string): {
  readonly counts: readonly SpokenCount[]
  readonly tail: string
} {
  const counts: SpokenCount[] = []
  if (UNCLEAR_COUNT.test(text)) return { counts, tail: text }
  let end = 0
  for (const { index, 0: whole, 1: each, 2: number, 3: unit = '' } of text.matchAll(COUNT)) {
    const said = text.slice(end, index).trim()
    counts.push({ said, quantity: readNumber(number) ?? 0, unit, isEach: each !== undefined })
    end = index + whole.length
  }
  return { counts, tail: text.slice(end).trim() }
}

/** Nobody says 两 for a 2 of it: 2001两三件 are two or three. 零售 is a word. */
const READ_OUT = /^[a-z]{0,4}(?!\d{3})(?:[\d〇幺一二三四五六七八九]|零(?!售)){2,}/i

/** An item number ahead of the rest may be read out digit by digit: 二六二四六红色. */
export function writeItemNumber(text: string): string {
  return text.replace(READ_OUT, normalizeSpokenDigitSequences)
}

export function readNumber(text: string | undefined): number | undefined {
  if (!text) return undefined
  const number = Number(chineseToArabic(text))
  return Number.isFinite(number) ? number : undefined
}

/** Undefined for anything that isn't a price alone. */
export function readPrice(text: string): number | undefined {
  return readYuan(PRICE.exec(text))
}

export function takeNamedPrices(text: string): {
  readonly prices: SpokenPrices
  readonly rest: string
} {
  const prices: { -readonly [Kind in keyof SpokenPrices]: SpokenPrices[Kind] } = {}
  const rest = text.replace(PRICE_OF_ONE, '每件$1$3 ').replace(NAMED_PRICE, (_, name, ...yuan) => {
    const price = readYuan([name, ...yuan.slice(0, 2)])
    if (price !== undefined) prices[kindOf(name)] = price
    return ' '
  })
  return { prices, rest: rest.trim() }
}

function kindOf(name: string): keyof SpokenPrices {
  if (/^[进成拿]/.test(name)) return 'cost'
  return /[售卖]/.test(name) ? 'retail' : 'price'
}

function readYuan(found: readonly (string | undefined)[] | null): number | undefined {
  const [, yuan, tenths] = found ?? []
  const whole = readNumber(yuan)
  return tenths ? Number(`${whole}.${readNumber(tenths)}`) : whole
}
