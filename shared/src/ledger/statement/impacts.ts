/** What an event does to the partner's account and to the shop's money. */

import type { AmountImpact } from './item'

type Direction = AmountImpact['direction']

/** A debt that grows is what the shop watches: it is shown as a danger. */
export function accountImpact(amount: number, direction: Direction): AmountImpact {
  return direction === 'increase'
    ? { label: '账增加', amount, direction, tone: 'danger' }
    : { label: '账减少', amount, direction, tone: 'success' }
}

export function moneyImpact(
  amount: number,
  direction: Direction,
  tone: AmountImpact['tone'] = 'success',
): AmountImpact {
  return { label: direction === 'increase' ? '钱收入' : '钱支出', amount, direction, tone }
}

export function buildSignedAccountImpact(change: number): AmountImpact | undefined {
  return change === 0 ? undefined : accountImpact(Math.abs(change), directionOf(change))
}

/** Money in is positive. */
export function buildSignedMoneyImpact(change: number): AmountImpact | undefined {
  return change === 0 ? undefined : moneyImpact(Math.abs(change), directionOf(change))
}

function directionOf(change: number): Direction {
  return change > 0 ? 'increase' : 'decrease'
}
