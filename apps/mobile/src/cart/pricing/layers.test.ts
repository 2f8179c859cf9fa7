/*
 * Checks which figures end up in the layers of a line and which are dropped. Typed, remembered and
 * incoming prices pass through the functions of the layers module, and the whole result is
 * compared.
 */
import { expect, it } from 'vitest'
import { lineOf } from '../testLines'
import {
  applyCustomerHistoryToLinePricing,
  applyEnteredPriceToCartLine,
  buildCartLinePricingLayers,
  mergeCartLinePricingLayers,
  resolveIncomingCartLinePricing,
} from './layers'

/**
 * Positive and finite, yet dropped like a negative figure.
 */
const TOO_MUCH = 100_000_000_000

it('takes only prices that a document can store', () => {
  const layers = buildCartLinePricingLayers({ catalog: 50, history: -1, entered: TOO_MUCH })
  expect(layers).toEqual({ catalog: 50 })
  expect(mergeCartLinePricingLayers({ entered: 9 }, { entered: -1, history: 8 })).toEqual({
    entered: 9,
    history: 8,
  })
  expect(applyCustomerHistoryToLinePricing({ history: 7, catalog: 9 }, -1)).toEqual({ catalog: 9 })
})

// Zero is a price, null removes the old one, and an undefined or negative price leaves the 10
// alone.
it.each([
  [12, { entered: 12 }],
  [0, { entered: 0 }],
  [null, {}],
  [undefined, { entered: 10 }],
  [-1, { entered: 10 }],
])('a typed price of %s', (price, pricing) => {
  const line = lineOf({ linePricing: { entered: 10 } })
  applyEnteredPriceToCartLine(line, price)
  expect(line.linePricing).toEqual(pricing)
})

// An unstorable `unitPrice` of -1 still wins over the retail price of 30, so no layer is left.
it.each([
  [{ unitPrice: 30 }, { catalog: 30, entered: 30 }],
  [
    { unitPrice: 30, spokenUnitPrice: 28 },
    { catalog: 30, entered: 28 },
  ],
  [{ unitPrice: -1, retailPrice: 30 }, {}],
  [
    { linePricing: { catalog: 30, entered: TOO_MUCH }, spokenUnitPrice: 28 },
    { catalog: 30, entered: 28 },
  ],
  [{ linePricing: { history: 30 }, unitPrice: 9 }, { history: 30 }],
])('prices that come with a product: %o', (payload, pricing) => {
  expect(resolveIncomingCartLinePricing(payload)).toEqual(pricing)
})
