/*
 * Notes two purchase orders as about to be voided, only one of which is void in the database, and
 * checks which of them each simulated start puts back into the purchase queue. The cart store, the
 * queue and the notes are shared by all the steps, so each expectation builds on what the steps
 * before it left behind.
 */
import { expect, it } from 'vitest'
import { useCartStore } from '../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../database/instance'
import { recordsOf } from '../database/models'
import { readLastingValues } from '../database/objectLayer/lastingValues'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import type { PurchaseHandoff } from './payloads'
import { forgetReopening, resumeReopenings, voidOriginal } from './reopenings'
import { usePurchaseHandoffStore } from './stores'

const database = await openTestDatabase()

function reopen(billNo: string): PurchaseHandoff {
  // The void answers true without touching the row, so the stored status alone decides what a
  // start does with the note.
  const original = { table: 'purchase_orders', billNo, makeVoid: async () => true }
  return { handoffId: billNo, source: 'copy', mode: 'replace', items: [], original }
}

async function restart(): Promise<readonly string[]> {
  const { consumeAll } = usePurchaseHandoffStore.getState()
  consumeAll()
  // Only the change from true to false sets off the resuming; setting false alone could pass
  // unnoticed.
  useCartStore.setState({ isRestoring: true })
  useCartStore.setState({ isRestoring: false })
  // The database answers in turn.
  for (let turn = 0; turn < 10; turn += 1) await readLastingValues(database, 'any')
  return consumeAll().map(({ handoffId }) => handoffId)
}

it('what was voided to be written anew is handed on at each start until its goods are in a cart', async () => {
  setDatabaseInstance(database)
  resumeReopenings(database)
  useCartStore.getState().setShopContext('shop', 'tenant')
  const order = { tenant_id: 'tenant', is_latest: true }
  await storeRows(database, {
    purchase_orders: [
      { ...order, bill_no: 'VOID', status: 'cancelled' },
      { ...order, bill_no: 'IN FORCE', status: 'confirmed' },
    ],
  })
  // The shop context must be set by now: without it, nothing is noted.
  for (const billNo of ['VOID', 'IN FORCE']) await voidOriginal(reopen(billNo))
  expect(await restart()).toEqual(['VOID'])

  // Whoever voids the other one later doesn't want it written anew.
  const orders = await recordsOf(database, 'purchase_orders').query().fetch()
  await database.write(async () => {
    // The restart above found this order confirmed and dropped its note, so cancelling it now
    // brings nothing back.
    for (const one of orders) await one.update((row) => Object.assign(row, { status: 'cancelled' }))
  })
  expect(await restart()).toEqual(['VOID'])
  await forgetReopening(reopen('VOID'))
  expect(await restart()).toEqual([])
})
