/** Finds the size that was spoken right behind a style number: T100338码, T1003三叉, T1003XL. */

import {
  normalizeAttributeSizeChars,
  VOICE_CLOTHING_LATIN_X_DETACH_DIGITS,
  VOICE_CLOTHING_PRE_SPLIT_SUFFIXES,
  VOICE_CLOTHING_PROGRESSIVE_ALPHA_SUFFIXES,
  VOICE_CLOTHING_PROGRESSIVE_HEIGHT_SUFFIXES,
  VOICE_CLOTHING_PROGRESSIVE_SPOKEN_X_SUFFIXES,
  VOICE_SHOE_SIZE_MAX,
  VOICE_SHOE_SIZE_MIN,
} from '../text/sizeWords'
import { isVoiceOrderCodeLike, NUMERAL_CHARACTERS, normalizeProductCodeChars } from './spokenCodes'

export interface SizeAdhesionInsertion {
  /** A separator belongs before this character. */
  readonly index: number
  readonly kind: 'shoeMa' | 'clothingX'
}

export interface TokenTiming {
  /** Where each token stands in the transcript; the end is excluded. */
  readonly ranges: readonly { readonly start: number; readonly end: number }[]
  readonly timestamps: readonly number[]
}

export interface SizeDetachCandidate {
  readonly keyword: string
  readonly size: string
}

const SHORTEST_KEYWORD = 3

/** The L of XL码 is no size of its own. */
const SHOE_SIZE = new RegExp(`(?:[${NUMERAL_CHARACTERS}]+|(?<![A-Za-z])[SML])(?=码)`, 'gi')
const CODE_AT_END = new RegExp(`[A-Za-z${NUMERAL_CHARACTERS}-]+$`)
const DELIMITER = /[,，\s]/

export function collectSizeAdhesionInsertions(
  text: string,
  timing?: TokenTiming | undefined,
): SizeAdhesionInsertion[] {
  const insertions = Array.from(text.matchAll(SHOE_SIZE), ({ 0: run, index }) =>
    findShoeSize(text, { run, index }, timing),
  ).flatMap((index): SizeAdhesionInsertion[] =>
    index === undefined || isDelimited(text, index) ? [] : [{ index, kind: 'shoeMa' }],
  )
  const taken = new Set(insertions.map(({ index }) => index))
  for (let index = 0; index < text.length; index++) {
    if (taken.has(index) || isDelimited(text, index)) continue
    const suffix = clothingXSizeAt(text, index)
    if (!suffix || !canFollowCode(text, index) || !isBoundary(text, index, timing)) continue
    insertions.push({ index, kind: 'clothingX' })
    index += suffix.length - 1
  }
  return insertions.sort((a, b) => a.index - b.index)
}

/** T100338码 becomes T1003 38码. */
export function separateSizes(text: string): string {
  return separateAt(
    text,
    collectSizeAdhesionInsertions(text).map(({ index }) => index),
  )
}

export function separateAt(text: string, starts: readonly number[]): string {
  return [...starts]
    .sort((a, b) => b - a)
    .reduce((parted, start) => `${parted.slice(0, start)} ${parted.slice(start)}`, text)
}

export function isClothingXSizeSuffixAt(text: string, position: number): boolean {
  return clothingXSizeAt(text, position) !== undefined
}

/** Every way to read a code that no product has as a shorter code and a size, shortest size first. */
export function listClothingSizeDetachCandidates(text: string): SizeDetachCandidate[] {
  const spoken = text.trim()
  const code = normalizeProductCodeChars(spoken)
  const readings = [
    ...VOICE_CLOTHING_PROGRESSIVE_ALPHA_SUFFIXES.filter(
      (size) => size !== 'L' || !code.endsWith('XL'),
    ).map((size) => detach(code, size, size)),
    ...VOICE_CLOTHING_PROGRESSIVE_HEIGHT_SUFFIXES.map((size) => detach(code, size, size)),
    ...VOICE_CLOTHING_PROGRESSIVE_SPOKEN_X_SUFFIXES.map(({ suffix, size }) =>
      detach(spoken, suffix, size),
    ),
    ...VOICE_CLOTHING_LATIN_X_DETACH_DIGITS.map((digit) => detach(code, `${digit}X`, `${digit}XL`)),
    detach(code, 'X', 'XL'),
  ]
  const candidates = new Map<string, SizeDetachCandidate>()
  for (const reading of readings) {
    if (reading) candidates.set(`${reading.keyword} ${reading.size}`, reading)
  }
  return [...candidates.values()]
}

function detach(text: string, suffix: string, size: string): SizeDetachCandidate | undefined {
  if (!text.endsWith(suffix)) return undefined
  const keyword = normalizeProductCodeChars(text.slice(0, -suffix.length))
  return keyword.length >= SHORTEST_KEYWORD && isVoiceOrderCodeLike(keyword)
    ? { keyword, size }
    : undefined
}

function findShoeSize(
  text: string,
  { run, index }: { readonly run: string; readonly index: number },
  timing: TokenTiming | undefined,
): number | undefined {
  const starts = Array.from(run, (_, offset) => index + offset).filter(
    (start) =>
      isVoiceOrderCodeLike(codeBefore(text, start)) && isShoeSize(run.slice(start - index)),
  )
  return starts.length > 1 ? starts.find((start) => isBoundary(text, start, timing)) : starts[0]
}

/** No size begins with a zero: T103030码 and T一零三零三十码 are T1030 in size 30. */
function isShoeSize(text: string): boolean {
  if (/^[SML]$/i.test(text)) return true
  if (/^[0零〇]/.test(text)) return false
  const size = Number(normalizeAttributeSizeChars(text))
  return size >= VOICE_SHOE_SIZE_MIN && size <= VOICE_SHOE_SIZE_MAX
}

function codeBefore(text: string, position: number): string {
  return CODE_AT_END.exec(text.slice(0, position))?.[0] ?? ''
}

/** In K318-3三叉 the code may go on behind its hyphen. */
function canFollowCode(text: string, position: number): boolean {
  const code = codeBefore(text, position)
  return isVoiceOrderCodeLike(code) && code.slice(code.lastIndexOf('-') + 1).length >= 2
}

function clothingXSizeAt(text: string, position: number): string | undefined {
  return VOICE_CLOTHING_PRE_SPLIT_SUFFIXES.find((suffix) => text.startsWith(suffix, position))
}

function isDelimited(text: string, position: number): boolean {
  return DELIMITER.test(text.charAt(position - 1))
}

/**
 * In T1003三三叉 only the speaker's pace tells which 三 belongs to the size: the one spoken closer to
 * what follows than to what came before.
 */
function isBoundary(text: string, position: number, timing: TokenTiming | undefined): boolean {
  if (text[position - 1] !== text[position]) return true
  if (!timing) return false
  const { ranges, timestamps } = timing
  const token = ranges.findIndex(({ start, end }) => start <= position && position < end)
  const [previous, current, next] = [token - 1, token, token + 1].map((at) => timestamps[at])
  if (previous === undefined || current === undefined || next === undefined) return false
  return next - current < current - previous
}
