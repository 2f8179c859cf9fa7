/*
 * Checks how the pieces left of each SKU are spread over the lines of a sale that share it.
 */
import { expect, it } from 'vitest'
import { linesLeftToReturn } from './returnsOfSale'

it('offers of a sale only what has not come back, however many lines it stands on', () => {
  const sold = [
    { skuBusinessId: 'red', quantity: 2 },
    { skuBusinessId: 'blue', quantity: 1 },
    { skuBusinessId: 'red', quantity: 3 },
  ]
  // Finds lines by identity, so the offer has to hold the very objects of the sale.
  const offer = (left: Record<string, number>) =>
    linesLeftToReturn(sold, new Map(Object.entries(left))).map(({ line, left }) => [
      sold.indexOf(line),
      left,
    ])
  expect(offer({ red: 5, blue: 1 })).toEqual([
    [0, 2],
    [1, 1],
    [2, 3],
  ])
  expect(offer({ red: 3, blue: 0 })).toEqual([
    [0, 2],
    [2, 1],
  ])
  expect(offer({})).toEqual([])
})
