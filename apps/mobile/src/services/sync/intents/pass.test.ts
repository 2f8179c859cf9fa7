/*
 * Puts refused, clashing and duplicate rows into a local database, runs settleConflicts over them,
 * and checks what is left in the tables. Rows are stored or sold first, then a conflict is built
 * that names them, and the settle helper runs one push pass. The checks read raw rows, the list of
 * unsent rows, the refetch list and the discarded work, because the result alone doesn't show what
 * was kept or lost. Several tests store a bystander row that must come through untouched. The
 * database is shared by the helpers and replaced before each test.
 */
import { buildRejectedMutationConflict, type SyncConflict } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { hasUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { TableName } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { readDiscardedWork } from '../discardedWork'
import { readRefetchList } from '../mutations/refetchList'
import {
  openTestShop,
  sell,
  settleOrders,
  TENANT,
  unsentRows,
  voidOrder,
} from '../orders/testOrders'
import { addVersion, versionsOf } from '../orders/testVersions'
import { buildConflictKey } from './group/records'
import { settleConflicts } from './pass'
import { onMergedRow } from './repair/mergedRows'

/**
 * Spread into the stored rows, so that they belong to the same tenant as the server's record in
 * samePhone.
 */
const ofTenant = { tenant_id: TENANT, shop_id: 'shop' }
/**
 * The server's remark is null here, which leaves room for the remark of this device. Tests that
 * need another answer spread this and replace serverRecord.
 */
const samePhone = {
  type: 'unique_constraint_merge',
  table: 'customers',
  localId: 'here',
  serverRecord: { id: 'there', tenantId: TENANT, name: '王', phone: '138', remark: null },
} as const satisfies SyncConflict

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/**
 * With openBefore left empty no conflict counts as returning, so the purge of tied documents is
 * never reached. What is resolved then comes from the repairs or from the scoped cleanup after
 * them.
 */
async function settle(conflicts: readonly SyncConflict[], openBefore: readonly string[] = []) {
  return settleConflicts(database, { conflicts, phase: 'push', openBefore: new Set(openBefore) })
}

/**
 * The code is the same for every refusal, so the tests differ by table, row and operation. Without
 * a serverRecord the repair isn't told the values to go back to.
 */
function refuse(
  table: string,
  recordId: string,
  operation: 'create' | 'update' | 'delete',
  serverRecord?: Readonly<Record<string, unknown>>,
): SyncConflict {
  const code = 'E_SYNC_PERMISSION_DENIED'
  return buildRejectedMutationConflict({ table, recordId, operation, code, serverRecord })
}

/**
 * Gives the raw row, so that _status and _changed can be compared along with the columns. A row
 * that is gone gives undefined.
 */
async function rowOf(table: TableName, id: string): Promise<unknown> {
  return (await findOptionalById(database.get(table), id))?._raw
}

describe('a document', () => {
  // Looks up the version in force, and throws when there is none, so that a broken setup doesn't
  // pass for a result of the pass.
  async function headOf(billNo: string) {
    const [head] = await recordsOf(database, 'sales_orders')
      .query(Q.where('bill_no', billNo), Q.where('is_latest', true))
      .fetch()
    if (!head) throw new Error(`${billNo} has no version in force`)
    return head
  }

  // The record id is read from the head at the time of the call. Local changes and voidings have
  // to be made before it, or the conflict names an older version.
  async function clash(
    type: 'causality_conflict' | 'init_conflict',
    billNo: string,
    status = 'completed',
  ): Promise<SyncConflict> {
    return {
      type,
      table: 'sales_orders',
      entityType: 'order',
      entityKey: { field: 'bill_no', value: billNo },
      recordId: (await headOf(billNo)).id,
      serverHead: { tenantId: TENANT, billNo, status },
    }
  }

  // Version 1 is known to the server and version 2 was added here. After the pass only version 1
  // is left, and it is in force again.
  it.each(['completed', 'cancelled'])(
    'that became %s elsewhere loses what was changed here, and no other does',
    async (status) => {
      await sell(database, 'SO1', 'server')
      await addVersion(database, 'SO1', { remark: 'changed' })
      await sell(database, 'SO2')
      // Taken before the pass and compared with the whole list after it. That proves two things at
      // once: SO1 has nothing left to send, and SO2 has lost nothing.
      const others = (await unsentRows(database)).filter((row) => row.includes('SO2'))

      const result = await settle([await clash('causality_conflict', 'SO1', status)])
      expect(result).toMatchObject({ resolved: 1, errors: [], remainingConflicts: [] })
      // The next step is asked for only when at least one conflict was handled; otherwise it would
      // be 'done'.
      expect(result.nextStep.kind).toBe('retryFullSync')
      expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
      expect(await unsentRows(database)).toEqual(others)
    },
  )

  // The order is voided before the conflict is built, so the conflict names the voided head. An
  // empty list of unsent rows means that the voiding made here isn't sent on top of the server's.
  it('voided here and elsewhere is voided once', async () => {
    await sell(database, 'SO1', 'server')
    await voidOrder(database, 'SO1')
    const conflict = await clash('causality_conflict', 'SO1', 'cancelled')
    expect(await settle([conflict])).toMatchObject({ resolved: 1, errors: [] })
    expect(await unsentRows(database)).toEqual([])
  })

  // The order falls back to the one version that the server has, while the allocation of REC1
  // stays among the unsent rows and still goes out.
  it('paid here and changed elsewhere keeps its payment, to be counted anew', async () => {
    await sell(database, 'SO1', 'server')
    await settleOrders(database, 'REC1', ['SO1'])
    expect(await settle([await clash('causality_conflict', 'SO1')])).toMatchObject({ resolved: 1 })
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
    expect(await unsentRows(database)).toContain('settlement_allocations SO1')
  })

  // The unsent rows are noted under the old number and compared after SO1 is replaced by the new
  // one in their texts. Equal lists mean that no row was lost, added or left under the old number.
  it('whose number is taken is kept under another, with its goods and money', async () => {
    await sell(database, 'SO1')
    const rows = await unsentRows(database)
    const conflict = await clash('init_conflict', 'SO1')
    // Read before the pass, because afterwards the order can't be found by SO1. The row keeps its
    // id through the renumbering.
    const { id } = await headOf('SO1')
    expect(await settle([conflict])).toMatchObject({ resolved: 1, errors: [] })
    const kept = await recordsOf(database, 'sales_orders').find(id)
    expect(kept.billNo).not.toBe('SO1')
    const renamed = rows.map((row) => row.replace('SO1', kept.billNo))
    expect(await unsentRows(database)).toEqual(renamed)
  })

  // The conflict names the receipt alone. That nothing unsent is left shows that the rows
  // settleOrders tied to it went as well, and the head in force reads 40 without that payment.
  it('loses a refused receipt together with what it had paid', async () => {
    await sell(database, 'SO1', 'server')
    await settleOrders(database, 'REC1', ['SO1'])
    const [receipt] = await recordsOf(database, 'receipts')
      .query(Q.where('_status', 'created'))
      .fetch()
    const refused = refuse('receipts', receipt?.id ?? '', 'create')
    expect(await settle([refused])).toMatchObject({ resolved: 1, errors: [] })
    expect(await unsentRows(database)).toEqual([])
    expect((await headOf('SO1')).paidAmount).toBe(40)
  })

  // Both conflicts are made so that their own repair fails. The first pass must leave them open
  // and the order untouched; the second gets their keys as openBefore and gives up the rows.
  it("is given up only when its conflict comes up again and can't be settled", async () => {
    await sell(database, 'SO1')
    await storeRows(database, { customers: [{ ...ofTenant, id: 'here' }] })
    const unreadable = { ...samePhone, serverRecord: {} }
    // The record id names no stored row, while the bill number still names SO1. The customer's
    // conflict has an empty server record to merge with.
    const conflicts = [{ ...(await clash('init_conflict', 'SO1')), recordId: 'gone' }, unreadable]
    const first = await settle(conflicts)
    expect(first).toMatchObject({ resolved: 0, remainingConflicts: conflicts })
    expect(await versionsOf(database, 'SO1')).toEqual(['1 created *'])

    // The keys must be built by buildConflictKey, since the pass compares them with the keys of
    // its intents. One known key is enough for an intent to count as returning.
    const again = await settle(conflicts, first.remainingConflicts.map(buildConflictKey))
    expect(again).toMatchObject({ resolved: 2, remainingConflicts: [] })
    expect(await unsentRows(database)).toEqual([])
    expect(await rowOf('customers', 'here')).toBeUndefined()
  })
})

describe('a customer', () => {
  // Three flows name the id 'here': one unsent, one already sent, and one of a supplier. The first
  // two follow the customer, while the third means a partner of another kind and has to stay.
  it('entered on two devices becomes one, with the debts of both', async () => {
    const merged: unknown[] = []
    const stopListening = onMergedRow((row) => merged.push(row))
    const ofCustomer = { ...ofTenant, partner_type: 'customer', partner_id: 'here', amount: 5 }
    const sent = { id: 'sent', _status: 'synced', _changed: '' } as const
    await storeRows(database, {
      customers: [{ ...ofTenant, id: 'here', name: '王姐', phone: '138', remark: 'likes red' }],
      sales_orders: [{ ...ofTenant, id: 'order', customer_id: 'here' }],
      partner_ar_flows: [
        { ...ofCustomer, id: 'flow' },
        { ...ofCustomer, ...sent },
        { ...ofCustomer, id: 'supplier', partner_type: 'supplier' },
      ],
    })
    expect(await settle([samePhone])).toMatchObject({ resolved: 1, errors: [] })
    // Listeners are held for the whole module, so one that isn't taken out would go on collecting
    // the merges of later tests.
    stopListening()

    expect(await rowOf('customers', 'here')).toBeUndefined()
    // The server's name wins over '王姐', and the remark is filled in because the server had null.
    // Only the remark is listed in _changed, so nothing else of the row counts as changed here.
    const filledIn = { name: '王', remark: 'likes red', _status: 'updated', _changed: 'remark' }
    expect(await rowOf('customers', 'there')).toMatchObject(filledIn)
    expect(await rowOf('sales_orders', 'order')).toMatchObject({ customer_id: 'there' })
    expect(await rowOf('partner_ar_flows', 'flow')).toMatchObject({ partner_id: 'there' })
    // A flow that was already sent is pointed at the other customer without becoming a change to
    // push.
    const unchanged = { partner_id: 'there', _status: 'synced' }
    expect(await rowOf('partner_ar_flows', 'sent')).toMatchObject(unchanged)
    expect(await rowOf('partner_ar_flows', 'supplier')).toMatchObject({ partner_id: 'here' })
    expect(merged).toEqual([{ table: 'customers', localId: 'here', serverId: 'there' }])
  })

  // The stored copy of 'there' has an empty remark, but the server's record already says 'VIP'.
  // Going by the stored copy would fill in 'likes red' and push it over the newer remark, so the
  // row must stay synced with nothing changed.
  it('entered twice keeps the remark that others have written since', async () => {
    const sent = { _status: 'synced', _changed: '' } as const
    await storeRows(database, {
      customers: [
        { ...ofTenant, id: 'here', phone: '138', remark: 'likes red' },
        { ...ofTenant, ...sent, id: 'there', phone: '', remark: '' },
      ],
    })
    const serverRecord = { ...samePhone.serverRecord, remark: 'VIP' }
    expect(await settle([{ ...samePhone, serverRecord }])).toMatchObject({ resolved: 1 })
    expect(await rowOf('customers', 'there')).toMatchObject(sent)
  })

  // The conflict is the same as in the merge above, but the row is 'updated' and not 'created', so
  // the server has it as a customer of its own. The edit is settled without a merge, and the order
  // goes on naming 'here'.
  it('known to the server who took a phone in use stays another customer', async () => {
    const edited = { phone: '138', _status: 'updated', _changed: 'phone' } as const
    await storeRows(database, {
      customers: [{ ...ofTenant, id: 'here', name: '李', ...edited }],
      sales_orders: [{ ...ofTenant, id: 'order', customer_id: 'here' }],
    })
    expect(await settle([samePhone])).toMatchObject({ resolved: 1 })
    expect(await rowOf('customers', 'here')).toMatchObject({ name: '李', _status: 'synced' })
    expect(await rowOf('sales_orders', 'order')).toMatchObject({ customer_id: 'here' })
  })

  // The refusal brings the server's record, so the name can be put back at once, without waiting
  // for a pull.
  it("shows the server's name again when the change is refused", async () => {
    const edited = { _status: 'updated', _changed: 'name' } as const
    await storeRows(database, { customers: [{ ...ofTenant, id: 'here', name: 'X', ...edited }] })
    const refused = refuse('customers', 'here', 'update', { id: 'here', name: '王' })
    expect(await settle([refused])).toMatchObject({ resolved: 1 })
    const restored = { name: '王', _status: 'synced', _changed: '' }
    expect(await rowOf('customers', 'here')).toMatchObject(restored)
  })
})

// Two conflicts are resolved, yet the user gets one message: the log entry isn't reported by
// itself. The flow has no name of its own, so the message takes the customer's through partner_id.
it('a refused correction of an opening balance goes with its log entry, and its user reads why', async () => {
  const reference_type = 'opening_balance_correction'
  const resource = { resource_type: 'opening_balance_adjustment', resource_id: 'flow' }
  await storeRows(database, {
    customers: [{ ...ofTenant, id: 'wang', name: '王姐', _status: 'synced' }],
    partner_ar_flows: [{ ...ofTenant, id: 'flow', reference_type, partner_id: 'wang' }],
    operation_logs: [{ ...ofTenant, id: 'log', ...resource }],
  })
  const refused = [
    refuse('partner_ar_flows', 'flow', 'create'),
    refuse('operation_logs', 'log', 'create'),
  ]
  expect(await settle(refused)).toMatchObject({ resolved: 2, errors: [] })
  expect(await unsentRows(database)).toEqual([])
  expect(await readDiscardedWork(database)).toEqual([
    {
      what: 'change',
      table: 'partner_ar_flows',
      name: '王姐',
      reason: { code: 'E_SYNC_PERMISSION_DENIED' },
    },
  ])
})

it('a row whose deletion is refused comes back with the next pull', async () => {
  const sent = { ...ofTenant, _status: 'synced', _changed: '' } as const
  await storeRows(database, { products: [{ ...sent, id: 'row', business_id: 'shirt' }] })
  // WatermelonDB allows this only inside a write. The row is kept as deleted until it is pushed,
  // which is the state that the refusal meets.
  await database.write(async () => (await database.get('products').find('row')).markAsDeleted())
  expect(await settle([refuse('products', 'row', 'delete')])).toMatchObject({ resolved: 1 })
  expect(await hasUnsentChanges(database)).toBe(false)
  // Products are listed by business_id, so the list holds 'shirt' and not the row's id.
  expect(await readRefetchList(database)).toEqual({ products: ['shirt'] })
})

// The order line names the product by business id, so it has to change from 'ours' to 'theirs'.
// Otherwise it would point at a product that is no longer stored.
it('a product created on two devices becomes one, and what was sold of it here is sold of that', async () => {
  const shirt = { ...ofTenant, code: 'A1', is_latest: true }
  await storeRows(database, {
    products: [{ ...shirt, id: 'here', business_id: 'ours' }],
    sales_order_details: [{ ...ofTenant, id: 'line', product_business_id: 'ours' }],
  })
  const sameCode: SyncConflict = {
    type: 'identity_conflict',
    table: 'products',
    entityType: 'product',
    entityKey: { field: 'business_id', value: 'theirs' },
    recordId: 'here',
    conflictField: 'code',
    conflictValue: 'A1',
    localBusinessId: 'ours',
    canonicalBusinessId: 'theirs',
    serverRecord: { ...shirt, id: 'there', business_id: 'theirs' },
  }
  expect(await settle([sameCode])).toMatchObject({ resolved: 1, errors: [] })
  expect(await database.get('products').query().fetchIds()).toEqual(['there'])
  expect(await rowOf('sales_order_details', 'line')).toMatchObject({
    product_business_id: 'theirs',
  })
})

// No server record comes with this refusal, so the old price isn't known here. The row is marked
// as synced and 'shirt' is put down to be fetched again. The SKU hangs on the same product but was
// not refused, and stays 'created'.
it('a refused price goes, and the new SKU of the same product stays to be sold', async () => {
  const shirt = { business_id: 'shirt', retail_price: 1, is_latest: true }
  const edited = { _status: 'updated', _changed: 'retail_price' } as const
  const sku = { ...ofTenant, id: 'red', business_id: 'red', product_business_id: 'shirt' }
  await storeRows(database, {
    products: [{ ...ofTenant, ...shirt, ...edited, id: 'row' }],
    product_skus: [{ ...sku, is_latest: true }],
  })
  expect(await settle([refuse('products', 'row', 'update')])).toMatchObject({ resolved: 1 })
  expect(await rowOf('products', 'row')).toMatchObject({ _status: 'synced' })
  expect(await readRefetchList(database)).toEqual({ products: ['shirt'] })
  expect(await rowOf('product_skus', 'red')).toMatchObject({ _status: 'created' })
})

// Only the SKU is refused, yet the product, which is just as new, goes with it, and so does the
// movement that names them both. The coat is unsent too, but has no tie to the SKU and stays.
it('a refused new product goes with its SKUs and opening stock', async () => {
  const ofShirt = { ...ofTenant, product_business_id: 'shirt' }
  await storeRows(database, {
    products: [
      { ...ofTenant, id: 'row', business_id: 'shirt', is_latest: true },
      { ...ofTenant, id: 'coat', business_id: 'coat', is_latest: true },
    ],
    product_skus: [{ ...ofShirt, id: 'red', business_id: 'red', is_latest: true }],
    stock_movements: [{ ...ofTenant, id: 'stock', sku_business_id: 'red', reference_no: 'shirt' }],
  })
  expect(await settle([refuse('product_skus', 'red', 'create')])).toMatchObject({ resolved: 1 })
  expect(await rowOf('products', 'row')).toBeUndefined()
  expect(await rowOf('product_skus', 'red')).toBeUndefined()
  expect(await rowOf('stock_movements', 'stock')).toBeUndefined()
  expect(await rowOf('products', 'coat')).toBeDefined()
})
