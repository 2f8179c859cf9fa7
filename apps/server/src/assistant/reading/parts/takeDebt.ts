/** "先付一百，剩下的欠着", and "余下四十九下次给": what is paid now, told by what isn't. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { readControl, readPayable } from '../plans/held'
import { linesOf } from '../plans/lines'
import { addPart, leaveOver, type State, type Take, take } from './state'

/** "裙子的钱给了，包的下次给": nobody can pay for a single one of the goods. */
export function isOfOneOnly({ goods, clause, page }: State): boolean {
  const isNamed = goods?.of?.kind === 'product' && goods.clauses.has(clause)
  return isNamed && goods.groups.length === 0 && linesOf(page).length > 1
}

export const takeDebt: Take<'onCredit'> = (word, state) => {
  const { page, parts, clause } = state
  if (isOfOneOnly(state)) return leaveOver(word, state)
  const settled = parts.flatMap((part) => (part.kind === 'settles' ? [part] : []))
  const payments = settled.filter(({ what }) => what === 'paid')
  const isRest = take(state, 'rest') !== undefined || word.isRest === true
  const isOfNewGoods = parts.some(({ kind }) => kind === 'goods')
  // "先付一百，剩下的欠着" says no more than 先付一百, also where that was said before.
  const isSaid = settled.some(({ yuan }) => yuan === 0)
  if (payments.length > 0 && (isRest || isSaid)) {
    const total = settled.find(({ what }) => what === 'total')?.yuan ?? readPayable(page)
    const isReckoned = !isOfNewGoods && settled.every(({ what }) => what !== 'discount')
    // "付了六百，还差五十", of 660
    const sum = payments.reduce((all, { yuan }) => safeAdd(all, yuan), word.owed ?? 0)
    const isOther = word.owed === undefined ? sum >= total : sum !== total
    if (isReckoned && isOther) leaveOver(word, state)
    else state.understood.add(clause)
    return
  }
  const [paid, payable] = [readControl('/paidAmount', page), readPayable(page)]
  const left = word.owed === undefined ? undefined : safeSubtract(payable, word.owed)
  const isOtherSum = paid > 0 && paid < payable && paid !== left
  if (left !== undefined && (left < 0 || isOtherSum || isOfNewGoods)) leaveOver(word, state)
  else {
    // Where all of it stands there as paid, nobody has said so: "钱月底一起结".
    const yuan = left ?? (isRest && paid < payable ? paid : 0)
    addPart(state, { kind: 'settles', what: 'paid', yuan, isByDebt: true })
  }
}
