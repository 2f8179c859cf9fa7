/*
 * Runs repairs against a real test database and looks at the rows as they are stored afterwards.
 * Most tests build a partial plan around the order or the customer, commit it through the sync
 * writer and compare raw columns, among them the two that decide what is still to be pushed. The
 * others cover a run of several commits, which can be stopped and which carries hints for a stock
 * recount, and the check made before a supplier's link is written.
 */
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import type { SkuInventoryBalance } from '../../../database/models'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { createProjectionService } from '../../../database/projections/engine/service'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { applyDbMutationPlan } from './commit'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from './plan'
import { applyServerRecordToRaw } from './rawFields'
import { assertProductSkuSupplierParentIntegrityPreflight } from './supplierLinkCheck'
import { recordSyncMutationWidenHints, runSyncMutationRun, runSyncMutationWrite } from './writer'

const shop = { tenant_id: 't', shop_id: 's' }
/**
 * Also spread into expected rows, where it asserts that nothing is left to push.
 */
const synced = { _status: 'synced', _changed: '' } as const

let database: Database
let order: Model
let customer: Model
beforeEach(async () => {
  database = await openTestDatabase()
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  await storeRows(database, {
    sales_orders: [{ ...shop, ...synced, id: 'order', bill_no: 'SO1', remark: 'old' }],
    customers: [{ tenant_id: 't', ...synced, id: 'wang', name: '王' }],
  })
  order = await database.get('sales_orders').find('order')
  customer = await database.get('customers').find('wang')
})

/**
 * Lets a test name only the lists it cares about; the empty plan supplies the two required ones.
 */
function apply(plan: Partial<DbMutationPlan>): Promise<void> {
  return runSyncMutationWrite(database, () =>
    applyDbMutationPlan(database, { ...emptyDbMutationPlan(), ...plan }),
  )
}

/**
 * Reads the columns from the database instead of the model in memory, so booleans come back as 1
 * and a missing row as undefined.
 */
async function storedRow(table: string, id: string): Promise<unknown> {
  const [row] = await database.get(table).query(Q.where('id', id)).unsafeFetchRaw()
  return row
}

describe('a repair', () => {
  // The plans are functions because order is assigned only in beforeEach, after this table has
  // been evaluated.
  it.each<{ change: string; plan: () => Partial<DbMutationPlan>; row: object }>([
    {
      change: 'will be pushed',
      plan: () => ({ fieldUpdates: [{ record: order, assignments: { remark: 'new' } }] }),
      row: { remark: 'new', _status: 'updated', _changed: 'remark' },
    },
    {
      change: 'stays unknown to the server',
      plan: () => ({
        invisibleFieldUpdates: [{ record: order, assignments: { billDate: new Date(7) } }],
      }),
      row: { bill_date: 7, ...synced },
    },
    {
      change: 'takes the last value and leaves nothing to push',
      // The two entries merge into one update with remark "last" and isDeleted true. The restore
      // is written after the fields, so it clears the marks that they have just set.
      plan: () => ({
        fieldUpdates: [
          { record: order, assignments: { remark: 'first', isDeleted: true } },
          { record: order, assignments: { remark: 'last' } },
        ],
        syncStatusRestores: [{ record: order, isLatest: true }],
      }),
      row: { remark: 'last', is_deleted: 1, is_latest: 1, ...synced },
    },
  ])('$change', async ({ plan, row }) => {
    await apply(plan())
    expect(await storedRow('sales_orders', 'order')).toMatchObject(row)
  })

  it('of a row without versions writes none', async () => {
    // The customers table has no is_latest column, so the flag is passed over and only the status
    // is restored.
    await apply({ syncStatusRestores: [{ record: customer, isLatest: true }] })
    expect(await storedRow('customers', 'wang')).toMatchObject({ name: '王', ...synced })
  })

  it('replaces a row in one step: when its successor is refused, the row is still there', async () => {
    const successor = { ...shop, ...synced, id: 'order', bill_no: 'SO1', remark: 'merged' }
    const collection = database.get('sales_orders')
    const replace = (raws: readonly object[]) =>
      apply({ destroyRecords: [order], restoreRaws: raws.map((raw) => ({ collection, raw })) })

    // Both raws carry the id of the destroyed row, so the second create breaks uniqueness. As
    // everything is one batch, the removal is undone with it.
    await expect(replace([successor, successor])).rejects.toThrow('UNIQUE')
    expect(await storedRow('sales_orders', 'order')).toMatchObject({ remark: 'old' })
    // The same record is destroyed again here, so the failed attempt must not have left it marked
    // as prepared.
    await replace([successor])
    expect(await storedRow('sales_orders', 'order')).toMatchObject({ remark: 'merged' })
  })

  // The removal comes twice with a restore of the same row in between. Merging keeps one removal
  // by table and id, and preparing the updates leaves out the destroyed row.
  it('merged from plans that overlap removes a row once and changes it no more', async () => {
    const destroy = { ...emptyDbMutationPlan(), destroyRecords: [order] }
    const change = {
      ...emptyDbMutationPlan(),
      syncStatusRestores: [{ record: order }, { record: customer }],
    }
    await apply(mergeDbMutationPlans(emptyDbMutationPlan(), destroy, change, destroy))
    expect(await storedRow('sales_orders', 'order')).toBeUndefined()
  })

  it("takes the server's values, but neither its identity nor fields that it doesn't know", async () => {
    await runSyncMutationWrite(database, async () => {
      // Only billDate and remark are columns of the schema; id, _status and rank are not and are
      // dropped. The status still ends as updated, since writing the columns marks the row as
      // changed.
      const server = { id: 'x', _status: 'created', billDate: new Date(9), remark: 'new', rank: 1 }
      await database.batch(order.prepareUpdate(() => applyServerRecordToRaw(order, server)))
    })
    const row = { id: 'order', bill_date: 9, remark: 'new', _status: 'updated' }
    expect(await storedRow('sales_orders', 'order')).toMatchObject(row)
  })

  it('that breaks off leaves its records as they are stored, ready for the next', async () => {
    const broken = runSyncMutationWrite(database, async () => {
      // Prepared but never handed to a batch. WatermelonDB refuses to prepare a record that still
      // has a pending operation, so the next repair works only if the broken one was cleaned up.
      order.prepareDestroyPermanently()
      throw new Error('planner failed')
    })
    await expect(broken).rejects.toThrow('planner failed')
    await apply({ fieldUpdates: [{ record: order, assignments: { remark: 'new' } }] })
    expect(await storedRow('sales_orders', 'order')).toMatchObject({ remark: 'new' })
  })
})

