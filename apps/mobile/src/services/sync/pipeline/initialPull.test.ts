/*
 * Tries the cursor and the held indexes of a first pull against a test database that is opened
 * anew for each case, so nothing stored by one reaches the next. The cursor cases go through the
 * adapter's local storage, partly past the writer, to plant text that it would not produce. The
 * index case runs hold, store and release in that order and compares the SQL of the indexes before
 * and after.
 */
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { storeRows } from '../../../database/testDatabase'
import { openTestShop, TENANT } from '../orders/testOrders'
import {
  clearInitialPullCursor,
  holdInitialPullIndexes,
  readInitialPullCursor,
  releaseInitialPullIndexes,
  writeInitialPullCursor,
} from './initialPull'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

describe('the place where a first pull was broken off', () => {
  it('is found again until it is cleared', async () => {
    const cursor = { cursor: 'page-2', schemaVersion: 20, storedRows: 2000 }
    await writeInitialPullCursor(database, cursor)
    expect(await readInitialPullCursor(database)).toEqual(cursor)
    await clearInitialPullCursor(database)
    expect(await readInitialPullCursor(database)).toBeUndefined()
  })

  // Broken JSON, a cursor of no characters where the schema asks for at least one, and a version
  // that is a string instead of a number.
  it.each([
    '{',
    '{"cursor":"","schemaVersion":20,"storedRows":2000}',
    '{"cursor":"page-2","schemaVersion":"20","storedRows":2000}',
  ])('is forgotten when it reads %s', async (text) => {
    const key = '__corvane_initial_pull_cursor'
    await database.adapter.setLocal(key, text)
    expect(await readInitialPullCursor(database)).toBeUndefined()
    // The unreadable text is removed as well, so the next start does not find it again.
    expect(await database.adapter.getLocal(key)).toBeFalsy()
  })
})

describe('the indexes', () => {
  async function listIndexes(): Promise<readonly unknown[]> {
    // Indexes that SQLite makes by itself for a key have no SQL, and nothing here drops or builds
    // them.
    const sql = `select sql from sqlite_master where type = 'index' and sql is not null order by name`
    const rows: readonly { readonly sql: string }[] = await database
      .get('products')
      .query(Q.unsafeSqlQuery(sql))
      .unsafeFetchRaw()
    return rows.map((row) => row.sql.toLowerCase().replace('if not exists ', ''))
  }

  it('are all there again after the first pull, with one row for each product', async () => {
    const before = await listIndexes()
    await holdInitialPullIndexes(database)
    // Without this a hold that dropped nothing would pass, as the list would be the same before
    // and after.
    expect((await listIndexes()).length).toBeLessThan(before.length / 3)
    const head = { tenant_id: TENANT, business_id: 'shirt', is_latest: true }
    // Both shirts claim to be the latest of one product, which can be stored while the index is
    // gone. Release has to remove one before it can build that index again, and the row modified
    // at 2 outlives the one at 1.
    await storeRows(database, {
      products: [
        { ...head, id: 'old', _status: 'synced', last_modified: 1 },
        { ...head, id: 'new', _status: 'synced', last_modified: 2 },
        { ...head, id: 'trousers', _status: 'synced', business_id: 'trousers' },
      ],
    })
    await releaseInitialPullIndexes(database)
    expect(await listIndexes()).toEqual(before)
    const products = await recordsOf(database, 'products').query().fetch()
    expect(products.map(({ id }) => id)).toEqual(['new', 'trousers'])
  })
})
