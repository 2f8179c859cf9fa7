/**
 * A customer buys, pays more or less than a sale comes to, brings goods back, and sales are voided and written anew:
 * her account, the drawer and the shelf agree with what has happened, her documents leave open what she owes, and nobody
 * gets back more than was paid.
 */

import { getOrderUnpaid } from '@corvane/shared/ledger'
import { lineAmount, safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createReceipt } from '../../../bookkeeping/services/partnerMoney'
import { reverseReceipt } from '../../../bookkeeping/services/reverseMoney'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, figuresOf, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { latest } from '../../../database/queries/versionedRows'
import { readOpenAmounts } from '../../../queries/documents/openAmounts'
import { resolveExclusiveLinkedReceipts, runLinkedReceiptCascadeVoid } from './cascade'
import { loadSalesOrderVoidLinkedReceiptContext } from './linkedReceipts'
import { moneyToNameAgain } from './texts'

/**
 * Drawn without knowing what the shop holds at that moment. Each deed fits the numbers to what is
 * there, or does nothing if there is nothing to do it to.
 */
interface Choice {
  readonly deed: 'sell' | 'receive' | 'takeBack' | 'voidReturn' | 'void' | 'reopen'
  readonly pieces: number
  /** In cents. */
  readonly price: number
  /** How many halves of what is due. */
  readonly paid: number
  /**
   * In cents, like the price.
   */
  readonly discount: number
  /**
   * Picks a sale or return by its remainder, and in `receive` also decides how many sales are
   * settled and whether more is paid than they owe.
   */
  readonly place: number
}

/**
 * Deeds named twice come up twice as often: returns can be voided only after a sale and a return,
 * so those need to be frequent. The lowest price of 100 cents exceeds the discount of 33, so a
 * sale comes to more than 0.
 */
const choices = fc.array(
  fc.record<Choice>({
    deed: fc.constantFrom(
      ...(['sell', 'sell', 'receive', 'receive', 'takeBack', 'takeBack'] as const),
      ...(['voidReturn', 'void', 'reopen', 'reopen'] as const),
    ),
    pieces: fc.integer({ min: 1, max: 4 }),
    price: fc.integer({ min: 100, max: 9_999 }),
    paid: fc.integer({ min: 0, max: 2 }),
    discount: fc.constantFrom(0, 0, 33),
    place: fc.nat(1000),
  }),
  { minLength: 4, maxLength: 16 },
)

/** Sales and returns in force, by their numbers: what they come to, and how many pieces have left with them. */
type Trade = Map<
  string,
  { readonly amount: number; readonly pieces: number; readonly sale?: string }
>

// Every run gets a shop of its own, and the books are checked after each deed, so a failure points
// at the deed that caused it. The index goes into the bill numbers and keeps them distinct within
// a run.
it('counts cash, debts and stock right, and pays back no more than was paid', async () => {
  await fc.assert(
    fc.asyncProperty(choices, async (chosen) => {
      const shop = openShop(await openTestShop())
      for (const [index, choice] of chosen.entries()) {
        await shop[choice.deed](choice, index)
        await expectSoundBooks(shop)
      }
    }),
    { numRuns: 15 },
  )
}, 100_000)

type Shop = ReturnType<typeof openShop>

/**
 * Compares the database with the tally kept by hand. A sale of 100 with 130 received gives owed =
 * −30: the customer's account has to show −30, while her documents leave 0 open, not less.
 */
async function expectSoundBooks({ database, trade, drawer }: Shop): Promise<void> {
  const all = [...trade.values()]
  const owed = safeSubtract(safeAdd(...all.map(({ amount }) => amount)), drawer.cash)
  // The shop starts with 10 red shirts. Returns carry negative pieces and so put theirs back.
  const red = 10 - all.reduce((sum, { pieces }) => sum + pieces, 0)
  expect(await figuresOf(database)).toMatchObject({ red, customer: owed, cash: drawer.cash })
  const accounts = { ...SHOP, partnerType: 'customer' } as const
  const open = await readOpenAmounts(database, accounts, [...trade.keys()])
  expect(safeAdd(...open.values())).toBe(Math.max(0, owed))
  expect(drawer.cash).toBeGreaterThanOrEqual(0)
  // A sale and its returns together must not fall below 0: a sale of 39.65 can't have goods worth
  // more than 39.65 taken back. Returns are skipped here, as they count with their sale.
  for (const [billNo, { amount, sale }] of trade) {
    if (sale) continue
    const returned = all.filter((one) => one.sale === billNo).map((one) => one.amount)
    expect(safeAdd(amount, ...returned)).toBeGreaterThanOrEqual(0)
  }
}

