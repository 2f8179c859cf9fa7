/** Mends what the reader takes for something that looks alike. */

import {
  isPurchaseOcrSizeMatrixHeader,
  isUnambiguousPurchaseOcrLetterSizeHeader,
  matchPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
  resolvePurchaseOcrAllowedTableHeader,
  splitPurchaseOcrCompoundHeader,
} from '../recognition/slips/slipColumns'
import { mayBeDitto } from '../recognition/slips/slipLines'

/** Some digits come as wide as Chinese letters. Raised digits are decimals and stay. */
export function toAscii(text: string): string {
  return text
    .replace(/[\uFF01-\uFF5E]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0))
    .trim()
}

export const CODE_HEADERS: readonly string[] = [
  '款式',
  '型号',
  '编码',
  '商品编码',
  '商品编号',
  '货品编号',
  '编号',
]
export const PRICE_HEADERS: readonly string[] = ['折后价', '结算价', '进货价', '基本单价', '价格']

/** 款号/颜色 heads codes with their colours below them. */
const COLOURS_BELOW = /(?<=[款货编型]号|款式|编码)[/、]?颜色$/u

/** Suppliers have many words for these; the first that a slip has is meant. */
export const OTHER_HEADERS: readonly (readonly [column: string, words: readonly string[]])[] = [
  ['款号', CODE_HEADERS],
  ['颜色', ['花色', '色号', '色']],
  ['尺码', ['码数', '码', '号型']],
  ['数量', ['拿货', '实发数量', '基本数量', '总数', '件数']],
  ['单价', PRICE_HEADERS],
  ['金额', ['总价', '总额']],
]

export function isOtherHeader(text: string): boolean {
  return OTHER_HEADERS.some(([, words]) => words.includes(text))
}

/** Headers in the words that the device knows, and sizes as they are usually written. */
export function spellHeaders(written: readonly string[]): readonly string[] {
  const headers = written.map(
    (header) => nameOfCounted(header) ?? toAscii(header).replace(COLOURS_BELOW, ''),
  )
  const isOfSizes = headers.some(isUnambiguousPurchaseOcrLetterSizeHeader)
  const spelled = headers.map((header) => (isOfSizes ? spellLetterSize(header) : header))
  for (const [column, words] of OTHER_HEADERS) {
    if (spelled.some((header) => normalizePurchaseOcrTableHeader(header) === column)) continue
    const at = words.map((word) => spelled.indexOf(word)).find((index) => index >= 0)
    if (at !== undefined) spelled[at] = column
  }
  return mendSizesInOrder(mendHeights(mendBesideSizes(spelled)))
}

/** Behind 36, 38 and 40, an H2 or a 4a is a 42, and before 28 and 29 a 7 is a 27. */
function mendBesideSizes(headers: readonly string[]): readonly string[] {
  const sizeAt = (at: number) =>
    /^[2-5]\d$/.test(headers[at] ?? '') ? Number(headers[at]) : Number.NaN
  return headers.map((header, at) => {
    if (!/^[A-Za-z\d]{1,3}$/.test(header) || sizeAt(at)) return header
    const [before, behind] = [sizeAt(at - 1), sizeAt(at + 1)]
    const inOrder = [
      2 * before - sizeAt(at - 2),
      2 * behind - sizeAt(at + 2),
      (before + behind) / 2,
    ]
      .filter((size) => [1, 2].includes(Math.abs(size - (before || behind))))
      .map(String)
    const isAlike = (size: string) =>
      header.startsWith(size) ||
      size.endsWith(header) ||
      (header.length === 2 && [...header].some((letter, place) => letter === size[place]))
    return inOrder.find(isAlike) ?? header
  })
}

/** Undefined for a column that holds no pieces behind their colours or sizes. 颜色败重 was 颜色数量. */
export function nameOfCounted(header: string): string | undefined {
  const [, name] = /^(颜色|尺码)[^\p{L}\d]?\p{Script=Han}{2}$/u.exec(toAscii(header)) ?? []
  const [, other = '数量'] = splitPurchaseOcrCompoundHeader(toAscii(header)) ?? []
  return other === '数量' ? name : undefined
}

/** A one is easily dropped: 155, 60, 65 and 170 are heights that rise by five. */
function mendHeights(headers: readonly string[]): readonly string[] {
  return headers.map((header, at) => {
    const isHeight = headers.some(
      (other, place) =>
        /^1\d[05]$/.test(other) && Number(`1${header}`) === Number(other) + (at - place) * 5,
    )
    return /^\d[05]$/.test(header) && isHeight ? `1${header}` : header
  })
}

