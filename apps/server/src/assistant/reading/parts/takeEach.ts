/** "每个码两件", "三个色各一件" and "平分": how pieces divide among colours and sizes. */

import { isExchange, isForm, isSlip, isStocktake, type Page } from '../page'
import { linesOf } from '../plans/lines'
import { readNumber } from '../words/spokenNumbers'
import { everyOf, everyOther } from './every'
import type { SpecList } from './parts'
import {
  clauseBehind,
  goodsNow,
  isDeed,
  leaveOver,
  type State,
  type Take,
  take,
  wait,
} from './state'
import { addSpecs } from './takeSpecs'

/** Of goods that were named, without their colours or sizes, it means all in which they come. */
export const takeEach: Take<'each'> = (word, state) => {
  const { text } = word
  const { goods, page, words, at } = state
  const last = goods?.groups.at(-1)
  // "白的和米色的也一样一件"
  if (text.startsWith('也') && last) last.says ??= 'alike'
  const open = last && !last.count ? last.specs.at(-1) : undefined
  if (/[分半均]/.test(text)) {
    // "十二件，黑色白色平分"
    if (last && open) last.isEach = true
    // "M到2XL一共四十件，平均"
    else if (last?.isSum)
      for (const group of goodsNow(state).groups.slice(-2, -1)) group.isEach = true
    else leaveOver(word, state)
    return
  }
  const number = readNumber(/^([一两二三四五六七八九\d])(?:个|色)/.exec(text)?.[1])
  const axis = /[码号]/.test(text) ? 'sizes' : text.includes('色') ? 'colors' : undefined
  const several = number !== undefined && number > 1 ? number : undefined
  // "两个颜色，黑的M，白的L"
  const next = words.findIndex(
    ({ kind }, index) => index > at && ['product', 'count'].includes(kind),
  )
  const isListed = words
    .slice(at, next < 0 ? undefined : next)
    .some(({ kind }) => `${kind}s` === axis)
  if (several && isListed) return
  // "另外两个颜色各补两件": which are the others, nobody knows.
  if (several && words[at - 1]?.text === '另外') return leaveOver(word, state)
  const isEmpty = (page.context.productLines ?? []).length === 0
  const isOfOther = several !== undefined && axis && !goods && isOfOthers(axis, several, page)
  // "每色补L码五件"
  const isSized =
    axis === 'colors' && !isOfOther && clauseBehind(state).some(({ kind }) => kind === 'size')
  const isNamed = isEmpty || goods?.of?.kind === 'product' || open !== undefined || isSized
  // "各个码都六件", where one stands there
  const [line, another] = page.context.productLines ?? []
  const isOnly = !another && line?.cells?.length === 1 && !goods
  const isOfScreen = isForm(page) || isSlip(page)
  if (axis && !isOfScreen && takeOthers(state, axis, several)) return
  if (isOnly && axis === 'colors') state.saying ??= 'alike'
  if (axis && (isNamed || isOnly) && !isOfScreen && !open?.[axis].length) {
    addSpecs(state, axis, [everyOf(several)])
  } else if (!several) wait(word, state)
  else if (isOfOther && !isOfScreen) leaveOver(word, state)
  if (axis === 'colors' && goods && (open?.colors.length ?? 0) > 1) goods.isOfEachColor = true
}

/** "两个颜色各三条", where three stand */
function isOfOthers(axis: SpecList, several: number, page: Page): boolean {
  const cells = isExchange(page) ? [] : linesOf(page).flatMap((line) => line.cells ?? [])
  const values = cells.map((cell) => (axis === 'colors' ? cell.axis1Value : cell.axis2Value))
  return cells.length > 0 && new Set(values).size !== several
}

/** "其余三个码", and "其他颜色": those that are still missing, unless some are to go. */
export function takeOthers(state: State, axis: SpecList, number?: number): boolean {
  // Only what stands there can be doubled.
  const isGoing = clauseBehind(state).some(
    (word) => isDeed(word, 'remove', 'only', 'set', 'giveBack') || /[倍番份]$/.test(word.text),
  )
  const rest = isGoing ? undefined : take(state, 'rest')
  if (!rest) return false
  // What was counted, and what stands there as the books have it, look the same.
  if (isStocktake(state.page)) {
    leaveOver(rest, state)
    return true
  }
  // In the sizes that stand there
  if (axis === 'colors') state.saying ??= 'alike'
  addSpecs(state, axis, [everyOther(number)])
  return true
}
