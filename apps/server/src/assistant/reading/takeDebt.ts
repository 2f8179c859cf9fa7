/** "先付一百，剩下的欠着", and "余下四十九下次给": what is paid now, told by what isn't. */

import { safeSubtract } from '@corvane/shared/money'
import { readControl, readPayable } from './plans/held'
import { addPart, leaveOver, type Take, take } from './state'

export const takeDebt: Take<'onCredit'> = (word, state) => {
  const { page, parts, clause } = state
  const isPaid = parts.some((part) => part.kind === 'settles' && part.what === 'paid')
  const isRest = take(state, 'rest') !== undefined || word.isRest === true
  // "先付一百，剩下的欠着" says no more than 先付一百, also where that was said before.
  const isSaid = parts.some((part) => part.kind === 'settles' && part.yuan === 0)
  if (isPaid && (isRest || isSaid)) {
    state.understood.add(clause)
    return
  }
  const [paid, payable] = [readControl('/paidAmount', page), readPayable(page)]
  const left = word.owed === undefined ? undefined : safeSubtract(payable, word.owed)
  const isOtherSum = paid > 0 && paid < payable && paid !== left
  const isOfNewGoods = parts.some(({ kind }) => kind === 'goods')
  if (left !== undefined && (left < 0 || isOtherSum || isOfNewGoods)) leaveOver(word, state)
  else {
    // Where all of it stands there as paid, nobody has said so: "钱月底一起结".
    const yuan = left ?? (isRest && paid < payable ? paid : 0)
    addPart(state, { kind: 'settles', what: 'paid', yuan, isByDebt: true })
  }
}
