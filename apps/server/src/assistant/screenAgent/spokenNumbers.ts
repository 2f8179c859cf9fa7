/** Numbers, counts and prices as people say them. */

import { chineseToArabic } from '@corvane/shared/recognition'

export interface SpokenPrices {
  /** What the goods cost in this document: nobody said of which price he speaks. */
  readonly price?: number
  readonly cost?: number
  readonly retail?: number
}

const DIGIT = '[一二两三四五六七八九]'
const BELOW_HUNDRED = `零?${DIGIT}十?${DIGIT}?`
const BELOW_THOUSAND = `零?${DIGIT}(?:百(?:${BELOW_HUNDRED})?|十${DIGIT}?)?`
/** 两件 behind a number that is read out digit by digit: 二六二四六两件. */
const NUMBER = `(?:\\d+(?:\\.\\d+)?|${DIGIT}?十${DIGIT}?|${DIGIT}(?:百(?:${BELOW_HUNDRED})?|千(?:${BELOW_THOUSAND})?)?)`
const UNIT = '(?:件|个|条|双|套|包|手|盒|箱|只|打)'
/** 三十五块五 is 35.5. In 三十两件 the price ends before the count. */
const YUAN = `(${NUMBER})(?!${UNIT})(?:块(?:钱|(${DIGIT})(?!${UNIT}))?|元)?`
const PRICE_NAME = '进价|成本价?|拿货价?|零售价?|售价|卖|单价|每件'
const NAMED_PRICE = new RegExp(`(${PRICE_NAME})是?${YUAN}`, 'g')
const PRICE_OF_ONE = new RegExp(`(${NUMBER})(?:块钱?|元)(?:[一每]${UNIT})`, 'g')
const PRICE = new RegExp(`^${YUAN}$`)

const COUNT = new RegExp(`(?:(各|每样|每个)|一共|总共|合计)?(${NUMBER})(${UNIT})`, 'g')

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
  let end = 0
  for (const { index, 0: whole, 1: each, 2: number, 3: unit = '' } of text.matchAll(COUNT)) {
    const said = text.slice(end, index).trim()
    counts.push({ said, quantity: readNumber(number) ?? 0, unit, isEach: each !== undefined })
    end = index + whole.length
  }
  return { counts, tail: text.slice(end).trim() }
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
  const rest = text.replace(PRICE_OF_ONE, '每件$1 ').replace(NAMED_PRICE, (_, name, ...yuan) => {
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
