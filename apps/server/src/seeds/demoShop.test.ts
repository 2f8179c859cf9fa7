/*
 * Builds one demo shop in a test database and checks its books from several sides: sums against
 * lines, balances against open documents, stock against movements. Most checks work out the same
 * figure along two paths and compare them, so a mistake in one of the writers shows up as a
 * difference. A second database then receives the documents as pushes from devices, to prove that
 * the sync rules accept them. The tests share the shop made in beforeAll and only read it, until
 * the last one removes it; that one has to stay at the end.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  buildSettlementBreakdownsFromRows,
  calculateInventoryFromMovements,
  calculateOrderTotals,
  calculatePartnerNetBalanceFromArFlows,
  getOrderUnpaid,
  inPartnerTerms,
  isOpeningBalanceSource,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import {
  getOrderedSyncManifestTables,
  getSyncStrategy,
  isSyncTable,
  type SyncedTable,
  type SyncRecord,
} from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createBusiness } from '../accounts/newBusiness'
import { checkPassword } from '../accounts/passwords'
import type { Row } from '../documents/rows'
import { fieldsOf } from '../sync/rows/fields'
import { writeRows } from '../sync/rows/storedRows'
import { openTestDatabase, type TestDatabase } from '../sync/testDatabase'
import { makeCaller, pushOf } from '../sync/testRows'
import { createDemoShop, type DemoShop } from './demoShop'
import { findOccupant, removeDemoShop } from './removal'
import { DEMO_PHONES } from './staff'

/**
 * A fixed moment keeps the calendar the same in every run. It lies in the afternoon, so the shop's
 * last day is cut off half way.
 */
const NOW = Date.parse('2026-07-18T15:30:00+08:00')
let server: TestDatabase
let folder: string
let shop: DemoShop

beforeAll(async () => {
  // The database and the folder have to exist first, as createDemoShop writes rows into the one
  // and pictures into the other.
  server = await openTestDatabase()
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  shop = await createDemoShop(server.database, folder, NOW)
})
afterAll(async () => {
  await server.close()
  await rm(folder, { recursive: true })
})

function read<Table extends SyncedTable>(table: Table): Promise<readonly Row<Table>[]> {
  // Each column is renamed to its field, so the result has the shape of Row and can go straight
  // into the shared ledger functions.
  const columns = fieldsOf(table).map(({ column, name }) => `${column} as "${name}"`)
  return server.database.query(
    `select ${columns.join()} from ${table} where tenant_id = $1 order by last_modified`,
    [shop.tenantId],
  )
}

/**
 * Settling an order writes a new version and keeps the old one with isLatest off. Without this
 * filter an order paid in two steps would count as a debt several times over.
 */
const inForce = ({ isLatest }: { readonly isLatest: boolean }) => isLatest

it('every document comes to the sum of its lines', async () => {
  // Lines belong to a bill number, not to a version, so each version of an order is checked
  // against the same lines.
  const linesOf = <Line extends { readonly billNo: string }>(
    lines: readonly Line[],
    { billNo }: { readonly billNo: string },
  ) => lines.filter((line) => line.billNo === billNo)

  for (const [headers, lines] of [
    [await read('sales_orders'), await read('sales_order_details')],
    [await read('purchase_orders'), await read('purchase_order_details')],
  ] as const) {
    // An empty table would pass the loop below without checking anything.
    expect(headers.length).toBeGreaterThan(50)
    for (const header of headers) {
      // The header goes in with its lines so that its own fields, such as the discount, take part
      // in the sum. Only the fields that come out are compared.
      expect(header).toMatchObject(
        calculateOrderTotals({ ...header, items: linesOf(lines, header) }),
      )
    }
  }
  // Returns to suppliers are summed from their lines alone, and only the amount and the quantity
  // are compared.
  const sentBack = await read('purchase_return_details')
  for (const header of await read('purchase_returns')) {
    const { totalAmount, totalQuantity } = calculateOrderTotals({
      items: linesOf(sentBack, header),
    })
    expect(header).toMatchObject({ totalAmount, totalQuantity })
  }
  const returned = await read('sales_exchange_return_details')
  const handedOut = await read('sales_exchange_out_details')
  for (const header of await read('sales_exchanges')) {
    const back = calculateOrderTotals({ items: linesOf(returned, header) }).totalAmount
    const out = calculateOrderTotals({ items: linesOf(handedOut, header) }).totalAmount
    expect(header).toMatchObject({ returnTotalAmount: back, outTotalAmount: out })
    // Positive when the customer takes away more than was brought back, negative when the shop
    // owes the difference.
    expect(header.netAmount).toBe(safeSubtract(out, back))
  }
})

