/*
 * Runs sales, exchanges, receipts, purchases and returns through the bookkeeping services on a
 * test database, then checks what is still owed on a bill. Each check goes through `tell`, which
 * asks two independent readers: the partner's statement for its wording, and the document lists
 * for the status the bill is filed under. The two must agree after each step, so a change to how
 * debts are settled has to reach both. Within a test the steps build on one another, and each
 * expected amount follows from all the documents before it.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../bookkeeping/services/moneyFlow'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../../bookkeeping/testShop'
import { recordsOf } from '../../database/models'
import { fetchDocumentListPage } from '../../queries/documents/listPage'
import {
  buildBaseOrderListQuery,
  buildSalesExchangeListQuery,
} from '../../screenData/lists/querySpecs'
import { daysBetween } from '../../ui/calendar/datePresets'
import { readPartnerStatement } from './statement'

const { tenantId, shopId } = SHOP
/**
 * The shop and partner that a sale, an exchange or a receipt has in common; the tests spread it
 * and add the bill number and goods.
 */
const sold = { ...SHOP, customerId: CUSTOMER.id }
const bought = { ...SHOP, supplierId: SUPPLIER.id }
/**
 * Both ends are today, so the statement takes in the documents the tests have just made.
 */
const TODAY = daysBetween(new Date(), new Date())

/**
 * Both are opened anew before each test. The tests use the same bill numbers again, such as SO-1
 * and REC-1, so nothing may be carried over from one to the next.
 */
let database: Database
let store: ReturnType<typeof createEventStore>
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
})

/** What the partner's account says of a document, and under which statuses the list has it. */
async function tell({ type: partnerType, id: partnerId }: typeof CUSTOMER, billNo: string) {
  // `partnerType` decides whose account is read, so a purchase has to be asked for with SUPPLIER
  // and a sale or an exchange with CUSTOMER.
  const account = { tenantId, shopId, partnerType, partnerId, range: TODAY }
  const { items } = await readPartnerStatement(database, account)
  const listed = await Promise.all(
    ['confirmed', 'partial', 'completed'].map(async (status) => {
      // No partner is given here, so the bill is looked for among those of the whole tenant. Ten
      // rows are enough because a test makes only a handful of documents.
      const filters = { tenantId, status }
      // The prefix of the bill number picks the list: EX for exchanges, SO for sales, and whatever
      // else for purchase orders. A test with other prefixes needs a branch here.
      const query = billNo.startsWith('EX')
        ? buildSalesExchangeListQuery(tenantId, filters)
        : buildBaseOrderListQuery(
            billNo.startsWith('SO') ? 'sales_orders' : 'purchase_orders',
            filters,
          )
      // Fails loudly when no query is built; otherwise a bill would merely seem to be missing from
      // the list.
      if (!query) throw new Error('Nothing to ask')
      const { rows } = await fetchDocumentListPage(database, query, { offset: 0, limit: 10 })
      // An empty array vanishes in `flat()`, so just the statuses that list the bill are left.
      return rows.some((row) => row.billNo === billNo) ? status : []
    }),
  )
  // The description keeps the first place even when the statement lacks the bill and it is
  // undefined. A bill listed under two statuses gives three entries and one listed under none
  // gives one, so `toEqual` with two entries also proves that exactly one of the three statuses
  // has it.
  return [items.find(({ eventNo }) => eventNo === billNo)?.description, ...listed.flat()]
}

it('a sale owes what is left of it once goods came back, on every page', async () => {
  const sales = createSalesOrderService(store)
  const exchanges = createSalesExchangeService(store)
  const money = createMoneyFlowService(store)
  const items = [shirtsOf('sales', { '红/M': 3 }, 50)]
  const { id } = await sales.create({ ...sold, billNo: 'SO-1', items })
  // Takes back `pieces` at 50 each and, if `out` is above 0, hands over one other piece at that
  // price. The debt changes by `out` less 50 for each piece: `takeBack('EX-2', 1, 30)` lowers it
  // by 20.
  const takeBack = (billNo: string, pieces: number, out = 0) =>
    exchanges.create({
      ...{ ...sold, billNo, originalOrderId: id },
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': pieces }, 50)],
      exchangeItems: out > 0 ? [shirtsOf('salesExchangeOut', { '蓝/M': 1 }, out)] : [],
    })
  // Names the sale with 150 unpaid each time, although less is owed by then. What is settled must
  // come from the books and not from this figure.
  const receive = (billNo: string, amount: number) =>
    money.createReceipt({
      ...{ ...sold, billNo, amount },
      orders: [{ orderId: id, billNo: 'SO-1', unpaidAmount: 150 }],
    })
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥150', 'confirmed'])
  // Goods worth 50 came back and goods worth 50 went out, so the debt stays at 150 and the sale
  // still counts as untouched.
  await takeBack('EX-0', 1, 50)
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥150', 'confirmed'])
  await takeBack('EX-1', 1)
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥100', 'partial'])
  // An exchange that leaves the shop owing has nothing to collect. Its 50 went against the sale,
  // so it is complete itself.
  expect(await tell(CUSTOMER, 'EX-1')).toEqual(['已冲减账款', 'completed'])
  // The next exchange names a later version of the sale.
  await receive('REC-1', 30)
  // 100 less the 30 received is 70, and the exchange takes off another 50 - 30 = 20, which leaves
  // 50.
  await takeBack('EX-2', 1, 30)
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥50', 'partial'])
  await takeBack('EX-3', 1)
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['已结清', 'completed'])
  // Cancelling must undo just the 50 of EX-3. The receipt and the earlier exchanges still count,
  // hence `partial` and not `confirmed`.
  await exchanges.cancel({ ...SHOP, billNo: 'EX-3', reason: '没有退' })
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥50', 'partial'])
  // Of more money than that the rest is kept for her.
  await receive('REC-2', 90)
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['已结清', 'completed'])
  // REC-2 brought 90 while 50 was owed, so 50 is allocated to the sale and the other 40 appears in
  // no allocation.
  const shares = await recordsOf(database, 'settlement_allocations').query().fetch()
  expect(shares.map(({ amount }) => amount)).toEqual([30, 50])
})

