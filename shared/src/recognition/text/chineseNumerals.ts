/** Numbers as people say and write them (幺三拐, 三十五, 两百五, 一点五万), turned into digits. */

const SPOKEN_DIGITS = [
  '零〇',
  '一壹幺',
  '二两兩贰',
  '三叁',
  '四肆',
  '五伍',
  '六陆',
  '七柒拐',
  '八捌',
  '九玖',
]
const SPOKEN_DIGIT_RUN = new RegExp(`[${SPOKEN_DIGITS.join('')}]+`, 'g')

const UNITS = [
  { name: '万', zeros: 4 },
  { name: '千', zeros: 3 },
  { name: '百', zeros: 2 },
  { name: '十', zeros: 1 },
] as const

/** 百褶裙, 千鸟格 and 万能 stand behind a style number often: there the unit is part of a word. */
const LARGE_UNIT = '(?:百(?![搭褶家])|千(?![鸟层金])|万(?![能达圣]))'
const NUMERAL = new RegExp(`(?:[\\d十]|${LARGE_UNIT})+`, 'g')

/** 伍拾 stands on receipts, 廿五 is said in the south. 拾 alone may belong to a name. */
const OTHER_WRITINGS: readonly (readonly [written: RegExp, plain: string])[] = [
  [/(?<=\d)拾|拾(?=\d)/g, '十'],
  [/(?<=\d)佰/g, '百'],
  [/(?<=\d)仟/g, '千'],
  [/廿/g, '2十'],
  [/卅/g, '3十'],
]

const DECIMAL_POINT = '[.点。．·]'
const DECIMAL_OF_UNIT = new RegExp(`(\\d+)${DECIMAL_POINT}(\\d+)(${LARGE_UNIT})`, 'g')
const POINT_BETWEEN_DIGITS = new RegExp(`(\\d)${DECIMAL_POINT}(?=\\d)`, 'g')

/** Replaces each spoken digit by itself: 三十五 becomes 3十5. */
export function normalizeSpokenDigitSequences(text: string | undefined): string {
  return (text ?? '').replace(SPOKEN_DIGIT_RUN, (run) =>
    [...run].map((digit) => SPOKEN_DIGITS.findIndex((forms) => forms.includes(digit))).join(''),
  )
}

export function normalizeNumericText(text: string | undefined): string {
  const digits = normalizeSpokenDigitSequences(text)
  if (/^[\d.,\s]*$/.test(digits)) return digits.replace(/[,\s]/g, '')
  return convertNumerals(digits).replace(POINT_BETWEEN_DIGITS, '$1.')
}

export function chineseToArabic(text: string | undefined): string {
  return normalizeNumericText(text).replace(/[^\d.]/g, '')
}

/** Joins all numbers of the text. Only for texts that hold one number, however it was broken up. */
export function extractAndConvertNumbers(text: string | undefined, allowDecimal = false): string {
  const numbers = allowDecimal ? /\d+(?:\.\d+)?/g : /\d+/g
  return (normalizeNumericText(text).match(numbers) ?? []).join('')
}

/** Expects the single digits to be converted already. What is no well-formed numeral stays as it is. */
function convertNumerals(text: string): string {
  return OTHER_WRITINGS.reduce((read, [written, plain]) => read.replace(written, plain), text)
    .replace(DECIMAL_OF_UNIT, (_, whole, fraction, unit) =>
      String(Number(`${whole}.${fraction}e${zerosOf(unit)}`)),
    )
    .replace(NUMERAL, (run) => (/^\d+$/.test(run) ? run : String(readNumeral(run) ?? run)))
}

function zerosOf(name: string): number {
  return UNITS.find((unit) => unit.name === name)?.zeros ?? 0
}

function readNumeral(text: string): number | undefined {
  const unit = UNITS.find(({ name }) => text.includes(name))
  if (!unit) return /^\d+$/.test(text) ? Number(text) : undefined
  const [before = '', behind = '', ...more] = text.split(unit.name)
  if (more.length > 0) return undefined
  const value = 10 ** unit.zeros
  const count = readUnitCount(before, value)
  const rest = readRest(behind, value)
  return count === undefined || rest === undefined ? undefined : count * value + rest
}

/** Only one digit counts tens, hundreds and thousands: the digits of 2001十 are a style number. */
function readUnitCount(text: string, unit: number): number | undefined {
  if (unit === 10_000) return readNumeral(text)
  const digit = text.replace(/^0/, '')
  if (digit === '') return unit === 10 ? 1 : undefined
  return digit.length === 1 ? Number(digit) : undefined
}

/** A single digit behind a unit counts the next smaller one: 两百五 is 250, 两百零五 is 205. */
function readRest(text: string, unit: number): number | undefined {
  if (/^\d?$/.test(text)) return Number(text) * (unit / 10)
  const rest = readNumeral(text)
  return rest !== undefined && rest < unit ? rest : undefined
}
