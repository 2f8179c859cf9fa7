/*
 * Checks `atPricesPaid` together with `matchReturns` on random sales. Each run sells up to four
 * kinds of goods below or at list price, returns them piece by piece at the prices offered, and
 * expects the refunds to add up to the amount paid.
 */
import { matchReturns } from '@corvane/shared/ledger'
import { lineAmount, safeAdd, safeSubtract, sumLineAmounts } from '@corvane/shared/money'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import type { ReturnedGoods } from '../exchangesOfSale'
import { atPricesPaid } from './pricesPaid'

const line = fc.record({
  // Two tags and a plain product in two colours: each pair shares a SKU.
  name: fc.constantFrom('stock/T100/', 'stock/T30/', 'vest/K2/红', 'vest/K2/蓝'),
  quantity: fc.integer({ min: 1, max: 4 }),
  unitPrice: fc.integer({ min: 1, max: 20_000 }).map((cents) => cents / 100),
})
/**
 * Twenty choices are enough to return everything: four distinct lines of at most four pieces make
 * 16, and each choice returns at least one.
 */
const sale = fc.record({
  lines: fc.uniqueArray(line, { minLength: 1, selector: ({ name }) => name }),
  paidShare: fc.double({ min: 0.3, max: 1, noNaN: true }),
  choices: fc.array(fc.nat(), { minLength: 20, maxLength: 20 }),
})

it('whatever comes back in whatever order, in parts, pays out what was paid, to the cent', () => {
  fc.assert(
    fc.property(sale, ({ lines, paidShare, choices }) => {
      const goods = lines.map(({ name, ...figures }, index) => {
        const [skuBusinessId = '', productCode = '', colorName = ''] = name.split('/')
        return {
          id: String(index),
          skuBusinessId,
          productCode,
          colorName,
          sizeName: '',
          ...figures,
        }
      })
      const paidAmount = lineAmount(sumLineAmounts(goods), paidShare)
      const returned: ReturnedGoods[] = []
      for (const choice of choices) {
        // Asked anew before each return, since the price of the rest depends on what earlier
        // returns were rounded to.
        const offered = atPricesPaid({ tenantId: 't', billNo: 'SO-1', paidAmount, returned }, goods)
        const open = matchReturns(offered, returned).filter(({ left }) => left > 0)
        // With nothing left open the remainder is NaN, the lookup gives undefined and the loop
        // ends.
        const chosen = open[choice % open.length]
        if (!chosen) break
        const quantity = 1 + (choice % chosen.left)
        const amount = lineAmount(chosen.line.unitPrice, quantity)
        returned.push({ ...chosen.line, quantity, amount, totalCost: null })
      }
      const refunded = safeAdd(...returned.map(({ amount }) => amount))
      expect(safeSubtract(refunded, paidAmount)).toBe(0)
    }),
    { numRuns: 500 },
  )
})
