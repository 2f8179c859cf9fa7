/*
 * Checks the partner statement against a real test database, with documents written through the
 * bookkeeping services rather than as bare rows. Each test gets a new shop, books sales,
 * purchases, money or voids, and then reads the statement. Most checks go through expectToday,
 * which compares the four figures, the events in their order, and the balance that a separate
 * query gives for the same partner. The amounts are chosen so that a flow counted twice, left out
 * or put on the wrong day changes a figure.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { dbWriter } from '../../bookkeeping/dbWriter'
import { createEventStore } from '../../bookkeeping/eventStore'
import type { Partner } from '../../bookkeeping/moneyRows'
import { createMoneyFlowService } from '../../bookkeeping/services/moneyFlow'
import { prepareOpeningBalance } from '../../bookkeeping/services/openingBalance'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../../bookkeeping/testShop'
import { queryPartnerAccountBalance } from '../../queries/partners/balances'
import { buildUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { addDays, daysBetween } from '../../ui/calendar/datePresets'
import { readPartnerStatement } from './statement'

const { tenantId, shopId } = SHOP
/**
 * Read once, so that yesterday, today's range and the explicit bill dates all start from the same
 * moment.
 */
const NOW = new Date()
const YESTERDAY = addDays(NOW, -1)
const TODAY = daysBetween(NOW, NOW)
const customer = { customerId: CUSTOMER.id }
const supplier = { supplierId: SUPPLIER.id }

/**
 * Both are replaced before each test, so bill numbers such as SO-1 can be used again and no debt
 * carries over.
 */
let database: Database
let shop: ReturnType<typeof openServices>
beforeEach(async () => {
  database = await openTestShop()
  shop = openServices(database)
})

/**
 * All services share one event store, and so write to the same database that the statement reads.
 */
function openServices(of: Database) {
  const store = createEventStore(of)
  return {
    money: createMoneyFlowService(store),
    purchases: createPurchaseOrderService(store),
    purchaseReturns: createPurchaseReturnService(store),
    exchanges: createSalesExchangeService(store),
    sales: createSalesOrderService(store),
  }
}

/**
 * Closing must be opening plus more minus less, whichever side owes. For a customer more is new
 * debt; for a supplier it is what the shop newly owes.
 */
interface Figures {
  readonly opening: number
  readonly more: number
  readonly less: number
  readonly closing: number
}

/** The figures of the partner's page, which must end at the balance in the list, and its events, newest first. */
async function expectToday(
  { type: partnerType, id: partnerId }: Partner,
  { opening, more, less, closing }: Figures,
  events: readonly string[],
): Promise<void> {
  const account = { tenantId, shopId, partnerType, partnerId }
  const { period, items } = await readPartnerStatement(database, { ...account, range: TODAY })
  expect(period).toMatchObject({
    openingBalance: opening,
    periodAccountIncrease: more,
    periodAccountDecrease: less,
    closingBalance: closing,
  })
  // The balance of the list comes from another query, and toBe allows no rounding difference
  // between the two.
  expect(await queryPartnerAccountBalance(database, account)).toBe(closing)
  // Comparing the whole list also proves that nothing else is shown, such as a voided document or
  // its reversal.
  expect(items.map(({ eventNo, description }) => `${eventNo} ${description}`)).toEqual(events)
}

it('ends at what the customer owes after every sale, receipt and void', async () => {
  const items = [shirtsOf('sales', { '红/M': 1 }, 500)]
  const sale = { ...SHOP, ...customer, items }
  // Leaves 500 - 499.9 = 0.1 owed from yesterday, which is today's opening balance and an amount
  // prone to floating point errors.
  await shop.sales.create({ ...sale, billNo: 'SO-0', paidAmount: 499.9, billDate: YESTERDAY })
  const opening = 0.1
  await expectToday(CUSTOMER, { opening, more: 0, less: 0, closing: 0.1 }, [])

  await shop.sales.create({ ...sale, billNo: 'SO-1', paidAmount: 200 })
  // The sale adds 500 and the 200 paid with it come off: 0.1 + 500 - 200 = 300.1. The event itself
  // shows only the 300 still open on SO-1.
  const sold = { opening, more: 500, less: 200, closing: 300.1 }
  await expectToday(CUSTOMER, sold, ['SO-1 待收 ¥300'])

  // What no order takes stays with the customer.
  const orders = [
    { orderId: 'SO-0', billNo: 'SO-0', unpaidAmount: 0.1 },
    { orderId: 'SO-1', billNo: 'SO-1', unpaidAmount: 300 },
  ]
  // 0.1 settles SO-0 and the other 100 go to SO-1, whose open amount falls from 300 to 200. Less
  // grows from 200 to 300.1.
  await shop.money.createReceipt({ ...SHOP, ...customer, billNo: 'SK-1', amount: 100.1, orders })
  const received = { opening, more: 500, less: 300.1, closing: 200 }
  await expectToday(CUSTOMER, received, ['RCT-SK-1 关联 2 笔单据', 'SO-1 待收 ¥200'])

  // The sale of 500 and the 200 paid with it both vanish, but the receipt stays: 0.1 - 100.1 =
  // -100, now in the customer's favour. The receipt is linked to one document instead of two.
  await shop.sales.cancel({ ...SHOP, billNo: 'SO-1' })
  const voided = { opening, more: 0, less: 100.1, closing: -100 }
  await expectToday(CUSTOMER, voided, ['RCT-SK-1 关联 1 笔单据'])

  // Neither the receipt nor its reversal remains as an event, and the 0.1 from yesterday is owed
  // again.
  await shop.money.reverseReceipt({ ...SHOP, billNo: 'SK-1' })
  await expectToday(CUSTOMER, { opening, more: 0, less: 0, closing: 0.1 }, [])

  // It never was: yesterday closes without it, too.
  await shop.sales.cancel({ ...SHOP, billNo: 'SO-0' })
  // The opening balance changes although the sale was dated yesterday and cancelled today.
  await expectToday(CUSTOMER, { opening: 0, more: 0, less: 0, closing: 0 }, [])
})