it('partners owe what their documents leave open, less what they have paid ahead', async () => {
  const orders = (await read('sales_orders')).filter(inForce)
  const purchases = (await read('purchase_orders')).filter(inForce)
  // Allocations name an order by its bill number only; these two maps lead from there back to the
  // partner.
  const buyers = new Map(orders.map(({ billNo, customerId }) => [billNo, customerId]))
  const sellers = new Map(purchases.map(({ billNo, supplierId }) => [billNo, supplierId]))
  const flows = await read('partner_ar_flows')
  // What each partner should owe, put together from documents instead of flows. A payment counts
  // in full as a minus, and its allocations are added back because they already lowered the open
  // part of the orders. If 50 is open and 100 is paid, the order leaves 0, the receipt −100 and
  // the allocation +50, which makes −50: the part paid ahead. Receipts and payments made together
  // with an order are left out, since its open amount already contains them.
  const owed: readonly (readonly [partnerId: string | undefined, amount: number])[] = [
    ...flows
      .filter(isOpeningBalanceSource)
      .map((flow) => [flow.partnerId, inPartnerTerms(flow.partnerType, flow.amount)] as const),
    ...orders.map((order) => [order.customerId, getOrderUnpaid(order)] as const),
    ...purchases.map((order) => [order.supplierId, getOrderUnpaid(order)] as const),
    ...(await read('purchase_returns')).map((row) => [row.supplierId, -row.totalAmount] as const),
    ...(await read('receipts'))
      .filter(({ referenceType }) => referenceType === 'manual_receipt')
      .map((receipt) => [receipt.customerId, -receipt.amount] as const),
    ...(await read('payments'))
      .filter(({ referenceType }) => referenceType === 'manual_payment')
      .map((payment) => [payment.supplierId, -payment.amount] as const),
    ...(await read('settlement_allocations')).map(
      ({ orderBillNo, amount }) =>
        [buyers.get(orderBillNo) ?? sellers.get(orderBillNo), amount] as const,
    ),
  ]
  // The list of partners comes from the flows, and both sides of the comparison go through it in
  // the same order.
  const partners = new Map(flows.map(({ partnerId, partnerType }) => [partnerId, partnerType]))
  const balances = [...partners].map(([id, type]) => {
    const own = flows.filter(({ partnerId }) => partnerId === id)
    return [id, calculatePartnerNetBalanceFromArFlows(own, type)]
  })
  // Adds up the entries above for each partner, with safeAdd so that cents don't drift.
  const open = [...partners.keys()].map((id) => [
    id,
    safeAdd(...owed.filter(([partnerId]) => partnerId === id).map(([, amount]) => amount)),
  ])
  expect(balances).toEqual(open)
  // Balances that are all zero would agree as well and prove nothing, so more than ten have to be
  // different from zero.
  expect(balances.filter(([, balance]) => balance !== 0).length).toBeGreaterThan(10)
})

it('an order is paid at the counter and by the receipts or payments that settle it', async () => {
  const ledgerRows = await read('settlement_allocations')
  // Sales are settled by receipts and purchases by payments. The ledger rows of both kinds go in
  // each time, and the kind tells the function which side to build.
  for (const [kind, headerRows] of [
    ['receipt', await read('sales_orders')],
    ['payment', await read('purchase_orders')],
  ] as const) {
    const breakdowns = buildSettlementBreakdownsFromRows({ kind, headerRows, ledgerRows })
    for (const breakdown of Object.values(breakdowns)) {
      const { embeddedAmount, linkedTotal, cumulativePaidAmount } = breakdown
      // The embedded amount was paid with the order, the linked total came later through
      // allocations. An order with 140 paid at once and 60 afterwards has to show 200.
      expect(cumulativePaidAmount).toBe(safeAdd(embeddedAmount, linkedTotal))
    }
  }
})

