/** Numbers in a sentence: counts, prices, discounts, places in a list, and item numbers that are read out. */

import { normalizeSpokenDigitSequences } from '@corvane/shared/recognition'
import { NUMBER, PACKS, PIECES, readNumber, UNIT } from './spokenNumbers'
import { type Candidate, KNOWN, readPattern, type WordReader } from './tokens'

/**
 * Reads the figures that begin at one position of a sentence and offers them as candidate words,
 * with a length and a cost. FIGURES holds the readers: three written out for numbers, typed codes
 * and codes read aloud, the rest built with readPattern. Readings overlap, so 三十五件 gives 三, 三十 and
 * 三十五 as numbers and 35件 as a count; no choice between them is made here. The sticky patterns are
 * run through matchAt or have lastIndex set beforehand, since they match only at that index.
 */
export type FigureWord =
  | {
      readonly kind: 'count'
      readonly quantity: number
      readonly unit: string
      /** "翻倍": so many of each that stands there, in all */
      readonly isOfEach?: boolean
    }
  /** "分别是三四五条", of as many colours or sizes */
  | { readonly kind: 'counts'; readonly quantities: readonly number[]; readonly unit: string }
  /** What it counts, its neighbours say. Digits may be an item number. */
  | { readonly kind: 'number'; readonly value: number; readonly digits?: string | undefined }
  | { readonly kind: 'yuan'; readonly value: number }
  | { readonly kind: 'percent'; readonly value: number }
  /** "第三行"; -1 is the last. */
  | { readonly kind: 'place'; readonly place: number }
  | { readonly kind: 'phone'; readonly phone: string }
  /** "一盒十二件" */
  | { readonly kind: 'packs'; readonly unitName: string; readonly ratio: number }
  /** Letters and digits that no product of the shop has yet, or none that the server knows. */
  | { readonly kind: 'itemNumber'; readonly number: string }

/** More pieces than this are an item number that lost its pause: 260112件. */
const MOST_PIECES = 10_000
const GUESSED_CODE = KNOWN + 5
const LONGEST_NUMERAL = 9
const NUMERAL = new RegExp(`^(?:${NUMBER}|${NUMBER}万(?:${NUMBER})?|零)$`)
/** 110 yuan are 一百一, but 110 pieces are 一百一十件. */
const SHORTENED = /[百千万][一二三四五六七八九]$/
/** 26064百褶裙 is a skirt, and no number of hundreds. */
const DIGITS = /\d(?:\.\d+)?[百千]|\d{1,3}(?:\.\d+)?万|\d+(?:\.\d+)?/y
/**
 * 三个月 is a length of time and no count of three. 只 before a verb such as 要 or 给 means "only", so
 * it is no unit there.
 */
const UNIT_BEHIND = new RegExp(`\\s*(${UNIT})(?!月|(?<=只)[给要有剩发退带拿调留来是能够算收])`, 'y')
/**
 * Tenths may follow 块 but not 块钱 or 元. In 5块26062 the 2 has a digit behind it, so it stays with
 * the number that follows.
 */
const YUAN_BEHIND = /(块钱|块|元)(?:(?<=块)([一二三四五六七八九\d])[毛角]?(?!\d))?/y

/** 三十 begins 三十五: every number that may end somewhere is offered. */
function numeralsAt(text: string, at: number): readonly string[] {
  if (/\d/.test(text.charAt(at))) {
    DIGITS.lastIndex = at
    // A run of digits is read from its start only: 26064 must not give 6064 as well.
    const isInside = /[\d.]/.test(text.charAt(at - 1))
    return isInside ? [] : (DIGITS.exec(text)?.slice(0, 1) ?? [])
  }
  if (!/[零一二两三四五六七八九十]/.test(text.charAt(at))) return []
  const lengths = Array.from({ length: LONGEST_NUMERAL }, (_, index) => index + 1)
  // Near the end of the text slice returns the same short string again and again; the length check
  // keeps one of each.
  return lengths
    .map((length) => text.slice(at, at + length))
    .filter((numeral, index) => numeral.length === index + 1 && NUMERAL.test(numeral))
}