it('leaves open of a day that is over what was owed when it ended', async () => {
  const sell = (billNo: string, price: number, billDate: Date) => {
    const items = [shirtsOf('sales', { '红/M': 1 }, price)]
    return shop.sales.create({ ...SHOP, ...customer, billNo, billDate, items })
  }
  // The id is kept because today's exchange names this sale as the one its goods came from.
  const { id: originalOrderId } = await sell('SO-1', 100, YESTERDAY)
  await sell('SO-2', 50, YESTERDAY)
  const orders = [{ orderId: 'SO-2', billNo: 'SO-2', unpaidAmount: 50 }]
  await shop.money.createReceipt({ ...SHOP, ...customer, billNo: 'SK-1', amount: 50, orders })
  const returnItems = [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 100)]
  const goodsBack = { returnItems, exchangeItems: [], originalOrderId }
  // With nothing handed out in exchange, this is a plain return worth 100 against SO-1.
  await shop.exchanges.create({ ...SHOP, ...customer, billNo: 'EX-1', ...goodsBack })
  await sell('SO-3', 200, NOW)
  // Names no orders, unlike SK-1, so the money is not tied to a sale by the caller.
  await shop.money.createReceipt({ ...SHOP, ...customer, billNo: 'SK-2', amount: 200 })
  const account = { tenantId, shopId, partnerType: CUSTOMER.type, partnerId: CUSTOMER.id }
  const range = daysBetween(YESTERDAY, YESTERDAY)
  const { period, items } = await readPartnerStatement(database, { ...account, range })
  // 100 + 50 = 150 was owed when yesterday ended. Both sales must still show as fully open, though
  // SO-2 has been paid and the goods of SO-1 have come back since.
  expect(period.closingBalance).toBe(150)
  expect(items.map(({ description }) => description)).toEqual(['待收 ¥50', '待收 ¥100'])
})

it('counts goods brought back, money given back and left in advance', async () => {
  const returnItems = [shirtsOf('salesExchangeReturn', { '红/M': 2 }, 30)]
  const exchangeItems = [shirtsOf('salesExchangeOut', { '蓝/M': 1 }, 50)]
  const exchange = { ...SHOP, ...customer, billNo: 'EX-1', returnItems, exchangeItems }
  // Goods worth 2 × 30 = 60 come back and one at 50 goes out, so 10 are due to the customer; the
  // negative paid amount means that 4 of them were handed over.
  await shop.exchanges.create({ ...exchange, paidAmount: -4 })
  const partner = { type: 'customer', id: CUSTOMER.id } as const
  await shop.money.createDeposit({ ...SHOP, partner, billNo: 'YS-1', amount: 70 })
  // More is 50 for goods plus 4 given back, less is 60, and -6 remains. The deposit of 70 shows as
  // an event but moves none of these figures.
  const figures = { opening: 0, more: 54, less: 60, closing: -6 }
  await expectToday(CUSTOMER, figures, ['YS-1 预收预付', 'EX-1 已冲减账款'])
})

it('says of a supplier what the shop owes, with the balance from before the first order', async () => {
  const entry = { ...SHOP, occurredAt: NOW }
  const writer = { ...SHOP, userId: SHOP.operatedBy }
  // Booked with today's time, yet expected in the opening figure and not in more, and without an
  // event of its own.
  const ops = prepareOpeningBalance(database, entry, SUPPLIER, 80)
  await dbWriter(
    database,
    async () => ({ ops, result: undefined }),
    buildUserSyncWriteOptions(writer),
  )
  const bought = [shirtsOf('purchase', { '红/M': 10 }, 20)]
  // Ten at 20 make 200, of which 50 are paid at once, leaving the 150 that the payment below names
  // as unpaid.
  const order = { ...SHOP, ...supplier, billNo: 'PO-1', items: bought, paidAmount: 50 }
  await shop.purchases.create(order)
  const returned = [shirtsOf('purchaseReturn', { '红/M': 1 }, 20)]
  await shop.purchaseReturns.createPurchaseReturn({
    ...SHOP,
    ...supplier,
    billNo: 'PR-1',
    items: returned,
  })
  const orders = [{ orderId: 'PO-1', billNo: 'PO-1', unpaidAmount: 150 }]
  await shop.money.createPayment({ ...SHOP, ...supplier, billNo: 'FK-1', amount: 30, orders })
  // Less is 50 + 20 + 30 = 100, so 80 + 200 - 100 = 180 is owed. The order shows 200 - 50 - 30 =
  // 120 open: the return lowers the account, not the open amount of the order.
  await expectToday(SUPPLIER, { opening: 80, more: 200, less: 100, closing: 180 }, [
    'PMT-FK-1 关联 1 笔单据',
    'PR-1 冲减应付 ¥20',
    'PO-1 待付 ¥120',
  ])
})
