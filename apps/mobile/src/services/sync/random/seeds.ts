/** For tests: whatever clerks, networks and failing batteries do, in the end all agree. */

import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { generateId } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { logger } from '@nozbe/watermelondb/utils/common'
import { afterAll, beforeAll, expect, it } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../../database/models'
import { PROJECTION_BUILDERS } from '../../../database/projections/engine/builders'
import { latest } from '../../../database/queries/versionedRows'
import { readDiscardedWork } from '../discardedWork'
import { unsentRows } from '../orders/testOrders'
import { findDifferences, openShop, type TestDevice } from '../testDevices'
import { createChance } from './chance'
import { act } from './deeds'
import { openTill, type Till } from './till'

const CLERKS = [['*'], ['*'], SYSTEM_ROLE_PERMISSIONS.salesperson]
const ACTIONS = 30
const ORDER_TABLES = ['sales_orders', 'purchase_orders'] as const

/** To run one again: `npx vitest run --project apps sync/random -t 'seed 17$'` */
export function testSeeds(first: number, last: number): void {
  let server: TestDatabase
  let folder: string

  beforeAll(async () => {
    // It warns of the writes that a dead application has left waiting.
    logger.silence()
    folder = mkdtempSync(join(tmpdir(), 'corvane-random-'))
    server = await openServer()
    const empty = await openTill(server, await openShop(server), { name: join(folder, 'empty') })
    await empty.close()
  })
  afterAll(async () => {
    await server.close()
    rmSync(folder, { recursive: true })
  })

  const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index)
  it.each(seeds)('seed %i', async (seed) => {
    const shop = await openShop(server)
    const tills = await Promise.all(
      CLERKS.map((permissions) => {
        const name = join(folder, generateId())
        // Faster than to create all tables once more.
        cpSync(join(folder, 'empty'), name)
        return openTill(server, shop, { name, permissions })
      }),
    )
    const orders = await work(tills, seed)
    await expectAgreement(server, tills, orders)
    for (const till of tills) await till.close()
  })
}

/** Answers the numbers of all orders that were written, by their ids. */
async function work(tills: readonly Till[], seed: number): Promise<ReadonlyMap<string, string>> {
  const chance = createChance(seed)
  const orders = new Map<string, string>()
  for (const till of tills) await till.device().sync()
  for (let action = 0; action < ACTIONS; action++) {
    await act(tills, chance)
    for (const till of tills) await collectUnsentOrders(till.device(), orders)
  }
  // Each has to see what became of the others' work.
  for (const till of [...tills, ...tills]) await till.device().sync()
  return orders
}

async function expectAgreement(
  server: TestDatabase,
  tills: readonly Till[],
  orders: ReadonlyMap<string, string>,
): Promise<void> {
  const told = await Promise.all(tills.map((till) => readDiscardedWork(till.device().database)))
  const names = new Set(told.flat().map(({ name }) => name))
  for (const till of tills) {
    const device = till.device()
    expect(await unsentRows(device.database)).toEqual([])
    expect(await findDifferences(server, device)).toEqual([])
    expect(await findWrongFigures(device)).toEqual([])
  }
  // No finished order goes without a word.
  const kept = await Promise.all(
    tills.flatMap((till) =>
      ORDER_TABLES.map((table) => till.device().database.get(table).query().fetchIds()),
    ),
  )
  const ids = new Set(kept.flat())
  expect([...orders].filter(([id, billNo]) => !ids.has(id) && !names.has(billNo))).toEqual([])
}

async function collectUnsentOrders(
  { database }: TestDevice,
  orders: Map<string, string>,
): Promise<void> {
  const isNew = [Q.where('_status', 'created'), Q.where('event_type', 'created')]
  for (const table of ORDER_TABLES) {
    const unsent = await recordsOf(database, table)
      .query(...isNew)
      .fetch()
    for (const { id, billNo } of unsent) orders.set(id, billNo)
  }
}

async function findWrongFigures({ database, caller }: TestDevice): Promise<readonly string[]> {
  const wrong: string[] = []
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    const isWrong = await PROJECTION_BUILDERS[kind].differsFromLedger(database, caller.tenantId)
    if (isWrong) wrong.push(`the ${kind} projection`)
  }
  const heads = (
    await Promise.all(ORDER_TABLES.map((table) => latest(database, table).fetch()))
  ).flat()
  const settlements = await recordsOf(database, 'settlement_allocations')
    .query(Q.where('is_deleted', false))
    .fetch()
  for (const { billNo, paidAmount, status } of heads) {
    const shares = settlements.filter(({ orderBillNo }) => orderBillNo === billNo)
    const paid = safeAdd(40, ...shares.map(({ amount }) => amount))
    if (status !== 'cancelled' && paid !== paidAmount)
      wrong.push(`${billNo}: ${paidAmount}, not ${paid}`)
  }
  const billNos = new Set(heads.map(({ billNo }) => billNo))
  if (billNos.size !== heads.length) wrong.push('an order with two versions in force')
  return wrong
}
