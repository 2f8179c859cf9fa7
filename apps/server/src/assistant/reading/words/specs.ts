/** Colours and sizes: those of the shop, and those that everybody knows. */

import { OCR_COLOR_TERMS } from '@corvane/shared/recognition'
import { NUMBER, readNumber } from './spokenNumbers'
import { KNOWN, readList, readPattern, type WordReader } from './tokens'
import type { ShopWords } from './words'

export type SpecWord =
  | { readonly kind: 'color'; readonly value: string }
  /** Several in a range: "S到XL". */
  | { readonly kind: 'size'; readonly values: readonly string[] }

const BASIC = '红 黑 白 蓝 绿 黄 灰 紫 粉 棕 橙 驼 咖 米白 奶白 浅灰 深灰 藏蓝 军绿 玫红'.split(' ')
const LETTERS = ['XS', 'S', 'M', 'L', 'XL', '2XL', '3XL', '4XL', '5XL', '6XL']
const CALLED: Readonly<Record<string, string>> = { 小: 'S', 中: 'M', 大: 'L', 加大: 'XL' }
/** The digit of 2XL is not the last of an item number, nor how many there are of the size before: "L5XL5". */
const LETTER = '(?:(?<![\\dSML])\\d(?=X))?X*[SML]'

/** `held` are the sizes that stand on the screen. */
export function readSpecs({ colors, sizes }: ShopWords, held: readonly string[] = []) {
  return [readColors(colors), ...readSizes(sizes), readLarger(held)]
}

function readColors(colors: readonly string[]): WordReader<SpecWord> {
  const plain = (name: string) => name.replace(/色$/, '')
  // 石色 and 亚麻色 are colours that suppliers print, but 石 is none that anybody says, and 亚麻 is linen.
  const printed = OCR_COLOR_TERMS.filter((name) => plain(name).length > 1 && name !== '亚麻色')
  const own = colors.filter((name) => !/^均|^不分/.test(name))
  const named = [...own, ...BASIC, ...printed].flatMap((name, index) =>
    [plain(name), `${plain(name)}色`].map((said) => {
      // Colours that are new to the shop are written as they are said.
      return [said, { kind: 'color', value: index < own.length ? name : said }] as const
    }),
  )
  return readList<SpecWord>(named)
}

function readSizes(sizes: readonly string[]): readonly WordReader<SpecWord>[] {
  const size = (...values: readonly string[]): SpecWord => ({ kind: 'size', values })
  const numbered = sizes.filter((each) => /^\d+$/.test(each)).sort((a, b) => Number(a) - Number(b))
  const readRange = (from = '', to = ''): SpecWord | undefined => {
    const isOfShop = numbered.includes(from) && numbered.includes(to)
    // New goods come in sizes that the shop doesn't have yet: "35到40码".
    const sizesFrom = Array.from({ length: 12 }, (_, by) => `${Number(from) + by}`)
    const order = LETTERS.includes(writeSize(from)) ? LETTERS : isOfShop ? numbered : sizesFrom
    const [first = -1, last = -1] = [from, to].map((said) => order.indexOf(writeSize(said)))
    return first >= 0 && first < last ? size(...order.slice(first, last + 1)) : undefined
  }
  const others = sizes.filter((each) => ![...numbered, ...LETTERS].includes(each))
  const one = `(${LETTER}|(?<!\\d)\\d{2,3})`
  const read = (form: string, name: (...said: string[]) => SpecWord | undefined) =>
    readPattern(new RegExp(form, 'i'), KNOWN, ([, ...said]) => name(...said))
  return [
    readList<SpecWord>(others.map((each) => [each, size(each)])),
    read(`从?${one}码?[到至-]${one}码?(?!\\d)`, readRange),
    read('(加?大|[小中])[码号]', (said = '') => size(CALLED[said] ?? '')),
    read(`(${LETTER})[码号]?`, (said = '') => size(writeSize(said))),
    read(`(?<!\\d)(${NUMBER})码`, (said) => size(`${readNumber(said)}`)),
  ]
}

const SIZE = new RegExp(`${LETTER}|(?<!\\d)[2-4]\\d(?!\\d)`, 'gi')
/** "一件大一号" may be one more. */
const LARGER = /(?<=^|[换要拿成是个，]|换[件条])[大小]一[号码]/

/** "大一号" is larger than the size that was said last, or than the only one that stands there: else the goods say it. */
function readLarger(held: readonly string[]): WordReader<SpecWord> {
  const only = held.every((each) => each === held[0]) ? held[0] : undefined
  return readPattern(LARGER, KNOWN, ({ 0: said, index, input }) => {
    const from = input.slice(0, index).match(SIZE)?.at(-1) ?? only
    return { kind: 'size', values: [stepSize(from, said)] }
  })
}

/** 大一号 of M is L; of no size it stays what it is. */
export function stepSize(from = '', said = ''): string {
  if (from === '' || !LARGER.test(said)) return said
  const by = said.startsWith('大') ? 1 : -1
  const letter = LETTERS[LETTERS.indexOf(writeSize(from)) + by]
  return Number(from) ? `${Number(from) + by}` : (letter ?? said)
}

/** XXL is the 2XL of the shop. */
function writeSize(said: string): string {
  const size = said.toUpperCase()
  return /^XX+L$/.test(size) ? `${size.length - 1}XL` : size
}
