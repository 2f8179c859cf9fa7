/** "T1003红色M两件八十": reads the goods, their colours and sizes, how many, and at what price. */

import { chineseToArabic, normalizeSpokenDigitSequences } from '@corvane/shared/recognition'

export interface SpokenGoods {
  readonly productCode?: string
  readonly productName?: string
  readonly cells: readonly SpokenCell[]
  readonly quantity?: number
  /** "各两件": of each colour and size. */
  readonly isEach: boolean
  readonly unit?: string
  readonly prices: SpokenPrices
}

export interface SpokenPrices {
  /** What the goods cost in this document: nobody said of which price he speaks. */
  readonly price?: number
  readonly cost?: number
  readonly retail?: number
}

export interface SpokenCell {
  readonly axis1Value?: string
  readonly axis2Value?: string
}

const DIGIT = '[一二两三四五六七八九]'
/** 两件 behind a number that is read out digit by digit: 二六二四六两件. */
const BELOW_HUNDRED = `零?${DIGIT}十?${DIGIT}?`
const BELOW_THOUSAND = `零?${DIGIT}(?:百(?:${BELOW_HUNDRED})?|十${DIGIT}?)?`
const NUMBER = `(?:\\d+(?:\\.\\d+)?|${DIGIT}?十${DIGIT}?|${DIGIT}(?:百(?:${BELOW_HUNDRED})?|千(?:${BELOW_THOUSAND})?)?)`
const UNIT = '(?:件|个|条|双|套|包|手|盒|箱|只|打)'
const QUANTITY = new RegExp(`(各|每样|每个)?(${NUMBER})(${UNIT})`)
/** 三十五块五 is 35.5. In 三十两件 the price ends before the count. */
const YUAN = `(${NUMBER})(?!${UNIT})(?:块(?:钱|(${DIGIT})(?!${UNIT}))?|元)?`
const PRICE = new RegExp(`^${YUAN}$`)
const NAMED_PRICE = new RegExp(`(进价|成本价?|拿货价?|零售价?|售价|单价|每件)是?${YUAN}`, 'g')
const FIGURES = new RegExp(`^(?:${QUANTITY.source}(?:${YUAN})?)?$`)
const ITEM_NUMBER = /^[a-z]{0,4}-?\d[\da-z]*(?:-\d+)*/i
const SIZE = /\d?XL|X{1,3}L|[SML]|均码|\d{2,3}码/gi
const ONE_CHARACTER_COLORS = /^[红黑白蓝绿黄灰紫粉棕咖橙杏米]+$/

export function readSpokenGoods(text: string): SpokenGoods | undefined {
  const { prices: named, rest: said } = readNamedPrices(text)
  const counted = QUANTITY.exec(said)
  const [head, tail] = counted
    ? [said.slice(0, counted.index), said.slice(counted.index + counted[0].length).trim()]
    : [said, '']
  const identity = readIdentity(normalizeSpokenDigitSequences(head).trim())
  if (!identity) return undefined
  const price = readYuan(PRICE.exec(tail))
  if (tail && price === undefined) return undefined
  const quantity = readNumber(counted?.[2])
  return {
    ...identity,
    isEach: counted?.[1] !== undefined,
    ...(quantity !== undefined && { quantity }),
    ...(counted?.[3] && { unit: counted[3] }),
    prices: { ...(price !== undefined && { price }), ...named },
  }
}

/** "五件", "进价三十": said after a pause, they belong to the goods before. */
export function continuesGoods(before: string, text: string): boolean {
  const { rest } = readNamedPrices(text)
  if (text === '' || !FIGURES.test(rest) || /[改换]/.test(before)) return false
  const goods = readSpokenGoods(before.replace(/^第.+?行是/, ''))
  const isCounted = goods?.quantity !== undefined
  return rest === ''
    ? isCounted || goods?.productCode !== undefined
    : !isCounted && !!goods?.productCode
}

function readNamedPrices(text: string): { readonly prices: SpokenPrices; readonly rest: string } {
  const prices: { price?: number; cost?: number; retail?: number } = {}
  for (const [, name = '', ...yuan] of text.matchAll(NAMED_PRICE)) {
    const kind = /^[进成拿]/.test(name) ? 'cost' : /售/.test(name) ? 'retail' : 'price'
    const price = readYuan([name, ...yuan])
    if (price !== undefined) prices[kind] = price
  }
  return { prices, rest: text.replace(NAMED_PRICE, ' ').trim() }
}

function readYuan(found: readonly (string | undefined)[] | null): number | undefined {
  const [, yuan, tenths] = found ?? []
  const whole = readNumber(yuan)
  return tenths ? Number(`${whole}.${readNumber(tenths)}`) : whole
}

export function readNumber(text: string | undefined): number | undefined {
  if (!text) return undefined
  const number = Number(chineseToArabic(text))
  return Number.isFinite(number) ? number : undefined
}

function readIdentity(
  head: string,
): Pick<SpokenGoods, 'productCode' | 'productName' | 'cells'> | undefined {
  const code = ITEM_NUMBER.exec(head)?.[0]
  if (code) {
    // "2001M" is the number 2001 in size M.
    const productCode = code.replace(/(?<=\d)(?:\d?X*[SML])+$/i, '')
    return {
      productCode: productCode.toUpperCase(),
      cells: readCells(head.slice(productCode.length)),
    }
  }
  // Who pauses says where the name ends.
  const named =
    /^((?:[a-z]{1,4}(?=[\u4e00-\u9fff])|[\u4e00-\u9fff]){2,}?)\s*((?:[\u4e00-\u9fff]{1,2}色)?\s*(?:\d?X*[SML])?码?)$/i.exec(
      head,
    )
  const [, productName, specs = ''] = named ?? []
  return productName ? { productName, cells: readCells(specs) } : undefined
}

function readCells(text: string): readonly SpokenCell[] {
  const sizes = text.match(SIZE) ?? []
  const colors = readColors(text.replace(SIZE, ' ').replace(/[码号的、和]/g, ' '))
  if (colors.length === 0) return sizes.map((size) => ({ axis2Value: size.toUpperCase() }))
  if (sizes.length === 0) return colors.map((axis1Value) => ({ axis1Value }))
  return colors.flatMap((axis1Value) =>
    sizes.map((size) => ({ axis1Value, axis2Value: size.toUpperCase() })),
  )
}

function readColors(text: string): readonly string[] {
  return text
    .split(/\s+|(?<=色)/)
    .flatMap((word) => (ONE_CHARACTER_COLORS.test(word) ? [...word] : word.trim()))
    .filter((word) => word !== '')
}