const readNumbers: WordReader<FigureWord> = (text, at) =>
  numeralsAt(text, at).flatMap((numeral): readonly Candidate<FigureWord>[] => {
    // What readNumber can't read counts as 0 from here on.
    const value = readNumber(numeral) ?? 0
    const end = at + numeral.length
    // Kept only for plain digits, which may be an item number; 3百, 9.5 and 三 get none.
    const digits = /^\d+$/.test(numeral) ? numeral : undefined
    const figure = { cost: KNOWN, isFigure: true } as const
    const found: Candidate<FigureWord>[] = [
      { word: { kind: 'number', value, digits }, length: numeral.length, ...figure },
    ]
    const [counted = '', unit] = matchAt(UNIT_BEHIND, text, end)
    // 9999件 is still a count, 10000件 is not. Fractions and shortened numerals stay plain numbers,
    // whatever unit follows.
    if (unit && Number.isInteger(value) && value < MOST_PIECES && !SHORTENED.test(numeral)) {
      const length = numeral.length + counted.length
      found.push({ word: { kind: 'count', quantity: value, unit }, length, ...figure })
    }
    const [priced = '', coin = '', tenths] = matchAt(YUAN_BEHIND, text, end)
    if (coin)
      found.push({ word: { kind: 'yuan', value }, length: numeral.length + coin.length, ...figure })
    // 三块五 is offered twice: as 3 yuan over 三块, and as 3.5 over all three characters.
    if (tenths) {
      const exact = Number(`${value}.${readNumber(tenths)}`)
      found.push({
        word: { kind: 'yuan', value: exact },
        length: numeral.length + priced.length,
        ...figure,
      })
    }
    return found
  })

/**
 * Matches at exactly this index. The pattern needs the y flag, or lastIndex is ignored. Without a
 * match the array is empty, so callers can destructure with defaults.
 */
function matchAt(sticky: RegExp, text: string, at: number): readonly (string | undefined)[] {
  sticky.lastIndex = at
  return sticky.exec(text) ?? []
}

/** 八五折 is 8.5 tenths of the price, as is 85折. Of 十折 and 0.8折 nobody knows what is meant. */
export function readDiscount(said: string): number | undefined {
  // The point is dropped because the count of digits gives the scale: 八五 and 8.5 both become "85",
  // 85 - 100 = -15, while 八 becomes "8", which is scaled to 80 and gives -20.
  const digits = [...said.replace(/[.点]/, '')].map(readNumber).join('')
  if (said.includes('十') || /^(?:0|10$|$)/.test(digits)) return undefined
  return Math.round(Number(digits) / 10 ** (digits.length - 2) - 100)
}

const READ_OUT = '〇幺一二三四五六七八九零'
const CODE = /(?:[a-z]{1,4}[-杠]?\d[\da-z]*|\d+[a-z][\da-z]*|\d{2,})(?:[-杠]\d+)*/i
/** "2001M" is the number 2001 in size M, and "2001x2" two of it. */
const BEHIND_CODE = /(?<=\d)(?:(?:X*[SML])+|x\d+)$/i

const readCodes: WordReader<FigureWord> = (text, at) => {
  // Inside a run of letters and digits no code begins, or the tail of each code would be offered
  // too.
  if (/[a-z\d]/i.test(text.charAt(at - 1))) return []
  const [said = ''] = matchAt(new RegExp(CODE.source, 'iy'), text, at)
  // K2001M becomes K2001, and the length leaves M to be read as a size. 2001M becomes 2001, which
  // the next check turns down because it is digits only.
  const code = said.replace(BEHIND_CODE, '')
  // 28-32 are sizes, and S5M5L5 fifteen pieces.
  if (!/\d/.test(code) || /^(?:\d+|\d\d-\d\d|(?:X*[SML]\d{1,3}){2,})$/i.test(code)) return []
  const number = code.replaceAll('杠', '-').toUpperCase()
  // M12 may as well be a size and its count, so as a code it costs KNOWN more.
  const isShort = /^X*[SML]\d{1,2}$/i.test(code)
  return [
    {
      word: { kind: 'itemNumber', number },
      length: code.length,
      cost: isShort ? GUESSED_CODE + KNOWN : GUESSED_CODE,
    },
  ]
}

