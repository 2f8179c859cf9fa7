/*
 * Checks both ways to a product's profit: from single lines, whose kind decides the sign, and from
 * sums by SKU that are folded into products.
 */
import { expect, it } from 'vitest'
import { aggregateProfitByProductBusinessId, calculateGrossProfit } from './grossProfit'

it('goods taken back in an exchange reduce revenue, cost and quantity', () => {
  const sold = { productBusinessId: 'p', detailType: 'sales', totalCost: 60, unitCost: null }
  const result = calculateGrossProfit([
    { ...sold, amount: 100, quantity: 5 },
    { ...sold, detailType: 'exchange_return', amount: 40, quantity: 2, totalCost: 24 },
    { ...sold, productBusinessId: 'q', detailType: 'exchange_return', amount: 10, quantity: 1 },
  ])
  // Revenue is 100 - 40, cost 60 - 24 and quantity 5 - 2; the margin is 24 / 60.
  const p = { revenue: 60, cogs: 36, quantity: 3, grossProfit: 24, grossMargin: 0.4 }
  expect(result.byProduct.p).toEqual({ productBusinessId: 'p', ...p })
  // Nothing was sold of it, so it has a profit but no margin.
  expect(result.byProduct.q).toMatchObject({ revenue: -10, grossProfit: 50, grossMargin: 0 })
  // The totals include q, which lowers cost by 60: 36 - 60 = -24.
  expect(result).toMatchObject({ totalRevenue: 50, totalCogs: -24, totalQuantity: 2 })
})

it('sums of SKUs fold into their products, also where one sum is missing', () => {
  const profits = aggregateProfitByProductBusinessId({
    revenueBySku: { a: 0.1, b: 0.2, orphan: 9 },
    quantityBySku: { a: 1.125, b: 1 },
    cogsBySku: { c: 0.1 },
    skuToProductBusinessId: { a: 'p', b: 'p', c: 'p', orphan: '' },
  })
  // SKU c has only a cost and still counts, while the orphan's 9 is dropped. The margin is 0.2 /
  // 0.3 to four decimals.
  const p = { revenue: 0.3, cogs: 0.1, quantity: 2.125, grossProfit: 0.2, grossMargin: 0.6667 }
  expect(profits).toEqual({ p: { productBusinessId: 'p', ...p } })
})
