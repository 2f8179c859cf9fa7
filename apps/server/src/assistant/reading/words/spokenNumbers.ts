/** Numbers and counts as people say them. */

import { chineseToArabic } from '@corvane/shared/recognition'

/** Single pieces, and what holds several. For character classes. */
export const PIECES = '件个条双套只'
export const PACKS = '盒包箱手打袋捆扎'

/** Verbs that bring goods: behind them a number is a size, or that of an item. For character classes. */
export const BRINGING = '拿来买换送调配盘'
/** Behind these it may be money, too. */
export const MOVING = `${BRINGING}要退进`

const ONES = '[一二三四五六七八九]'
/** 两 only counts: 一百二两件 are two pieces at 120. */
const DIGIT = '[一二两三四五六七八九]'
const BELOW_HUNDRED = `零?${ONES}(?:十${ONES}?)?`
const BELOW_THOUSAND = `(?:${DIGIT}百(?:${BELOW_HUNDRED})?|${BELOW_HUNDRED})`
/** Ends where a number ends: 二六二四六两件 are two pieces behind a number that is read out digit by digit. */
export const NUMBER = `(?:\\d+(?:\\.\\d+)?|${ONES}?十${ONES}?|${DIGIT}(?:百(?:${BELOW_HUNDRED})?|千(?:${BELOW_THOUSAND})?)?)`

export function readNumber(text: string | undefined): number | undefined {
  return text ? Number(chineseToArabic(text)) : undefined
}
