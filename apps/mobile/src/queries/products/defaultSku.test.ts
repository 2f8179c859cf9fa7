/*
 * Checks the default SKU lookups, by product, for a list and for one SKU, against the goods of the
 * test catalogue.
 */
import { expect, test } from 'vitest'
import { findDefaultSkuForProduct, getDefaultSkuStatusMap, isDefaultSku } from './defaultSku'
import { openTestCatalogue } from './testCatalogue'

test('the default SKU has the colour and the size that stand for none, if these still exist', async () => {
  const database = await openTestCatalogue()
  const defaultOf = async (product: string) =>
    (await findDefaultSkuForProduct(database, 'a', product))?.businessId
  expect(await defaultOf('coat')).toBe('coat/none/one')
  expect([await defaultOf('scarf'), await defaultOf('hat')]).toEqual([undefined, undefined])

  // The last two get no entry at all, not even false.
  const asked = ['coat/none/one', 'coat/red/S', 'coat/red/one', 'unknown']
  expect([...(await getDefaultSkuStatusMap(database, 'a', asked))].sort()).toEqual([
    ['coat/none/one', true],
    ['coat/red/S', false],
  ])
  // Without an entry in the map, the answer falls back to false.
  expect(await isDefaultSku(database, 'a', 'coat/red/one')).toBe(false)
})
