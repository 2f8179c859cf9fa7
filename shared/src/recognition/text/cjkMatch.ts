/**
 * Finds Chinese names by their sound. Speech and hurried typing write homophones, and many speakers
 * don't tell zh from z or ang from an.
 */

import {
  keywordContainsCjk,
  pinyinLetters,
  pinyinReadings,
  pinyinSyllables,
  rememberByText,
  tonelessPinyin,
} from './pinyin'

export interface CjkRow {
  readonly label: string
  /** Stored toneless pinyin of the label. */
  readonly pinyin?: string | null | undefined
}

export interface SyllableAlignmentScore {
  readonly hitCount: number
  /** Lower is closer; null when the whole texts don't sound alike. */
  readonly tieScore: number | null
}

export const CJK_TIER3_PREFILTER_LIMIT = 100

const MAX_PINYIN_LENGTH = 500
const MAX_VARIANTS = 8
const MAX_ANCHORS = 24
const NO_TIE_SCORE = 99

const MERGED_SOUNDS = [
  ['zh', 'z'],
  ['ch', 'c'],
  ['sh', 's'],
  ['ang', 'an'],
  ['eng', 'en'],
  ['ing', 'in'],
] as const

const variantsOf = rememberByText(readVariants)
const syllablesOf = rememberByText(cjkSyllablesFromLabel)
const loosePinyinOfText = rememberByText((text) => loosePinyin(fullPinyin(text)))
/** A search meets the same few hundred syllables in thousands of names. */
const soundMatcherOf = rememberByText((character) =>
  rememberByText((syllable) => matchSyllable(expandCjkCharPinyinVariants(character), syllable)),
)

export function levenshteinDistance(a: string, b: string): number {
  if (a === b) return 0
  let previous = Array.from({ length: b.length + 1 }, (_, column) => column)
  for (let row = 1; row <= a.length; row++) {
    const current = [row]
    for (let column = 1; column <= b.length; column++) {
      const substitution = a[row - 1] === b[column - 1] ? 0 : 1
      current[column] = Math.min(
        (current[column - 1] ?? 0) + 1,
        (previous[column] ?? 0) + 1,
        (previous[column - 1] ?? 0) + substitution,
      )
    }
    previous = current
  }
  return previous[b.length] ?? 0
}

export function normalizeCjkSearchKeyword(text: string): string {
  return text.replace(/[^\u4e00-\u9fff]/g, '')
}

export function expandCjkCharPinyinVariants(character: string): readonly string[] {
  return character.length === 1 && keywordContainsCjk(character) ? variantsOf(character) : []
}

export function cjkSyllablesFromLabel(label: string): readonly string[] {
  const chinese = normalizeCjkSearchKeyword(label)
  return chinese === '' ? [] : pinyinSyllables(chinese)
}

/** lyq for 连衣裙. What isn't Chinese is left out. */
export const pinyinInitials = rememberByText((label) =>
  cjkSyllablesFromLabel(label)
    .map((syllable) => syllable.slice(0, 1))
    .join(''),
)

/** Parts of a stored pinyin by which a search finds the homophones of a keyword. */
export function buildCjkPinyinAnchors(keyword: string): string[] {
  const variants = [...keyword].flatMap(expandCjkCharPinyinVariants)
  return [...new Set(variants)].slice(0, MAX_ANCHORS)
}

/** Compares the sound of the whole texts: 0 and 1 when one contains the other, else 10 + distance. */
export function scoreCjkLoosePinyinTieBreak(row: CjkRow, keyword: string): number | null {
  const wanted = loosePinyinOfText(keyword)
  const found = row.pinyin ? loosePinyin(row.pinyin) : loosePinyinOfText(row.label)
  if (!wanted || !found) return null
  if (found.includes(wanted)) return 0
  if (found.length >= 2 && wanted.includes(found)) return 1
  const allowance = loosePinyinThreshold(wanted.length)
  if (Math.abs(found.length - wanted.length) > allowance) return null
  const distance = levenshteinDistance(wanted, found)
  return distance <= allowance ? 10 + distance : null
}

export function scoreCjkBySyllableAlignment(
  row: CjkRow,
  keyword: string,
): SyllableAlignmentScore | null {
  const hitCount = bestSyllableHitCount([...keyword], syllablesOf(row.label))
  return hitCount === 0 ? null : { hitCount, tieScore: scoreCjkLoosePinyinTieBreak(row, keyword) }
}

export function rankCjkRowsBySyllableAlignment<Row extends CjkRow>(
  rows: readonly Row[],
  keyword: string,
  limit?: number | undefined,
): Row[] {
  return rows
    .flatMap((row) => {
      const score = scoreCjkBySyllableAlignment(row, keyword)
      return score ? [{ row, score }] : []
    })
    .sort((a, b) => compareSyllableScores(a.score, b.score))
    .slice(0, limit)
    .map(({ row }) => row)
}

export function rankCjkTier3Candidates<Row extends CjkRow>(
  rows: readonly Row[],
  keyword: string,
  limit = CJK_TIER3_PREFILTER_LIMIT,
): Row[] {
  return rankCjkRowsBySyllableAlignment(rows, keyword, Math.min(limit, CJK_TIER3_PREFILTER_LIMIT))
}

function fullPinyin(text: string): string {
  return tonelessPinyin(text).slice(0, MAX_PINYIN_LENGTH)
}

/** Works on joined syllables too, so that sounds merge across their borders: nange becomes nane. */
function loosePinyin(pinyin: string): string {
  return MERGED_SOUNDS.reduce(
    (text, [sound, merged]) => text.replaceAll(sound, merged),
    pinyinLetters(pinyin),
  )
}

function loosePinyinThreshold(length: number): number {
  if (length <= 4) return 1
  return length <= 8 ? 2 : 3
}

/** One-letter readings such as e would be found in nearly every name. */
function readVariants(character: string): readonly string[] {
  const variants = pinyinReadings(character)
    .flatMap((syllable) => [syllable, loosePinyin(syllable)])
    .filter((variant) => variant.length >= 2)
  return [...new Set(variants)].slice(0, MAX_VARIANTS)
}

function matchSyllable(variants: readonly string[], syllable: string): boolean {
  if (syllable === '') return false
  const heard = loosePinyin(syllable)
  return variants.some((variant) => levenshteinDistance(loosePinyin(variant), heard) <= 1)
}

/** The shorter text slides along the longer one and never hangs over its ends. */
function bestSyllableHitCount(characters: readonly string[], syllables: readonly string[]): number {
  let best = 0
  for (let offset = 0; offset <= syllables.length - characters.length; offset++) {
    best = Math.max(best, countSyllableHits(characters, syllables.slice(offset)))
  }
  for (let offset = 0; offset <= characters.length - syllables.length; offset++) {
    best = Math.max(best, countSyllableHits(characters.slice(offset), syllables))
  }
  return best
}

function countSyllableHits(characters: readonly string[], syllables: readonly string[]): number {
  return characters.filter((character, index) => {
    const syllable = syllables[index]
    return syllable !== undefined && soundMatcherOf(character)(syllable)
  }).length
}

function compareSyllableScores(a: SyllableAlignmentScore, b: SyllableAlignmentScore): number {
  return b.hitCount - a.hitCount || (a.tieScore ?? NO_TIE_SCORE) - (b.tieScore ?? NO_TIE_SCORE)
}
