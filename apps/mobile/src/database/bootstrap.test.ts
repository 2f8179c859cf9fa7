/*
 * Runs the real bootstrap on SQLite files in a temporary folder and checks the order of its steps,
 * what a restart keeps and how failures are reported. Each test has a folder of its own, so files
 * never carry over. Within a test, a second call of `start` stands for the next launch of the
 * application on the same file.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Database, Q } from '@nozbe/watermelondb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DeleteSqlite, OpenSqlite } from '../platform/sqlite/connection'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'
import { type BootstrapOptions, bootstrapDatabase, unsafeResetDatabaseFile } from './bootstrap'
import { databaseSupportsUnsafeSqlQuery, getDatabase, setDatabaseInstance } from './instance'
import { DatabaseVersionError } from './objectLayer/setUp'
import { closeDatabase } from './openDatabase'
import { DAMAGED_FILE, describeOpenFailure } from './openFailure'
import { storeRows } from './testDatabase'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-start-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Reads `folder` at each call, so it follows the folder that `beforeEach` has just made.
 */
const openSqlite: OpenSqlite = (name) => openNodeSqlite(join(folder, `${name}.db`))
/** As on devices, where the file's log stays. */
const deleteSqlite: DeleteSqlite = async (name) => rmSync(join(folder, `${name}.db`))

/** Starts the application and notes what happens, in order. */
async function start(changes: Partial<BootstrapOptions> = {}) {
  // Log events and callbacks go into one list, which is what lets the tests check their order
  // against each other.
  const steps: string[] = []
  const note = (step: string) => void steps.push(step)
  const starting = bootstrapDatabase({
    openSqlite,
    keyValue: { removeMany: async () => {} },
    registerServices: () => note('services'),
    log: { info: note, warn: note, error: note },
    onMaintenanceStart: () => note('maintenance'),
    ...changes,
  })
  // A refused start must not throw here, or its steps would be lost. `starting` is handed out too,
  // for tests that need the database or the error itself.
  const [result] = await Promise.allSettled([starting])
  return { steps, result, starting }
}

/**
 * Uses a connection of its own and closes it again, so the version is changed behind the back of a
 * database that is still open.
 */
async function setFileVersion(version: number): Promise<void> {
  const connection = await openSqlite('corvane')
  await connection.execute(`pragma user_version = ${version}`)
  await connection.close()
}

test('the database is ready before the services, and its rows are there at the next start', async () => {
  const first = await start()
  expect(first.steps).toEqual([
    'bootstrap_started',
    'maintenance',
    'services',
    'bootstrap_succeeded',
  ])
  const { database } = await first.starting
  expect(databaseSupportsUnsafeSqlQuery(database)).toBe(true)
  await storeRows(database, { sales_orders: [{ id: 'sale' }] })

  // The first database is still open here; the second start finds the sale through the file.
  const { database: reopened } = await (await start()).starting
  await expect(reopened.get('sales_orders').query().fetchIds()).resolves.toEqual(['sale'])
})

// Both versions are refused with a `DatabaseVersionError`, but 99 is reported as a general failure
// and -1 as a missing migration.
test.each([
  { version: 99, code: 'BOOTSTRAP_ERROR', event: 'bootstrap_failed' },
  { version: -1, code: 'MISSING_MIGRATION', event: 'migration_blocked' },
])(
  'a file of version $version stops the start and keeps its sales until the user gives them up',
  async ({ version, code, event }) => {
    const { database } = await (await start()).starting
    await storeRows(database, { sales_orders: [{ id: 'unsent' }] })
    await setFileVersion(version)

    const refused = await start()
    // Neither maintenance nor services appear: the start is refused before either.
    expect(refused.steps).toEqual(['bootstrap_started', event])
    expect(refused.result).toMatchObject({
      reason: { code, cause: expect.any(DatabaseVersionError) },
    })
    // The database from the first start is still open and shows that the refused one left the sale
    // alone.
    await expect(database.get('sales_orders').query().fetchIds()).resolves.toEqual(['unsent'])

    // As after a crash: an application that ends well takes its log along.
    const logFile = join(folder, 'corvane.db-wal')
    // Must be read before closing, which takes the log away. Written back afterwards, it lies
    // beside the file when the reset runs, and `deleteSqlite` removes only the file itself. The
    // count of zero at the end shows that the old log brings no sales back.
    const log = readFileSync(logFile)
    await closeDatabase(database)
    writeFileSync(logFile, log)
    await unsafeResetDatabaseFile(deleteSqlite)
    const { database: emptied } = await (await start()).starting
    await expect(emptied.get('sales_orders').query().fetchCount()).resolves.toBe(0)
  },
)

