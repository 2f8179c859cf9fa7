/** For tests: sells, buys, settles and voids on a device as the screens do. */

import { isSyncTable } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import type { PreparedDocument } from '../../../documents/write/documentVersion'
import { createEventStore, type EventStore } from '../../../documents/write/eventStore'
import { purchaseOrderEvents, salesOrderEvents } from '../../../documents/write/events'
import type { Entry } from '../../../documents/write/moneyRows'
import { preparePurchase } from '../../../documents/write/rows/purchase'
import { prepareSale } from '../../../documents/write/rows/sale'
import { cancelDocument } from '../../../documents/write/services/cancelDocument'
import { createMoneyFlowService } from '../../../documents/write/services/moneyFlow'
import { writeDocument } from '../../../documents/write/services/writeDocument'
import type { MaterializedItem } from '../../../documents/write/submitLine'
import { type Origin, SHOP, sellIn, shopOf } from './testRows'
import { type Order, partnerOf, tradeOf } from './testTrades'
import { headOf } from './testVersions'

export const TENANT = SHOP.tenantId

export interface Goods {
  readonly productBusinessId: string
  readonly skuBusinessId: string
}

export interface SoldGoods extends Goods {
  readonly customerId: string
}

const SHIRT: SoldGoods = {
  customerId: '40000000-0000-4000-8000-000000000001',
  productBusinessId: '50000000-0000-4000-8000-000000000001',
  skuBusinessId: '60000000-0000-4000-8000-000000000001',
}

export async function openTestShop(): Promise<Database> {
  const database = await openTestDatabase()
  sellIn(database, SHOP)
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
  { customerId: id = SHIRT.customerId, ...goods }: Partial<SoldGoods> = {},
): Promise<void> {
  const customer = { type: 'customer', id, name: '王姐' } as const
  const lines = [lineOf({ ...SHIRT, ...goods })]
  return write(database, billNo, origin, (store, entry) =>
    prepareSale(store, entry, { customer, lines, paidAmount: 40 }),
  )
}

/** Two pieces bought for 100, of which 40 are paid at once. */
export function buy(
  database: Database,
  billNo: string,
  { supplierId: id, ...goods }: Goods & { readonly supplierId: string },
): Promise<void> {
  const supplier = { type: 'supplier', id, name: '广州制衣' } as const
  return write(database, billNo, 'here', (store, entry) =>
    preparePurchase(store, entry, { supplier, lines: [lineOf(goods)], paidAmount: 40 }),
  )
}

/** A receipt or payment on this device that settles so much of each order. */
export async function settleOrders(
  database: Database,
  source: string,
  billNos: readonly string[],
  share = 10,
): Promise<void> {
  const heads = await Promise.all(billNos.map((billNo) => headOf(database, billNo)))
  const partnerId = partnerOf(heads[0])
  const orders = heads.map(({ id: orderId, billNo }) => ({ orderId, billNo, unpaidAmount: share }))
  const money = createMoneyFlowService(createEventStore(database))
  const input = { ...clerkOf(database), billNo: source, orders, amount: share * billNos.length }
  await (tradeOf(source).partnerType === 'customer'
    ? money.createReceipt({ ...input, customerId: partnerId })
    : money.createPayment({ ...input, supplierId: partnerId }))
}

/** The receipt or payment is voided on this device: the orders that it settled are unpaid again by as much. */
export async function voidSettlement(database: Database, source: string): Promise<void> {
  const money = createMoneyFlowService(createEventStore(database))
  const input = { ...clerkOf(database), billNo: source }
  await (tradeOf(source).partnerType === 'customer'
    ? money.reverseReceipt(input)
    : money.reversePayment(input))
}

export async function voidOrder(database: Database, billNo: string): Promise<Order> {
  const store = createEventStore(database)
  const input = { ...clerkOf(database), billNo }
  await (tradeOf(billNo).partnerType === 'customer'
    ? cancelDocument(store, salesOrderEvents, input)
    : cancelDocument(store, purchaseOrderEvents, input))
  return headOf(database, billNo)
}

/** Everything that the next push would send, as table and number. */
export async function unsentRows(database: Database): Promise<readonly string[]> {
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

function clerkOf(database: Database) {
  const { userId: operatedBy, ...shop } = shopOf(database)
  return { ...shop, operatedBy, permissions: ['*'] }
}

async function write(
  database: Database,
  billNo: string,
  origin: Origin,
  prepare: (store: EventStore, entry: Entry) => PreparedDocument,
): Promise<void> {
  const store = createEventStore(database)
  await writeDocument(store, { ...clerkOf(database), billNo }, async (entry) => {
    const rows = prepare(store, entry)
    if (origin === 'server') for (const { _raw } of rows) Object.assign(_raw, { _status: 'synced' })
    return rows
  })
}

function lineOf({ productBusinessId, skuBusinessId }: Goods): MaterializedItem {
  const sku = 'A1__红__M'
  return {
    id: skuBusinessId,
    productBusinessId,
    skuId: skuBusinessId,
    skuBusinessId,
    skuCode: sku,
    sku,
    costPrice: null,
    productCode: 'A1',
    colorName: '红',
    sizeName: 'M',
    quantity: 2,
    unitPrice: 50,
  }
}

function nameOf(record: Model): string {
  const columns = ['bill_no', 'reference_no', 'order_bill_no', 'id']
  return `${record.table} ${columns.map((column) => record._getRaw(column)).find(Boolean)}`
}
