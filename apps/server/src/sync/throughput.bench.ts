/*
 * Measures how many sales a second go through the server and how many the database takes when the
 * same kind of rows is written directly, and reports the second rate divided by the first. Both
 * runs use one temporary place and one seller, in turn: the server is stopped before the database
 * is opened for the bare run, so neither slows the other.
 */
import { isSyncTable } from '@corvane/shared/sync'
import type { Measurement } from '../../../../tools/bench'
import type { Database } from '../database/database'
import { type DatabasePlace, openDatabase } from '../database/openDatabase'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import {
  createDevice,
  makeSaleOf,
  openBusinesses,
  type Seller,
  startBenchServer,
} from './benchDevices'
import { writeRows } from './rows/storedRows'

const DEVICES = 50
const DURATION = 10_000

/** What devices push against what the database takes of the same rows when nobody checks them. */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const [seller] = await openBusinesses(place, ['13800000001'])
  if (!seller) throw new Error('One business was wanted')
  const pushed = await countPushed(place, seller)
  const bare = await countBare(place, seller)
  await place.remove()
  const details = `${pushed.toFixed(0)} sales a second of ${bare.toFixed(0)}`
  const what = `times as many sales that the bare database takes as ${DEVICES} devices push`
  // With 500 pushed and 1000 bare sales a second the value is 2.
  return [{ what, value: bare / pushed, wanted: 2, details }]
}

async function countPushed(place: DatabasePlace, seller: Seller): Promise<number> {
  const server = await startBenchServer(place)
  const device = createDevice(server.url, seller)
  const sales = await countSales(() => device.push(makeSaleOf(seller)))
  await server.stop()
  return sales
}

async function countBare(place: DatabasePlace, seller: Seller): Promise<number> {
  const database = await openDatabase(place)
  const sales = await countSales(() => writeSale(database, seller))
  await database.close()
  return sales
}

/**
 * One transaction for each sale, so that its tables are stored together.
 */
function writeSale(database: Database, seller: Seller): Promise<void> {
  return database.transaction(async (sql) => {
    for (const [table, rows] of Object.entries(makeSaleOf(seller))) {
      // Object.entries gives plain strings as keys; the check narrows them to table names.
      if (isSyncTable(table)) await writeRows(sql, new Map([[table, rows]]))
    }
  })
}

/** A second, by so many at once. */
async function countSales(sell: () => Promise<void>): Promise<number> {
  const end = Date.now() + DURATION
  let sales = 0
  await Promise.all(
    Array.from({ length: DEVICES }, async () => {
      // A sale begun before the end still counts when it finishes later.
      for (; Date.now() < end; sales += 1) await sell()
    }),
  )
  return sales / (DURATION / 1000)
}