test('indexes that a broken-off first pull has left out are built at the next start', async () => {
  const listIndexes = async (database: Database) => {
    const query = Q.unsafeSqlQuery("select name from sqlite_master where type = 'index'")
    const indexes = await database.get('products').query(query).unsafeFetchRaw()
    // Sorted because rebuilt indexes may be listed in another order than before.
    return indexes.map(({ name }) => name).sort()
  }
  const { database } = await (await start()).starting
  const before = await listIndexes(database)
  const sqlString = 'drop index stock_movements_shop_id; drop index idx_products_latest_barcode'
  await database.adapter.unsafeExecute({ sqlString })

  const { database: reopened } = await (await start()).starting
  expect(await listIndexes(reopened)).toEqual(before)
})

test('a damaged file stops the start until the user gives it up', async () => {
  // 1,400 bytes of plain text, which SQLite does not recognise as a database.
  writeFileSync(join(folder, 'corvane.db'), 'not a database'.repeat(100))
  const { steps, result, starting } = await start()
  expect(steps).toEqual(['bootstrap_started', 'bootstrap_failed'])
  expect(result).toMatchObject({ reason: { code: 'BOOTSTRAP_ERROR' } })
  // The handler returns the error instead of throwing it, so that its `cause` can be taken out.
  const { cause } = await starting.catch((error) => error)
  expect(describeOpenFailure(cause)).toBe(DAMAGED_FILE)

  await unsafeResetDatabaseFile(deleteSqlite)
  expect((await start()).steps).toContain('bootstrap_succeeded')
})

test('without room on the disk the user is asked for room, not for the sales', async () => {
  const openFull: OpenSqlite = async (name) => {
    const connection = await openSqlite(name)
    // Limits the file to a single page. The tables do not fit, and SQLite reports a full disk
    // without one being needed.
    await connection.execute('pragma max_page_count = 1')
    return connection
  }
  const { starting } = await start({ openSqlite: openFull })
  const { cause } = await starting.catch((error) => error)
  expect(describeOpenFailure(cause).title).toBe('存储空间不足')
})

// The two failures end differently. An error from `registerServices` rejects the start and becomes
// its cause, while a failed removal of keys is only logged.
test('the shop needs its services to start, but not to forget old keys', async () => {
  const failing = () => {
    throw new Error('no service')
  }
  const withoutServices = await start({ registerServices: failing })
  expect(withoutServices.result).toMatchObject({ reason: { cause: new Error('no service') } })

  const removeMany = () => Promise.reject(new Error('storage gone'))
  const { steps } = await start({ keyValue: { removeMany } })
  // The removal may fail after the start has finished, so the message is waited for.
  await vi.waitFor(() => expect(steps).toContain('Failed to remove retired projection queues'))
  expect(steps).toContain('bootstrap_succeeded')
})

test('nobody gets a database that is not open yet', async () => {
  expect(getDatabase).toThrow('Wait for DatabaseProvider ready state')
  const { database } = await (await start()).starting
  setDatabaseInstance(database)
  expect(getDatabase()).toBeInstanceOf(Database)
  // The instance is held outside the test and would otherwise outlast it.
  setDatabaseInstance(undefined)
})
