/*
 * Runs receipts and payments against a freshly opened test shop in which one customer has two
 * sales, SO-1 and SO-2, each for 100 with 60 paid. That leaves 80 owed and 120 in cash, the
 * starting point for the figures expected below. Tests send money through the service and then
 * read orders, settlement rows and shop totals back from the database, so they check what was
 * stored and not what a call returned. The refusals are matched by a part of their message.
 */
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { findLatestHeaderByBillNo } from '../../database/queries/versionedRows'
import { createEventStore, type EventStore } from '../eventStore'
import { salesOrderEvents } from '../events'
import { prepareSale } from '../rows/sale'
import type { OrderToSettle } from '../settlement'
import {
  CUSTOMER,
  figuresOf,
  lineOf,
  OTHER_SHOP_ID,
  openTestShop,
  RED,
  SHOP,
  SUPPLIER,
} from '../testShop'
import { cancelDocument } from './cancelDocument'
import { createMoneyFlowService, type MoneyFlowService } from './moneyFlow'
import { writeDocument } from './writeDocument'

let database: Database
let store: EventStore
let money: MoneyFlowService
// The order matters: `sell` writes through `store`, so the database and the store have to be
// assigned before the two sales.
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
  money = createMoneyFlowService(store)
  await sell('SO-1')
  await sell('SO-2')
})

/** For 100, of which 40 are still unpaid. */
async function sell(billNo: string): Promise<void> {
  const sale = { customer: CUSTOMER, lines: [lineOf(RED, 2, 50)], paidAmount: 60 }
  await writeDocument(store, { ...SHOP, billNo }, async (entry) => prepareSale(store, entry, sale))
}

/**
 * `unpaidAmount` is what the user's screen claimed, not what the database holds. The default of 40
 * fits a fresh sale and is out of date as soon as a receipt has settled part of it.
 */
const choose = (billNo: string, unpaidAmount = 40): OrderToSettle => ({
  orderId: billNo,
  billNo,
  unpaidAmount,
})

const receive = (billNo: string, amount: number, orders: readonly OrderToSettle[]) =>
  money.createReceipt({ ...SHOP, billNo, customerId: CUSTOMER.id, amount, orders })

/**
 * The sequence counts versions: a sale starts at 1 and each settlement or reversal that changes it
 * adds one. A missing order yields three undefined values, so it fails the comparison instead of
 * throwing.
 */
async function orderOf(billNo: string) {
  const order = await findLatestHeaderByBillNo(database, 'sales_orders', { ...SHOP, billNo })
  return [order?.sequence, order?.paidAmount, order?.status]
}

async function settlements(): Promise<readonly unknown[]> {
  const rows = await database.get('settlement_allocations').query().fetch()
  return rows.map((row) =>
    ['source_bill_no', 'order_bill_no', 'order_sequence', 'amount'].map((c) => row._getRaw(c)),
  )
}

it('settles orders in the order in which they were chosen', async () => {
  // SO-2 was chosen first and takes its full 40. The 10 left over bring SO-1 from 60 to 70, which
  // keeps it partial.
  await receive('REC-1', 50, [choose('SO-2'), choose('SO-1')])
  expect(await orderOf('SO-2')).toEqual([2, 100, 'completed'])
  expect(await orderOf('SO-1')).toEqual([2, 70, 'partial'])
  expect(await settlements()).toEqual([
    ['REC-1', 'SO-2', 2, 40],
    ['REC-1', 'SO-1', 2, 10],
  ])
  // The first receipt row belongs to the sale SO-1 itself, whose 60 were booked under a number
  // made from the sale's. REC-1 comes after it.
  const [receipt] = await database.get('receipts').query().fetch()
  expect(receipt?._getRaw('bill_no')).toBe('RCT-SO-1')
  expect(await figuresOf(database)).toMatchObject({ customer: 30, cash: 170 })
})

