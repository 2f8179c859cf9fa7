/*
 * Measures a first pull, a push that is sent twice and a large import of customers, all against
 * one test database that is first filled with 20,000 sales. The steps share that database and run
 * one after another. The pull goes first, while the tables hold only what was filled in, because
 * the later steps add rows of their own.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import type { SyncPullAnswer, SyncRecord } from '@corvane/shared/sync'
import type { Measurement } from '../../../../tools/bench'
import type { Caller } from '../accounts/caller'
import type { Database } from '../database/database'
import { takeStamps } from '../database/stamps'
import { pullChanges } from './pull/pull'
import { writeRows } from './rows/storedRows'
import { openTestDatabase } from './testDatabase'
import { pushChanges } from './testPush'
import { makeCaller, makeCustomer, makeSale, pushOf, type RowsByTable } from './testRows'

/** A sale writes five rows. */
const STORED_SALES = 20_000
/**
 * At five rows each, these make the 2,000 rows of the measured push.
 */
const PUSHED_SALES = 400
const NEW_CUSTOMERS = 20_000

// V8 gives `gc` only to contexts that are made after the flag is set. The running one has none, so
// the function is fetched from a new one.
setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')

export async function measure(): Promise<readonly Measurement[]> {
  const { database, close } = await openTestDatabase()
  const caller = makeCaller()
  await fill(database, caller)
  const results = [
    ...(await measurePull(database, caller)),
    ...(await measurePush(database, caller)),
    await measureCustomers(database, caller),
  ]
  await close()
  return results
}

async function measurePull(database: Database, caller: Caller): Promise<readonly Measurement[]> {
  let cursor: string | null = null
  let rows = 0
  let milliseconds = 0
  const memory: number[] = []
  do {
    const start = performance.now()
    const page = await pullPage(database, caller, cursor)
    rows += Object.values(page.changes).reduce((sum, { updated }) => sum + updated.length, 0)
    milliseconds += performance.now() - start
    // Read after the clock has stopped, or the forced collections would count as time of the pull.
    memory.push(readMemory())
    cursor = page.cursor
  } while (cursor)
  // The lower of the first two pages is the base for the peak of the later ones: 80, 84, 86 and 85
  // MB give a growth of 6. It takes three pages at least, as Math.max of nothing is -Infinity.
  const growth = Math.max(...memory.slice(2)) - Math.min(...memory.slice(0, 2))
  return [
    {
      what: 'seconds for a first pull of 100,000 rows',
      value: milliseconds / 1000,
      wanted: 10,
      details: `${rows} rows on ${memory.length} pages`,
    },
    { what: 'megabytes that it takes from page to page', value: growth, wanted: 5 },
  ]
}

async function pullPage(
  database: Database,
  caller: Caller,
  cursor: string | null,
): Promise<SyncPullAnswer> {
  const request = {
    schemaVersion: 20,
    lastPulledAt: null,
    seenStamp: 0,
    starts: [],
    migration: null,
    cursor,
    refetch: {},
  }
  const page = await pullChanges(database, caller, request)
  if (!page) throw new Error('The cursor was refused')
  // The text is thrown away; the call puts the cost of writing the page as JSON into the measured
  // time.
  JSON.stringify(page)
  return page
}

async function measurePush(database: Database, caller: Caller): Promise<readonly Measurement[]> {
  // Made once and pushed twice, so that the second push brings the same ids, which are stored by
  // then.
  const sales = makeSales(caller, 'NEW', PUSHED_SALES)
  const push = () => measurePushOf(database, caller, sales)
  return [
    { what: 'seconds for a push of 2,000 rows', value: await push(), wanted: 2 },
    { what: 'seconds for the same push again', value: await push(), wanted: 2 },
  ]
}

async function measurePushOf(
  database: Database,
  caller: Caller,
  rows: RowsByTable,
): Promise<number> {
  const start = performance.now()
  const { conflicts } = await pushChanges(database, caller, pushOf(rows))
  // The time of a refused push would look like a result, so the run stops instead.
  if (conflicts.length > 0) throw new Error('The push was refused')
  return (performance.now() - start) / 1000
}

/** A debt book that was typed in elsewhere. */
async function measureCustomers(database: Database, caller: Caller): Promise<Measurement> {
  const makeCustomers = (firstPhone: number) =>
    Array.from({ length: NEW_CUSTOMERS }, (_, place) =>
      makeCustomer(caller, { phone: String(firstPhone + place) }),
    )
  // Not measured: these only fill the table. Their phones run from 13800000000 to 13800019999 and
  // the next ones start at 13900000000, so no number comes twice.
  await measurePushOf(database, caller, { customers: makeCustomers(13_800_000_000) })
  const seconds = await measurePushOf(database, caller, {
    customers: makeCustomers(13_900_000_000),
  })
  return { what: 'seconds for 20,000 new customers beside as many', value: seconds, wanted: 2 }
}

async function fill(database: Database, caller: Caller): Promise<void> {
  // Twenty transactions of 1,000 sales each. `sold` is part of the prefix, which keeps the bill
  // numbers apart: SO-OLD0-0, then SO-OLD1000-0.
  for (let sold = 0; sold < STORED_SALES; sold += 1000) {
    const sales = makeSales(caller, `OLD${sold}`, 1000)
    await database.transaction(async (sql) => {
      for (const table of SALE_TABLES) {
        const rows = sales[table] ?? []
        // Here every row gets a stamp of its own, unlike in `store`, where the rows of a document
        // share one: 1,000 rows from 5001 on end at 6000.
        const first = await takeStamps(sql, caller.tenantId, rows.length)
        const stamped = rows.map((row, index) => ({ ...row, lastModified: first + index }))
        await writeRows(sql, new Map([[table, stamped]]))
      }
    })
  }
}

/**
 * `fill` writes these tables in this order and passes over any other that a sale may bring.
 */
const SALE_TABLES = [
  'sales_orders',
  'sales_order_details',
  'stock_movements',
  'receipts',
  'partner_ar_flows',
] as const

function makeSales(caller: Caller, prefix: string, count: number): RowsByTable {
  const tables: Record<string, SyncRecord[]> = {}
  for (let index = 0; index < count; index += 1) {
    const sale = makeSale(caller, { billNo: `SO-${prefix}-${index}`, paid: 200 })
    for (const [table, rows] of Object.entries(sale)) {
      tables[table] ??= []
      tables[table].push(...rows)
    }
  }
  return tables
}

function readMemory(): number {
  collectGarbage()
  // The first leaves buffers behind, which are freed beside this thread.
  collectGarbage()
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  return (heapUsed + arrayBuffers) / 1024 / 1024
}
