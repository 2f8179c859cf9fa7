/** "红色黑色SML": reads which colours and sizes are named. Nothing when anything else is said beside them. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { OCR_COLOR_TERMS } from '@corvane/shared/recognition'

export type SpecAxis = 'axis1' | 'axis2'
export type SpokenSpecs = Readonly<Record<SpecAxis, readonly string[]>>

/** Shops may have names of their own for colour and size. */
export type SpecPage = Pick<ScreenAgentPageSnapshot, 'context'>

const SIZE = /\d?X*[SML]|均码|\d{2,3}码|[大中小][号码]|加大[号码]?/gi
const BASIC = '红黑白蓝绿黄灰紫粉棕咖橙杏米青驼褐'
/** 黄绿 are two colours, though 黄绿色 is one. */
const ONLY_BASIC = new RegExp(`^[${BASIC}]+$`)
const KNOWN_COLORS = [
  ...['焦糖', '香槟', '燕麦', '奶茶', '豆沙', '豹纹', '碎花', '条纹', '格子', '迷彩', '雾霾蓝'],
  ...OCR_COLOR_TERMS.filter((name) => name.length > 1),
]
  .map((name) => {
    const short = name.replace(/色$/, '')
    return short.length === 1 || ONLY_BASIC.test(short) ? name : short
  })
  .sort((a, b) => b.length - a.length)
/** Of what is done with the goods, how many they are, and what they are: 退红色, 三色 and 裙红色 are no colours. */
const NO_COLOR =
  '零一二两三四五六七八九十百几个各每全都再又还只剩少多没不要来加改换成退送给调到拿进卖买删去掉褪了是有和跟与的码号颜裙衣裤衫恤袄服褂帽鞋靴袜巾装套袖'
/** One character each, unless it only shades the next: 红黑 are two colours, 酒红 is one. */
const COLOR = new RegExp(
  [
    `(?:${KNOWN_COLORS.join('|')})色?`,
    `(?:[深浅淡暗亮大酒玫桃橘砖墨军草果天藏湖宝奶银烟雪姜荧]|粉(?=[红紫蓝])|米(?=[白黄]))?[${BASIC}]色?`,
    `(?:(?![${BASIC}${NO_COLOR}])[\\u4e00-\\u9fff]){1,2}色`,
  ].join('|'),
  'g',
)
const BETWEEN = /[\s、和跟与的码号]+/g

const LETTER_SIZES = ['XS', 'S', 'M', 'L', 'XL', '2XL', '3XL', '4XL', '5XL', '6XL']
const RANGE = /(\d?X*[SML])码?[到至](\d?X*[SML])码?/gi

/** "S到XL". Which numbers lie between 28 and 32 only the shop knows. */
function writeOutRanges(text: string): string {
  return text.replace(RANGE, (range, first: string, last: string) => {
    const [from, to] = [first, last].map((size) =>
      LETTER_SIZES.indexOf(size.toUpperCase().replace(/^X+(?=XL)/, (more) => `${more.length + 1}`)),
    )
    const sizes = from === -1 || to === -1 ? [] : LETTER_SIZES.slice(from, (to ?? -1) + 1)
    return sizes.length > 1 ? [first, ...sizes.slice(1, -1), last].join(' ') : range
  })
}

export function readSpecs(said: string, { context }: SpecPage): SpokenSpecs | undefined {
  const { axis1 = '颜色', axis2 = '尺码' } = context.specAxes ?? {}
  const axes = new Map<string, SpecAxis>([
    ['规格一', 'axis1'],
    ['规格1', 'axis1'],
    [axis1, 'axis1'],
    ['规格二', 'axis2'],
    ['规格2', 'axis2'],
    [axis2, 'axis2'],
  ])
  const text = writeOutRanges(said)
  // Whatever a shop calls them is no pattern: "尺码(cm)".
  const names = [...axes.keys()].map((name) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
  const [unnamed = '', ...named] = text.split(new RegExp(`(${names.join('|')})`))
  const known = readKnownSpecs(unnamed)
  if (!known) return undefined
  const specs = { axis1: new Set(known.axis1), axis2: new Set(known.axis2) }
  for (const [index, word] of named.entries()) {
    const axis = axes.get(named[index - 1] ?? '')
    if (!axis) continue
    // The shop's own words for a colour need not be any that everybody knows.
    const others = takeWords(word, axis === 'axis1' ? COLOR : SIZE, specs[axis])
    if (/[到至]/.test(others)) return undefined
    for (const value of others.split(BETWEEN)) if (value) specs[axis].add(value)
  }
  return { axis1: [...specs.axis1], axis2: [...specs.axis2] }
}

/** Colours and sizes that need no heading. */
export function readKnownSpecs(text: string): SpokenSpecs | undefined {
  const axis1 = new Set<string>()
  const axis2 = new Set<string>()
  const left = takeWords(takeWords(writeOutRanges(text), SIZE, axis2), COLOR, axis1)
  return left.replace(BETWEEN, '') === '' ? { axis1: [...axis1], axis2: [...axis2] } : undefined
}

/** "黑M红L" are two, "红黑SM" are four. Undefined when anything else is said beside them. */
export function readKnownCells(said: string) {
  const specs = splitPairs(writeOutRanges(said)).map(readKnownSpecs)
  return specs.every((each) => each !== undefined)
    ? specs.flatMap((each) => (countSpecs(each) === 0 ? [] : cellsOf(each)))
    : undefined
}

/** Begins anew where a colour stands behind a size, or the other way round. */
function splitPairs(text: string): readonly string[] {
  const colorsOnly = text.replace(SIZE, (size) => ' '.repeat(size.length))
  const places = [
    ...[...text.matchAll(SIZE)].map(({ index }) => ({ index, axis: 'axis2' })),
    ...[...colorsOnly.matchAll(COLOR)].map(({ index }) => ({ index, axis: 'axis1' })),
  ].sort((a, b) => a.index - b.index)
  const first = places[0]?.axis
  const starts = places.filter(
    ({ axis }, place) => axis === first && place > 0 && places[place - 1]?.axis !== first,
  )
  const ends = [...starts.map(({ index }) => index), text.length]
  return ends.map((end, place) => text.slice(ends[place - 1] ?? 0, end))
}

export function countSpecs({ axis1, axis2 }: SpokenSpecs): number {
  return axis1.length + axis2.length
}

/** Every colour in every size. */
export function cellsOf({ axis1, axis2 }: SpokenSpecs) {
  const colors = axis1.length > 0 ? axis1.map((axis1Value) => ({ axis1Value })) : [{}]
  const sizes = axis2.length > 0 ? axis2.map((axis2Value) => ({ axis2Value })) : [{}]
  return colors.flatMap((color) => sizes.map((size) => ({ ...color, ...size })))
}

/** What is left of the text. */
function takeWords(text: string, words: RegExp, into: Set<string>): string {
  return text.replace(words, (word) => {
    into.add(word.toUpperCase())
    return ' '
  })
}
