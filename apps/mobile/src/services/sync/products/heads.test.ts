/*
 * Checks which of several stored rows of one product is picked as its head, and how the ids of a
 * server's row are read. The rows go through a test database, because the pick relies on the sync
 * status and raw columns of real models. In each case the row that should be picked has the id
 * 'winner', so one assertion serves them all.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import type { Product } from '../../../database/models'
import type { StoredRow } from '../../../database/schema/tables'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { pickProductHeadWinner, readIncomingHeadKey } from './heads'

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
})

async function store(
  ...rows: readonly Partial<StoredRow<'products'>>[]
): Promise<readonly Product[]> {
  // An empty _changed lies under each row, and a row's own fields win over it.
  await storeRows(database, { products: rows.map((row) => ({ _changed: '', ...row })) })
  // Looked up one by one, so the models come back in the order of the arguments; each row
  // therefore needs an id.
  return Promise.all(rows.map(({ id = '' }) => database.get<Product>('products').find(id)))
}

describe('of several heads of one product', () => {
  it.each<{ rule: string; rows: readonly Partial<StoredRow<'products'>>[] }>([
    {
      rule: 'an unsent edit outlives a newer row of the server',
      rows: [
        { id: 'a', _status: 'synced', last_modified: 2000 },
        { id: 'winner', _status: 'updated', last_modified: 1000 },
      ],
    },
    {
      rule: 'a new one outlives an edit',
      rows: [
        { id: 'winner', _status: 'created', last_modified: 1 },
        { id: 'x', _status: 'updated', last_modified: 2 },
      ],
    },
    {
      rule: 'the latest change counts',
      rows: [
        { id: 'winner', _status: 'synced', last_modified: 2 },
        { id: 'x', _status: 'synced', last_modified: 1 },
      ],
    },
    {
      rule: 'every device picks the same of two alike',
      rows: [
        { id: 'winner', _status: 'synced' },
        { id: 'a', _status: 'synced' },
      ],
    },
  ])('$rule', async ({ rows }) => {
    const stored = await store(...rows)
    expect(pickProductHeadWinner(stored).id).toBe('winner')
    // The pick starts from the first row, so a rule that hung on position would pass one way round
    // and fail the other. In the last case only the ids differ, and 'winner' sorts after 'a'.
    expect(pickProductHeadWinner([...stored].reverse()).id).toBe('winner')
  })
})

it('a row from the server is known by tenant and business id in either spelling', () => {
  const key = { tenantId: 't', businessId: 'shirt' }
  expect(readIncomingHeadKey({ tenant_id: 't', business_id: 'shirt' })).toEqual(key)
  // Null falls through to the other spelling, while an empty string counts as given and so yields
  // no key.
  expect(readIncomingHeadKey({ ...key, business_id: null })).toEqual(key)
  expect(readIncomingHeadKey({ ...key, business_id: '' })).toBeUndefined()
  expect(readIncomingHeadKey({ businessId: 'shirt' })).toBeUndefined()
})
