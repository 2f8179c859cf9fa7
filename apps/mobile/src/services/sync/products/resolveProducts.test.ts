/*
 * Settles hand-built conflicts against a test database and compares the rows that are left with
 * what a shop would expect to find. The tests store what this device holds, pass conflicts to
 * resolveProductConflicts and read chosen columns back as sorted strings. They cover merges of
 * things entered twice, changes of another device, and conflicts that stay open. In the merges,
 * ids that begin with a- belong to the server and those with b- to this device. The database is
 * opened anew for each test, but the registered carts are shared by the module and have to be
 * cleared.
 */
import type { CausalityConflict, IdentityConflict, SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { createProjectionService } from '../../../database/projections/engine/service'
import type { StoredRow, TableName } from '../../../database/schema/tables'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { readDiscardedWork } from '../discardedWork'
import { buildConflictKey } from '../intents/group/records'
import type { IntentOutcome } from '../intents/outcome'
import { type CartLineIds, registerOpenCarts } from './openCarts'
import { resolveProductConflicts } from './resolveProducts'

/**
 * Rows stored with `head` alone have the status 'created', as the expectations below show: the
 * server has not accepted them yet. Adding `known` makes a row one that the server has.
 */
const head = { tenant_id: 't', is_latest: true, event_type: 'created' }
const known = { _status: 'synced', _changed: '' } as const

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
})
// The registration outlives a test; without this, the carts of one test would be called by the
// merges of the next.
afterEach(() => registerOpenCarts(undefined))

function settle(...conflicts: readonly SyncConflict[]): Promise<IntentOutcome> {
  return resolveProductConflicts(database, conflicts)
}

/** The values of some columns of every row, sorted. */
async function rowsOf<Table extends TableName>(
  table: Table,
  ...columns: readonly (keyof StoredRow<Table> & string)[]
): Promise<readonly string[]> {
  // A null shows as nothing and a number as its digits. Sorting is by text, so 'a-red -2 SO1'
  // comes before 'a-red 10 a-shirt'.
  const rows = await database.get(table).query().fetch()
  return rows.map((row) => columns.map((column) => row._getRaw(column)).join(' ')).sort()
}

/**
 * The fields given in `conflict` win over the defaults. Unless they name a mergeKind or another
 * conflictField, 'code' makes it a duplicate product code. No business ids are set by default, so
 * those left out are read from the local and server records.
 */
function twins(table: string, conflict: Partial<IdentityConflict>): IdentityConflict {
  return {
    type: 'identity_conflict',
    table,
    entityType: 'product',
    entityKey: { field: 'business_id', value: 'a-shirt' },
    recordId: 'b-row',
    conflictField: 'code',
    conflictValue: 'X1',
    serverRecord: {},
    ...conflict,
  }
}

