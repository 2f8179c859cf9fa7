/** Of whoever writes documents and may not void them, what a device writes is stored, and nothing that differs from it. */

import { generateId } from '@corvane/shared/catalog'
import { resolveArFlowType } from '@corvane/shared/ledger'
import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  makeCaller,
  makeColleague,
  makeFlow,
  makeMovement,
  makeReceipt,
  makeRow,
  makeSale,
  nextVersion,
  pushOf,
  type RowsByTable,
} from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

const PARTNER = generateId()
const SKU = generateId()
const OTHER_SHOP = generateId()
const BILL = 'X1'

/** Words and figures of the rows that go with a document. */
interface Document {
  readonly right: string
  readonly header?: readonly [SyncTableName, Readonly<Record<string, unknown>>]
  readonly line?: readonly [SyncTableName, Readonly<Record<string, unknown>>]
  /** What moves the pieces, and how many come. */
  readonly goods?: readonly (readonly [type: string, reference: string, quantity: number])[]
  readonly owed?: readonly (readonly [reference: string, amount: number])[]
  readonly money?: readonly [billNo: string, reference: string, amount: number]
  /** Where the right to write it is one to void it as well. */
  readonly voided?: Omit<Document, 'right'>
}

const SOLD = { totalAmount: 200, discountAmount: 20, finalAmount: 180, paidAmount: 50 }

const DOCUMENTS: Readonly<Record<string, Document>> = {
  'a sale that is partly paid': {
    right: 'sales.create',
    header: ['sales_orders', { ...SOLD, customerId: PARTNER }],
    line: ['sales_order_details', {}],
    goods: [['sale', 'sales', -2]],
    owed: [
      ['sales', 180],
      ['sales', -50],
    ],
    money: ['RCT-X1', 'sales', 50],
  },
  'a purchase': {
    right: 'goods.purchase.create',
    header: ['purchase_orders', { ...SOLD, supplierId: PARTNER }],
    line: ['purchase_order_details', {}],
    goods: [['purchase', 'purchase', 2]],
    owed: [
      ['purchase', -180],
      ['purchase', 50],
    ],
    money: ['PMT-X1', 'purchase', 50],
  },
  'a return for which money goes back': {
    right: 'sales.return',
    header: [
      'sales_exchanges',
      { returnTotalAmount: 200, netAmount: -200, paidAmount: -50, customerId: PARTNER },
    ],
    line: ['sales_exchange_return_details', {}],
    goods: [['sale_return', 'sales_exchange_in', 2]],
    owed: [
      ['sales_exchange_in', -200],
      ['sales_exchange_out', 50],
    ],
    money: ['RCT-X1', 'sales_exchange_out', -50],
    voided: {
      goods: [['sale', 'sales_exchange_in_cancel', -2]],
      owed: [
        ['sales_exchange_in_cancel', 200],
        ['sales_exchange_out_cancel', -50],
      ],
      money: ['RCT-CAN-X1', 'sales_exchange_out_cancel', 50],
    },
  },
  'a stocktake': {
    right: 'goods.inventory_check.create',
    header: ['inventory_checks', { checkDate: 2_000 }],
    line: ['inventory_check_details', { bookQuantity: 5, actualQuantity: 3 }],
    goods: [['check_loss', 'inventory_check', -2]],
  },
  'a transfer': {
    right: 'goods.inventory_transfer.create',
    header: ['inventory_transfers', { targetShopId: OTHER_SHOP, totalLines: 1 }],
    line: ['inventory_transfer_details', {}],
    goods: [
      ['transfer_out', 'inventory_transfer', -2],
      ['transfer_in', 'inventory_transfer', 2],
    ],
  },
  'a receipt': {
    right: 'sales.final_payment',
    owed: [['manual_receipt', -50]],
    money: ['RCT-X1', 'manual_receipt', 50],
    voided: {
      owed: [['manual_receipt_cancellation', 50]],
      money: ['RCT-CAN-X1', 'manual_receipt_cancellation', -50],
    },
  },
  'a payment': {
    right: 'goods.purchase.create',
    owed: [['manual_payment', 50]],
    money: ['PMT-X1', 'manual_payment', 50],
    voided: {
      owed: [['manual_payment_cancellation', -50]],
      money: ['PMT-CAN-X1', 'manual_payment_cancellation', -50],
    },
  },
}

function write(
  caller: Caller,
  { header, line, goods, owed, money }: Omit<Document, 'right'>,
): RowsByTable {
  const { sales_orders: [order] = [], sales_order_details: [sold] = [] } = makeSale(caller)
  const shared = { billNo: BILL, sourceShopId: caller.shopId, status: 'confirmed' }
  const isSupplier = header?.[1].supplierId !== undefined || money?.[0].startsWith('PMT')
  const partnerType = isSupplier ? 'supplier' : 'customer'
  const rows: Record<string, readonly SyncRecord[]> = {}
  const add = (table: string, row: object) => {
    rows[table] = [...(rows[table] ?? []), makeRow(caller, { ...row, id: generateId() })]
  }
  const ids = {
    orderId: order?.id,
    exchangeId: order?.id,
    checkId: order?.id,
    transferId: order?.id,
  }
  if (header) add(header[0], { ...order, discountAmount: 0, ...shared, ...header[1] })
  if (line) add(line[0], { ...sold, ...shared, ...ids, skuBusinessId: SKU, ...line[1] })
  for (const [type, referenceType, quantity] of goods ?? []) {
    const shopId = type === 'transfer_in' ? OTHER_SHOP : caller.shopId
    add(
      'stock_movements',
      makeMovement(caller, BILL, { type, referenceType, quantity, shopId, skuBusinessId: SKU }),
    )
  }
  for (const [referenceType, amount] of owed ?? []) {
    const flowType = resolveArFlowType(partnerType, amount)
    const flow = { referenceType, referenceNo: BILL, amount, flowType, partnerType }
    add('partner_ar_flows', makeFlow(caller, PARTNER, flow))
  }
  if (money) {
    const [billNo, referenceType, amount] = money
    const fields = { billNo, referenceType, supplierId: PARTNER, paymentDate: 2_000 }
    add(isSupplier ? 'payments' : 'receipts', makeReceipt(caller, PARTNER, BILL, amount, fields))
  }
  return rows
}

