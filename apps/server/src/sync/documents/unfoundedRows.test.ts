/** Of whoever writes documents and may not void them, what a device writes is stored, and nothing that differs from it. */

import { generateId } from '@corvane/shared/catalog'
import { resolveArFlowType } from '@corvane/shared/ledger'
import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { insertRows } from '../../accounts/sharedRows'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  makeCaller,
  makeColleague,
  makeFlow,
  makeMovement,
  makeReceipt,
  makeRow,
  makeSale,
  makeShare,
  nextVersion,
  payLater,
  pushOf,
  type RowsByTable,
} from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
  const shop = { name: '二店', is_default: false, is_headquarters: false, status: 'active' }
  await insertRows(server.database, OWNER.tenantId, 'shops', [{ ...shop, id: OTHER_SHOP }])
})
afterAll(() => server.close())

const OWNER = makeCaller()
const PARTNER = generateId()
const SKU = generateId()
const OTHER_SHOP = generateId()

/** Words and figures of the rows that go with a document. */
interface Document {
  readonly right: string
  readonly billNo: string
  readonly header?: readonly [SyncTableName, Readonly<Record<string, unknown>>]
  readonly line?: readonly [SyncTableName, Readonly<Record<string, unknown>>]
  /** What moves the pieces, and how many come. */
  readonly goods?: readonly (readonly [type: string, reference: string, quantity: number])[]
  readonly owed?: readonly (readonly [reference: string, amount: number])[]
  readonly money?: readonly [billNo: string, reference: string, amount: number]
  /** Where the right to write it is one to void it as well. */
  readonly voided?: Omit<Document, 'right' | 'billNo'>
}

const SOLD = {
  totalAmount: 200,
  discountAmount: 20,
  finalAmount: 180,
  paidAmount: 50,
  status: 'partial',
}

const DOCUMENTS = {
  'a sale that is partly paid': {
    right: 'sales.create',
    billNo: 'SO1',
    header: ['sales_orders', { ...SOLD, customerId: PARTNER }],
    line: ['sales_order_details', {}],
    goods: [['sale', 'sales', -2]],
    owed: [
      ['sales', 180],
      ['sales', -50],
    ],
    money: ['RCT-SO1', 'sales', 50],
  },
  'a purchase': {
    right: 'goods.purchase.create',
    billNo: 'PO1',
    header: ['purchase_orders', { ...SOLD, supplierId: PARTNER }],
    line: ['purchase_order_details', {}],
    goods: [['purchase', 'purchase', 2]],
    owed: [
      ['purchase', -180],
      ['purchase', 50],
    ],
    money: ['PMT-PO1', 'purchase', 50],
  },
  'a return for which money goes back': {
    right: 'sales.return',
    billNo: 'EX1',
    header: [
      'sales_exchanges',
      {
        returnTotalAmount: 200,
        netAmount: -200,
        paidAmount: -50,
        status: 'partial',
        customerId: PARTNER,
      },
    ],
    line: ['sales_exchange_return_details', {}],
    goods: [['sale_return', 'sales_exchange_in', 2]],
    owed: [
      ['sales_exchange_in', -200],
      ['sales_exchange_out', 50],
    ],
    money: ['RCT-EX1', 'sales_exchange_out', -50],
    voided: {
      goods: [['sale', 'sales_exchange_in_cancel', -2]],
      owed: [
        ['sales_exchange_in_cancel', 200],
        ['sales_exchange_out_cancel', -50],
      ],
      money: ['RCT-CAN-EX1', 'sales_exchange_out_cancel', 50],
    },
  },
  'a stocktake': {
    right: 'goods.inventory_check.create',
    billNo: 'IC1',
    header: ['inventory_checks', { checkDate: 2_000, totalQuantity: 3, diffQuantity: -2 }],
    line: ['inventory_check_details', { bookQuantity: 5, actualQuantity: 3 }],
    goods: [['check_loss', 'inventory_check', -2]],
  },
  'a transfer': {
    right: '*',
    billNo: 'TRF1',
    header: ['inventory_transfers', { targetShopId: OTHER_SHOP, totalLines: 1 }],
    line: ['inventory_transfer_details', {}],
    goods: [
      ['transfer_out', 'inventory_transfer', -2],
      ['transfer_in', 'inventory_transfer', 2],
    ],
    voided: {
      goods: [
        ['transfer_in', 'inventory_transfer_cancellation', 2],
        ['transfer_out', 'inventory_transfer_cancellation', -2],
      ],
    },
  },
  'a receipt': {
    right: 'sales.final_payment',
    billNo: 'REC1',
    owed: [['manual_receipt', -50]],
    money: ['RCT-REC1', 'manual_receipt', 50],
    voided: {
      owed: [['manual_receipt_cancellation', 50]],
      money: ['RCT-CAN-REC1', 'manual_receipt_cancellation', -50],
    },
  },
  'a payment': {
    right: 'goods.purchase.create',
    billNo: 'PAY1',
    owed: [['manual_payment', 50]],
    money: ['PMT-PAY1', 'manual_payment', 50],
    voided: {
      owed: [['manual_payment_cancellation', -50]],
      money: ['PMT-CAN-PAY1', 'manual_payment_cancellation', -50],
    },
  },
} as const satisfies Readonly<Record<string, Document>>

