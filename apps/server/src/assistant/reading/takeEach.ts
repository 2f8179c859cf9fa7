/** "每个码两件", "三个色各一件" and "平分": how pieces divide among colours and sizes. */

import { everyOf } from './every'
import { isForm, isSlip } from './page'
import { readNumber } from './spokenNumbers'
import { clauseBehind, leaveOver, type Take, wait } from './state'
import { addSpecs } from './takeSpecs'

/** Of goods that were named, without their colours or sizes, it means all in which they come. */
export const takeEach: Take<'each'> = (word, state) => {
  const { text } = word
  const { goods, page, words, at } = state
  const last = goods?.groups.at(-1)
  const open = last && !last.count ? last.specs.at(-1) : undefined
  if (/[分半]/.test(text)) {
    // "十二件，黑色白色平分"
    if (last && open) last.isEach = true
    else leaveOver(word, state)
    return
  }
  const number = readNumber(/^([一两二三四五六七八九\d])(?:个|色)/.exec(text)?.[1])
  const axis = /[码号]/.test(text) ? 'sizes' : text.includes('色') ? 'colors' : undefined
  const several = number !== undefined && number > 1 ? number : undefined
  // "两个颜色，黑的M，白的L"
  const isListed = words.slice(at).some(({ kind }) => `${kind}s` === axis)
  if (several && isListed) return
  const isEmpty = (page.context.productLines ?? []).length === 0
  // "每色补L码五件"
  const isSized = axis === 'colors' && clauseBehind(state).some(({ kind }) => kind === 'size')
  const isNamed = isEmpty || goods?.of?.kind === 'product' || open !== undefined || isSized
  const isOfScreen = isForm(page) || isSlip(page)
  if (axis && isNamed && !isOfScreen && !open?.[axis].length) {
    addSpecs(state, axis, [everyOf(several)])
  } else if (!several) wait(word, state)
}
