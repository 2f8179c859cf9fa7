import { expect, it } from 'vitest'
import { parseHandwrittenPrice, parsePurchaseOcrQuantity } from './handwrittenNumbers'

it.each([
  ['3件', 3],
  ['3pcs', 3],
  ['58/件', 0],
  ['2x5', 10],
  ['2箱×5件', 10],
  ['2x5=10', 10],
  ['2*5＝10件', 10],
  ['2x5=', 10],
  ['×3', 3],
  ['12·5', 12.5],
  ['1.2.3', 1.2],
  ['5-3', 5],
  ['−3', -3],
  ['—3', -3],
  ['退3', -3],
  ['--5', 0],
  ['-', 0],
  ['', 0],
])('counts the pieces of %j as %d', (text, quantity) => {
  expect(parsePurchaseOcrQuantity(text)).toBe(quantity)
})

it.each([
  ['12⁵', 12.5],
  ['3²⁵', 3.25],
  ['12 。 5', 12.5],
  ['¥1,280.00', 1280],
  ['.5', 0.5],
  ['58元/件', 58],
  ['@39.5块', 39.5],
  ['39块5', undefined],
  ['45/手', undefined],
  ['赠', undefined],
])('reads the price %j as %s', (text, price) => {
  expect(parseHandwrittenPrice(text)).toBe(price)
})
