/*
 * Checks the price and stock lines that buildOptionMetaLines makes, once for a reader with both
 * rights and once for one with neither. The table compares price lines alone, with and without a
 * pack; the last test compares stock lines alone.
 */
import { expect, it } from 'vitest'
import { buildOptionMetaLines } from './optionMeta'

const EVERYTHING = { canViewPurchasePrice: true, canViewInventory: true }
const NOTHING = { canViewPurchasePrice: false, canViewInventory: false }
/**
 * Ten units to a box: a unit price of 1280 has to come out as 12,800 per 箱.
 */
const BOX = { isPackPrice: true, packRatio: 10, packUnitName: '箱' }

// NOTHING hides 进价 but not 售价, and stock without a price gives null.
it.each([
  [{ priceLabel: '售价', price: 1280 }, EVERYTHING, undefined, '售价 ¥1,280'],
  [{ priceLabel: '售价', price: 1280 }, EVERYTHING, BOX, '售价 ¥12,800/箱'],
  [
    { priceLabel: '售价', priceRange: { min: 100, max: 120 } },
    NOTHING,
    { ...BOX, packUnitName: '' },
    '售价 ¥1000-1200/盒',
  ],
  [{ priceLabel: '进价', price: 35 }, NOTHING, undefined, '进价 ¥**'],
  [{ priceLabel: '进价', priceRange: { min: 1, max: 2 } }, NOTHING, BOX, '进价 ¥**'],
  [{ inventory: 0 }, EVERYTHING, undefined, null],
])('%j is shown as a price to whom may see it', (meta, visibility, pack, line) => {
  expect(buildOptionMetaLines(meta, visibility, pack).priceLine).toBe(line)
})

it('keeps the stock from whom it is no business of', () => {
  const lineFor = (visibility: typeof NOTHING) =>
    buildOptionMetaLines({ inventory: 0 }, visibility).inventoryLine
  expect([lineFor(EVERYTHING), lineFor(NOTHING)]).toEqual(['库存 0', '库存 ****'])
})
