/** For tests: sales and purchases with all rows that writing, settling and voiding them takes, as the server accepts them. */

import { generateId } from '@corvane/shared/catalog'
import { buildLinkedFinanceDocumentRemark, reverseStockMovementType } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { isSyncTable, resolveOrderPaymentStatus } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { openTestDatabase } from '../../../database/testDatabase'
import { readLinkedCancelRollbackTargets } from '../settlement/linkedOrders'
import {
  type CreateRow,
  columnsOf,
  firstVersion,
  type Origin,
  SHOP,
  sellIn,
  shopOf,
  write,
} from './testRows'
import { flowOf, type Order, partnerColumns, partnerOf, SALE, tradeOf } from './testTrades'
import { headOf, prepareVersion } from './testVersions'

export const TENANT = SHOP.tenantId

export async function openTestShop(): Promise<Database> {
  const database = await openTestDatabase()
  sellIn(database, SHOP)
  return database
}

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

/** Two pieces sold for 100, of which 40 are paid at once. */
export function sell(
  database: Database,
  billNo: string,
  origin: Origin = 'here',
  { customerId = SHIRT.customerId, ...goods }: Partial<SoldGoods> = {},
): Promise<void> {
  return writeOrder(database, billNo, origin, { ...SHIRT, ...goods, partnerId: customerId })
}

/** Two pieces bought for 100, of which 40 are paid at once. */
export function buy(
  database: Database,
  billNo: string,
  goods: Goods & { readonly supplierId: string },
): Promise<void> {
  return writeOrder(database, billNo, 'here', { ...goods, partnerId: goods.supplierId })
}

function writeOrder(
  database: Database,
  billNo: string,
  origin: Origin,
  { partnerId, productBusinessId, skuBusinessId }: Goods & { readonly partnerId: string },
): Promise<void> {
  const trade = tradeOf(billNo)
  const partner = partnerColumns(trade, partnerId)
  const sku = { sku_business_id: skuBusinessId, sku: 'A1__红__M' }
  const effect = { reference_no: billNo, reference_type: trade.referenceType }
  const version = () => ({ ...firstVersion(), bill_no: billNo })
  return write(database, origin, (create) => {
    const header = create(trade.orderTable, {
      ...version(),
      ...partner,
      status: resolveOrderPaymentStatus(100, 40),
      total_amount: 100,
      total_quantity: 2,
      final_amount: 100,
      paid_amount: 40,
    })
    const line = create(trade.lineTable, {
      ...version(),
      ...sku,
      order_id: header.id,
      line_business_id: generateId(),
      product_business_id: productBusinessId,
      product_code: 'A1',
      color_name: '红',
      size_name: 'M',
      quantity: 2,
      unit_price: 50,
      amount: 100,
      ...(trade === SALE && { final_amount: 100 }),
      sort_order: 1,
    })
    const movement = create('stock_movements', {
      ...effect,
      ...sku,
      type: trade.movementType,
      quantity: -2 * trade.sign,
    })
    const flows = [100, -40].map((amount) =>
      create('partner_ar_flows', { ...effect, ...flowOf(trade, partnerId, amount * trade.sign) }),
    )
    const money = create(trade.moneyTable, {
      ...effect,
      ...partner,
      bill_no: trade.buildMoneyBillNo(billNo),
      payment_method: 'cash',
      amount: 40,
    })
    return [header, line, movement, ...flows, money]
  })
}

/** A receipt or payment on this device that settles so much of each order. */
export async function settleOrders(
  database: Database,
  source: string,
  billNos: readonly string[],
  share = 10,
): Promise<void> {
  const trade = tradeOf(source)
  const heads = await Promise.all(billNos.map((billNo) => headOf(database, billNo)))
  const partnerId = partnerOf(heads[0])
  const effect = { reference_type: trade.moneyReferenceType }
  const amount = share * billNos.length
  await write(database, 'here', (create) => [
    create(trade.moneyTable, {
      ...effect,
      ...partnerColumns(trade, partnerId),
      bill_no: trade.buildMoneyBillNo(source),
      reference_no: billNos.join(','),
      payment_method: 'cash',
      amount,
      remark: buildLinkedFinanceDocumentRemark(billNos, '现金'),
    }),
    create('partner_ar_flows', {
      ...effect,
      ...flowOf(trade, partnerId, -amount * trade.sign),
      reference_no: source,
    }),
    ...heads.flatMap((head) => prepareSettlement(create, head, { source, share })),
  ])
}