function write(
  caller: Caller,
  { billNo, header, line, goods, owed, money }: Omit<Document, 'right'>,
): RowsByTable {
  const { sales_orders: [order] = [], sales_order_details: [sold] = [] } = makeSale(caller)
  const shared = { billNo, sourceShopId: caller.shopId, status: 'confirmed' }
  const isSupplier = header?.[1].supplierId !== undefined || money?.[0].startsWith('PMT')
  const partnerType = isSupplier ? 'supplier' : 'customer'
  const rows: Record<string, readonly SyncRecord[]> = {}
  const add = (table: string, row: object, id = generateId()) => {
    rows[table] = [...(rows[table] ?? []), makeRow(caller, { ...row, id })]
  }
  const ids = {
    orderId: order?.id,
    exchangeId: order?.id,
    checkId: order?.id,
    transferId: order?.id,
  }
  if (header) {
    add(header[0], { ...order, discountAmount: 0, ...shared, ...header[1] }, order?.id)
  }
  if (line) add(line[0], { ...sold, ...shared, ...ids, skuBusinessId: SKU, ...line[1] })
  for (const [type, referenceType, quantity] of goods ?? []) {
    const isThere = (type === 'transfer_in') !== referenceType.endsWith('cancellation')
    const shopId = type.startsWith('transfer') && isThere ? OTHER_SHOP : caller.shopId
    add(
      'stock_movements',
      makeMovement(caller, billNo, { type, referenceType, quantity, shopId, skuBusinessId: SKU }),
    )
  }
  for (const [referenceType, amount] of owed ?? []) {
    const flowType = resolveArFlowType(partnerType, amount)
    const flow = { referenceType, referenceNo: billNo, amount, flowType, partnerType }
    add('partner_ar_flows', makeFlow(caller, PARTNER, flow))
  }
  if (money) {
    const [ownNo, referenceType, amount] = money
    const fields = { billNo: ownNo, referenceType, supplierId: PARTNER, paymentDate: 2_000 }
    add(isSupplier ? 'payments' : 'receipts', makeReceipt(caller, PARTNER, billNo, amount, fields))
  }
  return rows
}

