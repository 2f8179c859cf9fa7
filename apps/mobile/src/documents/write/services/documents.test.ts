import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { dbWriter } from '../dbWriter'
import { createEventStore, type EventStore } from '../eventStore'
import { salesOrderEvents } from '../events'
import { prepareSale } from '../rows/sale'
import { BLUE, CUSTOMER, figuresOf, lineOf, openTestShop, RED, SHOP, sentRows } from '../testShop'
import { buildUserSyncWriteOptions } from '../writeOptions'
import { cancelDocument } from './cancelDocument'

let database: Database
let store: EventStore
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
})

it('sells', async () => {
  const before = await figuresOf(database)
  const entry = { ...SHOP, billNo: 'SO-1', occurredAt: new Date() }
  const lines = [lineOf(RED, 2, 50), lineOf(BLUE, 1, 30)]
  const options = buildUserSyncWriteOptions({ ...SHOP, userId: SHOP.operatedBy })
  await dbWriter(
    database,
    () => ({
      ops: prepareSale(store, entry, {
        customer: CUSTOMER,
        lines,
        discountAmount: 10,
        paidAmount: 50,
      }),
      result: undefined,
    }),
    options,
  )
  expect(await figuresOf(database)).toEqual({ red: 8, blue: 9, customer: 70, supplier: 0 })
  const written = await sentRows(database)
  await cancelDocument(store, salesOrderEvents, { ...SHOP, billNo: 'SO-1', reason: '错' })
  expect(await figuresOf(database)).toEqual(before)
  const now = await sentRows(database)
  for (const [id, row] of written) expect(now.get(id)).toEqual(row)
})
