/*
 * Writes each kind of document into a test shop and voids it again, comparing stock, debts and
 * cash before, between and after. The documents are rows of one table, each with a way to write
 * it, the figures it should move and a way to void it; a single test body runs them all. Goods
 * documents go through `writeDocument` and `cancelDocument`, while receipts, payments and deposits
 * go through the money service. Database, store and service are made anew before each case, so no
 * case sees the figures of another.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import type { PreparedDocument } from '../documentVersion'
import { createEventStore, type EventStore } from '../eventStore'
import {
  inventoryTransferEvents,
  purchaseOrderEvents,
  purchaseReturnEvents,
  salesExchangeEvents,
  salesOrderEvents,
} from '../events'
import type { Entry } from '../moneyRows'
import { prepareExchange } from '../rows/exchange'
import { preparePurchase } from '../rows/purchase'
import { preparePurchaseReturn } from '../rows/purchaseReturn'
import { prepareSale } from '../rows/sale'
import { prepareTransfer } from '../rows/transfer'
import {
  BLUE,
  CUSTOMER,
  figuresOf,
  lineOf,
  OTHER_SHOP_ID,
  openTestShop,
  RED,
  SHOP,
  type ShopFigures,
  SUPPLIER,
  sentRows,
} from '../testShop'
import { cancelDocument } from './cancelDocument'
import { createMoneyFlowService, type MoneyFlowService } from './moneyFlow'
import { writeDocument } from './writeDocument'

let database: Database
let store: EventStore
let money: MoneyFlowService
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
  money = createMoneyFlowService(store)
})

/**
 * The `prepare` functions return at once, while `writeDocument` is given an async callback, hence
 * the wrapper.
 */
const write = (billNo: string, prepare: (entry: Entry) => PreparedDocument) =>
  writeDocument(store, { ...SHOP, billNo }, async (entry) => prepare(entry))

interface Kind {
  readonly kind: string
  readonly write: () => Promise<unknown>
  readonly moves: Partial<ShopFigures>
  readonly void: () => Promise<unknown>
}

/**
 * Worth 2 × 50 + 1 × 30 = 130, the sum from which the expected debts below are reckoned.
 */
const lines = [lineOf(RED, 2, 50), lineOf(BLUE, 1, 30)]
const originalLines = new Map()

/**
 * The table is built while the module loads, before `beforeEach` has set `store` and `money`. Both
 * may therefore be read only inside the `write` and `void` functions, not while a row is being
 * built.
 */
const KINDS: readonly Kind[] = [
  {
    kind: 'a sale',
    // 130 less the discount of 10 is 120. With 50 paid, the customer owes 70 more.
    write: () => {
      const sale = { customer: CUSTOMER, lines, discountAmount: 10, paidAmount: 50 }
      return write('SO-1', (entry) => prepareSale(store, entry, sale))
    },
    moves: { red: -2, blue: -1, customer: 70, cash: 50 },
    void: () => cancelDocument(store, salesOrderEvents, { ...SHOP, billNo: 'SO-1' }),
  },
  {
    kind: 'an exchange for cheaper goods',
    // Goods for 2 × 30 = 60 come back and goods for 50 go out. The difference of 10 is paid out in
    // cash, which is why the customer's debt is not among the moves.
    write: () => {
      const [returnLines, outLines] = [[lineOf(RED, 2, 30)], [lineOf(BLUE, 1, 50)]]
      const exchange = { customer: CUSTOMER, returnLines, outLines, originalLines, paidAmount: -10 }
      return write('EX-1', (entry) => prepareExchange(store, entry, exchange))
    },
    moves: { red: 2, blue: -1, cash: -10 },
    void: () => cancelDocument(store, salesExchangeEvents, { ...SHOP, billNo: 'EX-1' }),
  },
  {
    kind: 'a purchase',
    // Of 130, 30 is paid at once: cash falls by 30 and 100 stays owed to the supplier.
    write: () => {
      const purchase = { supplier: SUPPLIER, lines, paidAmount: 30 }
      return write('PO-1', (entry) => preparePurchase(store, entry, purchase))
    },
    moves: { red: 2, blue: 1, supplier: 100, cash: -30 },
    void: () => cancelDocument(store, purchaseOrderEvents, { ...SHOP, billNo: 'PO-1' }),
  },
  {
    kind: 'a return to a supplier',
    // No money changes hands, so the whole 130 comes off what is owed to the supplier.
    write: () => {
      const goods = { supplier: SUPPLIER, lines, originalLines }
      return write('PR-1', (entry) => preparePurchaseReturn(store, entry, goods))
    },
    moves: { red: -2, blue: -1, supplier: -130 },
    void: () => cancelDocument(store, purchaseReturnEvents, { ...SHOP, billNo: 'PR-1' }),
  },
  {
    kind: 'a transfer',
    write: () => {
      const goods = { targetShopId: OTHER_SHOP_ID, lines }
      return write('TRF-1', (entry) => prepareTransfer(store, entry, goods))
    },
    moves: { red: -2, blue: -1, redElsewhere: 2 },
    void: () => cancelDocument(store, inventoryTransferEvents, { ...SHOP, billNo: 'TRF-1' }),
  },
  {
    kind: 'a receipt',
    write: () =>
      money.createReceipt({ ...SHOP, billNo: 'REC-1', customerId: CUSTOMER.id, amount: 40 }),
    moves: { customer: -40, cash: 40 },
    void: () => money.reverseReceipt({ ...SHOP, billNo: 'REC-1' }),
  },
  {
    kind: 'a payment',
    write: () =>
      money.createPayment({ ...SHOP, billNo: 'PAY-1', supplierId: SUPPLIER.id, amount: 40 }),
    moves: { supplier: -40, cash: -40 },
    // A payment is voided under its number with "PMT-" in front, whereas a receipt keeps the
    // number it was created with.
    void: () => money.reversePayment({ ...SHOP, billNo: 'PMT-PAY-1' }),
  },
  {
    kind: 'a deposit',
    write: () => money.createDeposit({ ...SHOP, billNo: 'REC-2', partner: CUSTOMER, amount: 40 }),
    moves: { wallet: 40, cash: 40 },
    // A deposit is voided as a receipt, though it moved the wallet and not the customer's debt.
    void: () => money.reverseReceipt({ ...SHOP, billNo: 'REC-2' }),
  },
]

it.each(KINDS)('$kind moves what it should, and voiding it moves that back', async (kind) => {
  const before = await figuresOf(database)
  await kind.write()
  const written = await sentRows(database)
  const moved = Object.entries(before).map(([figure, value]) => {
    // A figure that the kind doesn't name is expected to stay as it was, so an unwanted side
    // effect fails the test too.
    const difference: number = Reflect.get(kind.moves, figure) ?? 0
    return [figure, value + difference]
  })
  expect(await figuresOf(database)).toEqual(Object.fromEntries(moved))
  await kind.void()
  expect(await figuresOf(database)).toEqual(before)
  const now = await sentRows(database)
  // Voiding may add rows, but each row that was there to be sent after writing must still read the
  // same.
  for (const [id, row] of written) expect(now.get(id)).toEqual(row)
  await expect(kind.void()).rejects.toThrow('已作废')
})
