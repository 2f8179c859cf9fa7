/*
 * Reads packs from the shared test catalogue, where the coat has two, the scarf one of a single
 * piece and the hat a deleted one.
 */
import { expect, test } from 'vitest'
import { fetchPackUnitConversion, fetchProductPackContextsBatch } from './packs'
import { openTestCatalogue } from './testCatalogue'

test('of two packs the newer one holds, and one of a single piece is none', async () => {
  const database = await openTestCatalogue()
  const boxes = { packRatio: 12, packUnitName: '箱' }
  const none = { productIsPackPrice: false, packRatio: null, packUnitName: null }
  expect(await fetchPackUnitConversion(database, 'a', 'coat')).toEqual(boxes)
  expect(await fetchPackUnitConversion(database, 'b', 'coat')).toBeNull()
  // The empty id is dropped before the reads, so three entries come back, in the order asked.
  const contexts = await fetchProductPackContextsBatch(database, 'a', ['scarf', 'coat', 'hat', ''])
  expect([...contexts]).toEqual([
    ['scarf', none],
    ['coat', { productIsPackPrice: true, ...boxes }],
    ['hat', none],
  ])
})
