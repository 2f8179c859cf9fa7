/*
 * Lets the emptying of a database fail at its SQL, then checks that the old row, later writes and
 * a running live query survive.
 */
import { expect, test, vi } from 'vitest'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { openTestDatabase, storeRows } from '../testDatabase'
import { observeRows } from './liveQueries'
import { wipeDatabase } from './wipe'

test('a wipe that fails leaves the rows and a database that works', async () => {
  const openFull: OpenSqlite = async (name) => {
    const connection = await openNodeSqlite(name)
    // `emptyTables` joins its deletions into one text that begins with `delete from`, so the wipe
    // fails as a whole. Other texts reach the real connection.
    const execute = (sql: string) =>
      sql.startsWith('delete from')
        ? Promise.reject(new Error('disk full'))
        : connection.execute(sql)
    return { ...connection, execute }
  }
  const shop = await openTestDatabase(':memory:', openFull)
  await storeRows(shop, { customers: [{ id: 'wang' }] })
  const lists: number[] = []
  const customers = observeRows([shop.get('customers').query()])
  const subscription = customers.subscribe((rows) => lists.push(rows.length))

  await expect(wipeDatabase(shop)).rejects.toThrow('disk full')
  await storeRows(shop, { customers: [{ id: 'li' }] })
  // Two are `wang`, which the failed wipe kept, and `li`, stored after it.
  await vi.waitFor(() => expect(lists.at(-1)).toBe(2))
  subscription.unsubscribe()
})
