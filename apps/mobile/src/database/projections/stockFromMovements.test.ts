/*
 * Checks stock reckoned from the ledger, both by SQL over stored movements and in memory over
 * plain objects. The database is filled once and then only read, so the tests don't depend on each
 * other's order. Its rows include a deleted one, other shops and another tenant: a forgotten
 * filter would change a sum.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import {
  buildSkuQuantitiesFromMovements,
  fetchSkuQuantitiesFromMovements,
  fetchSkuQuantitiesFromMovementsGroupedByShop,
} from './stockFromMovements'

let database: Database
beforeAll(async () => {
  database = await openTestDatabase()
  const movement = { tenant_id: 't', shop_id: 'main', sku_business_id: 'coat', type: 'purchase' }
  await storeRows(database, {
    stock_movements: [
      { ...movement, quantity: 5 },
      { ...movement, quantity: -2, type: 'sale' },
      { ...movement, quantity: 9, is_deleted: true },
      { ...movement, quantity: 4, shop_id: 'east' },
      { ...movement, quantity: 7, sku_business_id: 'hat', shop_id: 'west' },
      { ...movement, quantity: 8, tenant_id: 'u' },
    ],
  })
})

test('every SKU asked for has a stock, of that shop alone', async () => {
  const stock = await fetchSkuQuantitiesFromMovements(database, 't', 'main', [
    'coat',
    '',
    'hat',
    'coat',
  ])
  // For the coat 5 - 2 = 3. The hat moved only in the west, so here it has 0.
  expect(stock).toEqual({ coat: 3, hat: 0 })
  await expect(fetchSkuQuantitiesFromMovements(database, 't', '', ['coat'])).resolves.toEqual({})
})

test('by shop, only those count where one of the SKUs has moved', async () => {
  const stock = await fetchSkuQuantitiesFromMovementsGroupedByShop(database, 't', ['coat', 'shirt'])
  // The west is absent because only the hat moved there. The shirt never moved, yet has 0 in each
  // shop listed.
  expect(stock).toEqual({ main: { coat: 3, shirt: 0 }, east: { coat: 4, shirt: 0 } })
})

test('goods that came and went are without stock, yet have moved', () => {
  const moved = (skuBusinessId: string, quantity: number) => ({ skuBusinessId, quantity })
  // The coat's 5 - 5 leaves 0, but its totals keep it in. The hat's one movement is deleted, and
  // the shirt wasn't asked for.
  expect(
    buildSkuQuantitiesFromMovements(
      ['coat', 'hat'],
      [
        moved('coat', 5),
        moved('coat', -5),
        moved('shirt', 1),
        { ...moved('hat', 1), isDeleted: true },
      ],
    ),
  ).toEqual({ coat: { quantity: 0, totalInQuantity: 5, totalOutQuantity: 5 } })
})
