/** Quantities and prices as people write them on a slip: 12⁵, 12·5, 2x5=10, 3件. */

import { toPlainNumber } from '../../money/typedNumber'

const RAISED_DIGITS = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const NUMBER_WITH_RAISED_DECIMALS = new RegExp(`(\\d+)([${RAISED_DIGITS}]+)`, 'g')

const PIECE = '(?:[件条套双个]|pcs?)'
/** What may stand around a number without changing it. */
const AROUND = new RegExp(`^[约共¥￥$€£\\s]*([+-]?)[¥￥\\s]*(.*?)\\s*(?:[元块]|${PIECE})?$`, 'i')
/** Around a price, and never around a count. 45/手 says nothing of a piece. */
const FOR_ONE_PIECE = new RegExp(`^\\s*[@＠]|[/／]\\s*${PIECE}\\s*$`, 'gi')
/** Of 12.5.3 and 3-2 the first number counts. */
const NUMBER = /^(\d+\.?\d*|\.\d+)(?:[.-][\d.]*)*$/
const PACK = '[包箱手打扎袋捆]'
const PACKS_OF_PIECES = new RegExp(`^(\\d+)${PACK}[(（](\\d+)件?[)）]$`)

/** How many pieces are in one, only the user knows. */
export function isPackOfPieces(unit: string): boolean {
  return new RegExp(`^${PACK}$`).test(unit)
}

export function normalizeOcrHandwrittenDecimalInput(text: string): string {
  return text
    .replace(
      NUMBER_WITH_RAISED_DECIMALS,
      (_, whole: string, raised: string) => `${whole}.${lowerDigits(raised)}`,
    )
    .replace(/(\d)\s*[·•‧．。]\s*(\d)/g, '$1.$2')
}

/** 2x5 counts ten pieces, and 退2 two that went back. Nothing for a text that can't be counted. */
export function parsePurchaseOcrQuantity(text: string): number {
  return readHandwrittenQuantity(text) ?? 0
}

/** Undefined for a text that is no quantity: how many pieces are in 3手 only the user knows. */
export function readHandwrittenQuantity(text: string): number | undefined {
  const [, packs, inAll] = PACKS_OF_PIECES.exec(text.replace(/\s/g, '')) ?? []
  if (packs && inAll) return Number(inAll) % Number(packs) === 0 ? Number(inAll) : undefined
  // What stands behind an equals sign is the count itself.
  const count = text.split(/[=＝]/).filter(hasDigit).at(-1) ?? ''
  if (/^\s*退/.test(count)) {
    const returned = readNumber(count.replace('退', ''))
    return returned && -Math.abs(returned)
  }
  const [first = '', ...others] = count.split(/[x×*]/i).filter(hasDigit)
  if (others.length === 0) return readNumber(first)
  return [first, ...others]
    .map((factor) => readNumber(factor.replace(new RegExp(`${PACK}\\s*$`), '')))
    .reduce((product, factor) => product && factor && product * factor)
}

/** The one number that a cell holds; undefined for 45/48, and for everything else that is none. */
export function parseHandwrittenPrice(text: string): number | undefined {
  return readNumber(text.replace(FOR_ONE_PIECE, ''))
}

function readNumber(text: string): number | undefined {
  const signed = text.trim().replace(/^[−–—－]/, '-')
  const [, sign, written = ''] = AROUND.exec(normalizeOcrHandwrittenDecimalInput(signed)) ?? []
  const number = NUMBER.exec(toPlainNumber(written))?.[1]
  return number === undefined ? undefined : Number(`${sign}${number}`)
}

function hasDigit(text: string): boolean {
  return /\d/.test(text)
}

function lowerDigits(raised: string): string {
  return Array.from(raised, (digit) => RAISED_DIGITS.indexOf(digit)).join('')
}
