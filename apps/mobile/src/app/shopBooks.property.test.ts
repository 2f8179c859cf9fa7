/** Whatever a shop writes and voids, in any order and for any day: its lists, statements and reports agree to the cent. */

import type { PartnerStatementItem } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { latest } from '../database/queries/versionedRows'
import { dbWriter } from '../documents/write/dbWriter'
import { createEventStore } from '../documents/write/eventStore'
import { createMoneyFlowService } from '../documents/write/services/moneyFlow'
import { prepareOpeningBalance } from '../documents/write/services/openingBalance'
import { createPurchaseOrderService } from '../documents/write/services/purchaseOrder'
import { createPurchaseReturnService } from '../documents/write/services/purchaseReturn'
import { createSalesExchangeService } from '../documents/write/services/salesExchange'
import { createSalesOrderService } from '../documents/write/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, SUPPLIER, shirtsOf } from '../documents/write/testShop'
import { buildUserSyncWriteOptions } from '../documents/write/writeOptions'
import { readPartnerGoods } from '../partners/data/goods'
import { readPartnerStatement } from '../partners/data/statement'
import { queryPartnerAccountBalance } from '../queries/partners/balances'
import { readFinanceOverview } from '../queries/reports/finance'
import { readPurchaseReport } from '../queries/reports/purchases'
import { readSalesOverview } from '../queries/reports/salesOverview'
import { getProductSalesRanking } from '../queries/reports/salesRanking'
import { fetchDocumentTimelinePage } from '../screens/documentCentre/timelinePage'
import { buildDocumentTimelineQuery } from '../screens/documentCentre/timelineQuery'
import { readColumn } from '../services/sync/orders/keys'
import { addDays, daysBetween } from '../ui/calendar/datePresets'

/**
 * Days are counted backwards, so the larger number is the earlier day and 0 is today. Documents
 * are drawn for these days in no order, so one may be written for a day before that of its
 * predecessor.
 */
const DAYS_AGO = [2, 1, 0] as const

/** All amounts are cents, and reckoned by no rule of the application. */
interface Choice {
  /**
   * A void is no entry of DEEDS: the loop of the property handles it before the table is looked
   * up.
   */
  readonly deed: keyof typeof DEEDS | 'void'
  readonly daysAgo: (typeof DAYS_AGO)[number]
  readonly pieces: number
  /**
   * For a void it isn't an amount but picks the document to cancel. In an exchange it prices only
   * what goes out.
   */
  readonly price: number
  /** How many halves of what is due. */
  readonly paid: 0 | 1 | 2
  /**
   * Only a sale reads it, and caps it at the price of one piece.
   */
  readonly discount: number
}

