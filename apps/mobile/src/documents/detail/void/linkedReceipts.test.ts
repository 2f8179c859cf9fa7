/*
 * Checks, against a fresh test shop, what becomes of a sale's receipts when the sale is voided,
 * and what the user is told about it. The first test follows the whole path: read the linked
 * receipts, pick those taken for this sale alone, cancel the sale, let the cascade reverse the
 * picked ones, then compare stock, debt and cash. Most tests start from the two sales and two
 * receipts of `sellAndSettle`; the last one checks texts and needs no books.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createReceipt } from '../../../bookkeeping/services/partnerMoney'
import { reverseReceipt } from '../../../bookkeeping/services/reverseMoney'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, figuresOf, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { resolveExclusiveLinkedReceipts, runLinkedReceiptCascadeVoid } from './cascade'
import { loadSalesOrderVoidLinkedReceiptContext } from './linkedReceipts'
import {
  buildSalesOrderVoidSuccessMessage,
  describeReceivingAgain,
  describeReopening,
  moneyToNameAgain,
} from './texts'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/**
 * SO-1 comes to 2 × 50 = 100 and is settled in full: 20 with the sale, 30 by REC-1, 50 by REC-2.
 * SO-2 also comes to 100 and gets the other 10 of REC-2, so REC-1 belongs to one sale and REC-2 to
 * two.
 */
async function sellAndSettle() {
  const store = createEventStore(database)
  const sales = createSalesOrderService(store)
  const sell = (billNo: string, paidAmount = 0) =>
    sales.create({
      ...SHOP,
      billNo,
      customerId: CUSTOMER.id,
      paidAmount,
      items: [shirtsOf('sales', { '红/M': 2 }, 50)],
    })
  // Reads `sold`, which is declared further down. That works because nobody calls `settle` before
  // both sales are written.
  const settle = (billNo: string, amount: number, ...orders: readonly [string, number][]) =>
    createReceipt(store, {
      ...SHOP,
      customerId: CUSTOMER.id,
      billNo,
      amount,
      orders: orders.map(([orderBillNo, unpaidAmount]) => {
        const order = sold.find((each) => each.billNo === orderBillNo)
        return { orderId: order?.id ?? '', billNo: orderBillNo, unpaidAmount }
      }),
    })
  const sold = [await sell('SO-1', 20), await sell('SO-2')]
  await settle('REC-1', 30, ['SO-1', 30])
  await settle('REC-2', 60, ['SO-1', 50], ['SO-2', 10])
  // A function, so that a test can read again after it has changed the books.
  const context = () =>
    loadSalesOrderVoidLinkedReceiptContext({ ...SHOP, database, billNo: 'SO-1' })
  return { store, sales, context }
}

it('voids the receipt of a voided sale, and leaves the one that settles another sale too', async () => {
  const { store, sales, context } = await sellAndSettle()
  const { embeddedPaidAmount, items } = await context()
  expect(embeddedPaidAmount).toBe(20)
  // The remainder is the receipt less what went to SO-1: 30 − 30 = 0 and 60 − 50 = 10.
  expect(items).toMatchObject([
    { sourceBillNo: 'REC-1', receiptAmount: 30, prepaymentRemainder: 0 },
    { sourceBillNo: 'REC-2', allocatedToOrderAmount: 50, prepaymentRemainder: 10 },
  ])

  // The cascade works from the list read while the sale was still in force. Cancelling takes back
  // the 20 paid with the sale and REC-1 its 30, so 60 of the 110 in cash stay.
  await sales.cancel({ ...SHOP, billNo: 'SO-1', reason: '开错了' })
  const result = await runLinkedReceiptCascadeVoid(
    items,
    resolveExclusiveLinkedReceipts(items),
    ({ sourceBillNo: billNo }) => reverseReceipt(store, { ...SHOP, billNo }),
  )
  expect(buildSalesOrderVoidSuccessMessage(result)).toBe('销售单已作废。\n收款单 REC-1 已作废。')
  expect(result.retainedReceiptItems.map(({ sourceBillNo }) => sourceBillNo)).toEqual(['REC-2'])
  // Of 100 owed for the other sale 60 were received.
  expect(await figuresOf(database)).toMatchObject({ red: 8, customer: 40, cash: 60 })
})

