/** Finds the style numbers (款号) in product codes and utterances, beside sizes, years and brands. */

import { OCR_SIZE_TERMS } from '../slips/ocrDictionaries'
import { ITEM_NO_EXCLUDED_TOKENS, LETTERED_WORD } from './excludedTokens'
import { canonicalizeProductCodeIdentityKey } from './productIdentity'

/** A style number may be asked for as a whole word of the code, or as any part of it. */
export type ItemNoMatchMode = 'token' | 'substring'

export interface ItemNoDecision {
  /** Whether the candidates hold every item number, or only some of them. */
  readonly kind: 'all' | 'some' | 'none'
  readonly tokens: readonly string[]
}

const YEARS: ReadonlySet<string> = new Set(['2022', '2023', '2024', '2025', '2026', '2027', '2028'])

export const PRODUCT_CODE_SIZE_TERMS: ReadonlySet<string> = new Set([
  ...OCR_SIZE_TERMS.map((size) => size.trim().toUpperCase()),
  ...numbersFrom(80, 120, 10),
  ...numbersFrom(130, 195, 5),
  ...numbersFrom(44, 88, 11),
  ...numbersFrom(42, 58, 2),
  ...numbersFrom(23, 45, 1),
  ...numbersFrom(220, 280, 5),
])

const LETTERED_WORD_BEHIND_NUMBER = new RegExp(`(?<=\\d[A-Z]?)(?=${LETTERED_WORD})`, 'g')

/** 38码, 24春款, 12件套: short numbers that belong to the word behind them. */
const COUNTED_WORD = /^(?:码|件套|分[裤袖]|支|岁|斤|[春夏秋冬])/

export function isItemNoExcludedToken(token: string): boolean {
  return YEARS.has(token) || ITEM_NO_EXCLUDED_TOKENS.has(token.toUpperCase())
}

export function isItemNoSizeFragment(token: string): boolean {
  return isSizeTerm(token) || isSizeRange(token)
}

/** Years and sizes stand beside many style numbers and tell none apart. */
export function isItemNoTieBreakNoise(token: string): boolean {
  return YEARS.has(token) || isItemNoSizeFragment(token)
}

/** A number that could be a size is an item number only when the code begins with it and has no other. */
export function extractItemNoTokens(code: string): string[] {
  const key = canonicalizeProductCodeIdentityKey(code)
  const tokens = codeTokens(key).filter(isItemNoShaped)
  const telling = tokens.filter(({ text }) => !isItemNoTieBreakNoise(text))
  const found = telling.length > 0 ? telling : tokens.filter(isLeadingNumber)
  return [...new Set(found.map(({ text }) => text))]
}

/** A search finds by these, as parts of stored codes, all that the matching below can accept. */
export const extractItemNoRecallFragments = extractItemNoTokens

export function hasItemNo(code: string): boolean {
  return extractItemNoTokens(code).length > 0
}

export function codeContainsItemNo(code: string, itemNo: string, mode: ItemNoMatchMode): boolean {
  const wanted = canonicalizeProductCodeIdentityKey(itemNo)
  const key = canonicalizeProductCodeIdentityKey(code)
  if (wanted === '') return false
  return mode === 'token'
    ? codeTokens(key).some(({ text }) => text === wanted)
    : key.includes(wanted)
}

/** Prefers candidates that hold all item numbers; failing that, those that hold any of them. */
export function resolveItemNoCandidates<Candidate extends { readonly productCode: string }>({
  tokens,
  candidates,
  mode,
}: {
  readonly tokens: readonly string[]
  readonly candidates: readonly Candidate[]
  readonly mode: ItemNoMatchMode
}): { readonly decision: ItemNoDecision; readonly candidates: readonly Candidate[] } {
  const telling = tokens.filter((token) => !isItemNoTieBreakNoise(token))
  const wanted = telling.length > 0 ? telling : tokens
  const holds = ({ productCode }: Candidate, token: string) =>
    codeContainsItemNo(productCode, token, mode)
  const found = wanted.filter((token) => candidates.some((candidate) => holds(candidate, token)))
  if (found.length === 0) return { decision: { kind: 'none', tokens: [] }, candidates: [] }
  const complete = candidates.filter((candidate) =>
    wanted.every((token) => holds(candidate, token)),
  )
  if (complete.length > 0)
    return { decision: { kind: 'all', tokens: wanted }, candidates: complete }
  return {
    decision: { kind: 'some', tokens: found },
    candidates: candidates.filter((candidate) => found.some((token) => holds(candidate, token))),
  }
}

/** 2001T恤 is 2001 T恤, and not the style 2001T. Expects the stored form of a code. */
export function separateLetteredWords(code: string): string {
  return code.replace(LETTERED_WORD_BEHIND_NUMBER, ' ')
}

interface CodeToken {
  readonly text: string
  readonly position: number
  readonly following: string
}

/** Letters and digits, with single hyphens inside: AB-12 is one token. */
function codeTokens(key: string): CodeToken[] {
  const code = separateLetteredWords(key)
  return Array.from(code.matchAll(/[A-Z0-9]+(?:-[A-Z0-9]+)*/g), ({ 0: text, index }) => ({
    text,
    position: index,
    following: code.slice(index + text.length),
  }))
}

/** The T of T恤 and the 3 of 3色 are no item numbers, nor is a word without digits. */
function isItemNoShaped({ text, following }: CodeToken): boolean {
  const isCounted = /^\d{1,3}$/.test(text) && COUNTED_WORD.test(following)
  return text.length > 1 && /\d/.test(text) && !isItemNoExcludedToken(text) && !isCounted
}

function isLeadingNumber({ text, position }: CodeToken): boolean {
  return position === 0 && !isSizeRange(text)
}

function isSizeTerm(token: string): boolean {
  return PRODUCT_CODE_SIZE_TERMS.has(token.toUpperCase())
}

function isSizeRange(token: string): boolean {
  const [, from = '', to = ''] = /^(\d+)-(\d+)$/.exec(token) ?? []
  return isSizeTerm(from) && isSizeTerm(to) && Number(from) < Number(to)
}

function numbersFrom(first: number, last: number, step: number): string[] {
  const count = Math.floor((last - first) / step) + 1
  return Array.from({ length: count }, (_, index) => String(first + index * step))
}
