/** Mends what the reader takes for something that looks alike. */

import {
  isPurchaseOcrSizeMatrixHeader,
  isUnambiguousPurchaseOcrLetterSizeHeader,
  matchPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
  resolvePurchaseOcrAllowedTableHeader,
  splitPurchaseOcrCompoundHeader,
} from '../../recognition/slips/slipColumns'
import { hasCode } from '../../recognition/slips/slipLines'
import { wordList } from '../../recognition/text/wordList'
import { groupBy } from '../../records/groupBy'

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
export const PRICE_HEADERS = wordList(`
  折后价, 结算价, 成交价, 实价, 进货价, 拿货价, 拿价, 批价, 供货价, 供价, 出厂价, 档口价, 代理价, 优惠价, 特价, 现价,
  基本单价, 价格
`)

/** 款号/颜色 heads codes with their colours below them. */
const COLOURS_BELOW = /(?<=[款货编型]号|款式|编码)[/、]?颜色$/u

/** Suppliers have many words for these; the first that a slip has is meant. */
const OTHER_HEADERS: readonly (readonly [column: string, words: readonly string[]])[] = [
  ['款号', CODE_HEADERS],
  ['颜色', ['花色', '色号', '色']],
  ['尺码', ['码数', '码', '号型']],
  ['单价', PRICE_HEADERS],
  ['金额', ['总价', '总额']],
]

/** 单价/件 and 数量(件) say what is counted. */
const UNIT = /[/(][元件条套双]\)?$/
/** What came is meant before all that was taken at first, and that before any other pieces. */
const PIECES = [
  /^(?:实|本次).*(?:数量?|货|[发到拿配销])$/,
  /^[总合].*(?:数量?|件)$/,
  /数量?$|^件$|货$/,
]
/** They count packs, what didn't come or stay, or no goods. */
const OTHER_COUNTS = /[每包箱手打扎袋捆订欠缺退余存折码款色号]/

/** Headers in the words that the device knows, and sizes as they are usually written. */
export function spellHeaders(written: readonly string[]): readonly string[] {
  const headers = written.map(
    (header) =>
      nameOfCounted(header) ?? toAscii(header).replace(COLOURS_BELOW, '').replace(UNIT, ''),
  )
  const isOfSizes = headers.some(isUnambiguousPurchaseOcrLetterSizeHeader)
  const spelled = headers.map((header) => (isOfSizes ? spellLetterSize(header) : header))
  const counts = spelled.filter((header) => !OTHER_COUNTS.test(header))
  const pieces = PIECES.flatMap((words) => counts.filter((header) => words.test(header)))
  for (const [column, words] of [...OTHER_HEADERS, ['数量', pieces] as const]) {
    if (spelled.some((header) => normalizePurchaseOcrTableHeader(header) === column)) continue
    const word = words.find((own) => spelled.includes(own))
    // Tables that stand side by side have it once each.
    for (const [at, header] of spelled.entries()) if (header === word) spelled[at] = column
  }
  return spelled
}

/** Undefined for a column that holds no pieces behind their colours or sizes. 颜色败重 was 颜色数量. */
function nameOfCounted(header: string): string | undefined {
  const [, name] = /^(颜色|尺码)[^\p{L}\d]?\p{Script=Han}{2}$/u.exec(toAscii(header)) ?? []
  const [, other = '数量'] = splitPurchaseOcrCompoundHeader(toAscii(header)) ?? []
  return other === '数量' ? name : undefined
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
])

function toDigit(letter: string): string {
  return LIKE_DIGITS.get(letter) ?? letter
}

/** Codes of one form: fewer may be so by chance. Of all codes, where some are of another. */
const FEWEST_ALIKE = 3
const MOST = 2 / 3

/** How most codes of a slip are written; undefined where they are of several forms. */
export function findUsualForm(codes: readonly string[]): string | undefined {
  // Charges and sums stand below the codes.
  const all = [...new Set(codes.filter(hasCode))]
  const [usual] = [...groupBy(all, formOf)].sort(([, a], [, b]) => b.length - a.length)
  const [form, own] = usual ?? ['', []]
  return own.length >= FEWEST_ALIKE && own.length >= all.length * MOST ? form : undefined
}

/** K100卫衣 is A000字. */
export function formOf(code: string): string {
  return code
    .replace(/\p{Script=Han}+/gu, '字')
    .replace(/[A-Z]/gi, 'A')
    .replace(/\d/g, '0')
}

/** Each in capitals and digits; among K120, K331 and K402, KS14 is K514. */
export function spellCodes(written: readonly string[]): readonly string[] {
  const codes = written.map(spellCode)
  const usual = findUsualForm(codes) ?? ''
  return codes.map((code) => {
    const alike = [...code].map((own, at) => (usual[at] === '0' ? toDigit(own) : own)).join('')
    return formOf(alike) === usual ? alike : code
  })
}

/** A stroke in a column of numbers is a one, and a ring a nought. */
export function spellNumber(number: string): string {
  return /^[\dlI|oO.,]+$/.test(number)
    ? number.replace(/[lI|]/g, '1').replace(/[oO]/g, '0')
    : number
}
