/** What isn't done as long as a word beside it wasn't understood. */

import type { Clause } from '../parts/clauses'
import type { Part, Reading } from '../parts/parts'
import type { SpokenWord } from '../words/vocabulary'

/** Those that wait, and those that can be done. */
export function withhold(
  parts: readonly Part[],
  { leftovers }: Reading,
  clauses: readonly Clause[],
): readonly [withheld: readonly Part[], clear: readonly Part[]] {
  const unclear = parts.filter((part) => isUnclear(part, clauses))
  // "押了两百，余款周末给": what is left to pay is known with what was paid.
  const isMoneyUnclear = leftovers.flat().some(({ kind }) => MONEY.includes(kind))
  // "豆绿的退了，货款294付了": the amount went with the goods, as all that is to be paid does.
  const isOfUnclear = (payment: Part) =>
    (payment.kind === 'reckoned' && unclear.some(({ kind }) => kind === 'goods')) ||
    unclear.some((part) => {
      const isSame = [...part.clauses].some((clause) => payment.clauses.has(clause))
      return part.kind === 'goods' && isSame
    })
  const isWaiting = (part: Part) =>
    unclear.includes(part) || (isPayment(part) && (isMoneyUnclear || isOfUnclear(part)))
  return [parts.filter(isWaiting), parts.filter((part) => !isWaiting(part))]
}

const MONEY: readonly SpokenWord['kind'][] = ['number', 'yuan', 'settles', 'onCredit', 'reckoned']

function isPayment(part: Part): boolean {
  return part.kind === 'settles'
    ? part.what === 'paid'
    : part.kind === 'reckoned' && part.control === 'payInFull'
}

function isUnclear(part: Part, clauses: readonly Clause[]): boolean {
  const isOfGoods = part.kind === 'goods' || (part.kind === 'settles' && part.what === 'total')
  const own = [...part.clauses].map((clause) => clauses[clause])
  if (own.some((clause) => clause?.isUnclear || (isOfGoods && clause?.isOfUnknown))) return true
  // Nothing is taken instead of goods that aren't given back.
  return part.kind === 'goods' && part.insteadOf !== undefined && isUnclear(part.insteadOf, clauses)
}
