/*
 * Follows unsent work through the whole cycle against a test server: written by a clerk, set
 * aside, kept through a wipe, taken up by a manager and sent. Both devices open the same database
 * file one after the other, which stands for one phone changing hands. The rows noted before the
 * wipe are the measure for what must be unsent again afterwards.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { openTestDatabase } from '../../../../../server/src/sync/testDatabase'
import { wipeDatabase } from '../../../database/objectLayer/wipe'
import { sell, unsentRows, voidOrder } from '../../sync/orders/testOrders'
import { edit } from '../../sync/orders/testShelf'
import { employ, findDifferences, openDevice, openShop } from '../../sync/testDevices'
import { readWorkSetAside, setAsideUnsentWork, takeUpWorkSetAside } from './workSetAside'

it("a clerk's unsent work outlasts the emptying of the device, and a manager sends it as it was", async () => {
  const server = await openTestDatabase()
  const shop = await openShop(server)
  const { tenantId, shopId, goods } = shop
  const folder = mkdtempSync(join(tmpdir(), 'corvane-left-work-'))
  const name = join(folder, 'shop.db')

  const clerk = await openDevice(server, shop, { name })
  const { userId } = clerk.caller
  await employ(server, clerk.caller)
  await clerk.sync()
  // SO1 reaches the server before it is voided, so its cancellation is unsent work on a known
  // order, while SO2 is wholly new and the customer's remark is a change to an existing row.
  await sell(clerk.database, 'SO1', 'here', goods)
  await clerk.sync()
  await voidOrder(clerk.database, 'SO1')
  await sell(clerk.database, 'SO2', 'here', goods)
  await edit(clerk.database, 'customers', goods.customerId, { remark: '老客户' })
  const unsent = await unsentRows(clerk.database)

  await setAsideUnsentWork(clerk.database, userId)
  // The application dies here, and begins the emptying anew.
  await setAsideUnsentWork(clerk.database, userId)
  await wipeDatabase(clerk.database)
  expect(await clerk.database.get('sales_orders').query().fetchCount()).toBe(0)
  const [work, ...others] = await readWorkSetAside(clerk.database)
  // Setting aside twice must leave one entry: the second call finds the same rows and joins them
  // to the first.
  expect(others).toEqual([])
  expect(work).toMatchObject({ tenantId, userId, shopId })
  expect(work?.works.map(({ what, name: bill }) => `${what} ${bill}`).sort()).toEqual([
    'cancellation SO1',
    'change 王芳',
    'entry SO2',
  ])

  const manager = await openDevice(server, shop, { name })
  await manager.sync()
  if (work) await takeUpWorkSetAside(manager.database, work)
  // Equal to the clerk's rows, so taking up has restored both the new rows and the changed ones,
  // and the next line shows that the entry is gone.
  expect(await unsentRows(manager.database)).toEqual(unsent)
  expect(await readWorkSetAside(manager.database)).toEqual([])
  await manager.sync()
  expect(await findDifferences(server, manager)).toEqual([])
  const sales = await server.readTable(manager.caller, 'sales_orders')
  // Only the latest version of each order counts here, which gives one line for SO1 and one for
  // SO2.
  const heads = sales.filter(({ isLatest }) => isLatest)
  expect(heads.map(({ billNo, status }) => `${billNo} ${status}`).sort()).toEqual([
    'SO1 cancelled',
    'SO2 partial',
  ])
  rmSync(folder, { recursive: true })
})
