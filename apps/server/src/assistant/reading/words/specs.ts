/** Colours and sizes: those of the shop, and those that everybody knows. */

import { OCR_COLOR_TERMS } from '@corvane/shared/recognition'
import { readNumber } from './spokenNumbers'
import { KNOWN, readList, readPattern, type WordReader } from './tokens'
import type { ShopWords } from './words'

export type SpecWord =
  | { readonly kind: 'color'; readonly value: string }
  /** Several where a range was named: "S到XL". */
  | { readonly kind: 'size'; readonly values: readonly string[] }
  /** What the shop calls its colours or sizes. The word behind it is one, whatever it is. */
  | { readonly kind: 'axis'; readonly axis: SpecAxis }

export type SpecAxis = 'axis1' | 'axis2'

const BASIC = '红黑白蓝绿黄灰紫粉棕咖橙杏米青驼褐'
/** 黄绿 are two colours, though 黄绿色 is one. */
const ONLY_BASIC = new RegExp(`^[${BASIC}]+$`)
const OTHER_COLORS =
  '焦糖 香槟 燕麦 奶茶 豆沙 豹纹 碎花 条纹 格子 迷彩 雾霾蓝 雾蓝 藏青 卡其 鹅黄 豆绿 墨绿 酒红'
const KNOWN_COLORS = [
  ...OTHER_COLORS.split(' '),
  ...OCR_COLOR_TERMS.filter((name) => name.length > 1),
].map(shorten)

/** One character each, unless it only shades the next: 红黑 are two colours, 酒红 is one. */
const SHADED = new RegExp(
  `(?:[深浅淡暗亮大酒玫桃橘砖墨军草果天藏湖宝奶银烟雪姜荧]|粉(?=[红紫蓝])|米(?=[白黄]))?[${BASIC}]色?`,
)
/** Of what is done with goods, how many they are, and what they are: 退红色, 三色 and 裙红色 are no colours. */
const NO_COLOR =
  '零一二两俩仨三四五六七八九十百几个各每全都再又还只剩少多没不要来加改换成退送给调到拿进卖买删去掉褪了是有和跟与的码号颜裙衣裤衫恤袄服褂帽鞋靴袜巾装套袖另外同样'
const ANY_COLOR = new RegExp(`(?:(?![${BASIC}${NO_COLOR}])[\\u4e00-\\u9fff]){1,2}色`)
const GUESSED_COLOR = 3 * KNOWN

/** "焦糖色" is called 焦糖, too; "红色" is as good as 红 everywhere. */
function shorten(name: string): string {
  const short = name.replace(/色$/, '')
  return short.length < 2 || ONLY_BASIC.test(short) ? name : short
}

const LETTERS = ['XS', 'S', 'M', 'L', 'XL', '2XL', '3XL', '4XL', '5XL', '6XL']
/** The digit of 2XL, and not the last of an item number. */
const LETTER_SIZE = '(?:(?<![\\dSML])\\d(?=X))?X*[SML]'

/** From the smallest on, whether letters or numbers. */
export function compareSizes(a: string, b: string): number {
  return placeOf(a) - placeOf(b) || Number.parseInt(a, 10) - Number.parseInt(b, 10) || 0
}

/** Letters have their order, and trousers go up by one. */
export function sizeBeside(size: string, step: 1 | -1): readonly string[] {
  if (/^\d\d$/.test(size)) return [`${Number(size) + step}`]
  const place = placeOf(size)
  const name = place < 0 ? undefined : LETTERS[place + step]
  return name ? [name] : []
}

function placeOf(size: string): number {
  return LETTERS.indexOf(size.toUpperCase().replace(/^X+(?=XL)/, (more) => `${more.length + 1}`))
}

function readRange(first: string, last: string): readonly string[] | undefined {
  const [from, to] = [placeOf(first), placeOf(last)]
  return from >= 0 && from < to ? LETTERS.slice(from, to + 1) : undefined
}