/** The receipt or payment is voided on this device: the orders that it settled are unpaid again by as much. */
export async function voidSettlement(database: Database, source: string): Promise<void> {
  const { tenantId } = shopOf(database)
  const trade = tradeOf(source)
  const { direction, moneyReferenceType, moneyTable } = trade
  const [money] = await recordsOf(database, moneyTable)
    .query(Q.where('bill_no', trade.buildMoneyBillNo(source)))
    .fetch()
  const settled = { database, tenantId, direction, sourceBillNo: source }
  const targets = await readLinkedCancelRollbackTargets(settled)
  const heads = await Promise.all(targets.map(({ orderBillNo }) => headOf(database, orderBillNo)))
  if (!money) throw new Error(`${source} was never written`)
  const effect = { reference_type: `${moneyReferenceType}_cancellation` }
  await write(database, 'here', (create) => [
    create(moneyTable, {
      ...columnsOf(money),
      ...effect,
      bill_no: trade.buildMoneyBillNo(source, 'cancel'),
      amount: 0 - money.amount,
    }),
    create('partner_ar_flows', {
      ...effect,
      ...flowOf(trade, partnerOf(money), money.amount * trade.sign),
      reference_no: source,
    }),
    ...heads.flatMap((head, index) =>
      prepareSettlement(create, head, { source, share: 0 - (targets[index]?.netAmount ?? 0) }),
    ),
  ])
}

/** Voided on this device: everything that the order moved, the other way. */
export async function voidOrder(database: Database, billNo: string): Promise<Order> {
  const { moneyTable, referenceType, buildMoneyBillNo } = tradeOf(billNo)
  const head = await headOf(database, billNo)
  const ofOrder = [Q.where('reference_no', billNo), Q.where('reference_type', referenceType)]
  const [movements, flows, money] = await Promise.all([
    recordsOf(database, 'stock_movements')
      .query(...ofOrder)
      .fetch(),
    recordsOf(database, 'partner_ar_flows')
      .query(...ofOrder)
      .fetch(),
    recordsOf(database, moneyTable)
      .query(...ofOrder)
      .fetch(),
  ])
  const reversal = { reference_type: `${referenceType}_cancellation` }
  await write(database, 'here', (create) => [
    ...prepareVersion(create, head, {
      event_type: 'cancelled',
      status: 'cancelled',
      cancelled_at: Date.now(),
      cancelled_by: shopOf(database).userId,
    }),
    ...movements.map((row) =>
      create('stock_movements', {
        ...columnsOf(row),
        ...reversal,
        quantity: 0 - row.quantity,
        type: reverseStockMovementType(row.type),
      }),
    ),
    ...flows.map((row) =>
      create('partner_ar_flows', { ...columnsOf(row), ...reversal, amount: 0 - row.amount }),
    ),
    ...money.map((row) =>
      create(moneyTable, {
        ...columnsOf(row),
        ...reversal,
        amount: 0 - row.amount,
        bill_no: buildMoneyBillNo(billNo, 'cancel'),
      }),
    ),
  ])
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

interface Settlement {
  readonly source: string
  /** Below 0 when it is taken back. */
  readonly share: number
}

function prepareSettlement(
  create: CreateRow,
  head: Order,
  { source, share }: Settlement,
): readonly Model[] {
  const trade = tradeOf(source)
  const paidAmount = safeAdd(head.paidAmount, share)
  const status = resolveOrderPaymentStatus(head.finalAmount, paidAmount)
  const [version, retired] = prepareVersion(create, head, { paid_amount: paidAmount, status })
  const settlement = create('settlement_allocations', {
    direction: trade.direction,
    source_bill_no: source,
    order_table: trade.orderTable,
    order_bill_no: head.billNo,
    order_sequence: version.sequence,
    order_event_id: version.eventId,
    action: share > 0 ? 'allocate' : 'cancel',
    amount: share,
    origin: 'client',
  })
  return [version, retired, settlement]
}

function nameOf(record: Model): string {
  const columns = ['bill_no', 'reference_no', 'order_bill_no', 'id']
  return `${record.table} ${columns.map((column) => record._getRaw(column)).find(Boolean)}`
}
