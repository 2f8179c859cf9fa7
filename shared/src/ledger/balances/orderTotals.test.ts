import { expect, it } from 'vitest'
import { calculateExchangeNetAmount, calculateOrderTotals, getOrderUnpaid } from './orderTotals'

it('an order comes to its lines less the discount, to the cent', () => {
  const items = [
    { unitPrice: 12.5, quantity: 3 },
    { unitPrice: 0.1, quantity: 3 },
  ]
  expect(calculateOrderTotals({ items, discountAmount: 7.5 })).toEqual({
    totalQuantity: 6,
    totalAmount: 37.8,
    discountAmount: 7.5,
    finalAmount: 30.3,
    paidAmount: 0,
  })
  expect(getOrderUnpaid({ finalAmount: 0.3, paidAmount: 0.1 })).toBe(0.2)
})

it('an exchange comes to what goes out less the discount and what comes back', () => {
  const goods = { returnTotalAmount: 30.2, outTotalAmount: 20.1 }
  expect(calculateExchangeNetAmount({ ...goods, discountAmount: 0.4 })).toBe(-10.5)
})