/** "27到30": which numbers lie between them, only the shop knows. */
function readNumberRange(sizes: readonly string[]): WordReader<SpecWord> {
  const numbers = sizes.filter((size) => /^\d+$/.test(size)).sort((a, b) => Number(a) - Number(b))
  return readPattern(/(?<!\d)(\d\d)码?[到至-](\d\d)码?(?!\d)/, KNOWN, (found) => {
    const [from, to] = [found[1] ?? '', found[2] ?? ''].map((size) => numbers.indexOf(size))
    const isRange = from !== undefined && to !== undefined && from >= 0 && from < to
    return isRange ? { kind: 'size', values: numbers.slice(from, to + 1) } : undefined
  })
}

export const PATTERNS = ['碎花', '条纹', '格子', '豹纹', '迷彩']
/** "碎花的退两条", of a 碎花茶歇裙 in black */
function readKnownColors({ colors, products }: ShopWords): WordReader<SpecWord> {
  const isOfName = (said: string) =>
    PATTERNS.includes(said) &&
    !colors.some((color) => color.includes(said)) &&
    products.some(({ name }) => name.includes(said))
  return readList(
    KNOWN_COLORS.filter((name) => !isOfName(name)).flatMap((name) =>
      [name, `${name.replace(/色$/, '')}色`].map(
        (said) => [said, { kind: 'color', value: said }] as const,
      ),
    ),
  )
}

const readAnySpec: readonly WordReader<SpecWord>[] = [
  readPattern(SHADED, KNOWN, ([value]) => ({ kind: 'color', value })),
  readPattern(ANY_COLOR, GUESSED_COLOR, ([value]) => ({ kind: 'color', value })),
  readPattern(
    new RegExp(`(${LETTER_SIZE})[码号]?[到至](${LETTER_SIZE})[码号]?`, 'i'),
    KNOWN,
    (found) => {
      const values = readRange(found[1] ?? '', found[2] ?? '')
      return values && { kind: 'size', values }
    },
  ),
  readPattern(new RegExp(`(${LETTER_SIZE})[码号]?`, 'i'), KNOWN, ([, size = '']) => sizeOf(size)),
  // "加大的也来一件", but "加大的一件" may be one more of the large ones.
  readPattern(/加大的(?=[也都还那])/, KNOWN - 1, () => sizeOf('加大')),
  readPattern(/均码|[大中小][号码]|加大[号码]?/, KNOWN, ([size]) => sizeOf(size)),
  readPattern(/(\d{2,3}|[二三四五]十[一二三四五六七八九]?)码/, KNOWN, ([, number]) =>
    sizeOf(`${readNumber(number)}码`),
  ),
]

function sizeOf(size: string): SpecWord {
  return { kind: 'size', values: [size.toUpperCase()] }
}

export function readSpecs(
  words: ShopWords,
  axes: Readonly<Partial<Record<SpecAxis, string>>> = {},
): readonly WordReader<SpecWord>[] {
  const { colors, sizes } = words
  const ofShop = [...new Set([...colors, ...colors.map(shorten)])].map(
    (said) => [said, { kind: 'color', value: said }] as const,
  )
  // Numbers may be anything: their neighbours say when they are sizes.
  const named = sizes
    .filter((size) => !/^\d+$/.test(size))
    .map((said) => [said, sizeOf(said)] as const)
  const headings = [
    [axes.axis1 ?? '颜色', 'axis1'],
    ['规格一', 'axis1'],
    ['规格1', 'axis1'],
    [axes.axis2 ?? '尺码', 'axis2'],
    ['规格二', 'axis2'],
    ['规格2', 'axis2'],
  ] as const
  return [
    readNumberRange(sizes),
    readList([
      ...ofShop,
      ...named,
      ...headings.map(([said, axis]) => [said, { kind: 'axis', axis }] as const),
    ]),
    readKnownColors(words),
    ...readAnySpec,
  ]
}
