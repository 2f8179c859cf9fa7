/*
 * Runs whole pulls between a test server and devices, with the first download as the main subject:
 * going on after a broken connection, what lists show, doubles, and an application that is killed
 * midway. The server and its shop are opened once and shared, while each test opens devices of its
 * own. Most tests end by comparing the device with the server, where an empty list of differences
 * means that both hold the same.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Database } from '@nozbe/watermelondb'
import { logger } from '@nozbe/watermelondb/utils/common'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../../database/models'
import { observeRows } from '../../../database/objectLayer/liveQueries'
import { fetchSqlRows } from '../../../database/projections/projectionRows'
import { storeRows } from '../../../database/testDatabase'
import { openTill } from '../random/till'
import {
  findDifferences,
  type Network,
  openDevice,
  openShop,
  type StockedShop,
} from '../testDevices'

let server: TestDatabase
let shop: StockedShop
let folder: string
beforeAll(async () => {
  // It warns of the writes that a dead application has left waiting.
  logger.silence()
  server = await openServer()
  shop = await openShop(server)
  folder = mkdtempSync(join(tmpdir(), 'corvane-pull-'))
})
afterAll(async () => {
  rmSync(folder, { recursive: true })
  await server.close()
})

/**
 * Small enough that the shop's rows don't fit on one page, so that a download can break off
 * between two.
 */
const pageSize = 3
const unreachable: Network = async () => {
  throw new Error('Network request failed')
}

it('a first download that was broken off goes on from its last page, and counts on', async () => {
  const device = await openDevice(server, shop, { pageSize })
  const onRowsStored = vi.fn()
  // The first request gets through and each later one fails, so exactly one page is stored before
  // the pull breaks off.
  const network = vi.fn<Network>(unreachable).mockImplementationOnce((deliver) => deliver())
  await expect(device.sync({ network, onRowsStored })).rejects.toThrow('Network')
  await device.sync({ onRowsStored })
  // The counts are running totals: 3 rows from the first page, then 4 after one more. A second
  // pull that began again would report 3 once more.
  expect(onRowsStored.mock.calls).toEqual([[3], [4]])
  expect(await findDifferences(server, device)).toEqual([])
})

it('lists show what a first download has brought, and the rest of it takes no memory', async () => {
  const { database, sync } = await openDevice(server, shop, { pageSize })
  const shown: number[] = []
  const customers = recordsOf(database, 'customers').query()
  const list = observeRows([customers]).subscribe((rows) => shown.push(rows.length))
  await sync()
  // The empty list comes first, then a single update when the download is over, not one for each
  // page.
  await expect.poll(() => shown).toEqual([0, 1])
  list.unsubscribe()
  expect(database.get('product_skus')._cache.map.size).toBe(0)
})

it('a product that was entered before the first download is one with the same on the server', async () => {
  const device = await openDevice(server, shop)
  const { tenantId: tenant_id, goods } = shop
  // The same business id under another row id makes this the server's product, so one row has to
  // be left of the two.
  const head = { tenant_id, business_id: goods.productBusinessId, is_latest: true }
  await storeRows(device.database, { products: [{ ...head, code: 'A1' }] })
  await device.sync()
  expect(await recordsOf(device.database, 'products').query().fetchCount()).toBe(1)
  expect(await findDifferences(server, device)).toEqual([])
})

it('an application killed at any step of its first download has all rows and indexes in the end', async () => {
  // Each round uses a new database and lets the application live 29 steps longer, at 0, 29, 58 and
  // so on, until a run finishes before it is killed.
  for (let steps = 0, outcome = 'died'; outcome === 'died'; steps += 29) {
    const till = await openTill(server, shop, { name: join(folder, `${steps}.db`), pageSize })
    // Taken before the download, which drops indexes while it stores its pages, as the measure for
    // what has to be there afterwards.
    const indexes = await listIndexes(till.device().database)
    outcome = await till.synchronize(undefined, steps)
    const { database, sync } = till.device()
    // Until the server answers again, people work with what is here.
    await sync({ network: unreachable }).catch(() => {})
    // This pull brings no page, yet the indexes must come back: they are released even when the
    // pull fails.
    await expect.poll(() => listIndexes(database)).toEqual(indexes)
    await sync()
    await expect.poll(() => listIndexes(database)).toEqual(indexes)
    expect(await findDifferences(server, till.device())).toEqual([])
    await till.close()
  }
})

/**
 * Sorted by name, so that two lists are equal whatever the order in which the indexes were built
 * anew.
 */
function listIndexes(database: Database): Promise<readonly unknown[]> {
  const sql = "select name from sqlite_master where type = 'index' order by name"
  return fetchSqlRows(database, sql, [])
}
