/*
 * Stores two rows in force for one product, runs dedupeProductHeads over them and compares what is
 * left, written as id, code and description.
 */
import { expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { openTestShop, TENANT } from '../orders/testOrders'
import { dedupeProductHeads } from './headDedupe'
import { holdInitialPullIndexes } from './initialPull'

type Head = Partial<StoredRow<'products'>>

// In the first case "two" stays and takes over the code A1 that was changed in "one", beside its
// own description. In the second the synced row is deleted, which also takes the new one with it.
it.each<[string, Head, Head, readonly string[]]>([
  [
    'what was changed in either is kept',
    { id: 'one', _status: 'updated', _changed: 'code', code: 'A1', last_modified: 1 },
    { id: 'two', _status: 'created', description: '新款' },
    ['two A1 新款'],
  ],
  [
    'none stays when the product was deleted',
    { id: 'one', _status: 'synced', is_deleted: true },
    { id: 'two', _status: 'created' },
    [],
  ],
])('of two rows for one product: %s', async (_, one, two, expected) => {
  const database = await openTestShop()
  // Must come before the rows are stored: with the indexes in place the second head of the same
  // product would be refused.
  await holdInitialPullIndexes(database)
  const head = { tenant_id: TENANT, business_id: 'shirt', is_latest: true }
  await storeRows(database, {
    products: [
      { ...head, ...one },
      { ...head, ...two },
    ],
  })
  await dedupeProductHeads(database)
  const left = await recordsOf(database, 'products').query().fetch()
  expect(left.map(({ id, code, description }) => `${id} ${code} ${description}`)).toEqual(expected)
})