/** Waists rise by one and heights by five: the 36 before 27, 28 and 29 is a 26, and the 16 before 165 and 170 a 160. Behind an XL, another is a 2XL. */
function mendSizesInOrder(headers: readonly string[]): readonly string[] {
  const rising = headers.map((header) =>
    /^[2-4]\d$/.test(header) ? 1 : /^1\d[05]?$/.test(header) ? 5 : 0,
  )
  const starts = headers.map((header, at) => Number(header) - at * (rising[at] ?? 0))
  return headers.map((header, at) => {
    const step = rising[at] ?? 0
    const alike = starts.filter((_, own) => rising[own] === step)
    const countOf = (start: number) => alike.filter((other) => other === start).length
    const most = Math.max(2, ...alike.map(countOf))
    const usual = alike.find((start) => countOf(start) === most)
    const inOrder = String((usual ?? Number.NaN) + at * step)
    if (header === inOrder) return header
    // Only a 37 stands between 36 and 38, whatever was read.
    const [before, behind] = [at - 1, at + 1].map((other) => Number(headers[other]))
    const between = ((before ?? 0) + (behind ?? 0)) / 2
    const isRising = rising[at - 1] !== 0 && rising[at - 1] === between - (before ?? 0)
    if (isRising && /^\d+$/.test(header)) return String(between)
    if (step === 0) return header === 'XL' && headers[at - 1] === 'XL' ? '2XL' : header
    const isAlike = inOrder.length === header.length && inOrder.at(-1) === header.at(-1)
    return isAlike || inOrder === `${header}${inOrder.at(-1)}` ? inOrder : header
  })
}

export function isKnownHeader(text: string): boolean {
  return (
    resolvePurchaseOcrAllowedTableHeader(text) !== null ||
    splitPurchaseOcrCompoundHeader(text) !== null ||
    isPurchaseOcrSizeMatrixHeader(text)
  )
}

/** The sizes of one slip are of one kind: among letters, a 5 is an S. */
export function spellSizes(sizes: readonly string[]): readonly string[] {
  const letters = sizes.map(spellLetterSize)
  const isOfLetters =
    sizes.some(isUnambiguousPurchaseOcrLetterSizeHeader) &&
    letters.filter(isUnambiguousPurchaseOcrLetterSizeHeader).length >
      letters.filter(isNumber).length
  return (isOfLetters ? letters : sizes).map(
    (size) => matchPurchaseOcrSizeMatrixHeader(size) ?? size,
  )
}

function isNumber(size: string): boolean {
  return /^\d+$/.test(size)
}

function spellLetterSize(size: string): string {
  const alike = size.replace(/^5$/, 'S').replace(/^[Il14]$|(?<=X)[rlI1]$/i, 'L')
  return isUnambiguousPurchaseOcrLetterSizeHeader(alike) ? alike : size
}

/** Codes are written in capitals and digits. */
export function spellCode(code: string): string {
  return code.replace(/[A-Za-z\d]+/g, (run) => {
    if (!/\d/.test(run) || /[abdefghijmnqrty]/.test(run)) return run
    return run
      .replaceAll('l', '1')
      .replaceAll('o', '0')
      .toUpperCase()
      .replace(/(?<=.)[IO](?=[IO]*\d)|(?<=\d)[IO]/g, toDigit)
      .replace(/(?<=\d)[SZBG](?=\d)/g, toDigit)
  })
}

const LIKE_DIGITS: ReadonlyMap<string, string> = new Map([
  ['I', '1'],
  ['O', '0'],
  ['S', '5'],
  ['Z', '2'],
  ['B', '8'],
  ['G', '6'],
  ['H', '4'],
  ['D', '0'],
])

export function toDigit(letter: string): string {
  return LIKE_DIGITS.get(letter) ?? letter
}

/**
 * Whether the S of KS231 is a 5, only the other codes of the slip tell: where none begins with KS, or some with a K alone,
 * the user is asked whether it is K5231.
 */
export function findOtherCode(code: string, codes: readonly string[]): string | undefined {
  const startOf = (text: string) => /^[A-Z]*/.exec(text)?.[0] ?? ''
  const reading = code.slice(0, 1) + code.slice(1).replace(/[IOSZBG]/g, toDigit)
  const others = codes.filter((other) => other !== code && /^[A-Z]*\d+$/.test(other))
  const starts = others.map(startOf)
  const isUsual = starts.includes(startOf(code)) && !starts.includes(startOf(reading))
  const isOdd = !/^[A-Z]*\d+$/.test(code) || (others.length > 0 && !isUsual)
  return /^[A-Z]*\d+$/.test(reading) && reading !== code && isOdd ? reading : undefined
}

/**
 * 1658 among codes of five digits has lost one, 70973 among codes of four has the pieces beside it, and CA41 among a
 * letter and three digits is C441. Where codes are of several forms, only a letter in the place of a digit says something:
 * AP034 beside A7255 may be A8034. `mostAdded` are the digits that may have come from beside it.
 */
export function isUnlikeOtherCodes(
  code: string,
  codes: readonly string[],
  mostAdded: number,
): boolean {
  const isWritten = (text: string) => /\d/.test(text) && !mayBeDitto(text)
  const formOf = (text: string) => text.replace(/[A-Z]/g, 'A').replace(/\d/g, '0')
  const others = new Set(codes.filter((other) => isWritten(other) && other !== code))
  const forms = new Set([...others].map(formOf))
  const [form, ...more] = forms
  const isOther =
    form !== undefined && form !== formOf(code) && code.length <= form.length + mostAdded
  const hasLetterForDigit = [...forms].some(
    (other) =>
      other.length === code.length &&
      [...code].some((letter, at) => at > 0 && /[A-Z]/.test(letter) && other[at] === '0'),
  )
  return isWritten(code) && (hasLetterForDigit || (others.size > 1 && more.length === 0 && isOther))
}

/** A stroke in a column of numbers is a one, and a ring a nought. */
export function spellNumber(number: string): string {
  return /^[\dlI|oO.,]+$/.test(number)
    ? number.replace(/[lI|]/g, '1').replace(/[oO]/g, '0')
    : number
}
