/** Style numbers, bill numbers and search words as they are spoken: T幺零零三, K三一八七分裤. */

import { normalizeNumericText } from '../text/chineseNumerals'
import { LETTERED_WORD } from '../text/excludedTokens'
import { compactAsrWhitespace } from './voiceFilters'

/** Digits and the characters of spoken ones, to stand between the brackets of a pattern. */
export const NUMERAL_CHARACTERS = '\\d零〇一壹二两兩贰三叁四肆五伍六陆七柒八捌九玖十拾幺拐'

const SPOKEN_DIGIT = '[零〇一壹二贰三叁四肆五伍六陆七柒八捌九玖幺拐]'

/** Nobody reads out digits with 两: behind a code it begins a quantity, at the start of one 两百零六. */
const NUMERAL = `(?:${SPOKEN_DIGIT}|[十百千]|(?<!\\d|${SPOKEN_DIGIT})两(?=[百千]))`

/** The numeral before such a word belongs to it: 七分裤, 三件套. */
const NAME_BEHIND_NUMERAL =
  '件套|分(?!体)|字[肩领扣带]|角[帽裤星]|条杠|粒扣|步裙|片[式裙]|面弹|合一|脚蹬|体裤|指袜|[层季]'

/**
 * A single numeral is a digit only at a code or at the end: 七匹狼 and 三枪 are brands. Two characters
 * behind it come along, for 百 before 褶 is no number, and neither is 万 in 万能.
 */
const SPOKEN_DIGITS = new RegExp(
  `(?:(?<=[A-Za-z-])${NUMERAL}+|${NUMERAL}{2,}|(?<![\\u4e00-\\u9fff])${NUMERAL}$)` +
    `(?!${NAME_BEHIND_NUMERAL})(?:(?!${NUMERAL}|两)[\\u4e00-\\u9fff]){0,2}`,
  'g',
)

/** 六六八十一 is 6681: digits, then a number. But 两千零二十四 is one number. */
const NUMBER_BEHIND_DIGITS = new RegExp(`(?<=${SPOKEN_DIGIT})(?<![百千]零)(?=${SPOKEN_DIGIT}十)`)

const SPOKEN_HYPHEN = new RegExp(
  `(?<=[A-Za-z\\d]|${NUMERAL})[中横]?杠(?=[A-Za-z\\d]|${NUMERAL})`,
  'g',
)

const CODE = new RegExp(`^[A-Za-z${NUMERAL_CHARACTERS}-]{3,}[\\u4e00-\\u9fff]*$`)
const TWO_NUMERALS = new RegExp(`[${NUMERAL_CHARACTERS}].*[${NUMERAL_CHARACTERS}]`)

const ONLY_NUMERALS = new RegExp(`^[${NUMERAL_CHARACTERS}百千万]+$`)

const NUMBER_BEFORE_NAME = new RegExp(
  `^(?=.*\\d)((?:(?!${LETTERED_WORD})[A-Z\\d-]){3,})(?=${LETTERED_WORD}|[\\u4e00-\\u9fff]{2})`,
)

const SEARCH_REQUEST = /^(?:请|帮我|给我)*(?:搜索|搜一下|查询|查找|查一下|找一下)/
const CODE_REQUEST = /^(?:商品)?(?:款号|货号|编号|型号)[是为:：]?/

/** Whether a text can be a style number, with or without the product's name behind it. */
export function isVoiceOrderCodeLike(text: string): boolean {
  return CODE.test(text) && TWO_NUMERALS.test(text)
}

export function normalizeProductCodeChars(text: string): string {
  return readSpokenCode(text)
    .toUpperCase()
    .replace(/[^A-Z\d\u4e00-\u9fff/_. -]/g, '')
    .replace(/(?<=[A-Z]) (?=\d)/g, '')
    .trim()
}

/** Nobody speaks the separator of K318/连衣裙; without it the shop would get the product twice. */
export function filterVoiceProductCode(text: string): string {
  const spoken = text.replace(CODE_REQUEST, '').replaceAll('斜杠', '/')
  return normalizeProductCodeChars(spoken).replace(NUMBER_BEFORE_NAME, '$1/')
}

/** Pauses between words stay: the search looks for each word by itself. */
export function normalizeProductSearchKeyword(text: string): string {
  return readSpokenCode(text.replace(SEARCH_REQUEST, ''))
    .replace(/[\s,、。;]+/g, ' ')
    .trim()
}

export function isPureSpokenOrArabicDigitKeyword(text: string): boolean {
  return ONLY_NUMERALS.test(text)
}

function readSpokenCode(text: string): string {
  return compactAsrWhitespace(text.normalize('NFKC'))
    .replace(SPOKEN_HYPHEN, '-')
    .replace(SPOKEN_DIGITS, (numeral) =>
      numeral.split(NUMBER_BEHIND_DIGITS).map(normalizeNumericText).join(''),
    )
}
