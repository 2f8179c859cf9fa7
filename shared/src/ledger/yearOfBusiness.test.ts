/*
 * Checks with random years of trade that several ways of reckoning a partner's debt agree to the
 * cent. writeBook turns the drawn deeds, in date order, into order, return, money and flow rows,
 * and its inForce reduces money and flows to what projectEffectiveRows keeps. The test builds one
 * statement from these and walks it quarter by quarter, comparing a running balance with
 * calculatePartnerPeriod and finally with an SQL sum over the raw flows. The deeds share growing
 * arrays, so each one sees what the earlier ones left.
 */
import Database from 'better-sqlite3'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { safeAdd, safeSubtract } from '../money/cents'
import { cancelAwareRefType, MoneyDirection } from './balances/moneyFlows'
import {
  buildOpeningBalanceAdjustment,
  buildOpeningBalanceSnapshot,
  type PartnerFlow,
} from './balances/openingBalance'
import {
  buildPartnerArBalanceCentsSql,
  calculatePartnerPeriod,
  calculateRestatedPartnerBalance,
  partnerArBalanceFromCents,
} from './balances/partnerBalance'
import { businessValidityEvidenceRequests, projectEffectiveRows } from './effects/effectiveRows'
import { buildPaymentBillNo, buildReceiptBillNo } from './financeBillNos'
import { buildPartnerStatementItems } from './statement/assembly'
import { applyPartnerStatementFilters, summarizePartnerStatementItems } from './statement/filters'

/** How the shop books its business with each kind of partner. */
const TRADE = {
  customer: {
    orders: 'sales_orders',
    order: { type: 'sales', prefix: 'SO' },
    returns: 'sales_exchanges',
    goodsBack: { type: 'sales_exchange_out', prefix: 'EX' },
    money: 'receipts',
    settlement: { type: 'manual_receipt', prefix: 'REC' },
    buildMoneyBillNo: buildReceiptBillNo,
    debt: MoneyDirection.CustomerReceivable,
    paid: MoneyDirection.CustomerReceipt,
  },
  supplier: {
    orders: 'purchase_orders',
    order: { type: 'purchase', prefix: 'PO' },
    returns: 'purchase_returns',
    goodsBack: { type: 'purchase_return', prefix: 'PR' },
    money: 'payments',
    settlement: { type: 'manual_payment', prefix: 'PAY' },
    buildMoneyBillNo: buildPaymentBillNo,
    debt: MoneyDirection.SupplierPayable,
    paid: MoneyDirection.SupplierPayment,
  },
} as const

/**
 * Orders are listed twice so that they are drawn twice as often: the other deeds mostly need one
 * to act on. Amounts are drawn in cents, from 0.01 to 9000 yuan. The share is the part of an order
 * paid at once; opening uses it only to choose a sign.
 */
const deeds = fc.array(
  fc.record({
    kind: fc.constantFrom('order', 'order', 'settle', 'return', 'void', 'voidMoney', 'opening'),
    amount: fc.integer({ min: 1, max: 900_000 }).map((cents) => cents / 100),
    share: fc.constantFrom(0, 0.3, 1),
    /** Which of the earlier documents is meant. */
    pick: fc.nat(50),
    day: fc.nat(364),
  }),
  { maxLength: 40 },
)
type Deed = typeof deeds extends fc.Arbitrary<(infer One)[]> ? One : never

/**
 * Each quarter ends one millisecond before the next begins, so no deed falls between two or into
 * both. For October, month + 3 is 12, which Date.UTC carries into January 2026.
 */
const QUARTERS = [0, 3, 6, 9].map((month) => ({
  start: new Date(Date.UTC(2025, month, 1)),
  end: new Date(Date.UTC(2025, month + 3, 1) - 1),
}))

