/*
 * Feeds settlements and the state of an order to recountSettlements and compares, for each
 * settlement, the change and the paid amount after it. No database is involved. The cases cover
 * the limit at the order's total, taking back no more than had arrived, receipts voided in the
 * meantime, and the floor at zero with its exception for exchanges.
 */
import { describe, expect, it } from 'vitest'
import { type OrderToRecount, recountSettlements } from './recount'

/**
 * An open order with nothing settled; each case overrides only what it is about.
 */
const ORDER: OrderToRecount = {
  total: 300,
  paidAmount: 0,
  mayOwe: false,
  settledBySource: new Map(),
  voidedSources: new Set(),
}
const settled40 = new Map([['REC-1', 40]])

describe('an order changed elsewhere since money was counted towards it', () => {
  // Columns are the name, the settlement amounts, the changes to ORDER, and one pair of difference
  // and paid amount per settlement. Amounts of 200 and 150 on a total of 300 give 200, then only
  // 100.
  it.each<[string, readonly number[], Partial<OrderToRecount>, readonly (readonly number[])[]]>([
    ['takes no more than is unpaid', [100], { paidAmount: 250 }, [[50, 300]]],
    ['takes nothing once it is paid', [100], { paidAmount: 300 }, [[0, 300]]],
    [
      'is settled by one receipt after the other',
      [200, 150],
      {},
      [
        [200, 200],
        [100, 300],
      ],
    ],
    [
      'loses what a voided receipt had settled, once',
      [-40, -40],
      { paidAmount: 60, settledBySource: settled40 },
      [
        [-40, 20],
        [0, 20],
      ],
    ],
    ['loses nothing that never arrived', [-40], { paidAmount: 60 }, [[0, 60]]],
    [
      'takes nothing from a receipt that was voided since',
      [40],
      { voidedSources: new Set(['REC-1']) },
      [[0, 0]],
    ],
    [
      'gives back what such a receipt had settled',
      [15],
      { paidAmount: 40, settledBySource: settled40, voidedSources: new Set(['REC-1']) },
      [[-40, 0]],
    ],
    [
      'is never paid less than nothing',
      [-40],
      { paidAmount: 10, settledBySource: settled40 },
      [[-10, 0]],
    ],
    [
      'may be, where the shop owes for an exchange',
      [-40],
      { paidAmount: 10, settledBySource: settled40, mayOwe: true },
      [[-40, -30]],
    ],
  ])('%s', (_, amounts, order, expected) => {
    // All rows come from the same receipt, so what the first takes back is no longer there for the
    // second: 60 falls to 20 and stays there.
    const rows = amounts.map((amount) => ({ sourceBillNo: 'REC-1', amount }))
    const recounts = recountSettlements(rows, { ...ORDER, ...order })
    expect(recounts.map(({ difference, paidAmount }) => [difference, paidAmount])).toEqual(expected)
  })
})
