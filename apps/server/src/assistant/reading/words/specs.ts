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
const LETTER = '(?:(?<!\\d)(?:(?<![SML])|(?=.X+L(?![\\d一两二三四五六七八九十])))\\d(?=X))?X*[SML]'
const ONE = `${LETTER}|(?:加?大|[小中])(?=[码号])|(?<!\\d)${NUMBER}(?=码)`
const END = `(${LETTER}|(?<!\\d)\\d{2,3}|[二三四]十[一二三四五六七八九]?)码?`

type Names = readonly string[]

/** `held` are the sizes that stand on the screen, and `near` the colours that a plain name may mean: the only blue one. */
export function readSpecs(shop: ShopWords, held: Names = [], near: Names = []) {
  return [readColors(shop, near), ...readSizes(shop.sizes), readLarger(held)]
}

function readColors({ colors, products }: ShopWords, near: Names): WordReader<SpecWord> {
  const plain = (name: string) => name.replace(/色$/, '')
  const names = [...colors, ...BASIC, ...OCR_COLOR_TERMS].map(plain)
  const own = products.flatMap((each) => each.colors ?? []).map(plain)
  const named = names.flatMap((name, index) => {
    const [only, another] = shadesOf(name, near)
    // Suppliers print 杏色 and 亚麻色, but 杏 is none that anybody says, and 亚麻 is linen.
    const isOnlyPrinted = index >= colors.length + BASIC.length && /^(.|亚麻)$/.test(name)
    // 灰白 are two, where the goods come in grey and in white.
    const isPair = !colors[index] && /../.test(name) && [...name].every((it) => own.includes(it))
    return (isOnlyPrinted || isPair ? [`${name}色`] : [name, `${name}色`]).map((said) => {
      // Colours that are new to the shop are written as they are said.
      const value = colors[index] ?? (another ? said : (only ?? said))
      return [said, { kind: 'color', value }] as const
    })
  })
  return readList<SpecWord>(named)
}

/** 酒红 is a red, and 藏青 a blue. */
export function shadesOf(said: string, colors: Names): Names {
  const name = said.replace(/色$/, '')
  const isNear = (each: string) => each.includes(name) || (name === '蓝' && each === '藏青')
  return [...new Set(colors.filter(isNear))]
}

function readSizes(sizes: Names): readonly WordReader<SpecWord>[] {
  const size = (...values: Names): SpecWord => ({ kind: 'size', values })
  const numbered = sizes.filter((each) => /^\d+$/.test(each)).sort((a, b) => Number(a) - Number(b))
  const readRange = ([, ...said]: Names): SpecWord | undefined => {
    const [from = '', to = ''] = said.map(writeSize)
    // New goods come in sizes that the shop doesn't have yet: "35到40码".
    const sizesFrom = Array.from({ length: 12 }, (_, by) => `${Number(from) + by}`)
    const hasBoth = (all: Names) => all.includes(from) && all.includes(to)
    const order = [LETTERS, numbered, sizesFrom].find(hasBoth)
    const range = order?.slice(order.indexOf(from), order.indexOf(to) + 1) ?? []
    return range[1] ? size(...range) : undefined
  }
  const others = sizes.filter((each) => ![...numbered, ...LETTERS].includes(each))
  return [
    readList<SpecWord>(others.map((each) => [each, size(each)])),
    readPattern(new RegExp(`从?${END}[到至-]${END}(?!\\d)`, 'i'), KNOWN, readRange),
    readPattern(new RegExp(`(${ONE})[码号]?`, 'i'), KNOWN, ([, said]) => size(writeSize(said))),
  ]
}

const SIZE = new RegExp(`${LETTER}|(?<!\\d)[2-4]\\d(?!\\d)`, 'gi')
/** "一件大一号" may be one more. */
const LARGER = /(?<=^|[换要拿成是个，]|换[件条])[大小]一[号码]/

/** "大一号" is larger than the size that was said last, or than the only one that stands there: else the goods say it. */
function readLarger(held: Names): WordReader<SpecWord> {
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

/** XXL is the 2XL of the shop, 大 its L, and 二十九 its 29. */
function writeSize(said = ''): string {
  const size = said.toUpperCase().replace(/^XX+(?=L)/, (all) => `${all.length}X`)
  return CALLED[said] ?? (/[SML]$/.test(size) ? size : `${readNumber(size)}`)
}
