/*
 * Feeds one discounted order and one exchange through both the SKU ranking and the report totals,
 * and compares the sums. A share that is lost or counted twice on either side makes them differ.
 */
import { expect, it } from 'vitest'
import { computeNetSalesProfitFromSlices, sumNetSalesQuantityFromSkuAggregates } from './metrics'
import { collectSalesSkuAggregates } from './salesSkuAggregates'

const order = { tenantId: 't', billNo: 'SO-1' }
const exchange = { tenantId: 't', billNo: 'EX-1' }
const red = { skuBusinessId: 'sku1', colorName: '红', sizeName: 'M', unitCostSnapshot: 30 }
const blue = { ...red, colorName: '蓝' }
const plain = { skuBusinessId: 'sku2', unitCostSnapshot: 10 }
/**
 * The order's goods of 300 less a discount of 10 make 290; the exchange hands out 75 and takes
 * back 50, which makes 25. Net revenue is therefore 315.
 */
const slices = {
  orders: [{ ...order, discountAmount: 10, finalAmount: 290 }],
  orderDetails: [
    { ...order, ...red, amount: 100, quantity: 2 },
    { ...order, ...blue, amount: 100, quantity: 2 },
    { ...order, ...plain, amount: 100, quantity: 4 },
  ],
  exchanges: [{ ...exchange, discountAmount: 0, netAmount: 25 }],
  outDetails: [{ ...exchange, ...plain, amount: 75, quantity: 3 }],
  returnDetails: [{ ...exchange, ...red, amount: 50, quantity: 1 }],
}

it('the ranking of SKUs adds up to the sales overview', () => {
  const descriptor = { sku: '', colorName: null, sizeName: null }
  const aggregates = collectSalesSkuAggregates({
    ...slices,
    skuDescriptors: {
      sku1: { ...descriptor, productBusinessId: 'p1' },
      sku2: { ...descriptor, productBusinessId: 'p2', sku: 'A2' },
    },
    productSpecModeMap: { p1: 'single', p2: 'multi' },
  })

  const rows = Object.values(aggregates)
  // Product p1 is kept as a single SKU, so its lines split by colour and size; p2 keeps one row
  // under its SKU id.
  expect(Object.keys(aggregates)).toEqual(['sku1__红__M', 'sku1__蓝__M', 'sku2'])
  // Two red pieces sold and one returned leave 1, at a cost of 60 - 30.
  expect(rows[0]).toMatchObject({ quantity: 1, returnQuantity: 1, costAmount: 30 })
  expect(rows[2]).toMatchObject({ productBusinessId: 'p2', sku: 'A2', quantity: 7, outQuantity: 3 })
  expect([...(rows[2]?.documentKeys ?? [])]).toEqual(['SO-1', 'EX-1'])

  const { netRevenue, signedCogs } = computeNetSalesProfitFromSlices(slices)
  expect(rows.reduce((sum, row) => sum + row.salesAmount, 0)).toBeCloseTo(netRevenue, 6)
  expect(rows.reduce((sum, row) => sum + row.costAmount, 0)).toBeCloseTo(signedCogs, 6)
  // The rows hold 1, 2 and 7 pieces.
  expect(sumNetSalesQuantityFromSkuAggregates(aggregates)).toBe(10)
})
