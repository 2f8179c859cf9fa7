/*
 * Runs the SQLite adapter beneath a real WatermelonDB database, on files in a temporary folder, to
 * pin down what opening, migrating, writing and reading must guarantee. Several calls of openShop
 * in one test act as successive starts of the application: they share the file but not the records
 * held in memory. The adapter gets its connection from openSqlite, so tests swap that function to
 * delay it, make it fail, log statements or take whole batches.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { appSchema, type ColumnSchema, Database, Model, Q, tableSchema } from '@nozbe/watermelondb'
import { addColumns, schemaMigrations } from '@nozbe/watermelondb/Schema/migrations'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { OpenSqlite, SqliteRun, SqliteValue } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { SqliteAdapter, type SqliteAdapterOptions } from './adapter'
import { DatabaseVersionError } from './setUp'

const columns: ColumnSchema[] = [
  { name: 'customer', type: 'string', isIndexed: true },
  { name: 'total', type: 'number', isOptional: true },
  { name: 'is_paid', type: 'boolean' },
]

class Sale extends Model {
  static override table = 'sales'

  /**
   * _setRaw notes the column in _changed when an update alters its value, and the tests rely on
   * that: setting a total of 5 to 5 marks nothing.
   */
  set customer(name: string) {
    this._setRaw('customer', name)
  }

  set total(total: number) {
    this._setRaw('total', total)
  }
}

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-database-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * The options are spread last, so a test can replace dbName or openSqlite. The version is the one
 * the application wants; a different number over the same file leads to a migration or a refusal.
 */
function openShop(options: Partial<SqliteAdapterOptions> = {}, version = 1): Database {
  const schema = appSchema({ version, tables: [tableSchema({ name: 'sales', columns })] })
  const dbName = join(folder, 'shop.db')
  const adapter = new SqliteAdapter({ dbName, schema, openSqlite: openNodeSqlite, ...options })
  return new Database({ adapter, modelClasses: [Sale] })
}

/**
 * Takes raw column names and a chosen id. Columns not given get their defaults: '' for customer,
 * null for total, false for is_paid. Nothing is stored until the record goes through a batch.
 */
function prepareSale(shop: Database, id: string, values: Record<string, unknown> = {}): Sale {
  return shop.get<Sale>('sales').prepareCreateFromDirtyRaw({ id, ...values })
}

/** Puts the statements that change something into the list. */
function recordStatements(statements: string[]): OpenSqlite {
  return async (name) => {
    const connection = await openNodeSqlite(name)
    return {
      ...connection,
      // Only run is watched. Queries through all and anything sent with execute stay out of the
      // list, and a statement prepared once but run twice is listed twice.
      prepare: async (sql) => {
        const statement = await connection.prepare(sql)
        const run = (values: readonly SqliteValue[]) => {
          statements.push(sql)
          return statement.run(values)
        }
        return { ...statement, run }
      },
    }
  }
}

/** As in a browser, where each call is a message to SQLite's thread. */
const openForBatches: OpenSqlite = async (name) => {
  const connection = await openNodeSqlite(name)
  // The whole batch arrives in one call and goes into one transaction, in the order of its runs,
  // so a later change can build on an earlier one.
  const write = async (runs: readonly SqliteRun[]) => {
    await connection.execute('begin')
    for (const { statement, values } of runs) await statement.run(values)
    await connection.execute('commit')
  }
  return { ...connection, write }
}

/**
 * Raw rows are compared, so the answer comes from SQLite and not from objects already in memory.
 * The sort makes their order dependable.
 */
function storedRows(shop: Database): Promise<unknown[]> {
  return shop.get('sales').query(Q.sortBy('id')).unsafeFetchRaw()
}