it('the shelves hold what the documents left there, and nothing was sold before it came', async () => {
  const movements = await read('stock_movements')
  // Turns document lines into movements: plus for goods that came in, minus for those that went
  // out. The shop is dropped, so this check is about the whole stock of an SKU; the shelves of
  // each shop follow below.
  const signed = (rows: readonly { skuBusinessId?: string; quantity: number }[], sign: 1 | -1) =>
    rows.map(({ skuBusinessId = '', quantity }) => ({ skuBusinessId, quantity: sign * quantity }))
  // A stocktaking moves only the difference: 9 counted where the books say 10 gives −1. Lines that
  // agree have no movement and are left out.
  const miscounted = (await read('inventory_check_details'))
    .map((line) => ({ ...line, quantity: line.actualQuantity - line.bookQuantity }))
    .filter(({ quantity }) => quantity !== 0)
  // Transfers are missing from the right side on purpose: what leaves one shop arrives in the
  // other, so the total stays the same. Opening stock has no document, which is why its movements
  // are taken over as they are.
  expect(calculateInventoryFromMovements(movements)).toEqual(
    calculateInventoryFromMovements([
      ...movements.filter(({ type }) => type === 'init'),
      ...signed(await read('purchase_order_details'), 1),
      ...signed(await read('purchase_return_details'), -1),
      ...signed(await read('sales_order_details'), -1),
      ...signed(await read('sales_exchange_return_details'), 1),
      ...signed(await read('sales_exchange_out_details'), -1),
      ...signed(miscounted, 1),
    ]),
  )

  const shelves = new Map<string, number>()
  const oversold: (string | undefined)[] = []
  // Replays the movements in order of time. The sort is stable, so those of the same moment stay
  // in the order in which they were read.
  for (const move of [...movements].sort((a, b) => a.occurredAt - b.occurredAt)) {
    // Shop and SKU together make one shelf, so stock in one shop can't hide a shortage in the
    // other.
    const place = move.shopId + move.skuBusinessId
    const left = (shelves.get(place) ?? 0) + move.quantity
    // Collects the bill numbers, so a failure names the documents that took too much.
    if (left < 0) oversold.push(move.referenceNo)
    shelves.set(place, left)
  }
  expect(oversold).toEqual([])
})

it('the server would have taken every document from a device', async () => {
  // A fresh database, so that nothing in it counts as a replay. It is given the shops directly;
  // the documents have to come through push.
  const other = await openTestDatabase()
  const shops = await read('shops')
  const [main, ...branches] = shops
  await writeRows(other.database, new Map([['shops', shops]]))
  // The main shop pushes first, and with its own rows it brings the incoming side of each
  // transfer, before the branch sends anything.
  for (const shopId of [main, ...branches].flatMap((place) => place?.id ?? [])) {
    const caller = makeCaller({ tenantId: shop.tenantId, shopId })
    const written: Record<string, readonly SyncRecord[]> = {}
    // The list is declared further down, which works because a test body runs only after the whole
    // module has been loaded.
    for (const table of DOCUMENT_TABLES) {
      const rows: readonly SyncRecord[] = await read(table)
      written[table] = rows
        // The shop that sends goods away writes for both.
        .filter((row) => (row.type === 'transfer_in' ? main?.id : row.shopId) === shopId)
        .map((row) => ({ ...row, operatedBy: caller.userId, createdBy: caller.userId }))
    }
    // All documents of a shop go up in one push. Nothing may clash, count as already known or be
    // held back.
    expect(await other.push(caller, pushOf(written))).toMatchObject({
      conflicts: [],
      replays: [],
      heldIds: {},
    })
  }
  await other.close()
})

/** Documents and ledgers: everything that is never rewritten. */
const DOCUMENT_TABLES = getOrderedSyncManifestTables()
  .filter(isSyncTable)
  .filter((table) => getSyncStrategy(table) !== 'LWW')

it('everybody signs in with the password that is shown, and every product has its picture', async () => {
  // One password serves all the demo phones, so each of them has to lead to a user.
  for (const phone of Object.values(DEMO_PHONES)) {
    const attempt = { phone, password: shop.password, address: '' }
    expect(await checkPassword(server.database, attempt)).toMatchObject({
      userId: expect.any(String),
    })
  }
  // Pictures lie in a folder named after the tenant, one entry for each of the 300 products.
  expect(await readdir(join(folder, shop.tenantId))).toHaveLength(300)
})

it('starting over removes the demo shop and nothing else', async () => {
  const { database } = server
  const owner = { name: '王芳', phone: '13800000001' }
  // A second business in the same database shows whether the removal keeps to one tenant.
  const other = await createBusiness(database, { name: '芳芳服饰', shopName: '芳芳', owner })
  // Gives back the rows themselves, not a number, so the checks compare with an empty list or a
  // length.
  const count = async (table: SyncedTable, tenantId = '') =>
    database.query(`select id from ${table} where tenant_id = $1`, [tenantId])
  // The demo shop has to be found although another business is there too, and afterwards that
  // business must not be taken for an occupant.
  expect(await findOccupant(database)).toEqual({ tenantId: shop.tenantId, isDemoShop: true })

  await removeDemoShop(database, folder, shop.tenantId)
  expect(await findOccupant(database)).toBeUndefined()
  // The tenant's own folder has to go as well, not just the pictures in it.
  expect(await readdir(folder)).toEqual([])
  for (const table of ['products', 'sales_orders', 'stock_movements', 'user_shops'] as const) {
    expect(await count(table, shop.tenantId)).toEqual([])
  }
  // The row that the other business had from its creation is still there.
  expect(await count('products', other?.tenantId)).toHaveLength(1)
})