/** What a document in force came to. */
interface Effect {
  /**
   * An expense has none, so it enters no partner's account and counts only for the drawer.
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
  readonly void: () => Promise<unknown>
}

/**
 * The entries are the test's own books: one is added after its document is written and dropped
 * once it is voided.
 */
interface Entry extends Effect, Pick<Choice, 'daysAgo'> {
  readonly billNo: string
}

type Shop = ReturnType<typeof openServices>
type Deed = (
  shop: Shop,
  document: typeof SHOP & { readonly billNo: string; readonly billDate: Date },
  choice: Choice,
) => Promise<Effect>

/**
 * The services share one event store over the same database. The database is handed on as well,
 * for deeds that look up orders or write prepared rows themselves.
 */
function openServices(database: Database) {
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
 * Truncates towards zero so that half an odd amount stays in whole cents on either side of it: 333
 * gives 166, and -333 gives -166.
 */
const halves = (amount: number, paid: number) => Math.trunc((amount * paid) / 2)

/**
 * Each deed writes through a service, which takes yuan, and returns what the books should show for
 * it in cents. The expectation comes from the choice, not from what the service answers. The key
 * also becomes the start of the bill number.
 */
const DEEDS = {
  async SO({ sales }, sale, { pieces, price, paid, discount }) {
    // The cap keeps the bill from falling below zero: one piece at 200 with a discount of 333
    // comes to 0, two pieces to 200.
    const billed = pieces * price - Math.min(price, discount)
    const money = halves(billed, paid)
    const items = [shirtsOf('sales', { '红/M': pieces }, price / 100)]
    const amounts = { discountAmount: Math.min(price, discount) / 100, paidAmount: money / 100 }
    await sales.create({ ...sale, ...customer, ...amounts, items })
    return { partner: 'customer', billed, money, void: () => sales.cancel(sale) }
  },
  /** Now and then nothing goes out for what comes back. */
  async EX({ exchanges }, exchange, { pieces, price, paid }) {
    // Three pieces back give none out. With four back, one goes out: at 5000 the bill is 5000 -
    // 7996 = -2996, and half paid means 1498 leave the drawer.
    const out = pieces % 3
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
    // Paying a supplier empties the drawer, hence the minus. The bill itself stays positive, as it
    // is what the shop owes.
    return { partner: 'supplier', billed, money: -money, void: () => purchases.cancel(order) }
  },
  async PR({ purchaseReturns: returns }, goods, { pieces, price }) {
    const items = [shirtsOf('purchaseReturn', { '蓝/M': pieces }, price / 100)]
    await returns.createPurchaseReturn({ ...goods, ...supplier, items })
    const cancel = () => returns.cancelPurchaseReturn(goods)
    // Goods sent back lower what is owed to the supplier. No money moves, so the field is left out
    // and its readers take 0.
    return { partner: 'supplier', billed: -pieces * price, void: cancel }
  },
  async REC({ database, money }, receipt, { price, paid }) {
    // Here any share above 0 means that the receipt is offered the orders to settle. The expected
    // effect is the same with or without them: settling an order mustn't change the customer's
    // total.
    const orders = paid > 0 ? await findUnpaid(database, 'sales_orders') : []
    await money.createReceipt({ ...receipt, ...customer, amount: price / 100, orders })
    const cancel = () => money.reverseReceipt(receipt)
    const listedAs = `RCT-${receipt.billNo}`
    return { partner: 'customer', money: price, listedAs, void: cancel }
  },
  async PAY({ database, money }, payment, { price, paid }) {
    const orders = paid > 0 ? await findUnpaid(database, 'purchase_orders') : []
    await money.createPayment({ ...payment, ...supplier, amount: price / 100, orders })
    const cancel = () => money.reversePayment(payment)
    const listedAs = `PMT-${payment.billNo}`
    // There is no bill, only money going out, so debtOf turns the payment into a smaller debt by
    // the same amount.
    return { partner: 'supplier', money: -price, listedAs, void: cancel }
  },
  async YS({ money }, deposit, { price }) {
    await money.createDeposit({ ...deposit, partner: CUSTOMER, amount: price / 100 })
    // A deposit is cancelled by the same call as a receipt, under the number it was created with,
    // not the one it is listed under.
    const cancel = () => money.reverseReceipt(deposit)
    const listedAs = `RCT-${deposit.billNo}`
    return { partner: 'customer', money: price, isDeposit: true, listedAs, void: cancel }
  },
  async FY({ database, money }, expense, { price }) {
    const ops = money.expenseMoneyFlow({ ...expense, expenseType: 'rent', amount: price / 100 })
    // The service only prepares the rows of an expense, so they are written here. The number it is
    // listed under is read off those rows, and the reversal needs that number too.
    await dbWriter(database, () => ({ ops, result: undefined }), WRITER)
    const listedAs = ops.map((row) => readColumn(row, 'bill_no')).join()
    const cancel = () => money.reverseExpense({ ...SHOP, billNo: listedAs })
    return { money: -price, listedAs, void: cancel }
  },
} as const satisfies Readonly<Record<string, Deed>>

const WRITER = buildUserSyncWriteOptions({ ...SHOP, userId: SHOP.operatedBy })

/**
 * Takes the latest version of each order and leaves out the cancelled ones. An order paid in full
 * stays in, with 0 unpaid.
 */
async function findUnpaid(database: Database, table: 'sales_orders' | 'purchase_orders') {
  const orders = await latest(database, table).fetch()
  return orders
    .filter(({ status }) => status !== 'cancelled')
    .map(({ id: orderId, billNo, finalAmount, paidAmount }) => {
      return { orderId, billNo, unpaidAmount: safeSubtract(finalAmount, paidAmount) }
    })
}

/**
 * Three of the eleven deeds are voids, so cancelling comes up often among at most twelve steps.
 * Prices start at 1, so no receipt, payment or expense is for nothing.
 */
const choices = fc.array(
  fc.record<Choice>({
    deed: fc.constantFrom('SO', 'EX', 'PO', 'PR', 'REC', 'PAY', 'YS', 'FY', 'void', 'void', 'void'),
    daysAgo: fc.constantFrom(...DAYS_AGO),
    pieces: fc.integer({ min: 1, max: 5 }),
    price: fc.integer({ min: 1, max: 99_999 }),
    paid: fc.constantFrom(0, 1, 2),
    discount: fc.constantFrom(0, 333),
  }),
  { minLength: 1, maxLength: 12 },
)
/**
 * The same amount is entered for the customer and the supplier. Below 0 the debt runs the other
 * way.
 */
const openingBalance = fc.integer({ min: -9999, max: 9999 })

it('tells one story of every document, partner and day', async () => {
  await fc.assert(
    fc.asyncProperty(choices, openingBalance, async (chosen, opening) => {
      // Every run gets a shop of its own, so nothing written for one list of choices can disturb
      // the next.
      const shop = openServices(await openTestShop())
      await enterOpeningBalances(shop.database, opening)
      let entries: readonly Entry[] = []
      for (const [index, choice] of chosen.entries()) {
        const { deed, daysAgo, price } = choice
        if (deed === 'void') {
          // With three entries a price of 100 picks the second, as 100 % 3 is 1. With none the
          // remainder is NaN, the lookup gives undefined and the void does nothing.
          const voided = entries[price % entries.length]
          await voided?.void()
          entries = entries.filter((entry) => entry !== voided)
          continue
        }
        // The position in the list keeps bill numbers apart within a run: SO-0, then REC-1.
        const document = { ...SHOP, billNo: `${deed}-${index}`, billDate: dayOf(daysAgo) }
        const effect = await DEEDS[deed](shop, document, choice)
        entries = [...entries, { ...effect, billNo: document.billNo, daysAgo }]
      }
      await expectAccounts(shop.database, entries, opening)
      for (const daysAgo of DAYS_AGO) await expectDay(shop.database, entries, daysAgo)
    }),
    { numRuns: 20 },
  )
}, 100_000)

const dayOf = (daysAgo: number) => addDays(new Date(), -daysAgo)
const { tenantId, shopId } = SHOP
const PARTNERS = [CUSTOMER, SUPPLIER]

/**
 * The balances are entered as of now, yet expectAccounts counts them into the opening balance of
 * the earlier days too.
 */
async function enterOpeningBalances(database: Database, opening: number): Promise<void> {
  const entry = { ...SHOP, occurredAt: new Date() }
  const ops = PARTNERS.flatMap((each) =>
    prepareOpeningBalance(database, entry, each, opening / 100),
  )
  await dbWriter(database, () => ({ ops, result: undefined }), WRITER)
}

/** What is owed at the end of each day, as the list of partners has it in the end, and why. */
async function expectAccounts(
  database: Database,
  entries: readonly Entry[],
  opening: number,
): Promise<void> {
  for (const { type: partnerType, id: partnerId } of PARTNERS) {
    const account = { tenantId, shopId, partnerType, partnerId }
    const own = entries.filter(({ partner }) => partner === partnerType)
    // Adds the debts of the chosen entries to the opening balance. With 500 at first and a sale of
    // 3000 half paid, 2000 cents are owed, which is 20 yuan.
    const owedAfter = (isOver: (entry: Entry) => boolean) =>
      yuan(opening, ...own.filter(isOver).map(debtOf))
    expect(await queryPartnerAccountBalance(database, account)).toBe(owedAfter(() => true))
    for (const today of DAYS_AGO) {
      const range = daysBetween(dayOf(today), dayOf(today))
      const { period, items } = await readPartnerStatement(database, { ...account, range })
      expect(period).toMatchObject({
        openingBalance: owedAfter(({ daysAgo }) => daysAgo > today),
        closingBalance: owedAfter(({ daysAgo }) => daysAgo >= today),
      })
      // Statement lines become plain strings, and both sides are sorted, so the order within a day
      // isn't tested. A line for the opening balance would fail the comparison, as no entry stands
      // for it.
      const told = items.map(({ eventNo, accountImpact, moneyImpact }) => {
        return `${eventNo} owed ${signed(accountImpact)} money ${signed(moneyImpact)}`
      })
      const ofDay = own.filter(({ daysAgo }) => daysAgo === today)
      expect([...told].sort()).toEqual(ofDay.map(describeEvent).sort())
    }
  }
}

async function expectDay(
  database: Database,
  entries: readonly Entry[],
  today: number,
): Promise<void> {
  const day = dayOf(today)
  const range = daysBetween(day, day)
  const scope = { tenantId, shopId, ...range }
  const ofDay = entries.filter(({ daysAgo }) => daysAgo === today)
  const { totalIncome, totalExpense } = await readFinanceOverview(database, scope)
  expect(safeSubtract(totalIncome, totalExpense)).toBe(yuan(...ofDay.map(({ money = 0 }) => money)))
  // Sums the bills by partner, in the order of PARTNERS: sales less exchanges' returns first, then
  // purchases less returns. The comparisons below rely on that order.
  const traded = PARTNERS.map(({ type }) =>
    yuan(...ofDay.map(({ partner, billed = 0 }) => (partner === type ? billed : 0))),
  )
  const { salesAmount } = await readSalesOverview(database, scope)
  const { netAmount } = await readPurchaseReport(database, scope)
  expect([salesAmount, netAmount]).toEqual(traded)
  const ranking = await getProductSalesRanking(database, scope)
  // Sales are billed after discount, so this holds only if the ranking spreads discounts over the
  // products without losing a cent.
  expect(safeAdd(...ranking.map((product) => product.salesAmount))).toBe(salesAmount)
  for (const [index, { type: partnerType, id: partnerId }] of PARTNERS.entries()) {
    const account = { tenantId, shopId, partnerType, partnerId, range }
    const { summary, products } = await readPartnerGoods(database, account)
    const amounts = [summary.netAmount, safeAdd(...products.map(({ amount }) => amount))]
    expect(amounts).toEqual([traded[index], traded[index]])
  }
  expect(await readTimeline(database, day)).toEqual(
    ofDay.map(({ billNo, listedAs = billNo }) => listedAs).sort(),
  )
}

async function readTimeline(database: Database, day: Date): Promise<readonly string[]> {
  const user = { tenantId, shopId, userId: SHOP.operatedBy, permissions: ['*'] }
  const shown = { startDate: day, endDate: day, hideVoided: true }
  const query = buildDocumentTimelineQuery({ ...user, ...shown })
  if (!query) throw new Error('The owner sees no documents')
  // One page suffices: a run writes twelve documents at most, well below the limit of 50.
  const page = await fetchDocumentTimelinePage(database, query, { offset: 0, limit: 50 })
  return page.rows.map(({ billNo }) => billNo).sort()
}

function debtOf({ partner, billed = 0, money = 0, isDeposit }: Entry): number {
  if (isDeposit) return 0
  // Money has a sign, so paying a supplier is added: a purchase of 1000 with -500 paid leaves 500
  // owed.
  return partner === 'customer' ? billed - money : billed + money
}

function describeEvent(entry: Entry): string {
  const { billNo, listedAs = billNo, billed, money = 0, isDeposit } = entry
  // A bill is told in full with its payment beside it: 3000 half paid reads owed 30 money 15. A
  // receipt of 700 has no bill, so it reads owed -7 money 7.
  const owed = billed ?? debtOf(entry)
  return `${isDeposit ? billNo : listedAs} owed ${yuan(owed)} money ${yuan(money)}`
}

function signed(impact: PartnerStatementItem['accountImpact']): number {
  if (!impact) return 0
  // Amounts arrive in yuan. They go to cents and back so that both sides of a comparison are
  // rounded alike.
  return yuan((impact.direction === 'increase' ? 100 : -100) * impact.amount)
}

/** Without a negative zero. */
function yuan(...cents: readonly number[]): number {
  // The added 0 turns -0 into 0, which matters because toBe and toEqual tell the two apart.
  return Math.round(cents.reduce((sum, each) => sum + each, 0)) / 100 + 0
}
