/** Handwriting that was read as no word of a slip: a header or a colour that it most likely is. */

import { OCR_COLOR_TERMS } from '../recognition/slips/ocrDictionaries'
import {
  PURCHASE_OCR_COLUMN_MAPPINGS,
  PURCHASE_OCR_SPLIT_PATTERNS,
} from '../recognition/slips/slipHeaderNames'
import { wordList } from '../recognition/text/wordList'
import type { LineReading } from './readings'
import { OTHER_HEADERS } from './spelling'

/** For each letter, and how many times as likely as any other word; both as logarithms. */
const LEAST = -4.5
const CLEARLY = 4

const SIZES = wordList('S, M, L, XL, 2XL, 3XL, 4XL, XXL, XXXL, 均码')
const WAISTS = Array.from({ length: 20 }, (_, at) => String(25 + at))
const HEIGHTS = Array.from({ length: 23 }, (_, at) => String(80 + at * 5))

export const HEADERS: readonly string[] = [
  ...new Set([
    ...Object.values(PURCHASE_OCR_COLUMN_MAPPINGS),
    ...Object.keys(PURCHASE_OCR_SPLIT_PATTERNS),
    ...wordList('货号, 品名'),
    ...OTHER_HEADERS.flatMap(([, words]) => words),
    ...SIZES,
    ...WAISTS,
    ...HEIGHTS,
  ]),
]

export const COLOURS: readonly string[] = [
  ...new Set([
    ...wordList(
      '红, 黑, 白, 蓝, 灰, 绿, 粉, 黄, 紫, 杏色, 米白, 酒红, 军绿, 墨绿, 深灰, 焦糖, 豆沙',
    ),
    ...OCR_COLOR_TERMS.map((term) => (term.length > 2 ? term.replace(/色$/u, '') : term)),
  ]),
]

/** Undefined where none or several may be meant. */
export function findLikelyWord(
  { text, likelihoodOf }: Pick<LineReading, 'text' | 'likelihoodOf'>,
  words: readonly string[],
): string | undefined {
  const [best, next] = words
    .filter((word) => word.length === text.length)
    .map((word) => ({ word, likelihood: likelihoodOf(word) }))
    .sort((a, b) => b.likelihood - a.likelihood)
  if (!best || best.likelihood < LEAST * best.word.length) return undefined
  return !next || best.likelihood - next.likelihood >= CLEARLY ? best.word : undefined
}
