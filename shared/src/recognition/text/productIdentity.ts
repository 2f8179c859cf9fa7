/**
 * When two codes, or two barcodes, are the same product. The compared form is also the stored one,
 * so that a database finds a product by plain equality.
 */

import { CODE_SEPARATOR } from '../../catalog/codes/codes'
import { keywordContainsCjk } from './pinyin'

type MaybeText = string | null | undefined

/** The Unicode Han script, spelled out: engines disagree on what belongs to it. */
const HAN_NAME = new RegExp(
  `[${[
    '\\u{2E80}-\\u{2E99}\\u{2E9B}-\\u{2EF3}\\u{2F00}-\\u{2FD5}\\u{3005}\\u{3007}\\u{3021}-\\u{3029}',
    '\\u{3038}-\\u{303B}\\u{3400}-\\u{4DBF}\\u{4E00}-\\u{9FFF}\\u{F900}-\\u{FA6D}\\u{FA70}-\\u{FAD9}',
    '\\u{16FE2}-\\u{16FE3}\\u{16FF0}-\\u{16FF6}\\u{20000}-\\u{2A6DF}\\u{2A700}-\\u{2B81D}',
    '\\u{2B820}-\\u{2CEAD}\\u{2CEB0}-\\u{2EBE0}\\u{2EBF0}-\\u{2EE5D}\\u{2F800}-\\u{2FA1D}',
    '\\u{30000}-\\u{3134A}\\u{31350}-\\u{33479}',
  ].join('')}]{2,}`,
  'gu',
)

/** Speech recognition writes T 1003, and A B 1003. */
const SPELLED_LETTER = /(?<![A-Z\d-])([A-Z]) (?=[A-Z\d])/g

/** People write K318 连衣裙 or K318 T恤 for a style number and its name. */
const NUMBER_BEFORE_NAME = /^([A-Z\d-]*\d[A-Z\d-]*) (?=[A-Z]*[\u4e00-\u9fff])/

/** Other spaces count only between words and numbers. */
const LOOSE_SPACE = /(?<![A-Z\d]) | (?![A-Z\d])/g

/** K318/ was meant to have a name behind it, and is K318. */
const IDLE_SEPARATOR = new RegExp(`^${CODE_SEPARATOR}(?=.)|(?<=.)${CODE_SEPARATOR}$`, 'g')

/** k318 ／ 连衣裙, K318 连衣裙 and K318__连衣裙 are one product. Every code that isn't blank has a form. */
export function normalizeStoredProductCode(code: MaybeText): string {
  const written = (code ?? '')
    .normalize('NFKC')
    .toUpperCase()
    .replace(/[‐‑‒–—―−]/g, '-')
    .trim()
    .replace(/\s+/g, ' ')
  return tidySeparators(written)
}

/** A space that goes can give the next one another meaning, and the form must last when it is read again. */
function tidySeparators(code: string): string {
  const tidied = code
    .replace(SPELLED_LETTER, '$1')
    .replace(NUMBER_BEFORE_NAME, `$1${CODE_SEPARATOR}`)
    .replace(LOOSE_SPACE, '')
    .replace(/[/_]*(?:\/|__)[/_]*/g, CODE_SEPARATOR)
    .replace(IDLE_SEPARATOR, '')
  return tidied === code ? code : tidySeparators(tidied)
}

export const canonicalizeProductCodeIdentity = normalizeStoredProductCode
export const canonicalizeProductCodeIdentityKey = normalizeStoredProductCode

export function isSameStoredProductCode(stored: MaybeText, code: MaybeText): boolean {
  const key = canonicalizeProductCodeIdentityKey(code)
  return key !== '' && key === canonicalizeProductCodeIdentityKey(stored)
}

/** The stored form first, then the spellings of codes that were written before they had one. */
export function productCodeEqualityProbeValues(code: MaybeText): string[] {
  const written = (code ?? '').trim()
  const stored = normalizeStoredProductCode(written)
  const spellings = [stored, written, written.replaceAll('/', CODE_SEPARATOR), stored.toLowerCase()]
  return written === '' ? [] : [...new Set(spellings)]
}

/** The Chinese part of a code or utterance. Single characters (女, 款) are no name. */
export function extractProductChineseName(text: MaybeText): string {
  return [...new Set((text ?? '').match(HAN_NAME))].join('')
}

/**
 * The form in which barcodes are stored. Scanners read a UPC-A as 12 digits or as 13 with a leading
 * 0, and a carton's code as 14: with a valid check digit all are the same number.
 */
export function canonicalizeProductBarcodeIdentity(text: MaybeText): string {
  const barcode = (text ?? '').normalize('NFKC').replace(/\s/g, '')
  if (!/^(?:\d{12}|0\d{13})$/.test(barcode) || !hasValidGtinCheckDigit(barcode)) return barcode
  return barcode.padStart(13, '0').slice(-13)
}

/** For spoken and typed text: a Chinese name is no barcode. */
export function canonicalizeProductBarcodeIdentityKey(text: MaybeText): string {
  const identity = canonicalizeProductBarcodeIdentity(text)
  return keywordContainsCjk(identity) ? '' : identity
}

export function isExactProductBarcodeIdentityMatch(text: MaybeText, barcode: MaybeText): boolean {
  const identity = canonicalizeProductBarcodeIdentity(barcode)
  return identity !== '' && identity === canonicalizeProductBarcodeIdentity(text)
}

/** The digits count 3 and 1 in turn from the right; with the check digit they fill up a ten. */
export function hasValidGtinCheckDigit(digits: string): boolean {
  const sum = [...digits]
    .reverse()
    .reduce((total, digit, index) => total + Number(digit) * (index % 2 === 1 ? 3 : 1), 0)
  return sum % 10 === 0
}
