/** "第十二个": the numerals that people use to count the options of a card or the lines of a list. */

import { ownValue } from '@corvane/shared/sync'

const DIGITS = Object.fromEntries(
  ['一壹', '二贰两俩', '三叁', '四肆', '五伍', '六陆', '七柒', '八捌', '九玖', '十拾'].flatMap(
    (numerals, index) => [...numerals].map((numeral) => [numeral, index + 1] as const),
  ),
)

/** Undefined for numerals beyond 九十 or none at all. */
export function readOrdinal(text: string): number | undefined {
  if (/^\d+$/.test(text)) return Number(text)
  const [first = '', second, ...rest] = text
  if (second === undefined) return ownValue(DIGITS, first)
  if (rest.length > 0) return undefined
  if (isTen(first)) return 10 + (ownValue(DIGITS, second) ?? 0)
  return isTen(second) ? 10 * (ownValue(DIGITS, first) ?? 0) : undefined
}

function isTen(numeral: string): boolean {
  return numeral === '十' || numeral === '拾'
}
