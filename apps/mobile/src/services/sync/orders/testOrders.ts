/** For tests: sells, buys, settles and voids on a device as the screens do. */

import { isSyncTable } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { createEventStore, type EventStore } from '../../../bookkeeping/eventStore'
import { salesOrderEvents } from '../../../bookkeeping/events'
import type { Entry } from '../../../bookkeeping/moneyRows'
import { preparePurchase } from '../../../bookkeeping/rows/purchase'
import { prepareSale } from '../../../bookkeeping/rows/sale'
import { cancelDocument } from '../../../bookkeeping/services/cancelDocument'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { writeDocument } from '../../../bookkeeping/services/writeDocument'
import type { MaterializedItem } from '../../../bookkeeping/submitLine'
import type { PreparedDocument } from '../../../database/queries/documentVersion'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { type Origin, SHOP, sellIn, shopOf } from './testRows'
import { headOf, type Order } from './testVersions'

/**
 * Drives the bookkeeping services on a test database, so that a test can write orders by bill
 * number and then ask what is left to push. Sales and purchases go through writeDocumentHere,
 * which hands their prepared rows to writeDocument, while settling and voiding call services of
 * their own. Clerk and shop come from shopOf, so they follow the shop that openTestShop registered
 * for the database. An order has to be written before it can be settled or voided.
 */
export const TENANT = SHOP.tenantId

export interface Goods {
  readonly productBusinessId: string
  readonly skuBusinessId: string
}

export interface SoldGoods extends Goods {
  readonly customerId: string
}

/** Of the shop that `openTestShop` opens. */
export const CUSTOMER_ID = '40000000-0000-4000-8000-000000000001'
const SHIRT: SoldGoods = {
  customerId: CUSTOMER_ID,
  productBusinessId: '50000000-0000-4000-8000-000000000001',
  skuBusinessId: '60000000-0000-4000-8000-000000000001',
}

export async function openTestShop(): Promise<Database> {
  const database = await openTestDatabase()
  sellIn(database, SHOP)
  // Stored as synced, so unsentRows doesn't list the customer among what a test wrote.
  const customer = {
    id: SHIRT.customerId,
    tenant_id: TENANT,
    name: '王姐',
    _status: 'synced' as const,
  }
  await storeRows(database, { customers: [customer] })
  return database
}

/** Two pieces sold for 100, of which 40 are paid at once. */
export function sell(
  database: Database,
  billNo: string,
  origin: Origin = 'here',
  { customerId: id = CUSTOMER_ID, ...goods }: Partial<SoldGoods> = {},
): Promise<void> {
  const customer = { type: 'customer', id, name: '王姐' } as const
  // An id that a test passes replaces that of SHIRT, the others stay. lineOf makes 2 x 50 = 100,
  // so 60 stay unpaid.
  const lines = [lineOf({ ...SHIRT, ...goods })]
  return writeDocumentHere(database, billNo, (store, entry) => {
    const rows = prepareSale(store, entry, { customer, lines, paidAmount: 40 })
    // The mark goes on the raw records before they are handed over for writing, and unsentRows
    // then passes these rows by.
    if (origin === 'server') for (const { _raw } of rows) Object.assign(_raw, { _status: 'synced' })
    return rows
  })
}

/** Two pieces bought for 100, of which 40 are paid at once. */
export function buy(
  database: Database,
  billNo: string,
  { supplierId: id, ...goods }: Goods & { readonly supplierId: string },
): Promise<void> {
  const supplier = { type: 'supplier', id, name: '广州制衣' } as const
  return writeDocumentHere(database, billNo, (store, entry) =>
    preparePurchase(store, entry, { supplier, lines: [lineOf(goods)], paidAmount: 40 }),
  )
}

/** A receipt on this device that settles so much of each order. */
export async function settleOrders(
  database: Database,
  source: string,
  billNos: readonly string[],
  share = 10,
): Promise<void> {
  const heads = await Promise.all(billNos.map((billNo) => headOf(database, billNo)))
  // The share is given as the unpaid amount of each order, so the receipt is used up exactly: two
  // orders at 10 make an amount of 20.
  const orders = heads.map(({ id: orderId, billNo }) => ({ orderId, billNo, unpaidAmount: share }))
  // A receipt has one customer, taken from the first order, so the orders should share it.
  await createMoneyFlowService(createEventStore(database)).createReceipt({
    ...clerkOf(database),
    billNo: source,
    customerId: heads[0]?.customerId ?? '',
    amount: share * billNos.length,
    orders,
  })
}

/**
 * For sales only, as it cancels with salesOrderEvents. The head is read after the cancellation, so
 * the answer shows the order as that left it.
 */
export async function voidOrder(database: Database, billNo: string): Promise<Order> {
  const input = { ...clerkOf(database), billNo }
  await cancelDocument(createEventStore(database), salesOrderEvents, input)
  return headOf(database, billNo)
}

/** Everything that the next push would send, as table and number. */
export async function unsentRows(database: Database): Promise<readonly string[]> {
  // Taken from the schema, so a table that isSyncTable accepts is covered without a change here.
  const tables = Object.keys(database.schema.tables).filter(isSyncTable)
  const rows = await Promise.all(
    tables.map((table) =>
      database
        .get(table)
        .query(Q.where('_status', Q.notEq('synced')))
        .fetch(),
    ),
  )
  return rows.flat().map(nameOf)
}

export function clerkOf(database: Database) {
  const { userId: operatedBy, ...shop } = shopOf(database)
  return { ...shop, operatedBy, permissions: ['*'] }
}

/**
 * prepare is synchronous, so what it needs from the database has to be read before the call, as
 * removeProduct does.
 */
export async function writeDocumentHere(
  database: Database,
  billNo: string,
  prepare: (store: EventStore, entry: Entry) => PreparedDocument,
): Promise<void> {
  const store = createEventStore(database)
  await writeDocument(store, { ...clerkOf(database), billNo }, async (entry) =>
    prepare(store, entry),
  )
}

export const SHIRT_IN_RED = {
  productCode: 'A1',
  sku: 'A1__红__M',
  colorName: '红',
  sizeName: 'M',
} as const

function lineOf({ productBusinessId, skuBusinessId }: Goods): MaterializedItem {
  return {
    ...SHIRT_IN_RED,
    id: skuBusinessId,
    productBusinessId,
    skuId: skuBusinessId,
    skuBusinessId,
    skuCode: SHIRT_IN_RED.sku,
    costPrice: null,
    quantity: 2,
    unitPrice: 50,
  }
}

/**
 * The first filled column wins, so a receipt goes by its own number even if it also refers to an
 * order. A row without any number falls back to its id.
 */
function nameOf(record: Model): string {
  const columns = ['bill_no', 'reference_no', 'order_bill_no', 'id']
  return `${record.table} ${columns.map((column) => record._getRaw(column)).find(Boolean)}`
}
