/*
 * Runs the document services against a test shop and compares its stock, balances and cash before
 * and after. A table of document kinds drives the main test: each is written, refused to another
 * shop, voided, and refused a second void. The other tests cover deposits without a proper amount,
 * goods that could come back twice, and rounding that has to agree with the report SQL. Every test
 * starts with a newly opened shop, so bill numbers can be used again.
 */
import { reportSqlDocumentValidation } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import type { CartScene } from '../../cart/scenes'
import { recordsOf } from '../../database/models'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { buildUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'
import { createEventStore } from '../eventStore'
import {
  CUSTOMER,
  figuresOf,
  OTHER_SHOP_ID,
  openTestShop,
  SHOP,
  type ShopFigures,
  SUPPLIER,
  sentRows,
  shirtsOf,
} from '../testShop'
import type { CancelDocumentInput } from './cancelDocument'
import { createInventoryService } from './inventory'
import { createMoneyFlowService } from './moneyFlow'
import { createPurchaseOrderService } from './purchaseOrder'
import { createPurchaseReturnService } from './purchaseReturn'
import { createSalesExchangeService } from './salesExchange'
import { createSalesOrderService } from './salesOrder'

const openServices = (database: Database) => {
  const store = createEventStore(database)
  return {
    inventory: createInventoryService(store),
    money: createMoneyFlowService(store),
    purchases: createPurchaseOrderService(store),
    purchaseReturns: createPurchaseReturnService(store),
    exchanges: createSalesExchangeService(store),
    sales: createSalesOrderService(store),
  }
}

/**
 * Both are replaced before each test. The table below is built earlier, when the module loads, so
 * its functions must read these variables when called and not keep a copy.
 */
let database: Database
let shop: ReturnType<typeof openServices>
beforeEach(async () => {
  database = await openTestShop()
  shop = openServices(database)
})

type Clerk = Omit<CancelDocumentInput, 'billNo'>

/**
 * One row of the table: how to write the document, what it changes, and how to void it.
 */
interface Kind {
  readonly kind: string
  readonly write: () => Promise<unknown>
  /**
   * Differences, not totals. A figure that is not named here has to stay as it was.
   */
  readonly moves: Partial<ShopFigures>
  readonly void: (clerk: Clerk) => Promise<unknown>
}

const CLERK = { ...SHOP, userId: SHOP.operatedBy }
const customer = { customerId: CUSTOMER.id }
const supplier = { supplierId: SUPPLIER.id }

const KINDS: readonly Kind[] = [
  {
    kind: 'a sale',
    write: () => {
      const items = [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)]
      // Three pieces at 50 less 10 make 140; 50 is paid at once, which leaves 90 on the customer's
      // account.
      const paid = { discountAmount: 10, paidAmount: 50 }
      return shop.sales.create({ ...SHOP, ...customer, ...paid, billNo: 'SO-1', items })
    },
    moves: { red: -2, blue: -1, customer: 90, cash: 50 },
    void: (clerk) => shop.sales.cancel({ ...clerk, billNo: 'SO-1' }),
  },
  {
    kind: 'an exchange for cheaper goods',
    // Goods for 60 come back and goods for 50 go out. The shop hands over the 10 between them, so
    // the customer's balance does not move.
    write: () =>
      shop.exchanges.create({
        ...SHOP,
        ...customer,
        billNo: 'EX-1',
        returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 2 }, 30)],
        exchangeItems: [shirtsOf('salesExchangeOut', { '蓝/M': 1 }, 50)],
        paidAmount: -10,
      }),
    moves: { red: 2, blue: -1, cash: -10 },
    void: (clerk) => shop.exchanges.cancel({ ...clerk, billNo: 'EX-1' }),
  },
  {
    kind: 'a purchase',
    write: () => {
      // The goods cost 100, of which 30 is paid, so 70 is still owed to the supplier.
      const items = [shirtsOf('purchase', { '红/M': 2 }, 50)]
      return shop.purchases.create({ ...SHOP, ...supplier, billNo: 'PO-1', items, paidAmount: 30 })
    },
    moves: { red: 2, supplier: 70, cash: -30 },
    void: (clerk) => shop.purchases.cancel({ ...clerk, billNo: 'PO-1' }),
  },
  {
    kind: 'a return to a supplier',
    write: () => {
      const items = [shirtsOf('purchaseReturn', { '红/M': 2, '蓝/M': 1 }, 50)]
      const goods = { ...SHOP, ...supplier, billNo: 'PR-1', items }
      return shop.purchaseReturns.createPurchaseReturn(goods)
    },
    moves: { red: -2, blue: -1, supplier: -150 },
    void: (clerk) => shop.purchaseReturns.cancelPurchaseReturn({ ...clerk, billNo: 'PR-1' }),
  },
  {
    kind: 'a stocktake',
    write: () => {
      // The stock before the count. Counting 7 of 10 moves -3, and counting 0 moves -10: a count
      // of 0 is a result, not a line to pass over.
      const inventory = 10
      const counted = {
        '红/M': { quantity: 7, inventory },
        '蓝/M': { quantity: 0, inventory },
      }
      const items = [shirtsOf('inventoryCheck', counted, 20)]
      return shop.inventory.createInventoryCheck({ ...SHOP, billNo: 'IC-1', items })
    },
    moves: { red: -3, blue: -10 },
    void: (clerk) => shop.inventory.cancelInventoryCheck({ ...clerk, billNo: 'IC-1' }),
  },
  {
    kind: 'a transfer',
    write: () => {
      const items = [shirtsOf('inventoryTransfer', { '红/M': 2, '蓝/M': 1 }, 50)]
      // The second shop's stock has a figure of its own, so the test sees the goods arrive as well
      // as leave.
      const goods = { ...SHOP, billNo: 'TRF-1', targetShopId: OTHER_SHOP_ID, items }
      return shop.inventory.createInventoryTransfer(goods)
    },
    moves: { red: -2, blue: -1, redElsewhere: 2 },
    void: (clerk) => shop.inventory.cancelInventoryTransfer({ ...clerk, billNo: 'TRF-1' }),
  },
  {
    kind: 'a receipt',
    write: () => shop.money.createReceipt({ ...SHOP, ...customer, billNo: 'REC-1', amount: 40 }),
    moves: { customer: -40, cash: 40 },
    void: (clerk) => shop.money.reverseReceipt({ ...clerk, billNo: 'REC-1' }),
  },
  {
    kind: 'a payment',
    write: () => shop.money.createPayment({ ...SHOP, ...supplier, billNo: 'PAY-1', amount: 40 }),
    moves: { supplier: -40, cash: -40 },
    // The payment was created as PAY-1 but is found under PMT-PAY-1, whereas a receipt is voided
    // by the number it was given.
    void: (clerk) => shop.money.reversePayment({ ...clerk, billNo: 'PMT-PAY-1' }),
  },
  {
    kind: 'a deposit',
    // A deposit raises the customer's wallet and leaves the balance of debts alone, unlike the
    // receipt above. It is voided as a receipt all the same.
    write: () =>
      shop.money.createDeposit({ ...SHOP, billNo: 'REC-2', partner: CUSTOMER, amount: 40 }),
    moves: { wallet: 40, cash: 40 },
    void: (clerk) => shop.money.reverseReceipt({ ...clerk, billNo: 'REC-2' }),
  },
  {
    kind: 'an expense',
    write: () => {
      const rent = { ...SHOP, expenseType: 'rent', amount: 40 }
      // expenseMoneyFlow only hands over the operations, so the test has to write them itself.
      const build = () => ({ ops: shop.money.expenseMoneyFlow(rent), result: undefined })
      return dbWriter(database, build, buildUserSyncWriteOptions(CLERK))
    },
    moves: { cash: -40 },
    async void(clerk) {
      // The expense was given no bill number above, so the one to void has to be read from its
      // row.
      const [rent] = await recordsOf(database, 'expenses').query().fetch()
      return shop.money.reverseExpense({ ...clerk, billNo: rent?.billNo ?? '' })
    },
  },
]

