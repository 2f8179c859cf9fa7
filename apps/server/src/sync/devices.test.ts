/*
 * Lets twelve colleagues sell and pull at the same time against one database, to show that no pull
 * skips an order that another device was just writing. Each device keeps its own set of seen ids
 * and its own `lastPulledAt`, which `pullAll` moves forward. The sets are compared with the stored
 * table only after a last round of pulls.
 */
import { generateId } from '@corvane/shared/catalog'
import { syncPullRequestSchema } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../accounts/caller'
import { pullChanges } from './pull/pull'
import { openTestDatabase, type TestDatabase } from './testDatabase'
import { pushChanges } from './testPush'
import { makeCaller, makeColleague, makeSale, pushOf } from './testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

const DEVICES = 12
const SALES = 8

interface Device {
  readonly caller: Caller
  /** The ids of the orders that it has seen. */
  readonly orders: Set<string>
  lastPulledAt: number | null
}

it('devices that write and read at the same time miss nothing that another has written', async () => {
  const owner = makeCaller()
  const devices = Array.from(
    { length: DEVICES },
    (): Device => ({ caller: makeColleague(owner), orders: new Set(), lastPulledAt: null }),
  )
  await Promise.all(
    devices.map(async (device) => {
      for (let sold = 0; sold < SALES; sold += 1) {
        const sale = pushOf(makeSale(device.caller, { billNo: `SO${generateId()}` }))
        await pushChanges(server.database, device.caller, sale)
        await pullAll(device)
      }
    }),
  )
  // A device that finished early hasn't seen what the others sold afterwards, so each pulls once
  // more when the writing is over.
  for (const device of devices) await pullAll(device)
  const written = await server.readTable(owner, 'sales_orders')
  expect(written).toHaveLength(DEVICES * SALES)
  const ids = written.map(({ id }) => id).sort()
  for (const { orders } of devices) expect([...orders].sort()).toEqual(ids)
})

async function pullAll(device: Device): Promise<void> {
  const { caller, lastPulledAt } = device
  let cursor: string | null = null
  do {
    const request = { schemaVersion: 20, lastPulledAt, cursor, pageSize: 10 }
    const page = await pullChanges(server.database, caller, syncPullRequestSchema.parse(request))
    if (!page) throw new Error('The cursor was refused')
    // An order may come twice: the set swallows it, so only a missing or unknown id fails the
    // test.
    for (const { id } of page.changes.sales_orders?.updated ?? []) device.orders.add(id)
    cursor = page.cursor
    // Moves only with the last page, so that a pull that breaks off halfway starts again from the
    // old mark.
    if (!cursor) device.lastPulledAt = page.until
  } while (cursor)
}
