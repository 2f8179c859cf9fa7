/** Patterns for "contains" filters, and the codes and numbers that hide in free text. */

import { extractAndConvertNumbers } from '../../recognition/text/chineseNumerals'

/** Backslash is the escape character that PostgreSQL's LIKE assumes. */
export function escapeSqlLikePattern(text: string): string {
  return text.replace(/[\\%_]/g, '\\$&')
}

export function normalizeTextContainsQuery(text: string): string {
  return text.trim().toLowerCase()
}

export function matchesTextContains(text: string, query: string): boolean {
  const wanted = normalizeTextContainsQuery(query)
  return wanted !== '' && text.toLowerCase().includes(wanted)
}

/** For a lower-cased column. */
export function postgresLikeContainsPattern(text: string): string | undefined {
  const wanted = normalizeTextContainsQuery(text)
  return wanted ? `%${escapeSqlLikePattern(wanted)}%` : undefined
}

/** SQLite's LIKE has no escape of its own: for a text with wildcards callers test substrings. */
export function sqliteLikeContainsPattern(text: string): string | undefined {
  const wanted = text.trim()
  return wanted && !/[%_]/.test(wanted) ? `%${wanted}%` : undefined
}

const CHINESE_DIGITS = [
  '零〇',
  '一壹',
  '二两贰',
  '三叁',
  '四肆',
  '五伍',
  '六陆',
  '七柒',
  '八捌',
  '九玖',
]

export function extractAlphanumeric(text: string | undefined): string {
  return (text ?? '').replace(/[^A-Za-z0-9]/g, readChineseDigit).toUpperCase()
}

export function extractNumbers(text: string | undefined): string {
  return extractAndConvertNumbers(text, false)
}

export function extractPrice(text: string | undefined): string {
  return extractAndConvertNumbers(text, true)
}

function readChineseDigit(character: string): string {
  const digit = CHINESE_DIGITS.findIndex((forms) => forms.includes(character))
  return digit < 0 ? '' : String(digit)
}