describe('opening', () => {
  test('calls made before the schema is set up wait for it', async () => {
    const shop = openShop({
      openSqlite: async (name) => {
        await new Promise((resolve) => setTimeout(resolve, 20))
        return openNodeSqlite(name)
      },
    })
    // Both calls are made while the connection is still 20 ms away. The count was asked first and
    // must see 0, although the write is already waiting behind it.
    const count = shop.get('sales').query().fetchCount()
    const written = shop.write(() => shop.batch(prepareSale(shop, 'a')))
    await expect(count).resolves.toBe(0)
    await written
    await expect(shop.get('sales').query().fetchCount()).resolves.toBe(1)
  })

  test('a failed set-up fails every call instead of leaving it hanging', async () => {
    const shop = openShop({ openSqlite: () => Promise.reject(new Error('disk gone')) })
    const calls = [
      shop.get('sales').query().fetch(),
      shop.get('sales').find('a'),
      shop.write(() => shop.batch(prepareSale(shop, 'a'))),
      shop.adapter.getLocal('key'),
    ]
    for (const call of calls) await expect(call).rejects.toThrow('disk gone')
    await expect(shop.get('sales').query().fetch()).rejects.toThrow('disk gone')
  })

  // A migration to version 4 starts from version 3, so a file of version 2 finds no path.
  const noWay = schemaMigrations({ migrations: [{ toVersion: 4, steps: [] }] })
  test.each([
    { file: 3, application: 2, migrations: undefined, refusal: 'newer' },
    { file: 1, application: 2, migrations: undefined, refusal: 'no_migration' },
    { file: 2, application: 4, migrations: noWay, refusal: 'no_migration' },
  ])(
    'a file of version $file keeps its rows when version $application refuses it as $refusal',
    async ({ file, application, migrations, refusal }) => {
      const before = openShop({}, file)
      await before.write(() => before.batch(prepareSale(before, 'unsent')))

      const refused = openShop(migrations ? { migrations } : {}, application)
      const answer = refused.get('sales').query().fetch()
      await expect(answer).rejects.toMatchObject({ name: DatabaseVersionError.name, refusal })

      // If the refused attempt had raised the version number of a file of version 1, this opening
      // would itself be refused as newer.
      const after = openShop({}, file)
      await expect(after.get('sales').query().fetchIds()).resolves.toEqual(['unsent'])
    },
  )

  test('a migration keeps the rows; one that fails leaves the file as it was', async () => {
    const first = openShop()
    await first.write(() => first.batch(prepareSale(first, 'a', { total: 5 })))

    const addRemark = (table: string) =>
      schemaMigrations({
        migrations: [
          {
            toVersion: 2,
            steps: [
              addColumns({ table: 'sales', columns: [{ name: 'remark', type: 'string' }] }),
              addColumns({ table, columns: [{ name: 'x', type: 'string' }] }),
            ],
          },
        ],
      })
    // The first step adds remark before the second meets the missing table. Both must be undone
    // together: a leftover remark column would make the next migration fail as a duplicate.
    const broken = openShop({ migrations: addRemark('no_such_table') }, 2)
    await expect(broken.get('sales').query().fetch()).rejects.toThrow('no_such_table')

    const second = openShop({ migrations: addRemark('sales') }, 2)
    await expect(storedRows(second)).resolves.toMatchObject([{ id: 'a', total: 5, remark: '' }])
  })

  test('a reset leaves an empty database that works', async () => {
    const shop = openShop()
    await shop.write(() => shop.batch(prepareSale(shop, 'a')))
    await shop.write(() => shop.unsafeResetDatabase())
    await shop.write(() => shop.batch(prepareSale(shop, 'a')))
    await expect(openShop().get('sales').query().fetchIds()).resolves.toEqual(['a'])
  })
})