it.each(KINDS)('$kind moves what it should, and voiding it moves that back', async (kind) => {
  const before = await figuresOf(database)
  await kind.write()
  const written = await sentRows(database)
  // Adds the expected difference to each figure, with 0 for those the kind does not name. Side
  // effects on other figures therefore fail the test too.
  const moved = Object.entries(before).map(([figure, value]) => {
    const difference: number = Reflect.get(kind.moves, figure) ?? 0
    return [figure, value + difference]
  })
  expect(await figuresOf(database)).toEqual(Object.fromEntries(moved))
  // The clerk now works in the other shop, while the document belongs to the first one. The
  // refusal must come before the void that is meant to succeed.
  await expect(kind.void({ ...SHOP, shopId: OTHER_SHOP_ID })).rejects.toThrow(
    '属于门店「总店」，请先切换到该门店再操作',
  )
  await kind.void(SHOP)
  expect(await figuresOf(database)).toEqual(before)
  const now = await sentRows(database)
  // Voiding may add rows but must not alter those already there: each row sent before has to be
  // found again unchanged.
  for (const [id, row] of written) expect(now.get(id)).toEqual(row)
  await expect(kind.void(SHOP)).rejects.toThrow('已作废')
})

// NaN has a case of its own because every comparison with it is false, so a plain check for
// amounts of 0 or less would let it through.
it.each([-5, 0, Number.NaN])('nobody leaves %d yuan in advance', (amount) => {
  const deposit = { ...SHOP, billNo: 'REC-3', partner: CUSTOMER, amount }
  // The call is wrapped in a function because the error is thrown at once and not through a
  // rejected promise.
  expect(() => shop.money.createDeposit(deposit)).toThrow('付款金额')
})