/** What may be wrong with one of the rows. */
const FORGERIES: Readonly<Record<string, (row: SyncRecord) => readonly object[]>> = {
  missing: () => [],
  'there twice': (row) => [row, row],
  deleted: (row) => [{ ...row, isDeleted: true }],
  "another shop's": (row) => [{ ...row, shopId: generateId() }],
  "another document's": (row) => [{ ...row, billNo: 'X2', referenceNo: 'X2' }],
  "somebody else's": (row) => [
    {
      ...row,
      partnerId: generateId(),
      customerId: generateId(),
      supplierId: generateId(),
      skuBusinessId: generateId(),
    },
  ],
  'too large': (row) => [
    {
      ...row,
      amount: 10 * Number(row.amount),
      quantity: 10 * Number(row.quantity),
      actualQuantity: 10 * Number(row.actualQuantity),
    },
  ],
  'the wrong way round': (row) => [
    {
      ...row,
      amount: -Number(row.amount),
      quantity: -Number(row.quantity),
      bookQuantity: row.actualQuantity,
      actualQuantity: row.bookQuantity,
    },
  ],
}

const ALL_TABLES = [
  ...new Set(Object.values(DOCUMENTS).flatMap(({ header, line }) => [header?.[0], line?.[0]])),
  'stock_movements',
  'partner_ar_flows',
  'receipts',
  'payments',
] as const

async function countStored(caller: Caller): Promise<number> {
  const tables = await Promise.all(
    ALL_TABLES.map((table) => (table ? server.readTable(caller, table) : [])),
  )
  return tables.flat().length
}

async function expectNothingElse(clerk: Caller, rows: RowsByTable, updated: RowsByTable = {}) {
  const before = await countStored(clerk)
  for (const [table, ofTable] of Object.entries(rows)) {
    // Headers are judged by their chain.
    if (ofTable.some(({ sequence, lineBusinessId }) => sequence && !lineBusinessId)) continue
    for (const [name, forge] of Object.entries(FORGERIES)) {
      for (const row of ofTable) {
        const forged = forge(row).map((one) => ({ ...one, id: generateId() }))
        const others = ofTable.filter((other) => other !== row)
        await server.push(clerk, pushOf({ ...rows, [table]: [...others, ...forged] }, updated))
        expect(await countStored(clerk), `${table} ${name}`).toBe(before)
      }
    }
  }
  expect(await server.push(clerk, pushOf(rows, updated))).toMatchObject({
    conflicts: [],
    replays: [],
    heldIds: {},
  })
  expect(await countStored(clerk)).toBe(before + Object.values(rows).flat().length)
}

it.each(Object.entries(DOCUMENTS))('%s', async (_, document) => {
  const clerk = makeColleague(makeCaller(), [document.right])
  const rows = write(clerk, document)
  await expectNothingElse(clerk, rows)
  if (!document.voided) return

  const effects = write(clerk, document.voided)
  const [table = '', [head] = []] = document.header
    ? [document.header[0], rows[document.header[0]]]
    : []
  if (!head) return expectNothingElse(clerk, effects)
  const { next, retired } = nextVersion(clerk, head, {
    eventType: 'cancelled',
    status: 'cancelled',
    cancelledAt: 3_000,
  })
  await expectNothingElse(clerk, { [table]: [next], ...effects }, { [table]: [retired] })
})

it("a colleague's receipt is counted towards another order by nobody who may only sell", async () => {
  const owner = makeCaller()
  const clerk = makeColleague(owner, ['sales.create'])
  const sale = makeSale(owner)
  await server.push(owner, pushOf(sale))
  const share = makeRow(clerk, {
    shopId: clerk.shopId,
    direction: 'receipt',
    sourceBillNo: 'REC1',
    orderTable: 'sales_orders',
    orderBillNo: 'SO1',
    orderSequence: 1,
    orderEventId: sale.sales_orders?.[0]?.eventId,
    action: 'allocate',
    amount: 5_000,
    origin: 'client',
    operatedBy: clerk.userId,
  })
  await server.push(clerk, pushOf({ settlement_allocations: [share] }))
  expect(await server.readTable(owner, 'settlement_allocations')).toEqual([])
})

it.each([
  ['purchases', 'purchase', ['goods.purchase.create', 'goods.purchase.void']],
  ['stocktakes', 'inventory_check', ['goods.inventory_check.create', 'goods.inventory_check.void']],
])('who may void %s writes off no debt of a customer with one', async (_, reference, rights) => {
  const clerk = makeColleague(makeCaller(), rights)
  const document = Object.values(DOCUMENTS).find(({ goods }) => goods?.[0]?.[1] === reference)
  if (!document) throw new Error(reference)
  const rows = write(clerk, document)
  const lower = { amount: -5_000, referenceType: reference, referenceNo: BILL }
  const { partner_ar_flows: flows = [] } = rows
  const forged = [...flows, makeFlow(clerk, PARTNER, lower)]
  await server.push(clerk, pushOf({ ...rows, partner_ar_flows: forged }))
  expect(await countStored(clerk)).toBe(0)
  await server.push(clerk, pushOf(rows))
  expect(await countStored(clerk)).toBe(Object.values(rows).flat().length)
})
