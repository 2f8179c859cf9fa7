/*
 * Checks what becomes of a local SKU when a pull brings the same business_id under another id.
 * Each case stores one local row and pulls one or more rows over it; the plan from
 * planProductHeadConvergence is then applied for real. What counts is three things together: the
 * rows left in the database, the pulled rows still to be stored, and the ids that were replaced.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { applyDbMutationPlan } from '../mutations/commit'
import { runSyncMutationWrite } from '../mutations/writer'
import { openTestShop, TENANT } from '../orders/testOrders'
import { collectLocalProductHeads } from '../products/heads'
import { planProductHeadConvergence } from './heads'

const HEAD = { tenant_id: TENANT, business_id: 'red', is_latest: true, is_deleted: false }
/**
 * It shares the business_id "red" with the local row, which is what makes them one SKU despite
 * their ids.
 */
const SERVER = { ...HEAD, id: 'server', sku: 'A1__红__M', retail_price: 80, product_id: 'shirt' }

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/** Pulls the rows over one local row; answers what is left of the SKU here and what else is to be stored. */
async function pullOver(local: Partial<StoredRow<'product_skus'>>, ...incoming: readonly object[]) {
  await storeRows(database, { product_skus: [{ ...HEAD, id: 'own', ...local }] })
  const collection = database.get('product_skus')
  // The local heads are collected after the row is stored and before planning, since the plan is
  // made from them.
  const localGroups = await collectLocalProductHeads(database, 'product_skus', TENANT, ['red'])
  // Pulled rows are told apart by identity in consumedRecords, so the plan and the filter below
  // must see these same copies.
  const pulled = incoming.map((row) => ({ ...row }))
  const { plan, consumedRecords, idReplacements } = planProductHeadConvergence({
    incoming: pulled,
    localGroups,
    collection,
  })
  await runSyncMutationWrite(database, () => applyDbMutationPlan(database, plan))
  const left = await collection.query().fetch()
  return {
    left: left.map(({ _raw }) => _raw),
    toStore: pulled.filter((row) => !consumedRecords.has(row)),
    replaced: [...idReplacements],
  }
}

describe("a SKU that the server has under another row's id", () => {
  // Pairs of the id that is given up and the one that takes its place.
  const replaced = [['own', 'server']]

  it('gives way to it', async () => {
    // The pull brings the row twice, at 70 and then at 80. Only the later one is left to store.
    const older = { ...SERVER, retail_price: 70 }
    const answer = await pullOver({ _status: 'synced' }, older, SERVER)
    expect(answer).toEqual({ left: [], toStore: [SERVER], replaced })
  })

  it('hands over the price that was changed here, and nothing else', async () => {
    // The sku differs too but isn't listed in _changed, so it is no edit. Of the three listed
    // columns only the price is carried over: 90 replaces 80, while product_id and is_pack_price
    // follow the server.
    const edit = { retail_price: 90, sku: 'old', product_id: 'old', is_pack_price: true }
    const _changed = 'retail_price,product_id,is_pack_price'
    const answer = await pullOver({ ...edit, _status: 'updated', _changed }, SERVER)
    // The pulled row is already merged into what the plan writes, so storing it again would
    // overwrite the price.
    expect(answer).toMatchObject({ toStore: [], replaced })
    expect(answer.left).toEqual([
      expect.objectContaining({
        ...SERVER,
        retail_price: 90,
        is_pack_price: false,
        _status: 'updated',
        _changed: 'retail_price',
      }),
    ])
  })

  it('has nothing left to send when the server knows all of it', async () => {
    // Even a row marked as created ends up synced if its values match those of the server.
    const { left } = await pullOver({ ...SERVER, id: 'own', _status: 'created' }, SERVER)
    expect(left).toEqual([expect.objectContaining({ ...SERVER, _status: 'synced', _changed: '' })])
  })

  it('goes with it, changed or not, and the removed one is remembered', async () => {
    const edit = { _status: 'updated', _changed: 'retail_price', retail_price: 90 } as const
    const removed = { ...SERVER, is_deleted: true }
    const answer = await pullOver(edit, removed)
    // No id is replaced, because no living row takes over; the deleted row itself is still stored.
    expect(answer).toEqual({ left: [], toStore: [removed], replaced: [] })
  })
})

it('a SKU with the same id is left to the page', async () => {
  // The ids agree, so there is nothing to converge: the local row stays and the pulled one isn't
  // consumed.
  const { left, toStore } = await pullOver({ id: 'server', _status: 'updated' }, SERVER)
  expect([left.length, toStore]).toEqual([1, [SERVER]])
})
