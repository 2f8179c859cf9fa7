/** "红色黑色SML": reads which colours and sizes are named. Nothing when anything else is said beside them. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'

export type SpecAxis = 'axis1' | 'axis2'
export type SpokenSpecs = Readonly<Record<SpecAxis, readonly string[]>>

type Page = Pick<ScreenAgentPageSnapshot, 'context'>

const SIZE = /\d?X*[SML]|均码|\d{2,3}码|[大中小][号码]|加大[号码]?/gi
/** One character each, unless it only shades the next: 红黑 are two colours, 酒红 is one. */
const COLOR =
  /(?:[深浅大酒玫桃橘砖墨军草果天藏宝湖奶银烟雪姜]|粉(?=[红紫蓝])|米(?=[白黄]))?[红黑白蓝绿黄灰紫粉棕咖橙杏米青]色?|卡其色?|[\u4e00-\u9fff]{1,2}色/g
const BETWEEN = /[\s、和跟与的码]+/g

export function readSpecs(text: string, { context }: Page): SpokenSpecs | undefined {
  const { axis1 = '颜色', axis2 = '尺码' } = context.specAxes ?? {}
  const axes = new Map<string, SpecAxis>([
    ['规格一', 'axis1'],
    ['规格1', 'axis1'],
    [axis1, 'axis1'],
    ['规格二', 'axis2'],
    ['规格2', 'axis2'],
    [axis2, 'axis2'],
  ])
  const [unnamed = '', ...named] = text.split(new RegExp(`(${[...axes.keys()].join('|')})`))
  const specs = { axis1: new Set<string>(), axis2: new Set<string>() }
  const left = takeWords(takeWords(unnamed, SIZE, specs.axis2), COLOR, specs.axis1)
  if (left.replace(BETWEEN, '') !== '') return undefined
  for (const [index, word] of named.entries()) {
    const axis = axes.get(named[index - 1] ?? '')
    if (!axis) continue
    // The shop's own words for a colour need not be any that everybody knows.
    const others = takeWords(word, axis === 'axis1' ? COLOR : SIZE, specs[axis])
    for (const value of others.split(BETWEEN)) if (value) specs[axis].add(value)
  }
  return { axis1: [...specs.axis1], axis2: [...specs.axis2] }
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
