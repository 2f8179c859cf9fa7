/** For tests: documents of every kind, and what each comes to in cents, reckoned by no rule of the application. */

import { safeSubtract } from '@corvane/shared/money'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { dbWriter } from '../../bookkeeping/dbWriter'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../bookkeeping/services/moneyFlow'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import type { DocumentInput } from '../../bookkeeping/services/writeDocument'
import type { OrderToSettle } from '../../bookkeeping/settlement'
import { CUSTOMER, SHOP, SUPPLIER, shirtsOf } from '../../bookkeeping/testShop'
import { latest } from '../../database/queries/versionedRows'
import { buildUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { readColumn } from '../../services/sync/orders/keys'

/**
 * One step of a made-up history. A deed reads the fields it has a use for: PR, for one, looks at
 * pieces and price and passes over paid and discount.
 */
export interface Choice {
  readonly deed: keyof typeof DEEDS | 'void'
  readonly daysAgo: number
  /** In another shop of the business. */
  readonly isElsewhere: boolean
  readonly pieces: number
  /**
   * In cents: the price of one piece where goods move, and the whole amount of a receipt, payment,
   * deposit or expense.
   */
  readonly price: number
  /** How many halves of what is due. */
  readonly paid: 0 | 1 | 2
  readonly discount: number
}

/** What a document in force came to. */
interface Effect {
  /**
   * Missing for an expense, which is on nobody's account.
   */
  readonly partner?: 'customer' | 'supplier'
  /** What the partner owes the more for it, or the shop the supplier, before anything is paid. */
  readonly billed?: number
  /** What came into the drawer; below 0 what left it. */
  readonly money?: number
  /** Left in advance: it settles nothing. */
  readonly isDeposit?: boolean
  /** Where that isn't the document's own number. */
  readonly listedAs?: string
  /**
   * Takes the document back by the number and the shop it was written with.
   */
  readonly void: () => Promise<unknown>
}

/**
 * The effect with the number and the day that the test gave the document, by which it is looked
 * for in lists and statements.
 */
export interface Entry extends Effect, Pick<Choice, 'daysAgo'> {
  readonly billNo: string
}

type Shop = ReturnType<typeof openServices>
type Deed = (
  shop: Shop,
  document: Omit<DocumentInput, 'billDate'> & { readonly billDate: Date },
  choice: Choice,
) => Promise<Effect>

/**
 * The services share one event store on one database, so that a receipt can settle what a sale has
 * written just before.
 */
export function openServices(database: Database) {
  const store = createEventStore(database)
  return {
    database,
    money: createMoneyFlowService(store),
    sales: createSalesOrderService(store),
    exchanges: createSalesExchangeService(store),
    purchases: createPurchaseOrderService(store),
    purchaseReturns: createPurchaseReturnService(store),
  }
}

const customer = { customerId: CUSTOMER.id }
const supplier = { supplierId: SUPPLIER.id }
/**
 * Cuts towards zero to whole cents, on both sides of it: half of 333 is 166, and half of -333 is
 * -166.
 */
const halves = (amount: number, paid: number) => Math.trunc((amount * paid) / 2)

/** By how the numbers of the documents begin. */
export const DEEDS = {
  async SO({ sales }, sale, { pieces, price, paid, discount }) {
    // No more than the price of one piece is taken off, so a sale can't come to less than 0. Three
    // pieces at 200 with a discount of 333 lose 200 and are billed at 400.
    const billed = pieces * price - Math.min(price, discount)
    const money = halves(billed, paid)
    const items = [shirtsOf('sales', { '红/M': pieces }, price / 100)]
    // The services take yuan while the test reckons in cents, hence the division by 100 here and
    // in the other deeds.
    const amounts = { discountAmount: Math.min(price, discount) / 100, paidAmount: money / 100 }
    await sales.create({ ...sale, ...customer, ...amounts, items })
    return { partner: 'customer', billed, money, void: () => sales.cancel(sale) }
  },
  /** Now and then nothing goes out for what comes back. */
  async EX({ exchanges }, exchange, { pieces, price, paid }) {
    // One, two, four and five pieces send out 1, 2, 1 and 2; three send out none.
    const out = pieces % 3
    // What comes back is worth 1999 apiece, so the whole is often below zero, and the money then
    // goes to the customer. Three pieces back and none out make -5997, and with paid at 1 the
    // drawer loses 2998.
    const billed = out * price - pieces * 1999
    const money = halves(billed, paid)
    await exchanges.create({
      ...exchange,
      ...customer,
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': pieces }, 19.99)],
      exchangeItems: out > 0 ? [shirtsOf('salesExchangeOut', { '蓝/M': out }, price / 100)] : [],
      paidAmount: money / 100,
    })
    return { partner: 'customer', billed, money, void: () => exchanges.cancel(exchange) }
  },
  async PO({ purchases }, order, { pieces, price, paid }) {
    const billed = pieces * price
    const money = halves(billed, paid)
    const items = [shirtsOf('purchase', { '红/M': pieces }, price / 100)]
    await purchases.create({ ...order, ...supplier, items, paidAmount: money / 100 })
    // The service is told a positive paidAmount; the minus is for the drawer, which the money
    // leaves.
    return { partner: 'supplier', billed, money: -money, void: () => purchases.cancel(order) }
  },
  // Goods sent back lower what the shop owes, so billed is below zero. No money moves, and the
  // missing field counts as 0.
  async PR({ purchaseReturns: returns }, goods, { pieces, price }) {
    const items = [shirtsOf('purchaseReturn', { '蓝/M': pieces }, price / 100)]
    await returns.createPurchaseReturn({ ...goods, ...supplier, items })
    const cancel = () => returns.cancelPurchaseReturn(goods)
    return { partner: 'supplier', billed: -pieces * price, void: cancel }
  },
  async REC({ database, money }, receipt, { price, paid }) {
    // With paid at 0 the receipt names no order; otherwise it is offered what the shop's orders
    // still lack. The customer's debt falls by the same price in both cases, so the effect needn't
    // tell them apart.
    const orders = paid > 0 ? await findReceivable(database, receipt.shopId) : []
    await money.createReceipt({ ...receipt, ...customer, amount: price / 100, orders })
    const cancel = () => money.reverseReceipt(receipt)
    // Lists show the receipt under this number, while the reversal still goes by the receipt's
    // own.
    const listedAs = `RCT-${receipt.billNo}`
    return { partner: 'customer', money: price, listedAs, void: cancel }
  },
  async PAY({ database, money }, payment, { price, paid }) {
    // The payment's own shop is searched, which may be the other one; a payment must not settle
    // orders across shops.
    const orders = paid > 0 ? await findUnpaid(database, 'purchase_orders', payment.shopId) : []
    await money.createPayment({ ...payment, ...supplier, amount: price / 100, orders })
    const cancel = () => money.reversePayment(payment)
    const listedAs = `PMT-${payment.billNo}`
    return { partner: 'supplier', money: -price, listedAs, void: cancel }
  },
  // Listed and reversed like a receipt, but isDeposit keeps it out of the debt, though its money
  // is in the drawer.
  async YS({ money }, deposit, { price }) {
    await money.createDeposit({ ...deposit, partner: CUSTOMER, amount: price / 100 })
    const cancel = () => money.reverseReceipt(deposit)
    const listedAs = `RCT-${deposit.billNo}`
    return { partner: 'customer', money: price, isDeposit: true, listedAs, void: cancel }
  },
  async FY({ database, money }, expense, { price }) {
    // Unlike the other services used here, this one hands back prepared rows and writes nothing,
    // so without the commit there would be no expense.
    const ops = money.expenseMoneyFlow({ ...expense, expenseType: 'rent', amount: price / 100 })
    await commit(database, expense.shopId, ops)
    // The number is read from the prepared row, as the one under which lists show the expense and
    // the reversal finds it.
    const listedAs = ops.map((row) => readColumn(row, 'bill_no')).join()
    // SHOP will do even though an expense may be written elsewhere: the property test keeps no
    // entry of the other shop, so none of those is voided.
    const cancel = () => money.reverseExpense({ ...SHOP, billNo: listedAs })
    return { money: -price, listedAs, void: cancel }
  },
} as const satisfies Readonly<Record<string, Deed>>

/**
 * Writes rows that are already prepared. shopId comes after SHOP and replaces its shop, so rows of
 * the other shop are written under that shop's options.
 */
export function commit(database: Database, shopId: string, ops: readonly Model[]): Promise<void> {
  const writer = buildUserSyncWriteOptions({ ...SHOP, shopId, userId: SHOP.operatedBy })
  return dbWriter(database, () => ({ ops, result: undefined }), writer)
}

/**
 * The newest version of each order in force, with what is left to pay in yuan. An order paid in
 * full stays in the list with 0.
 */
async function findUnpaid(
  database: Database,
  table: 'sales_orders' | 'purchase_orders',
  shopId: string,
): Promise<readonly OrderToSettle[]> {
  const orders = await latest(database, table, ...inForce(shopId)).fetch()
  return orders.map(({ id: orderId, billNo, finalAmount, paidAmount }) => {
    return { orderId, billNo, unpaidAmount: safeSubtract(finalAmount, paidAmount) }
  })
}

async function findReceivable(
  database: Database,
  shopId: string,
): Promise<readonly OrderToSettle[]> {
  // An exchange at 0 or below leaves the customer nothing to pay, so there is nothing in it for a
  // receipt to settle.
  const isOwed = Q.where('net_amount', Q.gt(0))
  const exchanges = await latest(database, 'sales_exchanges', isOwed, ...inForce(shopId)).fetch()
  return [
    ...(await findUnpaid(database, 'sales_orders', shopId)),
    ...exchanges.map(({ id: orderId, billNo, netAmount, paidAmount }) => {
      // An exchange may have no paid amount, which counts as nothing paid.
      const unpaidAmount = safeSubtract(netAmount, paidAmount ?? 0)
      return { orderId, billNo, unpaidAmount, documentType: 'sales_exchange' } as const
    }),
  ]
}

/**
 * Without these a payment could be set against an order that was cancelled, or one of another
 * shop.
 */
function inForce(shopId: string): readonly Q.Clause[] {
  return [Q.where('shop_id', shopId), Q.where('status', Q.notEq('cancelled'))]
}
