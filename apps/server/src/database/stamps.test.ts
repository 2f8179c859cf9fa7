/*
 * Runs the stamp clock and the migration against one real database, which is opened and migrated
 * once and then shared by the three tests. The two stamp tests write for different tenants, so the
 * clock of one doesn't move the other's. The last test changes the products table itself and lets
 * a further migration mend it.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { Database } from './database'
import { readClock, rememberUnusedStamps } from './lostStamps'
import { migrate } from './migrate'
import { openDatabase } from './openDatabase'
import { takeStamps } from './stamps'
import { makeTemporaryPlace, type TemporaryPlace } from './temporaryPlace'

let place: TemporaryPlace
let database: Database

beforeAll(async () => {
  place = await makeTemporaryPlace()
  database = await openDatabase(place)
  await migrate(database)
})

afterAll(async () => {
  await database.close()
  await place.remove()
})

it('nobody gets a stamp of a tenant that another has taken, whoever writes at once', async () => {
  const counts = [1, 5, 2, 40, 3]
  // Each transaction answers with the first stamp of its run: a first of 7 for a count of 5 stands
  // for 7 to 11, which `given` spells out.
  const firsts = await Promise.all(
    counts.map((count) => database.transaction((sql) => takeStamps(sql, 't', count))),
  )
  const given = firsts.flatMap((first, at) =>
    Array.from({ length: counts[at] ?? 0 }, (_, next) => first + next),
  )
  // 1 + 5 + 2 + 40 + 3 = 51. A set drops duplicates, so two overlapping runs would make it
  // smaller.
  expect(new Set(given).size).toBe(51)
  expect(await readClock(database, 't', 0)).toEqual({
    last: Math.max(...given),
    lost: undefined,
    starts: [0],
  })
  expect(await readClock(database, 'other', 0)).toMatchObject({ last: 0, lost: undefined })
})

it('a stamp from a time without a server tells that rows were lost', async () => {
  const hour = 3_600_000
  const write = () => database.transaction((sql) => takeStamps(sql, 'restored', 1))
  // Only Date is faked, as stamps come from it. Real timers keep running, so that waiting for the
  // database still ends.
  vi.useFakeTimers({ toFake: ['Date'] })
  const backup = await write()
  vi.advanceTimersByTime(12 * hour)
  await rememberUnusedStamps(database)
  // Ten hours after the last stamp given and two before the faked present: a stamp that this
  // database never gave out.
  const seen = backup + 10 * hour
  expect(await readClock(database, 'restored', seen)).toMatchObject({ lost: { after: backup } })
  const last = await write()
  const { lost } = await readClock(database, 'restored', seen)
  expect(lost).toMatchObject({ after: backup })
  expect(lost?.until).toBeLessThan(last)
  // Both stamps were given out by this database, so whoever knows them has lost nothing.
  for (const known of [backup, last]) {
    expect(await readClock(database, 'restored', known)).toMatchObject({ last, lost: undefined })
  }
  vi.useRealTimers()
})

it('the shared tables are there, however many servers start, and get what has joined them since', async () => {
  const start = () => migrate(database)
  await Promise.all([start(), start()])
  // Makes the table look like one from before the column and the index joined it. The insert below
  // fails unless the column is back.
  await database.execute('alter table products drop column code; drop index products_by_stamp')
  await start()
  await database.query(
    `insert into products (id, tenant_id, code, retail_price, is_latest, last_modified)
     values ('p', 't', 'A', 9.9, true, 5)`,
  )
  expect(await database.query('select code, retail_price, last_modified from products')).toEqual([
    { code: 'A', retail_price: 9.9, last_modified: 5 },
  ])
})