describe('a run of repairs', () => {
  it('writes nothing once it was stopped', async () => {
    const stopped = runSyncMutationRun(
      database,
      () => apply({ destroyRecords: [order] }),
      () => {
        throw new Error('signed out')
      },
    )
    await expect(stopped).rejects.toThrow('signed out')
    expect(await storedRow('sales_orders', 'order')).toBeDefined()
  })

  it('has the stock of merged SKUs counted anew with its next commit, once', async () => {
    const live = { tenant_id: 't', is_latest: true }
    await storeRows(database, {
      products: [{ ...live, business_id: 'shirt' }],
      product_skus: [{ ...live, business_id: 'red', product_business_id: 'shirt' }],
      stock_movements: [{ ...shop, sku_business_id: 'red', quantity: 5, type: 'purchase' }],
    })
    // Builds the balance from the movement of 5, so that there is a row to fetch and damage below.
    await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant('t')
    const [balance] = await database
      .get<SkuInventoryBalance>('sku_inventory_balances')
      .query()
      .fetch()
    // Puts a wrong quantity straight into the balance, past the repair writer, so that a recount
    // shows as a return from 99 to 5.
    const damage = () =>
      database.write(async () => {
        await balance?.update((row) => Object.assign(row, { quantity: 99 }))
      })

    await runSyncMutationRun(database, async () => {
      await damage()
      // The hint waits for the next commit. It also names a SKU that has no row, which must not
      // disturb the recount of the other.
      recordSyncMutationWidenHints(database, { tenantId: 't', skuBusinessIds: ['red', 'gone'] })
      // The plan touches only the order, so the corrected stock comes from the hint and not from
      // the plan.
      await apply({ syncStatusRestores: [{ record: order }] })
      expect(balance?.quantity).toBe(5)
      await damage()
      await apply({ syncStatusRestores: [{ record: order }] })
      // The first commit used the hint up, so the second leaves the damage in place.
      expect(balance?.quantity).toBe(99)
    })
  })
})

it("a supplier's link is written only between a product, its own SKU and a known supplier", async () => {
  const live = { tenant_id: 't', is_latest: true }
  await storeRows(database, {
    products: ['shirt', 'coat'].map((business_id) => ({ ...live, business_id })),
    product_skus: [{ ...live, business_id: 'red', product_business_id: 'shirt' }],
    suppliers: [{ id: 'li', tenant_id: 't' }],
  })
  // A valid link that each check changes in one respect. The blanks around the SKU's id belong to
  // the test: the link must still be accepted.
  const link = {
    tenantId: 't',
    productBusinessId: 'shirt',
    skuBusinessId: ' red ',
    supplierId: 'li',
  }
  const check = (change: object) =>
    assertProductSkuSupplierParentIntegrityPreflight(database, { ...link, ...change })

  await check({})
  // A link marked as deleted passes although its supplier is unknown.
  await check({ supplierId: 'gone', isDeleted: true })
  const refused = '数据不符合同步提交要求，未写入本地数据库：'
  // The coat exists, but the SKU belongs to the shirt. The text after the common prefix shows
  // which condition refused the link.
  await expect(check({ productBusinessId: 'coat' })).rejects.toThrow(`${refused}SKU`)
  await expect(check({ supplierId: 'gone' })).rejects.toThrow(`${refused}Supplier not found`)
  // A tenant id of blanks counts as missing.
  await expect(check({ tenantId: ' ' })).rejects.toThrow(`${refused}Missing tenantId`)
})