it.each(['customer', 'supplier'] as const)(
  'after a year with a %s, statement, periods and balance come to the same',
  (partnerType) => {
    // One database serves all runs: the query brings its own rows as VALUES, so no tables have to
    // be made or emptied.
    const database = new Database(':memory:')
    fc.assert(
      fc.property(deeds, (year) => {
        const book = writeBook(partnerType, year)
        const flows = book.inForce('partner_ar_flows', book.flows)
        const statement = buildPartnerStatementItems({
          partnerType,
          arFlows: flows,
          [partnerType === 'customer' ? 'salesOrders' : 'purchaseOrders']: book.orders,
          [partnerType === 'customer' ? 'salesExchanges' : 'purchaseReturns']: book.returns,
          [TRADE[partnerType].money]: book.inForce(TRADE[partnerType].money, book.money),
        })

        // Opening flows carry dates within the year, yet they count as standing before the first
        // quarter. The running balance therefore starts from their total, not from 0.
        let balance = calculateRestatedPartnerBalance(flows, partnerType, { openingOnly: true })
        expect(balance).toBe(book.openingBalance())
        for (const quarter of QUARTERS) {
          const period = calculatePartnerPeriod(flows, partnerType, quarter)
          const range = { startDate: quarter.start, endDate: quarter.end }
          const items = applyPartnerStatementFilters(statement, range)
          const { periodAccountIncrease, periodAccountDecrease } =
            summarizePartnerStatementItems(items)
          // From here on the balance grows only by statement items, so an item missing from one
          // quarter also upsets the opening figure of the next.
          expect(period.openingBalance).toBe(balance)
          balance = safeAdd(balance, safeSubtract(periodAccountIncrease, periodAccountDecrease))
          expect(period.closingBalance).toBe(balance)
        }

        // The stored balance is summed over all rows: what was voided and what voids it cancel out.
        const rows = book.flows.map((flow) => `(${flow.amount})`).join(',') || '(0)'
        // SQLite names the only column of a VALUES list column1. A year without flows sends (0),
        // because VALUES needs at least one row.
        const sum = `SELECT ${buildPartnerArBalanceCentsSql('column1')} FROM (VALUES ${rows})`
        const cents = Number(database.prepare(sum).pluck().get())
        expect(partnerArBalanceFromCents(cents, partnerType)).toBe(balance)
      }),
    )
    database.close()
  },
)

interface Document {
  readonly tenantId: string
  readonly billNo: string
  readonly billDate: Date
  readonly eventType: string
  readonly sequence: number
  readonly isLatest: boolean
  readonly status: string
  readonly finalAmount: number
  readonly netAmount: number
  readonly totalAmount: number
  readonly paidAmount: number
}

/**
 * Carries both a receipt date and a payment date, always equal, so that one shape serves customers
 * and suppliers.
 */
interface Money {
  readonly tenantId: string
  readonly id: string
  readonly billNo: string
  readonly receiptDate: Date
  readonly paymentDate: Date
  readonly amount: number
  readonly referenceType: string
  readonly referenceNo: string
}

interface Flow extends PartnerFlow {
  readonly amount: number
  readonly occurredAt: Date
}

/**
 * The view that inForce takes of documents, money and flows alike: documents have no referenceNo
 * and flows no billNo, hence both are optional.
 */
interface NumberedRow {
  readonly billNo?: string
  readonly referenceNo?: string | null | undefined
}