describe('a product entered on two devices', () => {
  // The SKU a-red has the same code as b-red, so these two are twins. The deleted a-old has the
  // code of b-green, but deleted heads are left out of the matching, so b-green must survive as a
  // SKU of its own.
  const serverRecord = {
    id: 'a-row',
    tenantId: 't',
    businessId: 'a-shirt',
    code: 'X1',
    retailPrice: 99,
    status: 'active',
    isLatest: true,
    skuHeads: [
      skuHead('a-red', 'X1__红__M'),
      { ...skuHead('a-old', 'X1__绿__M'), isDeleted: true },
    ],
    supplierHeads: [supplierHead('a-li', 'li')],
    skuSupplierHeads: [{ ...supplierHead('a-red-li', 'li'), skuBusinessId: 'a-red' }],
  }
  const sameCode = twins('products', {
    localBusinessId: 'b-shirt',
    canonicalBusinessId: 'a-shirt',
    serverRecord,
  })

  // Each table holds something that both sides have and something that only this device has: b-red
  // against b-blue, supplier li against wu. The price b-red-li can be matched with a-red-li only
  // after b-red has been mapped to a-red, because its key is made of SKU and supplier.
  beforeEach(async () => {
    const part = { ...head, product_business_id: 'b-shirt' }
    // Opening stock names the product in reference_no, so a merge has to rewrite that column here,
    // but must leave the order number SO1 of the sale alone.
    const opening = { reference_type: 'product_init', reference_no: 'b-shirt', type: 'init' }
    // The line has a colour name of its own, 大红, which differs from the 红 in the SKU's code and
    // has to stay as it was sold.
    const line = { ...part, sku_business_id: 'b-red', color_name: '大红' }
    await storeRows(database, {
      products: [{ ...head, id: 'b-row', business_id: 'b-shirt', code: 'X1', retail_price: 88 }],
      product_skus: [
        { ...part, business_id: 'b-red', sku: 'X1__红__M', product_id: 'b-row' },
        { ...part, business_id: 'b-blue', sku: 'X1__蓝__M', product_id: 'b-row' },
        { ...part, business_id: 'b-green', sku: 'X1__绿__M', product_id: 'b-row' },
      ],
      product_suppliers: [
        { ...part, business_id: 'b-li', supplier_id: 'li' },
        { ...part, business_id: 'b-wu', supplier_id: 'wu' },
      ],
      product_sku_suppliers: [
        { ...part, business_id: 'b-red-li', sku_business_id: 'b-red', supplier_id: 'li' },
        { ...part, business_id: 'b-red-wu', sku_business_id: 'b-red', supplier_id: 'wu' },
      ],
      product_unit_conversions: [{ tenant_id: 't', product_business_id: 'b-shirt' }],
      sales_order_details: [line],
      stock_movements: [
        { ...opening, ...movement('b-red', 10) },
        { ...opening, ...movement('b-blue', 5) },
        { ...movement('b-red', -2), type: 'sale', reference_no: 'SO1' },
      ],
    })
  })

  it("is one, with this device's sale, stock and whatever only this device had of it", async () => {
    // The inventory projection is made ready before the merge, so the balances checked at the end
    // have to follow the change of ids.
    await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant('t')
    expect(await settle(sameCode)).toMatchObject({
      handledConflictKeys: [buildConflictKey(sameCode)],
    })

    // The server's row with its price of 99 takes the place of the local one with 88.
    expect(await rowsOf('products', 'id', 'retail_price', '_status')).toEqual(['a-row 99 synced'])
    // Both links to the product have to move, the business id and the row id. The SKUs that only
    // this device had keep the status 'created', so they are still to be sent.
    const sku = ['business_id', 'product_business_id', 'product_id', '_status'] as const
    expect(await rowsOf('product_skus', ...sku)).toEqual([
      'a-old a-shirt a-row synced',
      'a-red a-shirt a-row synced',
      'b-blue a-shirt a-row created',
      'b-green a-shirt a-row created',
    ])
    expect(await rowsOf('product_suppliers', 'business_id', 'product_business_id')).toEqual([
      'a-li a-shirt',
      'b-wu a-shirt',
    ])
    // The price for li gives way to the server's, while the one for wu keeps its own id and merely
    // changes its SKU.
    expect(await rowsOf('product_sku_suppliers', 'business_id', 'sku_business_id')).toEqual([
      'a-red-li a-red',
      'b-red-wu a-red',
    ])
    expect(await rowsOf('product_unit_conversions', 'product_business_id')).toEqual(['a-shirt'])
    const line = ['product_business_id', 'sku_business_id', 'color_name', '_status'] as const
    expect(await rowsOf('sales_order_details', ...line)).toEqual(['a-shirt a-red 大红 created'])
    expect(await rowsOf('stock_movements', 'sku_business_id', 'quantity', 'reference_no')).toEqual([
      'a-red -2 SO1',
      'a-red 10 a-shirt',
      'b-blue 5 a-shirt',
    ])
    // For a-red, 10 in opening stock less 2 sold leaves 8; with the 5 of b-blue the product's
    // total is 13.
    expect(await rowsOf('sku_inventory_balances', 'sku_business_id', 'quantity')).toEqual([
      'a-red 8',
      'b-blue 5',
    ])
    const totals = ['product_business_id', 'total_quantity'] as const
    expect(await rowsOf('product_inventory_balances', ...totals)).toEqual(['a-shirt 13'])
  })

  it("keeps the price that was changed here of the server's, for the next push", async () => {
    // Here the device already holds the server's product next to its own and has an unsent edit on
    // it. The merge must not put the server's 99 over the 120, and the status has to stay
    // 'updated' or the edit would not be sent.
    const changed = { _status: 'updated', _changed: 'retail_price' } as const
    await storeRows(database, {
      products: [{ ...head, ...changed, id: 'a-row', business_id: 'a-shirt', retail_price: 120 }],
    })
    await settle(sameCode)
    expect(await rowsOf('products', 'id', 'retail_price', '_status')).toEqual(['a-row 120 updated'])
  })

  it('is one in open carts too, once it is stored', async () => {
    let lines: readonly CartLineIds[] = [
      { productBusinessId: 'b-shirt', skuBusinessId: 'b-red' },
      { productBusinessId: 'b-shirt' },
      { productBusinessId: 'coat', skuBusinessId: 'grey' },
    ]
    // Kept for comparison by identity: the carts below build a new array on every call, so finding
    // this very array again proves that they were not called.
    const before = lines
    registerOpenCarts({
      replaceLineIds(idsOf) {
        lines = lines.map((line) => idsOf(line) ?? line)
      },
    })
    // The second SKU of the same id makes the batch fail.
    const skuHeads = [...serverRecord.skuHeads, { ...skuHead('a-red', ''), businessId: 'again' }]
    const refused = await settle({ ...sameCode, serverRecord: { ...serverRecord, skuHeads } })
    // The merge is all or nothing: after the failure the product and its sale are as they were,
    // the conflict does not count as handled, and the carts have not run ahead of the database.
    expect(refused).toMatchObject({ status: 'retryableFailure', handledConflictKeys: [] })
    expect(lines).toBe(before)
    expect(await rowsOf('products', 'id')).toEqual(['b-row'])
    expect(await rowsOf('sales_order_details', 'sku_business_id')).toEqual(['b-red'])

    // The same conflict with a sound server record now succeeds, since the failed attempt left
    // nothing half done.
    await settle(sameCode)
    expect(lines).toEqual([
      { productBusinessId: 'a-shirt', skuBusinessId: 'a-red' },
      { productBusinessId: 'a-shirt' },
      { productBusinessId: 'coat', skuBusinessId: 'grey' },
    ])
    // A line that has nothing to replace gets undefined as its answer and stays the same object.
    expect(lines[2]).toBe(before[2])
  })

  // The row id is the business id, which is how the failing batch above gets two SKUs with the row
  // id a-red. As function declarations these helpers are hoisted, so serverRecord can use them
  // further up.
  function skuHead(businessId: string, sku: string) {
    const parent = { productBusinessId: 'a-shirt', productId: 'a-row' }
    return { id: businessId, tenantId: 't', businessId, sku, ...parent, isLatest: true }
  }

  function supplierHead(businessId: string, supplierId: string) {
    const productBusinessId = 'a-shirt'
    return { id: businessId, tenantId: 't', businessId, productBusinessId, supplierId }
  }
})