/** "二六二四六", and "K三零五" */
const readSpokenCodes: WordReader<FigureWord> = (text, at) => {
  if (/[a-z\d]/i.test(text.charAt(at - 1))) return []
  const [said = '', letters = ''] = matchAt(
    new RegExp(`([a-z]{0,4}-?)[${READ_OUT}]+`, 'iy'),
    text,
    at,
  )
  // Two digits are enough behind letters, as in K三零; without letters it takes three.
  const shortest = letters === '' ? 3 : 2
  // Each shorter reading is offered too, since the last digit may belong to a count behind the
  // code: 二六二四六 gives codes of three, four and five digits.
  const lengths = Array.from({ length: said.length - letters.length + 1 }, (_, length) => length)
  return lengths
    .filter((length) => length >= shortest)
    .map((length) => {
      const spoken = said.slice(0, letters.length + length)
      const number = normalizeSpokenDigitSequences(spoken).toUpperCase()
      const word = { kind: 'itemNumber', number } as const
      // The length is that of the characters said, not of the normalized number.
      return { word, length: spoken.length, cost: GUESSED_CODE, isFigure: true }
    })
}

/** Of 26005八折 only the last, and of 85折 both. */
const TENTHS =
  '(?<![\\d.])\\d{1,2}(?:\\.\\d+)?|[零一二三四五六七八九十](?:点?[一二三四五六七八九])?'

/** Less than any size that is a number. */
const FEW = '(?:1?\\d|2[01]|[零一二两三四五六七八九]|十[一二三四五六七八九]?)'

