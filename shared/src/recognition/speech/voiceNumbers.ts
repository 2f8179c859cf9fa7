/**
 * The one quantity or price that somebody said into a field. Where the words may mean several
 * numbers the answer is empty: an empty field is asked about, a wrong number is sold.
 */

import { normalizeNumericText } from '../text/chineseNumerals'
import { compactAsrWhitespace } from './voiceFilters'

const DIGITS = '一二三四五六七八九两'

const DIGIT = `[${DIGITS}]`
const PIECE = '[件条双套只个打包箱手对份顶]'

/** 三十五件 but not 零三两件, which is the rest of a code with its quantity. */
const COUNTED_PIECES = new RegExp(
  `^(?:[1-9]\\d*|${DIGIT}?十${DIGIT}?|${DIGIT}(?:百[零十]?${DIGIT}?十?${DIGIT}?)?)${PIECE}`,
)

/** 九块九一件 is 9.9 for each piece, not 91 pieces. */
const PIECES_BEHIND_PRICE = new RegExp(`(?<=[块元]钱?${DIGIT})(?=${DIGIT}${PIECE})`, 'g')

/** Their 零 and 一 are no numbers. */
const WORDS_WITH_DIGITS = /零售|一[共起律]|统一/g

/** Nobody writes one number half in digits: 2001两件 is a style number and a quantity. */
const SPOKEN_BEHIND_WRITTEN = new RegExp(`(?<=\\d)(?=${DIGIT})`, 'g')

/** 两三件, 三五十块 and 一百三件 are no numbers: 23, 35 and 130 are said otherwise. */
const GUESS = new RegExp(`两三|[百千万${DIGITS}]${DIGIT}${PIECE}|(?<!${DIGIT})${DIGIT}{2}[块元]`)

/** The same, once the numbers are written in digits; and changes of a number that isn't known: 减两件. */
const UNCLEAR_NUMBERS = [
  /\d[十百千万]|十\d/,
  /0[几多余来]|几\d/,
  new RegExp(`\\d(?:[块元]|${PIECE})多(?!少)`),
  new RegExp(`\\d${PIECE}半$`),
  new RegExp(`\\d[-~到至]\\d+(?:${PIECE}|[块元]|$)`),
  /^[.点]\d/,
  /(?:[负减降涨多少第]|便宜|优惠|再加)\d|加\d[\d.]*[块元毛角]/,
]

/** Digits in groups, as phone numbers are read out. Shorter groups are numbers of their own. */
const DIGIT_GROUPS = new RegExp(`\\d+(?:[ -]\\d+)+(?!\\d|${PIECE})`, 'g')
const SHORTEST_GROUPED_NUMBER = 7

const SPOKEN_AMOUNTS: readonly (readonly [spoken: RegExp, written: string])[] = [
  [/(?<=[块元])钱/g, ''],
  [/(\d+)[块元]半/g, '$1.5元'],
  [/(\d+)[块元]0?(\d)[毛角](\d)分?/g, '$1.$2$3元'],
  [/(\d+)[块元]0?(\d)[毛角]/g, '$1.$2元'],
  [/(\d+)[块元]0?(\d)分/g, '$1.0$2元'],
  [new RegExp(`(\\d+)[块元](\\d{1,2})(?!\\d|码|${PIECE})`, 'g'), '$1.$2元'],
  [/(?<!\d)(\d)[毛角](\d)分?/g, '0.$1$2元'],
  [/(?<!\d)(\d)[毛角]/g, '0.$1元'],
  [/(?<!\d)(\d)分/g, '0.0$1元'],
]

const NUMBER_WITH_UNIT = /(\d+(?:\.\d+)?)(件套|X*[SML]|.?)/gi
const PIECES = new RegExp(PIECE)
const MONEY = /[块元]/
/** 三件套 is a kind of goods, 3XL a size. */
const OTHER_UNITS = /件套|[码色折年月SML]/i

interface SpokenNumber {
  readonly text: string
  readonly unit: 'piece' | 'money' | 'other' | 'none'
}

export function filterVoiceInteger(text: string): string {
  const numbers = readNumbers(writeNumbers(text))
  const quantity = soleNumber(numbers, 'piece') ?? soleNumber(numbers, 'none') ?? ''
  return quantity.includes('.') ? '' : quantity
}

/** 十块三件 may be the price of one piece or of all three. */
export function filterVoiceDecimal(text: string): string {
  const amounts = SPOKEN_AMOUNTS.reduce(
    (read, [spoken, written]) => read.replace(spoken, written),
    writeNumbers(text),
  )
  const numbers = readNumbers(amounts)
  if (numbers.some((number) => number.unit === 'piece' && number.text !== '1')) return ''
  return soleNumber(numbers, 'money') ?? soleNumber(numbers, 'none') ?? ''
}

export function beginsWithQuantity(text: string): boolean {
  return COUNTED_PIECES.test(text)
}

function writeNumbers(text: string): string {
  const spoken = compactAsrWhitespace(text.normalize('NFKC'))
    .replace(/(?<=\d),(?=\d{3}(?!\d))/g, '')
    .replace(/[,、]/g, ' ')
    .replace(WORDS_WITH_DIGITS, '')
    .replace(PIECES_BEHIND_PRICE, ' ')
    .replace(SPOKEN_BEHIND_WRITTEN, ' ')
  if (GUESS.test(spoken)) return ''
  const written = spoken
    .replace(/\S+/g, normalizeNumericText)
    .replace(DIGIT_GROUPS, joinDigitGroups)
  return UNCLEAR_NUMBERS.some((unclear) => unclear.test(written)) ? '' : written
}

function joinDigitGroups(groups: string): string {
  const digits = groups.replace(/\D/g, '')
  return digits.length >= SHORTEST_GROUPED_NUMBER ? digits : groups
}

function readNumbers(written: string): SpokenNumber[] {
  return Array.from(written.matchAll(NUMBER_WITH_UNIT), ([, number = '', unit = '']) => ({
    text: number,
    unit: readUnit(unit),
  }))
}

function readUnit(unit: string): SpokenNumber['unit'] {
  if (OTHER_UNITS.test(unit)) return 'other'
  if (PIECES.test(unit)) return 'piece'
  return MONEY.test(unit) ? 'money' : 'none'
}

/** Nothing when no number has the unit, an empty text when several have it. */
function soleNumber(
  numbers: readonly SpokenNumber[],
  unit: SpokenNumber['unit'],
): string | undefined {
  const [first, second] = numbers.filter((number) => number.unit === unit)
  return second ? '' : first?.text
}
