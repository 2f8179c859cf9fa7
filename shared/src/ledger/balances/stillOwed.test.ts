/*
 * Two tables of worked cases pin down what is owed: one for a single document with goods that came
 * back, one for several documents that share an account. In the first, the amount from
 * getStillOwed is fed into resolveSettledStatus, so each row checks both together.
 */
import { expect, it } from 'vitest'
import { getStillOwed, limitToDebt, resolveSettledStatus } from './stillOwed'

// After the name come charged, paid, credited, refunded, owed and status. With 200 charged, 100
// paid and 60 credited, 200 - 60 - 100 leaves 40; money refunded is taken off what was paid first.
it.each([
  ['nothing came back', 159, 0, 0, 0, 159, 'confirmed'],
  ['all came back before it was paid', 159, 0, 159, 0, 0, 'completed'],
  ['some came back before it was paid', 159, 0, 59, 0, 100, 'partial'],
  ['half was paid, and what came back was set off', 200, 100, 60, 0, 40, 'partial'],
  ['half was paid, and what came back was worth the rest', 200, 100, 100, 0, 0, 'completed'],
  ['half was paid, and all came back for that money', 200, 100, 200, 100, 0, 'completed'],
  ['it was paid in full, and all came back for credit', 159, 159, 159, 0, -159, 'completed'],
  ['money was handed out for goods that nobody had paid', 318, 0, 90, 90, 318, 'confirmed'],
  ['more was handed out than it came to', 100, 100, 1000, 1000, 0, 'completed'],
  ['more was paid than it came to', 100, 120, 0, 0, -20, 'completed'],
  ['it had cents', 0.3, 0.1, 0.1, 0, 0.1, 'partial'],
] as const)(
  'where %s',
  (_, finalAmount, paidAmount, creditedAmount, refundedAmount, owed, status) => {
    const goodsBack = { creditedAmount, refundedAmount }
    expect(getStillOwed({ finalAmount, paidAmount }, goodsBack)).toBe(owed)
    expect(resolveSettledStatus({ finalAmount, paidAmount }, owed)).toBe(status)
  },
)

it.each([
  ['all that their own payments leave open', 130, [30, 100]],
  ['the newest first', 40, [30, 10]],
  ['nothing when the account is even', 0, [0, 0]],
  ['nothing when the account has credit', -5, [0, 0]],
  ['no more than is open of them when more is owed, as from before the first', 500, [30, 100]],
] as const)('documents on an account leave open %s', (_, debt, open) => {
  // Newest first, with a credit in between. A debt of 40 gives 30 to the new one, 0 to the credit
  // and the last 10 to the old one; the credit must not enlarge what is left.
  const owed = [
    ['new', 30],
    ['credit', -20],
    ['old', 100],
  ] as const
  const limited = new Map(limitToDebt(owed, debt))
  expect([limited.get('new'), limited.get('old')]).toEqual(open)
  expect(limited.get('credit')).toBe(0)
})