it('a product that merely took a code in use stays a product of its own and loses the code', async () => {
  // The status 'updated' sets this apart from the merge above: the product is an edited one, not a
  // new entry, so its id and its sales must stay apart from a-shirt.
  const edited = { ...head, _status: 'updated' } as const
  const part = { product_business_id: 'b-shirt' }
  await storeRows(database, {
    products: [{ ...edited, id: 'b-row', business_id: 'b-shirt', code: 'X1', _changed: 'code' }],
    product_skus: [
      { ...edited, ...part, id: 'renamed', business_id: 'red', _changed: 'sku' },
      { ...edited, ...part, id: 'repriced', business_id: 'blue', _changed: 'cost_price' },
    ],
    sales_order_details: [{ ...head, ...part, sku_business_id: 'red' }],
  })
  const serverRecord = { id: 'a-row', tenant_id: 't', business_id: 'a-shirt', code: 'X1' }
  const report = await settle(twins('products', { localBusinessId: 'b-shirt', serverRecord }))
  expect(report.status).toBe('handled')
  expect(await rowsOf('products', 'id', '_status')).toEqual(['b-row synced'])
  // The edit of the SKU's code is given up along with the product's, but the cost price has
  // nothing to do with the code and still waits to be sent.
  expect(await rowsOf('product_skus', 'id', '_status')).toEqual([
    'renamed synced',
    'repriced updated',
  ])
  expect(await rowsOf('sales_order_details', 'product_business_id')).toEqual(['b-shirt'])
})

it('a colour and size entered twice is one SKU, sold and priced as before', async () => {
  const part = { ...head, product_business_id: 'shirt' }
  await storeRows(database, {
    products: [{ ...head, ...known, id: 'row', business_id: 'shirt' }],
    product_skus: [{ ...part, business_id: 'b-red', sku: 'X1__红__M' }],
    product_sku_suppliers: [{ ...part, business_id: 'price', sku_business_id: 'b-red' }],
    inventory_check_details: [{ ...part, sku_business_id: 'b-red' }],
    stock_movements: [
      { ...movement('b-red', 10), reference_type: 'product_init', reference_no: 'shirt' },
      movement('b-red', -1),
    ],
  })
  const serverRecord = { id: 'a-red', tenant_id: 't', business_id: 'a-red', sku: 'X1__红__M' }
  // The conflict itself names no business ids, so b-red is read from this record and a-red from
  // the server's.
  const localRecord = { id: 'b-row', business_id: 'b-red' }
  const conflict = { conflictField: 'sku', localRecord, serverRecord } as const
  await settle(twins('product_skus', conflict))
  expect(await rowsOf('products', 'id')).toEqual(['row'])
  expect(await rowsOf('product_skus', 'business_id', '_status')).toEqual(['a-red synced'])
  // This price has no twin on the server, so it is kept and moved to the SKU that stays.
  expect(await rowsOf('product_sku_suppliers', 'sku_business_id')).toEqual(['a-red'])
  expect(await rowsOf('inventory_check_details', 'sku_business_id')).toEqual(['a-red'])
  expect(await rowsOf('stock_movements', 'sku_business_id', 'quantity')).toEqual([
    'a-red -1',
    'a-red 10',
  ])
})