function headOf({ sales_orders = [] }: RowsByTable): SyncRecord {
  const [head] = sales_orders
  if (!head) throw new Error('A sale has a header')
  return head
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
  ...new Set(
    Object.values<Document>(DOCUMENTS).flatMap(({ header, line }) => [header?.[0], line?.[0]]),
  ),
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

it.each(Object.entries<Document>(DOCUMENTS))('%s', async (_, document) => {
  const clerk = makeColleague(OWNER, [document.right])
  const rows = write(clerk, document)
  await expectNothingElse(clerk, rows)
  if (!document.voided) return

  const effects = write(clerk, { billNo: document.billNo, ...document.voided })
  const [table = '', [head] = []] = document.header
    ? [document.header[0], rows[document.header[0]]]
    : []
  if (!head) return expectNothingElse(clerk, effects)
  const { next, retired } = nextVersion(clerk, head, {
    eventType: 'cancelled',
    status: 'cancelled',
    cancelledAt: 3_000,
    cancelledBy: clerk.userId,
  })
  await expectNothingElse(clerk, { [table]: [next], ...effects }, { [table]: [retired] })
})

it.each([
  ['out of a shop in which they do not write', { sourceShopId: OTHER_SHOP }],
  ['to a shop that the business does not have', { targetShopId: generateId() }],
])('nobody transfers goods %s', async (_, fields) => {
  const manager = makeColleague(OWNER)
  const before = await countStored(manager)
  const rows = write(manager, { ...DOCUMENTS['a transfer'], billNo: 'TRF2' })
  const [header] = rows.inventory_transfers ?? []
  const elsewhere: SyncRecord = { ...header, id: String(header?.id), ...fields }
  const moved = rows.stock_movements?.map((row) =>
    row.shopId === OTHER_SHOP ? { ...row, shopId: elsewhere.targetShopId } : row,
  )
  const forged = { ...rows, inventory_transfers: [elsewhere], stock_movements: moved ?? [] }
  await server.push(manager, pushOf(forged))
  expect(await countStored(manager)).toBe(before)
})

it('a version is judged by the one before it, and not by itself', async () => {
  const owner = makeCaller()
  const clerk = makeColleague(owner, ['sales.create'])
  const sale = makeSale(owner)
  await server.push(owner, pushOf(sale))
  const head = headOf(sale)
  const { eventId } = head
  const cheaper = { eventId, customerId: PARTNER, totalAmount: 50, finalAmount: 50 }
  const { next, retired } = nextVersion(clerk, head, cheaper)
  await server.push(clerk, pushOf({ sales_orders: [next] }, { sales_orders: [retired] }))
  const first = { ...next, billNo: 'SO2', sequence: 1, eventType: 'created' }
  await server.push(clerk, pushOf({ sales_orders: [first] }))
  expect(await server.readTable(owner, 'sales_orders')).toMatchObject([{ finalAmount: 200 }])
})

it('an exchange gives no more than its goods cost', async () => {
  const clerk = makeColleague(makeCaller(), ['sales.return'])
  const { header, ...exchange } = DOCUMENTS['a return for which money goes back']
  const forged = write(clerk, {
    ...exchange,
    header: [header[0], { ...header[1], discountAmount: 9_000, netAmount: -9_200 }],
    owed: [...exchange.owed, ['sales_exchange_out', -9_000]],
  })
  await server.push(clerk, pushOf(forged))
  expect(await countStored(clerk)).toBe(0)
})

it('something comes back with an exchange', async () => {
  const clerk = makeColleague(makeCaller(), ['sales.return'])
  const amounts = { totalAmount: 0, totalQuantity: 0, finalAmount: 0, status: 'completed' }
  const header = ['sales_exchanges', { ...amounts, customerId: PARTNER }] as const
  await server.push(clerk, pushOf(write(clerk, { billNo: 'EX1', header })))
  expect(await countStored(clerk)).toBe(0)
})

it("a colleague's stocktake keeps its remark", async () => {
  const owner = makeCaller()
  const clerk = makeColleague(owner, ['goods.inventory_check.create'])
  const rows = write(owner, DOCUMENTS['a stocktake'])
  await server.push(owner, pushOf(rows))
  const [head] = rows.inventory_checks ?? []
  if (!head) throw new Error('A stocktake has a header')
  const { next, retired } = nextVersion(clerk, head, { remark: '删除自动盘点:' })
  await server.push(clerk, pushOf({ inventory_checks: [next] }, { inventory_checks: [retired] }))
  expect(await server.readTable(owner, 'inventory_checks')).toMatchObject([{ sequence: 1 }])
})

it.each([
  ['customerId', 'SO1', { customerId: null }],
  ['billNo', 'PO1', {}],
  ['finalAmount', 'SO1', { finalAmount: 50 }],
  ['discountAmount', 'SO1', { discountAmount: 9_000, finalAmount: 0, status: 'completed' }],
])('of a sale that is refused, the wrong field is named: %s', async (field, billNo, fields) => {
  const clerk = makeColleague(makeCaller(), ['sales.create'])
  const sale = makeSale(clerk, { billNo })
  const forged = { ...headOf(sale), ...fields }
  const { conflicts } = await server.push(clerk, pushOf({ ...sale, sales_orders: [forged] }))
  expect(conflicts).toMatchObject([{ table: 'sales_orders', field }])
})

it('a sale has each line once', async () => {
  const clerk = makeColleague(makeCaller(), ['sales.create'])
  const sale = makeSale(clerk)
  const twice = (rows: readonly SyncRecord[] = []) =>
    [...rows, ...rows].map((row) => ({ ...row, id: generateId() }))
  const forged = {
    sales_orders: [{ ...headOf(sale), totalAmount: 400, finalAmount: 400, totalQuantity: 4 }],
    sales_order_details: twice(sale.sales_order_details),
    stock_movements: twice(sale.stock_movements),
    partner_ar_flows: (sale.partner_ar_flows ?? []).map((row) => ({ ...row, amount: 400 })),
  }
  await server.push(clerk, pushOf(forged))
  expect(await countStored(clerk)).toBe(0)
})

it.each([['sales.return'], ['*']])(
  'a document is hidden by nobody, even with %s',
  async (right) => {
    const clerk = makeColleague(makeCaller(), [right])
    const rows = write(clerk, DOCUMENTS['a return for which money goes back'])
    await server.push(clerk, pushOf(rows))
    const [head] = rows.sales_exchanges ?? []
    if (!head) throw new Error('An exchange has a header')
    const { next, retired } = nextVersion(clerk, head, { isDeleted: true })
    await server.push(clerk, pushOf({ sales_exchanges: [next] }, { sales_exchanges: [retired] }))
    expect(await server.readTable(clerk, 'sales_exchanges')).toMatchObject([{ isLatest: true }])
  },
)

it.each(['receipts', 'expenses'] as const)(
  'the number of %s is taken once, and its void takes back as much, once it is there',
  async (table) => {
    const owner = makeCaller()
    const pay = (billNo: string, amount: number) => {
      const fields = { billNo, expenseDate: 2_000, expenseType: '房租' }
      return pushOf({ [table]: [makeReceipt(owner, PARTNER, 'REC1', amount, fields)] })
    }
    const [first, second] = table === 'receipts' ? ['RCT-REC1', 'RCT-REC2'] : ['FY1', 'FY2']
    const voidOf = (billNo: string) =>
      table === 'receipts' ? billNo.replace('RCT-', 'RCT-CAN-') : `REV-${billNo}`
    await server.push(owner, pay(first, 60))
    await server.push(owner, pay(first, 0.01))
    await server.push(owner, pay(voidOf(first), -0.01))
    const early = pay(voidOf(second), -30)
    const { heldIds, conflicts } = await server.push(owner, early)
    expect([Object.keys(heldIds), conflicts]).toEqual([[table], []])
    await server.push(owner, pay(second, 30))
    await server.push(owner, early)
    const stored = await server.readTable(owner, table)
    expect(stored.map(({ amount }) => amount).sort()).toEqual([-30, 30, 60])
  },
)

it("a colleague's receipt is counted towards another order by nobody who may only sell", async () => {
  const owner = makeCaller()
  const clerk = makeColleague(owner, ['sales.create'])
  const sale = makeSale(owner)
  await server.push(owner, pushOf(sale))
  const share = makeShare(clerk, headOf(sale), { amount: 5_000 })
  await server.push(clerk, pushOf({ settlement_allocations: [share] }))
  expect(await server.readTable(owner, 'settlement_allocations')).toEqual([])
})

it("money is not counted towards somebody else's order", async () => {
  const owner = makeCaller()
  const cashier = makeColleague(owner, ['sales.create', 'sales.final_payment'])
  const sale = makeSale(owner)
  await server.push(owner, pushOf(sale))
  const { created, updated } = payLater(cashier, headOf(sale), 200)
  const [receipts, flows] = [created.receipts, created.partner_ar_flows]
  const others = {
    receipts: receipts.map((row) => ({ ...row, customerId: PARTNER })),
    partner_ar_flows: flows.map((row) => ({ ...row, partnerId: PARTNER })),
  }
  await server.push(cashier, pushOf({ ...created, ...others }, updated))
  expect(await server.readTable(owner, 'receipts')).toEqual([])
  await server.push(cashier, pushOf(created, updated))
  expect(await server.readTable(owner, 'receipts')).toHaveLength(1)
})

it.each([
  ['purchases', 'purchase', ['goods.purchase.create', 'goods.purchase.void']],
  ['stocktakes', 'inventory_check', ['goods.inventory_check.create', 'goods.inventory_check.void']],
])('who may void %s writes off no debt of a customer with one', async (_, reference, rights) => {
  const clerk = makeColleague(makeCaller(), rights)
  const document = Object.values<Document>(DOCUMENTS).find(
    ({ goods }) => goods?.[0]?.[1] === reference,
  )
  if (!document) throw new Error(reference)
  const rows = write(clerk, document)
  const lower = { amount: -5_000, referenceType: reference, referenceNo: document.billNo }
  const { partner_ar_flows: flows = [] } = rows
  const forged = [...flows, makeFlow(clerk, PARTNER, lower)]
  await server.push(clerk, pushOf({ ...rows, partner_ar_flows: forged }))
  expect(await countStored(clerk)).toBe(0)
  await server.push(clerk, pushOf(rows))
  expect(await countStored(clerk)).toBe(Object.values(rows).flat().length)
})
