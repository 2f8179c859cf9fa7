/** Removes what speech recognition adds to the words it heard. */

import { chineseToArabic } from '../text/chineseNumerals'

const SENTENCE_END = /[\s。．.，,、！!？?；;：:…]+$/

/** Digits, letters and numerals, which a space may hold apart; between other characters it means nothing. */
const SPACED = '[A-Za-z\\d零〇一壹幺二两兩贰三叁四肆五伍六陆七柒拐八捌九玖十拾百千万]'
const IDLE_SPACE = new RegExp(`(?<!${SPACED})\\s+|\\s+(?!${SPACED})`, 'g')
/** T 1 0 0 3 was read out character by character. */
const SPACE_OF_SPELLING = new RegExp(
  `(?<=(?<!${SPACED})${SPACED})\\s+(?=${SPACED}(?!${SPACED}))`,
  'g',
)

export function cleanAsrTrailingPunctuation(text: string): string {
  return text.trim().replace(SENTENCE_END, '')
}

/** A recogniser ends each phrase where the speaker paused. Between figures that may be within a number: 260，11. */
export function joinPhrases(phrases: readonly string[]): string {
  const text = phrases.map(cleanAsrTrailingPunctuation).filter(Boolean).join('，')
  return text.replace(/(?<=\d)，(?=\d)/g, '')
}

export const filterVoiceText = cleanAsrTrailingPunctuation

/** "T1003 三十八码" keeps its space: without it nobody could tell code and size apart. */
export function compactAsrWhitespace(text: string): string {
  return text.replace(IDLE_SPACE, '').replace(SPACE_OF_SPELLING, '').replace(/\s+/g, ' ')
}

export function prepareCompactAsrText(text: string): string {
  return compactAsrWhitespace(cleanAsrTrailingPunctuation(text))
}

/** Gives nothing for what can't be an address, such as one with a number left out. */
export function normalizeIpv4AddressInput(text: string): string {
  const numbers = text
    .normalize('NFKC')
    .split(/[\s.点。·,、]+/)
    .map(chineseToArabic)
    .filter((number) => number !== '')
    .map(Number)
  return numbers.length === 4 && numbers.every((number) => number <= 255) ? numbers.join('.') : ''
}