it('money for no sale in particular, and goods of none, settle the oldest', async () => {
  const sales = createSalesOrderService(store)
  const money = createMoneyFlowService(store)
  const sell = (billNo: string, price: number) =>
    sales.create({ ...sold, billNo, items: [shirtsOf('sales', { '红/M': 1 }, price)] })
  // Sold first, so it is the one to be settled first. Neither the exchange nor the receipts below
  // name an order.
  await sell('SO-1', 120)
  await sell('SO-2', 9.9)
  await createSalesExchangeService(store).create({
    ...{ ...sold, billNo: 'EX-1', exchangeItems: [] },
    returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 60)],
  })
  // The 60 for the returned goods goes to the older sale: 120 - 60 = 60. SO-2 is not touched yet.
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥60', 'partial'])
  // 60 of the 65 closes SO-1 and the remaining 5 passes on to SO-2, where 9.9 - 5 = 4.9 is left.
  // The odd cents also show that no rounding remainder keeps a bill open.
  await money.createReceipt({ ...sold, billNo: 'REC-1', amount: 65 })
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['已结清', 'completed'])
  expect(await tell(CUSTOMER, 'SO-2')).toEqual(['待收 ¥4.9', 'partial'])
  await money.createReceipt({ ...sold, billNo: 'REC-2', amount: 4.9 })
  expect(await tell(CUSTOMER, 'SO-2')).toEqual(['已结清', 'completed'])
})

it('what was paid for a voided document settles the one in its place', async () => {
  const exchanges = createSalesExchangeService(store)
  const exchange = (billNo: string) =>
    exchanges.create({
      ...{ ...sold, billNo },
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)],
      exchangeItems: [shirtsOf('salesExchangeOut', { '蓝/M': 1 }, 80)],
    })
  // 80 handed out less 50 taken back leaves 30 for the customer to pay, which is what the receipt
  // below covers.
  const { id: orderId } = await exchange('EX-1')
  const orders = [
    { orderId, billNo: 'EX-1', unpaidAmount: 30, documentType: 'sales_exchange' } as const,
  ]
  await createMoneyFlowService(store).createReceipt({
    ...{ ...sold, billNo: 'REC-1', amount: 30, orders },
  })
  // The receipt itself stays valid. Its 30 comes loose from EX-1 and has to find EX-2, which owes
  // the same 30, without a new receipt.
  await exchanges.cancel({ ...SHOP, billNo: 'EX-1', reason: '重开' })
  await exchange('EX-2')
  expect(await tell(CUSTOMER, 'EX-2')).toEqual(['已结清', 'completed'])
})

it('what was handed out of a receipt’s money is owed again once the receipt is voided', async () => {
  const sales = createSalesOrderService(store)
  const money = createMoneyFlowService(store)
  const sell = async (billNo: string, pieces: number) => {
    const items = [shirtsOf('sales', { '红/M': pieces }, 90)]
    const { id: orderId } = await sales.create({ ...sold, billNo, items })
    return { orderId, billNo, unpaidAmount: pieces * 90 }
  }
  // Owes 180 and 90, together the 270 that the receipt pays in full.
  const orders = [await sell('SO-1', 2), await sell('SO-2', 1)]
  await money.createReceipt({ ...sold, billNo: 'REC-1', amount: 270, orders })
  // The negative `paidAmount` is money given back: the 90 for the returned piece is paid out at
  // once, so it does not lower what is owed.
  await createSalesExchangeService(store).create({
    ...{ ...sold, billNo: 'EX-1', originalOrderId: orders[0]?.orderId },
    returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 90)],
    exchangeItems: [],
    paidAmount: -90,
  })
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['已结清', 'completed'])
  // Without the receipt nothing has been paid. The return is worth 90, but 90 was also handed out,
  // so SO-1 owes its full 180 again and not 90.
  await money.reverseReceipt({ ...SHOP, billNo: 'REC-1' })
  expect(await tell(CUSTOMER, 'SO-1')).toEqual(['待收 ¥180', 'confirmed'])
  expect(await tell(CUSTOMER, 'SO-2')).toEqual(['待收 ¥90', 'confirmed'])
})

it('goods that went back to the supplier are no longer owed for', async () => {
  const items = [shirtsOf('purchase', { '红/M': 2 }, 20)]
  // The markup has no part in the debt: two pieces at a cost of 20 make 40 owed to the supplier.
  const { id: originalOrderId } = await createPurchaseOrderService(store).create({
    ...{ ...bought, billNo: 'PO-1', items },
    purchasePricingConfig: { markupRatePercent: 50, tailDigit: null },
  })
  expect(await tell(SUPPLIER, 'PO-1')).toEqual(['待付 ¥40', 'confirmed'])
  await createPurchaseReturnService(store).createPurchaseReturn({
    ...{ ...bought, billNo: 'PR-1', originalOrderId },
    items: [shirtsOf('purchaseReturn', { '红/M': 2 }, 20)],
  })
  expect(await tell(SUPPLIER, 'PO-1')).toEqual(['已结清', 'completed'])
})