/**
 * Keeps two accounts of the same events: the database, written through the services, and `trade`
 * and `drawer`, written by hand. Each deed has to update both, or `expectSoundBooks` fails at the
 * next check.
 */
function openShop(database: Database) {
  const store = createEventStore(database)
  const sales = createSalesOrderService(store)
  const exchanges = createSalesExchangeService(store)
  const trade: Trade = new Map()
  /** What has gone over the counter, as the people there have seen it. */
  const drawer = { cash: 0 }
  const customerId = CUSTOMER.id
  // `trade` decides which sales count, so voided ones drop out. Sorting by number makes the same
  // `place` pick the same sale whatever order the rows come in.
  const salesInForce = async () => {
    const orders = await latest(database, 'sales_orders').fetch()
    return orders
      .filter(({ billNo }) => trade.has(billNo))
      .sort((a, b) => a.billNo.localeCompare(b.billNo))
  }
  // With 3 sales a place of 7 picks index 1. Without sales the remainder is NaN and the result
  // undefined, so callers have to check.
  const pickSale = async ({ place }: Choice) => {
    const orders = await salesInForce()
    return orders[place % orders.length]
  }
  // Sales with a return in force are left out of voiding and reopening; voiding the return first
  // makes them eligible again.
  const isReturned = (billNo: string) => [...trade.values()].some(({ sale }) => sale === billNo)

  // Reads the receipts before cancelling, then takes out of the drawer what was paid with the sale
  // and the full amount of each exclusive receipt. Receipts that also hold other money stay in the
  // drawer. The answer tells `reopen` what has to be received again.
  async function voidSale(billNo: string) {
    const context = await loadSalesOrderVoidLinkedReceiptContext({ ...SHOP, database, billNo })
    const { items, embeddedPaidAmount } = context
    const exclusive = resolveExclusiveLinkedReceipts(items)
    await sales.cancel({ ...SHOP, billNo })
    await runLinkedReceiptCascadeVoid(items, exclusive, ({ sourceBillNo }) =>
      reverseReceipt(store, { ...SHOP, billNo: sourceBillNo }),
    )
    trade.delete(billNo)
    drawer.cash = safeSubtract(
      drawer.cash,
      safeAdd(embeddedPaidAmount, ...exclusive.map(({ receiptAmount }) => receiptAmount)),
    )
    return { embeddedAmount: embeddedPaidAmount, exclusive }
  }

  return {
    database,
    trade,
    drawer,

    async sell({ pieces, price, paid, discount }: Choice, index: number): Promise<void> {
      const billNo = `SO-${index}`
      // Two pieces at 1999 cents with 33 off: 39.98 − 0.33 = 39.65. `paid` then means nothing for
      // 0, half for 1 and the whole amount for 2.
      const amount = safeSubtract(lineAmount(price / 100, pieces), discount / 100)
      const paidAmount = paid === 1 ? lineAmount(amount / 2, 1) : paid === 2 ? amount : 0
      const items = [shirtsOf('sales', { '红/M': pieces }, price / 100)]
      const money = { discountAmount: discount / 100, paidAmount }
      await sales.create({ ...SHOP, billNo, customerId, items, ...money })
      trade.set(billNo, { amount, pieces })
      drawer.cash = safeAdd(drawer.cash, paidAmount)
    },

    /** For up to two sales, and often more than they come to. */
    async receive({ price, place }: Choice, index: number): Promise<void> {
      // Place 4 settles one sale (4 % 3) and, being even, pays exactly what is due. Place 5
      // settles two and adds the price on top. Place 3 settles none, so the whole amount is money
      // paid in advance or for older debts.
      const unpaid = (await salesInForce()).filter((sale) => getOrderUnpaid(sale) > 0)
      const settled = unpaid.slice(0, place % 3)
      const orders = settled.map((sale) => {
        return { orderId: sale.id, billNo: sale.billNo, unpaidAmount: getOrderUnpaid(sale) }
      })
      const due = safeAdd(...orders.map(({ unpaidAmount }) => unpaidAmount))
      const amount = due > 0 && place % 2 === 0 ? due : safeAdd(due, price / 100)
      await createReceipt(store, { ...SHOP, billNo: `REC-${index}`, customerId, amount, orders })
      drawer.cash = safeAdd(drawer.cash, amount)
    },

    async takeBack(choice: Choice, index: number): Promise<void> {
      const sale = await pickSale(choice)
      if (!sale) return
      const { order, details } = await sales.getSalesExchangePrefillData(sale.id)
      const returned = [...trade.values()].filter((one) => one.sale === sale.billNo)
      // Returned pieces are negative: 4 sold and 3 brought back leave 1, so a wish for 2 becomes
      // 1. At 0 there is nothing to take back.
      const left = returned.reduce(
        (sum, one) => sum + one.pieces,
        trade.get(sale.billNo)?.pieces ?? 0,
      )
      const pieces = Math.min(choice.pieces, left)
      if (pieces === 0) return
      const unitPrice = details[0]?.unitPrice ?? 0
      const amount = lineAmount(unitPrice, pieces)
      // A return first lowers what is still unpaid, and cash covers the rest: goods for 30 from a
      // sale with 10 unpaid give 20 back.
      const refund = Math.max(0, safeSubtract(amount, order.unpaidAmount))
      const billNo = `EX-${index}`
      // `0 - refund` gives plain 0 when nothing is paid back, where `-refund` would give −0.
      await exchanges.create({
        ...SHOP,
        billNo,
        customerId,
        originalOrderId: order.id,
        returnItems: [shirtsOf('salesExchangeReturn', { '红/M': pieces }, unitPrice)],
        exchangeItems: [],
        paidAmount: 0 - refund,
      })
      trade.set(billNo, { amount: 0 - amount, pieces: 0 - pieces, sale: sale.billNo })
      drawer.cash = safeSubtract(drawer.cash, refund)
    },

    async voidReturn({ place }: Choice): Promise<void> {
      const returns = [...trade].filter(([, { sale }]) => sale)
      // Without returns the index is NaN, and the empty array in its place leaves `billNo`
      // undefined.
      const [billNo] = returns[place % returns.length] ?? []
      if (!billNo) return
      const [exchange] = (await latest(database, 'sales_exchanges').fetch()).filter(
        (one) => one.billNo === billNo,
      )
      await exchanges.cancel({ ...SHOP, billNo })
      trade.delete(billNo)
      // `paidAmount` is 0 or less on a return, so subtracting it puts the refund back: −20 adds
      // 20.
      drawer.cash = safeSubtract(drawer.cash, exchange?.paidAmount ?? 0)
    },

    async void(choice: Choice): Promise<void> {
      const sale = await pickSale(choice)
      if (sale && !isReturned(sale.billNo)) await voidSale(sale.billNo)
    },

    /** The same goods, with the money that the dialog asks for: the customer sees none of it. */
    async reopen(choice: Choice, index: number): Promise<void> {
      const sale = await pickSale(choice)
      if (!sale || isReturned(sale.billNo)) return
      const { billNo: voided, discountAmount, finalAmount: amount, totalQuantity: pieces } = sale
      // The unit price before the discount, since `create` gets the discount separately: (39.65 +
      // 0.33) / 2 = 19.99.
      const price = safeAdd(amount, discountAmount) / pieces
      // Read while the sale is still in force; its id links the new sale to the one it replaces.
      const { order } = await sales.getPrefillData(sale.id)
      const before = drawer.cash
      const { embeddedAmount, exclusive } = await voidSale(voided)
      // Names just the money paid with the sale itself. Exclusive receipts are entered again
      // below, and counting them here too would take their money twice.
      const { paidAmount = 0 } = moneyToNameAgain(sale, { embeddedAmount, paidWord: '实收' }) ?? {}
      const billNo = `SO-${index}`
      const items = [shirtsOf('sales', { '红/M': pieces }, price)]
      const money = { discountAmount, paidAmount, originalOrderId: order.id }
      const { id: orderId } = await sales.create({ ...SHOP, billNo, customerId, items, ...money })
      for (const { sourceBillNo, receiptAmount } of exclusive) {
        const orders = [{ orderId, billNo, unpaidAmount: receiptAmount }]
        // The index gives the new receipt a number of its own: REC-3 reopened at step 7 becomes
        // REC-3-7.
        const receipt = { ...SHOP, billNo: `${sourceBillNo}-${index}`, customerId }
        await createReceipt(store, { ...receipt, amount: receiptAmount, orders })
      }
      trade.set(billNo, { amount, pieces })
      const received = exclusive.map(({ receiptAmount }) => receiptAmount)
      drawer.cash = safeAdd(drawer.cash, paidAmount, ...received)
      // Whatever voiding took out has come back in, so the reopening leaves the drawer as it was.
      expect(drawer.cash).toBe(before)
    },
  }
}