it('leaves a receipt in force that has paid for anything else, and asks for no money that is still there', async () => {
  const { store, sales, context } = await sellAndSettle()
  const exclusive = async () =>
    resolveExclusiveLinkedReceipts((await context()).items).map(({ sourceBillNo }) => sourceBillNo)
  // What it has paid for the other sale stays with the customer.
  await sales.cancel({ ...SHOP, billNo: 'SO-2' })
  // REC-2 still holds 10 beyond SO-1, though the sale they were for is gone, so it is not
  // exclusive.
  expect(await exclusive()).toEqual(['REC-1'])

  // She owes 500 from before, and pays all of it with the sale.
  const before = await figuresOf(database)
  const items = [shirtsOf('sales', { '蓝/M': 1 }, 500)]
  await sales.create({ ...SHOP, billNo: 'OLD', customerId: CUSTOMER.id, paidAmount: 0, items })
  const sale = { ...SHOP, customerId: CUSTOMER.id, paidAmount: 0 }
  const shirt = [shirtsOf('sales', { '蓝/M': 1 }, 99)]
  const { id: orderId } = await sales.create({ ...sale, billNo: 'SO-3', items: shirt })
  const orders = [{ orderId, billNo: 'SO-3', unpaidAmount: 99 }]
  // Of the 599, 99 are named for SO-3. The other 500 are a remainder beyond that sale, which keeps
  // the receipt in force when SO-3 is voided.
  await createReceipt(store, { ...sale, billNo: 'REC-3', amount: 599, orders })
  const linked = await loadSalesOrderVoidLinkedReceiptContext({ ...SHOP, database, billNo: 'SO-3' })
  expect(resolveExclusiveLinkedReceipts(linked.items)).toEqual([])
  expect(linked.embeddedPaidAmount).toBe(0)
  await sales.cancel({ ...SHOP, billNo: 'SO-3' })
  await sales.create({ ...sale, billNo: 'SO-4', items: shirt, originalOrderId: orderId })
  const { customer, cash } = await figuresOf(database)
  // 500 for OLD and 99 for SO-4, less the 599 that stayed received, leave 0. Taking the 99 once
  // more would have made the cash grow by 698.
  expect([customer - before.customer, cash - before.cash]).toEqual([0, 599])
})

it('goes on after a receipt that can’t be voided, and says which one that was', async () => {
  const { context } = await sellAndSettle()
  const { items } = await context()
  // Selects every item, REC-2 too although it also settles SO-2, so that one receipt fails and
  // another one succeeds.
  const result = await runLinkedReceiptCascadeVoid(items, items, async ({ sourceBillNo }) => {
    if (sourceBillNo === 'REC-1') throw new Error('no')
  })
  // Voided receipts are listed before failed ones, so REC-2 comes first.
  expect(buildSalesOrderVoidSuccessMessage(result)).toBe(
    '销售单已作废。\n收款单 REC-2 已作废。\n收款单 REC-1 作废失败，请单独作废。',
  )
})

it('leaves alone what another shop has received', async () => {
  await sellAndSettle()
  // The same bill number as the sale above; only the shop differs.
  const elsewhere = { ...SHOP, database, shopId: 'other', billNo: 'SO-1' }
  expect((await loadSalesOrderVoidLinkedReceiptContext(elsewhere)).items).toEqual([])
})

it('names what the document that follows has to be told again', () => {
  // Months count from 0, so 6 is July. Passing `now` keeps the texts independent of the day on
  // which the test runs.
  const now = new Date(2026, 6, 18)
  const sale = { discountAmount: 20, paidAmount: 156, paidWord: '实收', billDate: now } as const
  expect(describeReopening(sale, now)).toContain('需要重新填写：优惠 ¥20、实收 ¥156和支付方式。')
  // Whoever has no name pays in full: the new sale fills that in.
  expect(describeReopening({ ...sale, isWalkIn: true }, now)).toContain(
    '需要重新填写：优惠 ¥20、支付方式。',
  )
  // Below 0 the word becomes 实退 and the amount loses its sign. The discount of 0 drops out, and
  // the day is named because it differs from `now`.
  const refund = { ...sale, discountAmount: 0, paidAmount: -5, billDate: new Date(2026, 6, 16) }
  expect(describeReopening(refund, now)).toContain('：实退 ¥5和支付方式、日期 2026-07-16。')
  expect(describeReopening(undefined, now)).not.toContain('重新填写')
  // What has been paid in all may be more than what was paid with the sale.
  const unread = moneyToNameAgain(sale, { embeddedAmount: undefined, paidWord: '实收' })
  // An embedded amount that isn't known yet counts as 0, so no payment is named, although `sale`
  // carries a paidAmount of 156.
  expect(describeReopening(unread, now)).toContain('需要重新填写：优惠 ¥20。')
  // Money that came later belongs to its own day.
  expect(describeReceivingAgain(now, now)).toBe('新单开好后请重新收款。')
  expect(describeReceivingAgain(refund.billDate, now)).toContain('，日期 2026-07-16。')
})