describe("another device's change of a SKU", () => {
  // The server's head has the row id 'other', yet the local row must keep the id 'row': a head is
  // found by its business id and changed in place.
  const changedElsewhere: CausalityConflict = {
    type: 'causality_conflict',
    table: 'product_skus',
    entityType: 'product',
    entityKey: { field: 'business_id', value: 'red' },
    recordId: 'row',
    serverHead: { id: 'other', tenant_id: 't', business_id: 'red', cost_price: 7, is_latest: true },
  }

  it.each<{ local: Partial<StoredRow<'product_skus'>>; rule: string }>([
    { rule: 'replaces an edit', local: { _status: 'updated', _changed: 'cost_price' } },
    { rule: 'fills a row that was never accepted', local: { _status: 'created', _changed: '' } },
  ])('$rule', async ({ local }) => {
    // The server's head has no created_at, so the 3 has to survive while the cost price goes from
    // 5 to 7.
    const row = { ...head, business_id: 'red', cost_price: 5, created_at: 3 }
    await storeRows(database, { product_skus: [{ ...row, id: 'row', ...local }] })
    await settle(changedElsewhere)
    const columns = ['id', 'cost_price', 'created_at', '_status', '_changed'] as const
    // The space at the end of the expected string stands before an empty _changed: no edit is left
    // to send.
    expect(await rowsOf('product_skus', ...columns)).toEqual(['row 7 3 synced '])
  })
})

it("another device's change of a product leaves the SKUs that were added and sold here", async () => {
  const part = { ...head, product_business_id: 'shirt' }
  const changed = { _status: 'updated', _changed: 'retail_price' } as const
  await storeRows(database, {
    products: [{ ...head, ...changed, id: 'row', business_id: 'shirt', code: 'X1' }],
    product_skus: [{ ...part, business_id: 'new', sku: 'X1__红__M' }],
    stock_movements: [{ ...movement('new', 5), reference_no: 'shirt' }],
  })
  // This head says nothing of SKUs or stock, and that must not be taken to mean that there are
  // none.
  await settle({
    type: 'causality_conflict',
    table: 'products',
    entityType: 'product',
    entityKey: { field: 'business_id', value: 'shirt' },
    recordId: 'row',
    serverHead: { id: 'row', tenant_id: 't', business_id: 'shirt', retail_price: 99 },
  })
  expect(await rowsOf('products', 'retail_price', '_status')).toEqual(['99 synced'])
  expect(await rowsOf('product_skus', 'business_id')).toEqual(['new'])
  expect(await rowsOf('stock_movements', 'quantity')).toEqual(['5'])
  // The lost price edit is noted for the user under X1, a code that only the local row has, as the
  // server's head carries none.
  expect(await readDiscardedWork(database)).toMatchObject([{ what: 'change', name: 'X1' }])
})

it('a conflict that is none of these counts as open, and the others are settled all the same', async () => {
  const price = { tenant_id: 't', supplier_id: 'li', sku_business_id: 'red' }
  await storeRows(database, { product_sku_suppliers: [{ ...head, ...price, business_id: 'b' }] })
  // The mergeKind is read before the conflictField, so this is a supplier price despite the
  // default 'code'.
  const samePrice = twins('product_sku_suppliers', {
    mergeKind: 'sku_supplier',
    localBusinessId: 'b',
    serverRecord: { ...price, id: 'a', business_id: 'a' },
  })
  const report = await settle(
    { ...samePrice, recordId: 'nameless', localBusinessId: 'a' },
    {
      type: 'orphan_conflict',
      table: 'products',
      entityType: 'product',
      entityKey: samePrice.entityKey,
      recordId: 'x',
      serverHead: null,
    },
    samePrice,
  )
  // Conflicts without a case are listed before any is settled, so the orphan's error comes first
  // although it was passed second.
  expect(report.errors).toEqual([
    'No repair of products settles orphan_conflict on products',
    '[SkuSupplierIdentityMerge] Missing canonical mapping: local=a canonical=a',
  ])
  expect(await rowsOf('product_sku_suppliers', 'business_id')).toEqual(['a'])
})

/**
 * A negative quantity takes stock away. Tenant and shop are the same throughout, so the movements
 * of one SKU add up to a single balance.
 */
function movement(sku: string, quantity: number) {
  return { tenant_id: 't', shop_id: 's', sku_business_id: sku, quantity, type: 'sale' }
}