/** Writes a year's deeds as the rows that the shop's documents leave behind. */
function writeBook(partnerType: keyof typeof TRADE, year: readonly Deed[]) {
  const trade = TRADE[partnerType]
  const partner = { tenantId: 't', shopId: 's', partnerType, partnerId: 'p' } as const
  const returns: Document[] = []
  const money: Money[] = []
  const flows: Flow[] = []
  // Replaced by a new array with each order or version, while the other lists are appended to in
  // place.
  let orders: Document[] = []

  const writeFlow = (referenceType: string, referenceNo: string, amount: number, at: Date) => {
    const id = `f${flows.length}`
    flows.push({ ...partner, id, referenceType, referenceNo, amount, occurredAt: at })
  }
  // Appends a receipt or payment. A cancellation is a further row with the negated amount; the
  // first row stays as it was.
  const writeMoney = (
    source: string,
    paid: number,
    at: Date,
    referenceNo: string,
    action: 'create' | 'cancel' = 'create',
  ) => {
    // Money whose source is the order itself was paid along with the order and takes the order's
    // type; otherwise it is a settlement of its own.
    const type = source === referenceNo ? trade.order.type : trade.settlement.type
    money.push({
      tenantId: 't',
      id: `m${money.length}`,
      billNo: trade.buildMoneyBillNo(source, action),
      receiptDate: at,
      paymentDate: at,
      amount: action === 'create' ? paid : -paid,
      referenceType: cancelAwareRefType(type, action),
      referenceNo,
    })
  }
  // Appends a version and takes isLatest from the older rows of the same bill, so one latest row
  // remains. The order passed in must be the latest version, or its sequence number would be given
  // out twice.
  const newVersion = (order: Document, change: Partial<Document>) => {
    const sequence = order.sequence + 1
    const version = { ...order, ...change, sequence, eventType: 'modified', isLatest: true }
    const outdated = orders.map((row) =>
      row.billNo === order.billNo ? { ...row, isLatest: false } : row,
    )
    orders = [...outdated, version]
  }

  // One writer for each kind of deed, under the very name of the kind, so that the loop below can
  // look it up. A writer that finds nothing to act on writes nothing.
  const write = {
    order({ amount, share }: Deed, at: Date, number: number) {
      const billNo = `${trade.order.prefix}-${number}`
      // safeAdd with one amount just rounds to cents. An order of 0.01 with share 0.3 gives 0.003,
      // which becomes 0, and then no payment is written.
      const paidAmount = safeAdd(amount * share)
      orders = [...orders, newDocument(billNo, at, amount, paidAmount)]
      writeFlow(trade.order.type, billNo, trade.debt(amount), at)
      if (paidAmount === 0) return
      writeFlow(trade.order.type, billNo, trade.paid(paidAmount), at)
      writeMoney(billNo, paidAmount, at, billNo)
    },
    return({ amount }: Deed, at: Date, number: number) {
      const billNo = `${trade.goodsBack.prefix}-${number}`
      returns.push(newDocument(billNo, at, amount, 0))
      writeFlow(trade.goodsBack.type, billNo, trade.debt(amount, 'cancel'), at)
    },
    // The amount is not capped by what is still due, so overpaid orders are tried too. The flow
    // refers to the settlement's own number, the money row to the order.
    settle({ amount, pick }: Deed, at: Date, number: number) {
      const order = pickFrom(orders.filter(isOpen), pick)
      if (!order) return
      const source = `${trade.settlement.prefix}-${number}`
      newVersion(order, { paidAmount: safeAdd(order.paidAmount, amount) })
      writeFlow(trade.settlement.type, source, trade.paid(amount), at)
      writeMoney(source, amount, at, order.billNo)
    },
    void({ pick }: Deed, at: Date) {
      const order = pickFrom(orders.filter(isOpen), pick)
      if (!order) return
      newVersion(order, { status: 'cancelled' })
      const cancellation = cancelAwareRefType(trade.order.type, 'cancel')
      // Debt and immediate payment share the order's number, so both are reversed. Flows of later
      // settlements carry their own number and stay in force. The filter makes a copy, so the rows
      // written here do not lengthen the loop.
      for (const flow of flows.filter((row) => row.referenceNo === order.billNo)) {
        writeFlow(cancellation, order.billNo, -flow.amount, at)
      }
      // There is no such row when nothing was paid with the order.
      const embedded = money.find((row) => row.billNo === trade.buildMoneyBillNo(order.billNo))
      if (embedded) writeMoney(order.billNo, embedded.amount, at, order.billNo, 'cancel')
    },
    // Applies to money written by settle; what was paid along with an order is reversed by void.
    voidMoney({ pick }: Deed, at: Date) {
      const numbers = new Set(money.map((row) => row.billNo))
      const isVoidable = ({ billNo, referenceType }: Money) =>
        referenceType === trade.settlement.type &&
        !numbers.has(trade.buildMoneyBillNo(billNo, 'cancel'))
      const settled = pickFrom(money.filter(isVoidable), pick)
      if (!settled) return
      const source = settled.billNo.slice(4)
      const cancellation = cancelAwareRefType(trade.settlement.type, 'cancel')
      writeFlow(cancellation, source, trade.paid(settled.amount, 'cancel'), at)
      writeMoney(source, settled.amount, at, settled.referenceNo, 'cancel')
    },
    // A year may set the opening balance repeatedly, so each adjustment is built on a snapshot of
    // the flows so far. A share of 0 makes the balance negative; an unchanged balance needs no
    // flow.
    opening({ amount, share }: Deed, at: Date, number: number) {
      const snapshot = buildOpeningBalanceSnapshot(partner, flows)
      const balance = share === 0 ? -amount : amount
      if (balance === snapshot.openingBalance) return
      const flow = buildOpeningBalanceAdjustment(snapshot, balance, `o${number}`)
      writeFlow(flow.referenceType, flow.referenceNo, flow.amount, at)
    },
  }

  // Sorting a copy leaves the drawn value untouched. Deeds of one day keep their drawn order.
  const inOrder = [...year].sort((a, b) => a.day - b.day)
  for (const [number, deed] of inOrder.entries()) {
    // The position in the year makes bill numbers unique and serves as the second, so deeds of one
    // day have rising times. Day 31 at position 7 becomes 1 February, 04:00:07 UTC. The limit of
    // 40 deeds keeps it below a minute.
    write[deed.kind](deed, new Date(Date.UTC(2025, 0, 1 + deed.day, 4, 0, number)), number)
  }

  // Built only after the loop, since orders is reassigned during it and an earlier table would
  // hold an outdated array.
  const tables: Readonly<Record<string, readonly (Document | Money | Flow)[]>> = {
    [trade.orders]: orders,
    [trade.returns]: returns,
    [trade.money]: money,
    partner_ar_flows: flows,
  }
  // Goods that a customer brings back lower the debt, so their netAmount is handed out negative.
  return {
    orders,
    returns: returns.map((row) =>
      partnerType === 'customer' ? { ...row, netAmount: -row.totalAmount } : row,
    ),
    money,
    flows,
    openingBalance: () => buildOpeningBalanceSnapshot(partner, flows).openingBalance,
    // Plays the part of the stored tables: it answers each evidence request with the matching rows
    // and lets projectEffectiveRows decide on that basis.
    inForce<Row extends Money | Flow>(table: string, rows: readonly Row[]) {
      const rowsByTable: Record<string, readonly (Document | Money | Flow)[]> = {}
      for (const request of businessValidityEvidenceRequests(table, rows)) {
        const evidence = (tables[request.table] ?? []).filter((row) => {
          // Only documents have versions; money and flows pass this test unchanged.
          if (request.latestOnly && 'isLatest' in row && !row.isLatest) return false
          const { billNo, referenceNo }: NumberedRow = row
          const number = request.field === 'bill_no' ? billNo : referenceNo
          return request.values.includes(number ?? '')
        })
        // Several requests may name the same table, so their rows are joined instead of the last
        // one winning.
        rowsByTable[request.table] = [...(rowsByTable[request.table] ?? []), ...evidence]
      }
      return projectEffectiveRows({ table, rows, validity: { rowsByTable } })
    },
  }
}

function newDocument(billNo: string, billDate: Date, amount: number, paidAmount: number): Document {
  return {
    tenantId: 't',
    billNo,
    billDate,
    eventType: 'created',
    sequence: 1,
    isLatest: true,
    status: 'confirmed',
    finalAmount: amount,
    netAmount: amount,
    totalAmount: amount,
    paidAmount,
  }
}

/**
 * An outdated version never counts as open, even if its own status is still confirmed.
 */
function isOpen(order: Document): boolean {
  return order.isLatest && order.status !== 'cancelled'
}

/**
 * Wraps the pick around the list: 7 among 3 rows takes index 1. An empty list gives undefined, and
 * the callers then skip the deed.
 */
function pickFrom<Row>(rows: readonly Row[], pick: number): Row | undefined {
  return rows[pick % Math.max(1, rows.length)]
}