it('counts no more towards an order than is still unpaid, and keeps the rest as a prepayment', async () => {
  await receive('REC-1', 30, [choose('SO-1')])
  // Chosen on a screen that was open before.
  await receive('REC-2', 40, [choose('SO-1')])
  // By now 30 and 10 have filled the order, so REC-3 adds neither a settlement row nor an order
  // version: the sequence stays at 3.
  await receive('REC-3', 40, [choose('SO-1')])
  expect(await orderOf('SO-1')).toEqual([3, 100, 'completed'])
  expect(await settlements()).toEqual([
    ['REC-1', 'SO-1', 2, 30],
    ['REC-2', 'SO-1', 3, 10],
  ])
  // All 110 count for the customer, not just the 40 that the order took: 80 owed less 110 is -30,
  // a prepayment.
  expect(await figuresOf(database)).toMatchObject({ customer: -30 })
})

it('leaves what a receipt has settled unpaid again when it is voided', async () => {
  // SO-1 takes 40 and SO-2 the remaining 20. Voiding gives both a third version that is back at 60
  // paid.
  await receive('REC-1', 60, [choose('SO-1'), choose('SO-2')])
  await money.reverseReceipt({ ...SHOP, billNo: 'REC-1' })
  expect(await orderOf('SO-1')).toEqual([3, 60, 'partial'])
  expect(await orderOf('SO-2')).toEqual([3, 60, 'partial'])
  expect(await figuresOf(database)).toMatchObject({ customer: 80, cash: 120 })
})

it('voids an order without the receipts that have settled it', async () => {
  await receive('REC-1', 40, [choose('SO-1')])
  await cancelDocument(store, salesOrderEvents, { ...SHOP, billNo: 'SO-1' })
  // Voiding the order takes back its total of 100 and its own payment of 60, but leaves the 40 of
  // REC-1 with the shop. The customer goes from 40 to 0, and cash from 160 to 100.
  expect(await figuresOf(database)).toMatchObject({ red: 8, customer: 0, cash: 100 })
  await money.reverseReceipt({ ...SHOP, billNo: 'REC-1' })
  // Once REC-1 is voided too, what remains is SO-2 alone: 40 owed and 60 in cash.
  expect(await figuresOf(database)).toMatchObject({ customer: 40, cash: 60 })
  await expect(receive('REC-2', 40, [choose('SO-1')])).rejects.toThrow('已作废，不能收付款')
})

it('refuses what would settle the wrong orders or void the wrong money', async () => {
  const payment = { ...SHOP, billNo: 'PAY-1', supplierId: SUPPLIER.id, amount: 10 }
  const before = await figuresOf(database)
  // A payment looks for its orders among the purchase orders, so the number of a sale is not found
  // there.
  await expect(money.createPayment({ ...payment, orders: [choose('SO-1')] })).rejects.toThrow(
    '找不到单据',
  )
  // This receipt came with a sale and can't be reversed by itself; the message sends the user to
  // the sale.
  await expect(money.reverseReceipt({ ...SHOP, billNo: 'RCT-SO-1' })).rejects.toThrow(
    '请作废该单据',
  )
  await expect(receive('REC-1', 10, [choose('SO-3')])).rejects.toThrow('找不到单据 SO-3')
  const elsewhere = { ...SHOP, shopId: OTHER_SHOP_ID, customerId: CUSTOMER.id }
  const receipt = { ...elsewhere, billNo: 'REC-1', amount: 10, orders: [choose('SO-1')] }
  await expect(money.createReceipt(receipt)).rejects.toThrow('单据 SO-1 属于门店「总店」')
  expect(await figuresOf(database)).toEqual(before)
})

it('takes no money in advance from strangers, who all share one record', async () => {
  await database.write(async () => {
    // Walk-in customers are recognised by their phone number, so giving the test customer the
    // default one is enough to turn it into their shared record.
    const customer = await recordsOf(database, 'customers').find(CUSTOMER.id)
    await customer.update((row) => {
      row.phone = DEFAULT_CUSTOMER.PHONE
    })
  })
  await expect(receive('REC-1', 5, [])).rejects.toThrow('没有关联欠款的单据')
  await expect(receive('REC-1', 41, [choose('SO-1')])).rejects.toThrow('只欠 ¥40')
  // Exactly what is owed passes, whereas 41 was refused above and 5 without an order as well.
  await receive('REC-1', 40, [choose('SO-1')])
})