describe('writing', () => {
  test('a batch that fails leaves no row and no record behind', async () => {
    const shop = openShop()
    await shop.write(() => shop.batch(prepareSale(shop, 'taken')))

    // 'new' precedes the colliding 'taken' in the batch, so the failure must take it back from the
    // file and from memory. Creating the same id again afterwards shows that nothing was left.
    const batch = shop.write(() =>
      shop.batch(
        prepareSale(shop, 'new'),
        shop.get<Sale>('sales').prepareCreateFromDirtyRaw({ id: 'taken' }),
      ),
    )
    await expect(batch).rejects.toThrow('UNIQUE')
    await expect(shop.get('sales').query().fetchIds()).resolves.toEqual(['taken'])
    await expect(shop.get('sales').find('new')).rejects.toThrow('not found')
    await shop.write(() => shop.batch(prepareSale(shop, 'new')))
    await expect(shop.get('sales').query().fetchCount()).resolves.toBe(2)
  })

  test.each([
    { connection: 'that runs single statements', openSqlite: openNodeSqlite },
    { connection: 'that takes a batch in one go', openSqlite: openForBatches },
  ])('changes of one batch happen in their order on a connection $connection', async (options) => {
    const shop = openShop(options)
    const [kept, replaced] = [prepareSale(shop, 'kept'), prepareSale(shop, 'replaced')]
    await shop.write(() => shop.batch(kept, replaced))

    // 'replaced' has to be deleted before a row with the same id is inserted, or the insert
    // collides. Moving all inserts ahead of the deletions would break this.
    await shop.write(() =>
      shop.batch(
        replaced.prepareDestroyPermanently(),
        prepareSale(shop, 'replaced', { customer: 'second life' }),
        kept.prepareUpdate((sale) => {
          sale.customer = '王小姐'
        }),
        prepareSale(shop, 'other'),
      ),
    )
    await expect(storedRows(shop)).resolves.toMatchObject([
      { id: 'kept', customer: '王小姐', _changed: 'customer' },
      { id: 'other' },
      { id: 'replaced', customer: 'second life' },
    ])
    // The lookup must give the new record, not the destroyed one that had the same id in memory.
    await expect(shop.get('sales').find('replaced')).resolves.toMatchObject({
      _raw: { customer: 'second life' },
    })
  })

  test('every value comes back as it went in', async () => {
    const shop = openShop()
    // These values are easily altered on the way: 0.1 + 0.2 needs all digits of a double, a zero
    // byte can cut text short, '12' must stay text, 'null' must differ from null, and
    // 1766476800123 does not fit into 32 bits.
    const sales = [
      { id: '1', customer: `O'Neil "x" \\ \n 😀 黑色__38`, total: 0.1 + 0.2, is_paid: true },
      { id: '2', customer: 'zero\u0000byte', total: -33.33333333, is_paid: false },
      { id: '3', customer: '', total: 1766476800123, is_paid: true },
      { id: '4', customer: '12', total: null, is_paid: false },
      { id: '5', customer: 'null', total: 1e-8, is_paid: false },
    ]
    await shop.write(() => shop.batch(sales.map(({ id, ...sale }) => prepareSale(shop, id, sale))))
    const reopened = openShop()
    const records = await reopened.get<Sale>('sales').query(Q.sortBy('id')).fetch()
    expect(records.map((record) => record._raw)).toMatchObject(sales)
  })

  test('many rows of a table go in as one statement', async () => {
    const statements: string[] = []
    const shop = openShop({ openSqlite: recordStatements(statements) })
    const sales = Array.from({ length: 2500 }, (_, index) => prepareSale(shop, String(index)))
    await shop.write(() => shop.batch(sales))
    await expect(shop.get('sales').query().fetchCount()).resolves.toBe(2500)
    expect(statements).toHaveLength(1)
  })

  test('an update leaves the columns alone that no row changes, and with them their indexes', async () => {
    const statements: string[] = []
    const shop = openShop({ openSqlite: recordStatements(statements) })
    const [one, other] = [prepareSale(shop, 'a'), prepareSale(shop, 'b', { total: 5 })]
    await shop.write(() => shop.batch(one, other))

    const setTotal = (sale: Sale, total: number) =>
      sale.prepareUpdate(() => {
        sale.total = total
      })
    // 'b' already has a total of 5, so only 'a' really changes, yet both are in the batch. Entry 0
    // of the list is the insert and entry 1 the single update.
    await shop.write(() => shop.batch(setTotal(one, 7), setTotal(other, 5)))
    await expect(storedRows(shop)).resolves.toMatchObject([{ total: 7 }, { total: 5 }])
    expect(statements).toHaveLength(2)
    expect(statements[1]).toContain('"total" =')
    expect(statements[1]).not.toContain('"customer" =')
  })

  test('SQLite copies its log into the file when the shop is quiet', async () => {
    // Only these two functions are faked, so promises and file access go on as usual, and
    // runAllTimers brings the quiet moment forward without a wait.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const shop = openShop()
    await shop.write(() => shop.batch(prepareSale(shop, 'a')))
    vi.runAllTimers()
    vi.useRealTimers()
    // Awaited so that the work started by the timer is over before the file is copied.
    await shop.get('sales').query().fetchCount()

    const dbName = join(folder, 'withoutLog.db')
    // Only the main file is copied, without the write-ahead log beside it, so a row still held in
    // the log would be absent from the copy.
    copyFileSync(join(folder, 'shop.db'), dbName)
    await expect(openShop({ dbName }).get('sales').query().fetchIds()).resolves.toEqual(['a'])
  })
})

test('one record has one object, whichever query finds it', async () => {
  // A database of its own writes the rows, so the one below starts with no records in memory.
  const written = openShop()
  await written.write(() => written.batch(prepareSale(written, 'a'), prepareSale(written, 'b')))

  const shop = openShop()
  const sales = shop.get<Sale>('sales')
  // The three reads start before any of them has brought a record into memory, and still must
  // agree on one object for 'a'. 'c' does not exist yet, so the last read finds 'a' alone.
  const [all, found, some] = await Promise.all([
    sales.query(Q.sortBy('id')).fetch(),
    sales.find('a'),
    sales.query(Q.where('id', Q.oneOf(['a', 'c']))).fetch(),
  ])
  expect(all).toHaveLength(2)
  expect(found).toBe(all[0])
  expect(some).toEqual([all[0]])

  const [created] = await shop.write(async () => {
    const written = shop.batch(prepareSale(shop, 'c'))
    // Sent while the batch is still under way, this query may meet the stored row before the write
    // has reported back. That must not lead to a second object for the same row.
    const justBehind = sales.query(Q.where('id', 'c')).fetch()
    await written
    return justBehind
  })
  expect(created).toBe(await sales.find('c'))
})