export const FIGURES: readonly WordReader<FigureWord>[] = [
  readNumbers,
  readCodes,
  readSpokenCodes,
  readPattern(/(?<!\d)(1[3-9]\d{9})(?!\d)/, KNOWN - 1, ([, phone = '']) => ({
    kind: 'phone',
    phone,
  })),
  readPattern(new RegExp(`(?:给了?|打了?)*个?(${TENTHS})折`), KNOWN, ([, said = '']) => {
    const value = readDiscount(said)
    return value === undefined ? undefined : { kind: 'percent', value }
  }),
  readPattern(/半价|(?:打个?)?对折/, KNOWN, () => ({ kind: 'percent', value: -50 })),
  readPattern(
    new RegExp(
      `第(${NUMBER})(?:[行个款条](?:商品)?|件(?=[不换改要去删拿减])|(?=[、和]第?${NUMBER}行))`,
    ),
    KNOWN,
    ([, said]) => {
      const place = readNumber(said)
      // Places begin at 1, so zero or an unreadable number gives no place.
      return place ? { kind: 'place', place } : undefined
    },
  ),
  // "加个包", and "来条26062"
  readPattern(
    new RegExp(
      `(?<=[来拿要加添搭买卖换退送配带装有进补取挑选订开缺差放塞捎发调寄匀](?:了|掉)?)([${PIECES}])`,
    ),
    KNOWN,
    ([unit = '']) => ({
      kind: 'count',
      quantity: 1,
      unit,
    }),
  ),
  // "S M L两件三件三件": one count for each.
  readPattern(
    new RegExp(`((?:[一二两三四五六七八九\\d][${PIECES}]){3,})(?![\\d一二三四五六七八九])`),
    KNOWN,
    ([, said = '']) => {
      // The last unit stands for all: 两件三件三件 gives 2, 3, 3 and 件.
      const [unit = '件'] = said.slice(-1)
      return { kind: 'counts', quantities: readEach(said), unit }
    },
  ),
  readPattern(/(?<![我你他她咱们])([俩仨])[件个条]?/, KNOWN, ([, said]) => ({
    kind: 'count',
    quantity: said === '俩' ? 2 : 3,
    unit: '件',
  })),
  readPattern(/(?<![十百千])一对(?=$|[，。,；;])/, KNOWN, () => ({
    kind: 'count',
    quantity: 2,
    unit: '件',
  })),
  readPattern(/半打/, KNOWN, () => ({ kind: 'count', quantity: 6, unit: '件' })),
  readPattern(
    new RegExp(
      `分别(?:就?是|为|要|来|有)?(?:([零一二两三四五六七八九\\d]{2,})|(${NUMBER}(?:[、，, ]${NUMBER})+))(${UNIT})?`,
    ),
    KNOWN,
    ([, digits = '', numbers, unit = '件']) => ({
      kind: 'counts',
      quantities: (numbers?.split(/[、，, ]/) ?? [...digits]).map((each) => readNumber(each) ?? 0),
      unit,
    }),
  ),
  readPattern(
    new RegExp(`(?:分别|依次|各自)(?:是|为|要|来|有)?((?:${FEW}${UNIT}[、，, ]?){2,})(?![\\d码])`),
    KNOWN,
    ([, said = '']) => {
      // The split leaves an empty string behind the last unit, which would otherwise count as a
      // further 0.
      const each = said.split(new RegExp(`${UNIT}[、，, ]?`)).filter(Boolean)
      const unit = new RegExp(UNIT).exec(said)?.[0] ?? '件'
      return { kind: 'counts', quantities: each.map((count) => readNumber(count) ?? 0), unit }
    },
  ),
  // "27到30分别是5、4、0、2", "S、M、L是四、五、二" and "S到XL，2 4 4 2"
  readPattern(
    new RegExp(
      `(?:(?:分别|依次|各自)(?:是|为|要|来|有)?|(?<=[SML码])是|(?<=[SML码][，, ]))((?:${FEW}[、,， ]){2,}${FEW})(${UNIT})?(?![\\d码])`,
      'i',
    ),
    KNOWN,
    ([, said = '', unit = '件']) => {
      // A zero keeps its position: 5、4、0、2 are four counts for four sizes, and dropping the 0
      // would shift the 2 to the third.
      const quantities = said.split(/[、,， ]/).map((each) => readNumber(each) ?? 0)
      return { kind: 'counts', quantities, unit }
    },
  ),
  readPattern(/最后(?:[一那这]?[行个款]|[那这][件条]|[一][件条](?=[不去删]))/, KNOWN, () => ({
    kind: 'place',
    place: -1,
  })),
  readPattern(/(?:后[面头]|下面|最下面)的?[那这][个款件条]/, KNOWN, () => ({
    kind: 'place',
    place: -1,
  })),
  readPattern(
    new RegExp(`[一1每]([${PACKS}])[装是有]?(${NUMBER})[${PIECES}]`),
    KNOWN,
    ([, unitName = '', ratio]) => readPacks(unitName, ratio),
  ),
  readPattern(
    new RegExp(`(${NUMBER})[${PIECES}][一1每]([${PACKS}])`),
    KNOWN,
    ([, ratio, unitName = '']) => readPacks(unitName, ratio),
  ),
  readPattern(/\s*(?:[×*]|(?<=\d|\s)x)\s*(\d{1,4})(?![\da-z])/i, KNOWN, ([, said]) => {
    // At most four digits match, so the quantity stays below MOST_PIECES.
    return { kind: 'count', quantity: Number(said), unit: '件' }
  }),
]

function readEach(said: string): readonly number[] {
  // Units are skipped and each digit stands alone; 十 is not among them.
  return (said.match(/[一二两三四五六七八九\d]/g) ?? []).map((digit) => readNumber(digit) ?? 0)
}

function readPacks(unitName: string, said: string | undefined): FigureWord | undefined {
  const ratio = readNumber(said)
  // A pack of one, of none or of an unreadable number is no pack: 一盒十二件 gives 盒 and 12.
  return ratio && ratio > 1 ? { kind: 'packs', unitName, ratio } : undefined
}
