/** Tells the goods on a slip from its sums, charges and remarks. */

import { lineAmount } from '../../money/cents'
import { parseHandwrittenPrice, readHandwrittenQuantity } from './handwrittenNumbers'
import { isPurchaseOcrSizeMatrixHeader } from './slipColumns'
import { isOfNumbers, type SlipFields } from './slipFields'

/** What a line counts; undefined where it doesn't say. */
export interface SlipFigures {
  readonly pieces: number | undefined
  readonly amount: number | undefined
}

export type SlipLine =
  | { readonly kind: 'goods' }
  /** The goods below it went back. */
  | { readonly kind: 'returns' }
  /** Blank, or the number of a page. */
  | { readonly kind: 'silent' }
  | ({ readonly kind: 'sum'; readonly words: string } & SlipFigures)
  | ({ readonly kind: 'charge'; readonly words: string } & SlipFigures)
  | { readonly kind: 'note'; readonly words: string }

const RETURNS_BELOW = /以下.{0,4}退|^退货\D{0,3}$/
const CARRIED_OVER = /承[前上]|过次页/
const PAGE = /[转接][上下]页|第\s*\d+\s*页|共\s*\d+\s*页/
const TOTAL =
  /[合总共]计|总(?:数|量|额|价|共|件数|金额)|^(?:一?共|总)(?!\p{L}|\s*\d+\s*页)|^total/iu
const CHARGE = /快递|物流|打包|代发|优惠|抹零|让利|折后|(?:费|[押定订证]金)(?=[\s\d:：]|$)/
const NOTE = /备注|说明|注[:：]|欠款|金额|[实已未应][收付]/

export function readSlipLine(fields: SlipFields): SlipLine {
  const written = [...fields].filter(([, text]) => text !== '')
  const code = fields.get('款号') ?? fields.get('商品') ?? ''
  // What is noted beside goods makes them no note.
  const isNamed = code !== '' || Boolean(fields.get('单价'))
  const said = joinTexts(isNamed ? written.filter(([header]) => header !== '备注') : written)
  const words = joinTexts(written)
  if (words === '' || CARRIED_OVER.test(said)) return { kind: 'silent' }
  if (RETURNS_BELOW.test(said)) return { kind: 'returns' }
  const isSum = TOTAL.test(said) || said.includes('小计')
  if (isPageNumber(said) && !isSum) return { kind: 'silent' }
  // How many and how much, and nothing else, is a sum.
  const isBare = written.every(([header]) => header !== '单价' && isOfNumbers(header))
  if (isSum || isBare) return { kind: 'sum', words, ...readFigures(fields, words) }
  if (isCharge(code, said)) return describeCharge(fields, written)
  const isCounted =
    written.some(([header]) => isOfNumbers(header)) ||
    /\p{Script=Han}[\d?]/u.test(fields.get('颜色') ?? '') ||
    /[SML][\d?]/.test(fields.get('尺码') ?? '')
  return NOTE.test(said) || !(isCounted || hasCode(code))
    ? { kind: 'note', words }
    : { kind: 'goods' }
}

/** And no sum of one page, or of one style. */
export function isTotal(words: string): boolean {
  return TOTAL.test(words) && !words.includes('本页')
}

export function isPageNumber(text: string): boolean {
  return PAGE.test(text)
}

/** Says that what stands above is meant. */
export function isDitto(text: string): boolean {
  return /^[〃"”“″々]+$|^同上$/.test(text)
}

/** The reader takes a ditto mark for ones. */
export function mayBeDitto(text: string): boolean {
  return isDitto(text) || /^[1lI|/\\、]{1,2}$/.test(text)
}

/** K100 and 26020 are codes; 3 and 卫衣 are none. */
export function hasCode(text: string): boolean {
  return /[A-Za-z]-?\d|\d{3}/.test(text)
}

/** K100代发 is goods, and 快递350 is not. */
function isCharge(code: string, said: string): boolean {
  if (CHARGE.test(code)) return !/[A-Za-z]\d/.test(code)
  return CHARGE.test(said) && !hasCode(code)
}

function describeCharge(
  fields: SlipFields,
  written: readonly (readonly [string, string])[],
): SlipLine {
  const words = joinTexts(written)
  const price = parseHandwrittenPrice(fields.get('单价') ?? '')
  const { pieces, amount = price && lineAmount(price, pieces ?? 1) } = readFigures(fields, words)
  const name = joinTexts(written.filter(([header]) => !isOfNumbers(header)))
  const isTold = /\d/.test(name) || amount === undefined
  return { kind: 'charge', words: isTold ? words : `${name} ${amount}`, pieces, amount }
}

/** In their columns, or as 62件 and ¥3121 wherever there was room. */
function readFigures(fields: SlipFields, words: string): SlipFigures {
  const numberIn = (header: string) =>
    readHandwrittenQuantity((fields.get(header) ?? '').replace(/[合总小共]计|[:：]/g, ''))
  const headers = [...fields.keys()]
  // 合计 in front of the price sums up the pieces, behind it the money.
  const isOfPieces = headers.indexOf('合计') < headers.indexOf('单价')
  const sizes = headers.filter(isPurchaseOcrSizeMatrixHeader).map((size) => numberIn(size) ?? 0)
  const inSizes = sizes.reduce((sum, count) => sum + count, 0)
  return {
    pieces:
      numberIn('数量') ??
      numberIn('件数') ??
      (isOfPieces ? numberIn('合计') : undefined) ??
      parseHandwrittenPrice(/\d+(?=\s*件)/.exec(words)?.[0] ?? '') ??
      (inSizes || undefined),
    amount:
      numberIn('金额') ??
      numberIn('小计') ??
      (isOfPieces ? undefined : numberIn('合计')) ??
      parseHandwrittenPrice(/(?<=[¥￥]\s*)[\d.,]+|[\d.,]+(?=\s*元)/.exec(words)?.[0] ?? ''),
  }
}

/** 合 计 is one word, however far apart it was printed. */
function joinTexts(written: readonly (readonly [string, string])[]): string {
  const words = written.map(([, text]) => text).join(' ')
  return words.replace(/(?<=^\p{Script=Han})\s+(?=\p{Script=Han}(?:\P{Script=Han}|$))/u, '')
}
