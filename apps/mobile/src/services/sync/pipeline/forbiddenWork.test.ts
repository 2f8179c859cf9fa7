/*
 * Plays one story against a real test server: a clerk sells, loses the right to do so before
 * sending, and the owner sends the sales instead. Three devices are opened in turn under one
 * database name, so each finds what the one before left there. The server and the folder are
 * shared by both cases, while each case has its own shop and database name.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { generateId } from '@corvane/shared/catalog'
import { afterAll, beforeAll, expect, it } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import { wipeDatabase } from '../../../database/objectLayer/wipe'
import { readWorkSetAside, takeUpWorkSetAside } from '../../session/workSetAside/workSetAside'
import { sell } from '../orders/testOrders'
import { addCustomer } from '../orders/testShelf'
import { employ, openDevice, openShop } from '../testDevices'
import { expectAgreement, owed, told } from '../testOutcome'

let server: TestDatabase
let folder: string

beforeAll(async () => {
  server = await openServer()
  folder = mkdtempSync(join(tmpdir(), 'corvane-forbidden-'))
})
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
})

it.each([
  ['has lost the right to sell', { permissions: ['customer.view'] }],
  ['works in another shop now', { shopId: generateId() }],
])('what a clerk sold who %s waits on the device, and the owner sends it', async (_, change) => {
  const shop = await openShop(server)
  const name = join(folder, generateId())
  const clerk = await openDevice(server, shop, { name })
  const { userId } = clerk.caller
  await employ(server, clerk.caller)
  await clerk.sync()
  // The customer starts with a debt of 300, which the sum at the end builds on.
  const customerId = await addCustomer(clerk.database, { name: '李姐', phone: '13911112222' }, 300)
  // No sync follows these sales, so they are still unsent when the clerk's circumstances change.
  for (const billNo of ['SO1', 'SO2']) {
    await sell(clerk.database, billNo, 'here', { ...shop.goods, customerId })
  }

  // The same user opens the same database, now with the changed permissions or shop.
  const changed = await openDevice(server, { ...shop, ...change }, { name, userId, ...change })
  await changed.sync()
  await expectAgreement(server, changed)
  expect(await told(changed)).toEqual([])
  // Exactly one bundle of work is expected, holding both sales.
  const [work, ...others] = await readWorkSetAside(changed.database)
  expect(others).toEqual([])
  expect(work).toMatchObject({ userId, shopId: shop.shopId })
  expect(work?.works.map((own) => own.name)).toEqual(expect.arrayContaining(['SO1', 'SO2']))

  // The wipe comes before the owner opens the database, so the sales can only come back from the
  // work set aside.
  await wipeDatabase(changed.database)
  const owner = await openDevice(server, shop, { name })
  await owner.sync()
  if (work) await takeUpWorkSetAside(owner.database, work)
  await owner.sync()
  await expectAgreement(server, owner)
  // 300 owed before and two sales of 60 each make 420: nothing is lost or booked twice.
  expect(await owed(owner, customerId)).toBe(300 + 2 * 60)
  expect(await readWorkSetAside(owner.database)).toEqual([])
})
