/*
 * Checks what callers of a Database rely on: how values are read, that transactions keep all or
 * nothing, and that migrations run once and in order. One database is opened for all tests and its
 * public schema is dropped before each, so every test creates the tables it needs. Only the test
 * about closing opens another one, because the shared one must outlive it.
 */
import { randomBytes } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Database, SqlValue } from './database'
import { migrate } from './migrate'
import type { Migration } from './migrations'
import { openDatabase } from './openDatabase'
import { makeTemporaryPlace, type TemporaryPlace } from './temporaryPlace'

let place: TemporaryPlace
let database: Database

beforeAll(async () => {
  place = await makeTemporaryPlace()
  database = await openDatabase(place)
})

beforeEach(() => database.execute('drop schema public cascade; create schema public'))

afterAll(async () => {
  await database.close()
  await place.remove()
})

describe('values', () => {
  // Each value goes in as a parameter and comes back through the cast. The first is the largest
  // whole number a JavaScript number holds exactly, 2^53 - 1; the date must stay text, while 08:00
  // at +08:00 comes back as the moment 00:00 UTC.
  const cases: readonly [expression: string, given: SqlValue, read: unknown][] = [
    ['$1::bigint', 9_007_199_254_740_991, 9_007_199_254_740_991],
    ['$1::numeric', '12.50', '12.50'],
    ['$1::date', '2026-03-01', '2026-03-01'],
    ['$1::timestamptz', '2026-03-01T08:00:00+08:00', new Date('2026-03-01T00:00:00Z')],
    ['$1::jsonb', '{"颜色":["红"]}', { 颜色: ['红'] }],
    ['$1::boolean', false, false],
    ['$1::text', '👗 O\'Neill "S"', '👗 O\'Neill "S"'],
    ['$1::text', null, null],
  ]
  it.each(cases)('%s of %j reads the same from every database', async (expression, given, read) => {
    expect(await database.query(`select ${expression} as value`, [given])).toEqual([
      { value: read },
    ])
  })

  // This is 2^53 + 1, which Number() would turn into 9007199254740992. The query after it shows
  // that the error thrown while reading leaves the connection usable.
  it('a number too large to be exact is refused, not rounded', async () => {
    await expect(database.query("select '9007199254740993'::bigint")).rejects.toThrow('too large')
    expect(await database.query('select 1 as value')).toEqual([{ value: 1 }])
  })
})

describe('a transaction', () => {
  const readNumbers = () => database.query('select number from sale order by number')

  beforeEach(() => database.execute('create table sale (number integer primary key)'))

  it('keeps nothing once its work fails', async () => {
    const work = database.transaction(async (sql) => {
      await sql.query('insert into sale values ($1)', [1])
      throw new Error('out of stock')
    })
    await expect(work).rejects.toThrow('out of stock')
    expect(await readNumbers()).toEqual([])
  })

  // The second insert breaks the primary key, and the catch hides that from the work, which then
  // ends normally. PostgreSQL answers a commit of such a transaction with a rollback and no error,
  // so the transaction itself has to reject, or the caller would believe the first row stored.
  it('does not count as done when a failed statement was overlooked', async () => {
    const work = database.transaction(async (sql) => {
      await sql.query('insert into sale values (1)')
      await sql.query('insert into sale values (1)').catch(() => 'overlooked')
    })
    await expect(work).rejects.toThrow()
    expect(await readNumbers()).toEqual([])
  })

  it('ends before the database closes', async () => {
    const second = await makeTemporaryPlace()
    const opened = await openDatabase(second)
    await opened.execute('create table sale (number integer)')
    let closing: Promise<void> | undefined
    await opened.transaction(async (sql) => {
      await sql.query('insert into sale values (1)')
      // Not awaited here: close waits for this transaction, which would then wait for close, and
      // neither would end. The insert after it must still succeed.
      closing = opened.close()
      await sql.query('insert into sale values (2)')
    })
    await closing

    const reopened = await openDatabase(second)
    expect(await reopened.query('select number from sale')).toEqual([{ number: 1 }, { number: 2 }])
    await reopened.close()
    await second.remove()
  })
})

describe('migrations', () => {
  const sales: Migration = { name: 'sales', statements: 'create table sale (cents bigint)' }
  const firstSale: Migration = { name: 'first sale', statements: 'insert into sale values (100)' }
  // Its first statement works and its second names a table that doesn't exist, so it fails only
  // after it has written. The row of 200 must be gone afterwards.
  const broken: Migration = {
    name: 'discounts',
    statements: 'insert into sale values (200); alter table sal add discount bigint',
  }
  const mended: Migration = { ...broken, statements: 'alter table sale add discount bigint' }
  const readSales = () => database.query('select * from sale')

  // Were the second migration to run twice, there would be two rows of 100.
  it('run once each, also when two servers start at the same time', async () => {
    await Promise.all([
      migrate(database, [sales, firstSale]),
      migrate(database, [sales, firstSale]),
    ])
    expect(await readSales()).toEqual([{ cents: 100 }])
  })

  it('leave the database to the program before if one fails, and to the next one', async () => {
    await migrate(database, [sales])
    await expect(migrate(database, [sales, firstSale, broken])).rejects.toThrow('"sal"')
    // The list without the later migrations is accepted again, and the table is empty: the failed
    // run took back the first sale too, though that migration had worked. The mended one can then
    // run under the same name as the broken one.
    await migrate(database, [sales])
    expect(await readSales()).toEqual([])
    await migrate(database, [sales, firstSale, mended])
    expect(await readSales()).toEqual([{ cents: 100, discount: null }])
  })

  it('bring an index to rows with more text than one holds', async () => {
    await migrate(database)
    await database.execute('drop index sales_orders_by_customer_id')
    // The index is dropped beforehand, so that migrate finds this row already there. 3,500 random
    // bytes make 7,000 hex digits, which hardly compress, and a B-tree entry in PostgreSQL holds
    // only about a third of an 8 kB page.
    await database.query('insert into sales_orders (id, customer_id) values ($1, $2)', [
      'sale',
      randomBytes(3_500).toString('hex'),
    ])
    await migrate(database)
    await migrate(database)
    expect(await database.query('select id from sales_orders')).toEqual([{ id: 'sale' }])
  })

  // In the first case the database has run one migration more than the program knows. In the
  // second the program knows both, but has another in second place, where the database ran the
  // first sale. The rows read afterwards have no discount column, so nothing ran before the
  // refusal.
  it.each([
    ['a newer program', [sales]],
    ['another line of the program', [sales, mended, firstSale]],
  ])('refuse a database of %s and leave it as it is', async (_, known) => {
    await migrate(database, [sales, firstSale])
    await expect(migrate(database, known)).rejects.toMatchObject({ reason: 'database_newer' })
    expect(await readSales()).toEqual([{ cents: 100 }])
  })
})