it('what was sold comes back once: with an exchange or when the sale is voided', async () => {
  const before = await figuresOf(database)
  const items = [shirtsOf('sales', { '红/M': 3 }, 50)]
  const { id } = await shop.sales.create({ ...SHOP, ...customer, billNo: 'SO-1', items })
  // Takes back one of the three shirts sold and hands nothing out. The id of the sale ties the
  // exchange to it.
  const takeBack = (billNo: string) =>
    shop.exchanges.create({
      ...{ ...SHOP, ...customer, billNo, originalOrderId: id, exchangeItems: [] },
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)],
    })
  await takeBack('EX-1')
  const sale = { ...SHOP, billNo: 'SO-1' }
  // If the sale could be voided now, its 3 shirts would come back on top of the 1 already
  // returned: 4 for 3 sold.
  await expect(shop.sales.cancel(sale)).rejects.toThrow('请先作废退换货单')
  await shop.exchanges.cancel({ ...SHOP, billNo: 'EX-1' })
  await shop.sales.cancel(sale)
  // The other way round is closed as well: once the void has brought back all three, no exchange
  // may take goods back from that sale.
  await expect(takeBack('EX-2')).rejects.toThrow('原单 SO-1 已作废')
  expect(await figuresOf(database)).toEqual(before)
})

it('reports trust what is written, whatever a piece costs', async () => {
  // The prices are chosen to be awkward: 3 pieces at 3.335 make 10.005, half a cent, and 7 at
  // 3.33333333 make 23.33333331. Rounding by line and rounding by total can differ here.
  const shirts = (scene: CartScene) => [
    shirtsOf(scene, { '红/M': 3, '蓝/M': 1 }, 3.335),
    shirtsOf(scene, { '红/M': 7 }, 3.33333333),
  ]
  const discount = { ...customer, discountAmount: 0.01 }
  await shop.sales.create({ ...SHOP, ...discount, billNo: 'SO-1', items: shirts('sales') })
  await shop.exchanges.create({
    ...SHOP,
    ...discount,
    billNo: 'EX-1',
    returnItems: shirts('salesExchangeReturn'),
    exchangeItems: shirts('salesExchangeOut').slice(1),
  })
  // Sums the lines of each bill in whole cents, rounding every line before adding. As all lines
  // here are above 0, the positive sum equals the full one, and no line counts as invalid.
  const linesOf = (table: string) => `(
    select bill_no, sum(cents) as gross, sum(cents) as positiveGross, 0 as invalid
    from (select bill_no, floor(amount * 100 + 0.5) as cents from ${table}) group by bill_no
  )`
  // The conditions come from the shared code that reports use, so the test holds the written
  // documents against the reports' own rule.
  const { orderInvalid, exchangeInvalid } = reportSqlDocumentValidation()
  const sql = `
    select h.bill_no from sales_orders h
    left join ${linesOf('sales_order_details')} d on d.bill_no = h.bill_no where ${orderInvalid}
    union all select h.bill_no from sales_exchanges h
    left join ${linesOf('sales_exchange_out_details')} o on o.bill_no = h.bill_no
    left join ${linesOf('sales_exchange_return_details')} r on r.bill_no = h.bill_no
    where ${exchangeInvalid}`
  // The query selects the bills that fail the conditions, so an empty result means that both
  // documents pass.
  expect(await fetchSqlRows(database, sql, [])).toEqual([])
})
