/*
 * Pushes sales, exchanges, receipts and settlements to a test database and checks what is answered
 * and what is stored afterwards. An answer has three parts: `conflicts` for what was refused,
 * `replays` for what had already been done by someone else, and `heldIds` for the rows that stayed
 * out. All tests share one server, and each takes a new `clerk` first, so that its counts begin at
 * nothing. Most requests are built by the row makers, then bent in the one place that the test is
 * about. The helpers at the end join, hide or list such rows.
 */
import { generateId } from '@corvane/shared/catalog'
import type { SyncPushRequest, SyncRecord, SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { pushTogether } from '../push'
import { readSentRows } from '../rows/pushedRows'
import { writeRows } from '../rows/storedRows'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { pushChanges } from '../testPush'
import {
  cancelSale,
  changed,
  makeCaller,
  makeColleague,
  makeCustomer,
  makeFlow,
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
let clerk: Caller

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

/**
 * For tests that only need the answer; those that also look at the log call `pushChanges` with a
 * log of their own.
 */
const push = (caller: Caller, request: SyncPushRequest) => server.push(caller, request)

/** How many rows the tenant has in each of the tables that a sale writes. */
async function countRows(caller: Caller) {
  // Expected counts are in this order: `[1, 1, 1, 0]` is one header, one line, one movement and no
  // receipt.
  const tables = ['sales_orders', 'sales_order_details', 'stock_movements', 'receipts'] as const
  const rows = await Promise.all(tables.map((table) => server.readTable(caller, table)))
  return rows.map(({ length }) => length)
}

function headOf(sale: RowsByTable): SyncRecord {
  const [head] = sale.sales_orders ?? []
  if (!head) throw new Error('A sale has a header')
  return head
}

/**
 * What an accepted push answers. An empty array matches only an empty one, even in
 * `toMatchObject`, so a single conflict or replay fails the test.
 */
const stored = { conflicts: [], replays: [], heldIds: {} }

describe('a document', () => {
  it('arrives whole, and sending it again changes nothing', async () => {
    clerk = makeCaller()
    const sale = pushOf(makeSale(clerk, { paid: 50 }))
    expect(await push(clerk, sale)).toMatchObject(stored)
    const before = await server.readTable(clerk, 'sales_orders')
    expect(await push(clerk, sale)).toMatchObject(stored)
    expect(await countRows(clerk)).toEqual([1, 1, 1, 1])
    // Compares the rows themselves, as the counts would not show a header that was written again
    // with other values.
    expect(await server.readTable(clerk, 'sales_orders')).toEqual(before)
  })

  it('from one of several devices that push at once is judged by what the others have just written', async () => {
    clerk = makeCaller()
    const colleague = makeColleague(clerk)
    const sales = [
      makeSale(clerk, { billNo: 'SO1' }),
      makeSale(colleague, { billNo: 'SO2' }),
      makeSale(colleague, { billNo: 'SO1' }),
    ]
    // One caller for each push, in the order of `pushes`; the last is the clerk again, who repeats
    // the first sale.
    const identify = async () => [clerk, colleague, colleague, clerk]
    const pushes = await Promise.all(
      [...sales, sales[0] ?? {}].map(async (sale) => {
        const { changes, lastPulledAt } = pushOf(sale)
        return { changes, lastPulledAt, sent: await readSentRows(clerk.tenantId, changes) }
      }),
    )
    const answers = await pushTogether(server.database, clerk.tenantId, pushes, { identify })
    // The third push is another sale under the number SO1, which the first has taken within the
    // same call. The fourth has the very rows of the first, so it counts as sent again and not as
    // a conflict.
    expect(answers.map(({ conflicts }) => conflicts.map(({ type }) => type))).toEqual([
      [],
      [],
      ['init_conflict'],
      [],
    ])
    expect((await countRows(clerk))[0]).toBe(2)
  })

  // The movement of the second sale is turned to 2, though a sale takes goods out and its movement
  // is below 0. The conflict is reported on the header, with the movement named in `context`,
  // because the document is refused as a whole.
  it('stays out with all its rows when one of them is wrong, and holds up no other', async () => {
    clerk = makeCaller()
    const good = makeSale(clerk, { billNo: 'SO1' })
    const bad = makeSale(clerk, { billNo: 'SO2', paid: 200 })
    const [movement] = bad.stock_movements ?? []
    const request = pushOf({
      ...merge(good, bad),
      stock_movements: [
        ...(good.stock_movements ?? []),
        { ...movement, id: String(movement?.id), quantity: 2 },
      ],
    })
    const { conflicts, heldIds } = await push(clerk, request)
    expect(conflicts).toMatchObject([
      {
        type: 'rejected_mutation',
        table: 'sales_orders',
        recordId: headOf(bad).id,
        operation: 'create',
        context: { table: 'stock_movements', recordId: movement?.id },
      },
    ])
    expect(heldIds).toEqual(idsOf(bad))
    // All four counts belong to SO1, which was not paid. The receipt for the 200 of SO2 stayed out
    // with its sale.
    expect(await countRows(clerk)).toEqual([1, 1, 1, 0])
  })

  it('waits without a complaint when its customer was not taken', async () => {
    clerk = makeCaller()
    await push(clerk, pushOf({ customers: [makeCustomer(clerk)] }))
    // A second customer with an id of its own that clashes with the stored one. The sale points to
    // that id, so it can't be stored before the device has merged the two.
    const twin = makeCustomer(clerk)
    const sale = makeSale(clerk, { customerId: twin.id })
    const { conflicts, heldIds } = await push(clerk, pushOf({ customers: [twin], ...sale }))
    // Only the customer is a conflict. The sale shows up in `heldIds` alone, since nothing is
    // wrong with it.
    expect(conflicts).toMatchObject([{ type: 'unique_constraint_merge', localId: twin.id }])
    expect(heldIds).toEqual({ customers: [twin.id], ...idsOf(sale) })
    expect(await countRows(clerk)).toEqual([0, 0, 0, 0])
  })

  it('is stored though its customer is unknown and its sums are wrong, but not unnoticed', async () => {
    clerk = makeCaller()
    const noted: unknown[] = []
    const log = { warn: (fields: unknown) => noted.push(fields) }
    // Pays 300 for a sale of 200 to a customer who was never pushed. The clerk may void sales as
    // well, so the sums are noted in the log and not enforced.
    const sale = makeSale(clerk, { paid: 300 })
    const { tenantId, id, customerId } = headOf(sale)
    expect(await pushChanges(server.database, clerk, pushOf(sale), log)).toMatchObject(stored)
    const customers = { table: 'customers', ids: [customerId], count: 1 }
    const problems = ['paidAmount']
    expect(noted).toEqual([
      { tenantId, missing: expect.arrayContaining([customers]) },
      { tenantId, table: 'sales_orders', id, problems },
    ])
  })

  it('is not odd when it is paid later, though its lines do not come again', async () => {
    clerk = makeCaller()
    const noted: unknown[] = []
    const log = { warn: (fields: unknown) => noted.push(fields) }
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    const { next, retired } = nextVersion(clerk, headOf(sale), { paidAmount: 50 })
    const payment = pushOf({ sales_orders: [next] }, { sales_orders: [retired] })
    expect(await pushChanges(server.database, clerk, payment, log)).toMatchObject(stored)
    // The first push went without this log, so the one entry comes from the payment. A second
    // entry with `problems` would mean that a header without its lines was taken for a wrong sum.
    expect(noted).toEqual([{ tenantId: clerk.tenantId, missing: expect.anything() }])
  })

  it('keeps its number: the second device with the same one is told', async () => {
    clerk = makeCaller()
    const first = makeSale(clerk)
    // Both sales get the same number because neither is given a `billNo`, but their ids differ.
    // That makes it a clash and not the same sale sent again.
    const second = makeSale(clerk)
    await push(clerk, pushOf(first))
    const { conflicts, heldIds } = await push(clerk, pushOf(second))
    expect(conflicts).toMatchObject([
      { type: 'init_conflict', recordId: headOf(second).id, serverHead: { id: headOf(first).id } },
    ])
    expect(heldIds).toEqual(idsOf(second))
    expect(await countRows(clerk)).toEqual([1, 1, 1, 0])
  })

  it('has one latest version, whoever else writes at the same moment', async () => {
    clerk = makeCaller()
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    // All four payments are built on the first version, so whichever is stored first leaves the
    // other three pointing to a head that is no longer the latest.
    const answers = await Promise.all(
      [10, 20, 30, 40].map((paidAmount) => {
        const device = makeColleague(clerk)
        const { next, retired } = nextVersion(device, headOf(sale), { paidAmount })
        return push(device, pushOf({ sales_orders: [next] }, { sales_orders: [retired] }))
      }),
    )
    const kinds = answers.map(({ conflicts }) => conflicts[0]?.type).sort()
    // `sort` puts undefined last, so the one payment without a conflict ends up behind the three
    // others, whichever device it came from.
    expect(kinds).toEqual([...Array(3).fill('causality_conflict'), undefined])
    const versions = await server.readTable(clerk, 'sales_orders')
    expect(versions.map(({ isLatest }) => isLatest)).toEqual([false, true])
  })

  it('that nobody knows here cannot be continued', async () => {
    clerk = makeCaller()
    // The sale itself is never pushed: its next version names a head that the server doesn't have.
    const { next } = nextVersion(clerk, headOf(makeSale(clerk)), {})
    const { conflicts } = await push(clerk, pushOf({ sales_orders: [next] }))
    expect(conflicts).toMatchObject([{ type: 'orphan_conflict', recordId: next.id }])
  })

  it('that two devices void gives its goods back once', async () => {
    clerk = makeCaller()
    const colleague = makeColleague(clerk)
    const supervisor = makeColleague(clerk, ['sales.void'])
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    expect(await push(supervisor, cancelSale(supervisor, sale))).toMatchObject(stored)
    const second = cancelSale(colleague, sale)
    const { conflicts, replays, heldIds } = await push(colleague, second)
    // A cancellation is a new version of the order, so its header is among the created rows.
    const [cancelled] = second.changes.sales_orders?.created ?? []
    expect(conflicts).toEqual([])
    expect(replays).toMatchObject([
      { reason: 'duplicate_terminal_cancel', skippedRecordId: cancelled?.id },
    ])
    expect(heldIds).toMatchObject({ sales_orders: [cancelled?.id] })
    // Two versions of the order and one line, with one movement for the sale and one that gives
    // the goods back. A second cancellation that got through would show as 3 and 3.
    expect(await countRows(clerk)).toEqual([2, 1, 2, 0])
  })

  it('that sold goods gets them back once: from an exchange, or when it is voided', async () => {
    clerk = makeCaller()
    const sale = makeSale(clerk)
    const [sold] = sale.sales_order_details ?? []
    // Another that was sold by its hang tag has the same SKU.
    const tagged = { ...sold, id: generateId(), eventId: generateId(), productCode: 'T30' }
    // Builds an exchange that takes the sold line back and hands out nothing, hence the net amount
    // of -200. The exchange points to the sale with `originalOrderId`, and its line to the sold
    // line with `originalDetailId`.
    const takeBack = (billNo: string) => {
      const { shopId, customerId, billDate, operatedBy, id: originalOrderId } = headOf(sale)
      const amounts = { returnTotalAmount: 200, outTotalAmount: 0, netAmount: -200 }
      const first = { sequence: 1, eventType: 'created', isLatest: true, eventId: generateId() }
      const said = { shopId, customerId, billDate, operatedBy, originalOrderId }
      const exchange = makeRow(clerk, {
        ...said,
        ...first,
        ...amounts,
        billNo,
        status: 'confirmed',
      })
      // Spread after `sold` so that the copied line gets an identity of its own.
      const returned = { id: generateId(), eventId: generateId(), originalDetailId: sold?.id }
      const line = makeRow(clerk, { ...sold, ...returned, billNo, exchangeId: exchange.id })
      return {
        exchange,
        rows: { sales_exchanges: [exchange], sales_exchange_return_details: [line] },
      }
    }
    const [first, second, third] = [takeBack('EX1'), takeBack('EX2'), takeBack('EX3')]
    const sales_order_details = [...(sale.sales_order_details ?? []), makeRow(clerk, tagged)]
    expect(await push(clerk, pushOf({ ...sale, sales_order_details }))).toMatchObject(stored)
    expect(await push(clerk, pushOf(first.rows))).toMatchObject(stored)
    const voidSale = cancelSale(clerk, sale)
    // `standingBillNo` names the document that is in the way.
    const refusedFor = (standingBillNo: string) => ({
      conflicts: [{ code: 'E_SYNC_CAUSALITY_CONFLICT', context: { standingBillNo } }],
    })
    // While EX1 stands, the goods are already back: neither voiding the sale nor a second exchange
    // may return them again.
    expect(await push(clerk, voidSale)).toMatchObject(refusedFor('EX1'))
    expect(await push(clerk, pushOf(second.rows))).toMatchObject(refusedFor('EX1'))

    const cancelled = { eventType: 'cancelled', status: 'cancelled', cancelledAt: 3_000 }
    const endOfFirst = nextVersion(clerk, first.exchange, cancelled)
    // EX2 is listed before the end of EX1 and is accepted all the same, so what counts is how
    // things stand after the whole push.
    const sales_exchanges = [second.exchange, endOfFirst.next]
    const instead = pushOf(
      { ...second.rows, sales_exchanges },
      { sales_exchanges: [endOfFirst.retired] },
    )
    expect(await push(clerk, instead)).toMatchObject(stored)

    const { next, retired } = nextVersion(clerk, second.exchange, cancelled)
    const both = pushOf({ sales_exchanges: [next] }, { sales_exchanges: [retired] })
    // The sale's cancellation is the request that was refused above, now sent together with the
    // end of EX2. Afterwards no exchange is in force, but the voided sale has given the goods
    // back, so EX3 is refused because of SO1.
    const changes = { ...voidSale.changes, ...both.changes }
    expect(await push(clerk, { ...both, changes })).toMatchObject(stored)
    expect(await push(clerk, pushOf(third.rows))).toMatchObject(refusedFor('SO1'))
  })

  it('is written anew once, by whoever has voided it', async () => {
    clerk = makeCaller()
    const seller = makeColleague(clerk, ['sales.create'])
    const supervisor = makeColleague(clerk, ['sales.create', 'sales.void'])
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    const writeAnew = (caller: Caller, billNo: string) => {
      // The number serves as the phone too, so that the new customers don't clash with one another
      // and only the sale is judged.
      const customer = makeCustomer(caller, { phone: billNo })
      const next = makeSale(caller, { billNo, customerId: customer.id })
      const header = { ...headOf(next), originalOrderId: headOf(sale).id }
      return { ...next, sales_orders: [header], customers: [customer] }
    }
    const refusedFor = (standingBillNo: string) => ({
      conflicts: [{ code: 'E_SYNC_CAUSALITY_CONFLICT', context: { standingBillNo } }],
    })
    // The sale that it names is in force.
    expect(await push(seller, pushOf(writeAnew(seller, 'SO2')))).toMatchObject(refusedFor('SO1'))

    const { changes } = cancelSale(supervisor, sale)
    const retired = { sales_orders: changes.sales_orders?.updated ?? [] }
    const rowsOf = (table: string) => changes[table]?.created ?? []
    // `cancelSale` gives a finished request, so its created rows are taken out by table to be
    // merged with the new sale. Both have rows for `sales_orders`, and a plain spread would lose
    // one of them.
    const cancelled = Object.fromEntries(
      Object.keys(changes).map((table) => [table, rowsOf(table)]),
    )
    const reopened = pushOf(merge(writeAnew(supervisor, 'SO3'), cancelled), retired)
    expect(await push(supervisor, reopened)).toMatchObject(stored)
    // SO3 has already taken the place of SO1, so SO4 is refused even though SO1 itself is voided.
    expect(await push(clerk, pushOf(writeAnew(clerk, 'SO4')))).toMatchObject(refusedFor('SO3'))
  })

  it('is not followed by goods or money that were left over from a refused version', async () => {
    clerk = makeCaller()
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    // Only the movements of a cancellation are sent, without the cancelled version that they
    // belong to.
    const { stock_movements: left } = cancelSale(clerk, sale).changes
    const { conflicts } = await push(clerk, pushOf({ stock_movements: left?.created ?? [] }))
    expect(conflicts).toMatchObject([{ table: 'stock_movements', operation: 'create' }])
  })

  it('is never rewritten, nor hidden by someone who may not write one', async () => {
    clerk = makeCaller()
    const cashier = makeColleague(clerk, ['sales.final_payment'])
    const sale = makeSale(clerk)
    const [line] = sale.sales_order_details ?? []
    await push(clerk, pushOf(sale))
    // The clerk's three attempts change a total, hide the only version without a successor, and
    // pass the order's id alone. The cashier's two are payments that carry something more: another
    // total, or a sale line that is to be hidden.
    const attempts: readonly [Caller, SyncPushRequest][] = [
      [clerk, pushOf({}, { sales_orders: [changed(headOf(sale), { totalAmount: 1 })] })],
      [clerk, pushOf({}, { sales_orders: [changed(headOf(sale), { isLatest: false })] })],
      [clerk, pushOf({}, {}, { sales_orders: [headOf(sale).id] })],
      [cashier, payment(cashier, headOf(sale), { paidAmount: 10, totalAmount: 1 })],
      [cashier, payment(cashier, headOf(sale), { paidAmount: 10 }, line)],
    ]
    for (const [caller, request] of attempts) {
      const { conflicts } = await push(caller, request)
      // Even the hidden line is reported on the order, as the payment and the line are judged as
      // one document.
      expect(conflicts).toMatchObject([{ type: 'rejected_mutation', table: 'sales_orders' }])
    }
    expect(await server.readTable(clerk, 'sales_orders')).toMatchObject([
      { totalAmount: 200, isLatest: true },
    ])
    // The same payment without the extra change goes through, so it was the extra that was refused
    // and not the cashier.
    expect(await push(cashier, payment(cashier, headOf(sale), { paidAmount: 10 }))).toMatchObject(
      stored,
    )
  })
})

describe('money', () => {
  it('that settles two orders is stored with both or with neither', async () => {
    clerk = makeCaller()
    const sales = [makeSale(clerk, { billNo: 'SO1' }), makeSale(clerk, { billNo: 'SO2' })] as const
    await push(clerk, pushOf(merge(...sales)))
    // The second order was changed elsewhere meanwhile.
    await push(clerk, payment(clerk, headOf(sales[1]), { paidAmount: 5 }))
    // Both versions follow the first of their order. SO1 would be fine by itself, but SO2 has
    // moved on with the payment of 5, and the receipt of 100 names them both.
    const versions = sales.map((sale) => nextVersion(clerk, headOf(sale), { paidAmount: 50 }).next)
    const receipt = makeReceipt(clerk, generateId(), 'REC1', 100, { referenceNo: 'SO1,SO2' })
    const { conflicts, heldIds } = await push(
      clerk,
      pushOf({ sales_orders: versions, receipts: [receipt] }),
    )
    expect(conflicts).toMatchObject([{ type: 'causality_conflict', recordId: versions[1]?.id }])
    // The version of SO1 and the receipt are held although only SO2 has a conflict: half of the
    // receipt would have nothing to settle.
    expect(heldIds).toEqual({
      sales_orders: versions.map(({ id }) => id),
      receipts: [receipt.id],
    })
  })

  it('of a refused receipt is withdrawn row by row', async () => {
    clerk = makeCaller()
    // This permission is about products, so neither the receipt nor its flow may come from this
    // colleague.
    const keeper = makeColleague(clerk, ['goods.product.create'])
    const customerId = generateId()
    const receipt = makeReceipt(keeper, customerId, 'REC1', 100)
    const flow = makeFlow(keeper, customerId, {
      amount: -100,
      referenceNo: 'REC1',
      referenceType: 'manual_receipt',
    })
    const { conflicts } = await push(
      keeper,
      pushOf({ receipts: [receipt], partner_ar_flows: [flow] }),
    )
    // There is no order here that could stand for both rows, so each gets a conflict. The `in`
    // test is for kinds of conflict that have no `recordId`.
    expect(conflicts.map((conflict) => 'recordId' in conflict && conflict.recordId)).toEqual([
      receipt.id,
      flow.id,
    ])
  })

  it('goes back once when two devices void the same receipt', async () => {
    clerk = makeCaller()
    const customerId = generateId()
    // Called twice to get the same reversal with new ids, as two devices would write it. The
    // second must be known by what it reverses, since its ids tell nothing.
    const voiding = () => ({
      receipts: [
        makeReceipt(clerk, customerId, 'CAN-REC1', -100, {
          referenceType: 'manual_receipt_cancellation',
          referenceNo: 'REC1',
        }),
      ],
      partner_ar_flows: [
        makeFlow(clerk, customerId, {
          amount: 100,
          referenceNo: 'REC1',
          referenceType: 'manual_receipt_cancellation',
        }),
      ],
    })
    await push(clerk, pushOf({ receipts: [makeReceipt(clerk, customerId, 'REC1', 100)] }))
    expect(await push(clerk, pushOf(voiding()))).toMatchObject(stored)
    const second = voiding()
    const { replays, heldIds } = await push(clerk, pushOf(second))
    // The receipt is recognised by its number, and the flow by a key made for reversals.
    expect(replays).toMatchObject([
      { reason: 'duplicate_financial_reverse', entityKey: { field: 'bill_no' } },
      { reason: 'duplicate_financial_reverse', entityKey: { field: 'financial_reverse_key' } },
    ])
    expect(heldIds).toEqual(idsOf(second))
  })

  it('settles an order version once, and only one that is there', async () => {
    clerk = makeCaller()
    const sale = makeSale(clerk)
    await push(clerk, pushOf(sale))
    const { next, retired } = nextVersion(clerk, headOf(sale), { paidAmount: 50 })
    // Points to the version that was just paid, unless the fields name another.
    const share = (fields: object = {}) => makeShare(clerk, next, { ...fields })
    const first = pushOf(
      { sales_orders: [next], settlement_allocations: [share()] },
      { sales_orders: [retired] },
    )
    expect(await push(clerk, first)).toMatchObject(stored)
    // The first share settles a version that is settled already, and the second names one that
    // doesn't exist. Both are answered as replays, each with its reason.
    const others = [share(), share({ orderEventId: generateId() })]
    const { replays } = await push(clerk, pushOf({ settlement_allocations: others }))
    expect(replays.map(({ reason }) => reason)).toEqual([
      'duplicate_settlement_allocation',
      'missing_settlement_anchor',
    ])
  })

  it("signed by somebody who can't send it comes from whoever may manage staff, with a word in the log", async () => {
    clerk = makeCaller()
    const notColleague = makeCaller()
    const former = makeColleague(clerk)
    const formerManager = makeColleague(clerk)
    const { tenantId, shopId } = clerk
    // Only the owner still works here. The other two have left, one with the right to sell and one
    // with the right to void.
    const staff = [
      { userId: clerk.userId, code: 'super_admin', permissions: '["*"]', isDeleted: false },
      { userId: former.userId, code: null, permissions: '["sales.create"]', isDeleted: true },
      { userId: formerManager.userId, code: null, permissions: '["sales.void"]', isDeleted: true },
    ].map((one) => ({ ...one, id: generateId(), tenantId, name: '', shopId }))
    const work = staff.map((one) => ({ ...one, roleId: one.id }))
    // The roles themselves stay in force; it is the work in the shop that has ended for the two.
    const roles = staff.map((role) => ({ ...role, isDeleted: false }))
    // Written straight to the tables, so that the staff is there without any push being judged for
    // it.
    await writeRows(
      server.database,
      new Map<SyncTableName, readonly SyncRecord[]>([
        ['roles', roles],
        ['user_shops', work],
      ]),
    )
    const manager = makeColleague(clerk, ['sales.create', 'sales.void', 'settings.staff.edit'])
    const seller = makeColleague(clerk, ['sales.create'])
    const noted: object[] = []
    const log = { warn: (fields: object) => noted.push(fields) }
    const sale = makeSale({ ...clerk, userId: former.userId })
    const send = async (sender: Caller, sent: SyncPushRequest) =>
      (await pushChanges(server.database, sender, sent, log)).conflicts
    // Sends a new sale in the name of the second caller.
    const sell = (sender: Caller, { userId }: Caller) =>
      send(sender, pushOf(makeSale({ ...clerk, userId })))
    const refused = [{ code: 'E_SYNC_PERMISSION_DENIED' }]
    expect(await sell(seller, former)).toMatchObject(refused)
    // Managing staff isn't enough to send for somebody who never worked here.
    expect(await sell(manager, notColleague)).toMatchObject(refused)
    // The owner can do so.
    expect(await sell(manager, clerk)).toMatchObject(refused)
    // Refused pushes leave no word in the log, so the entry below can only come from the sale that
    // is accepted.
    expect(noted).toEqual([])
    expect(await send(manager, pushOf(sale))).toEqual([])
    const word = { sentBy: manager.userId, writtenBy: [former.userId] }
    expect(noted).toContainEqual(expect.objectContaining(word))
    // Nobody could ever void a sale who might only sell.
    expect(await send(manager, cancelSale(former, sale))).toMatchObject(refused)
    expect(await send(manager, cancelSale(formerManager, sale))).toEqual([])
    // Perhaps they might, when they did it: the owner can tell.
    const later = makeSale({ ...clerk, userId: former.userId }, { billNo: 'SO2' })
    const owner = { ...clerk, isSuperAdmin: true }
    expect(await send(owner, pushOf(later))).toEqual([])
    expect(await send(owner, cancelSale(former, later))).toEqual([])
    // Hired after the backup that was put back: nobody knows her any more.
    const forgotten = { ...clerk, userId: generateId() }
    const lost = makeSale(forgotten, { billNo: 'SO3' })
    expect(await send(manager, pushOf(lost))).toMatchObject(refused)
    expect(await send(owner, pushOf(lost))).toEqual([])
    expect(await send(owner, cancelSale(forgotten, lost))).toEqual([])
    // The owner can vouch for an id that nobody knows, as above, but not for a name that
    // `generateId` didn't make.
    expect(await sell(owner, { ...clerk, userId: 'nobody' })).toMatchObject(refused)
  })

  it('is signed by whoever sends it, and a sale stays with who has made it', async () => {
    clerk = makeCaller()
    const colleague = makeColleague(clerk)
    // A space behind the name would make it another one.
    const sale = makeSale({ ...clerk, userId: `${clerk.userId} ` }, { paid: 200 })
    // Puts the name into one field of all rows of one table and leaves the rest of the sale as it
    // is.
    const signedAs = (userId: string | null, table: string, field: string) => {
      const rows = sale[table]?.map((row) => ({ ...row, [field]: userId }))
      return pushOf({ ...sale, [table]: rows ?? [] })
    }
    // Empty, blank, missing and foreign names are tried in different tables. Each is refused with
    // one conflict, so the same sale can still be sent afterwards.
    const forged = [
      signedAs('', 'sales_orders', 'operatedBy'),
      signedAs(' ', 'stock_movements', 'operatedBy'),
      signedAs(null, 'partner_ar_flows', 'operatedBy'),
      signedAs('', 'receipts', 'createdBy'),
      signedAs(colleague.userId, 'receipts', 'createdBy'),
    ]
    for (const one of forged) expect((await push(clerk, one)).conflicts).toHaveLength(1)
    // Naming a colleague in `createdBy` of an order is not refused, but it has no effect: the
    // stored value comes from `operatedBy` of the first version.
    const claimed = signedAs(colleague.userId, 'sales_orders', 'createdBy')
    expect((await push(clerk, claimed)).conflicts).toEqual([])
    expect((await push(colleague, cancelSale(colleague, sale))).conflicts).toEqual([])
    const versions = await server.readTable(clerk, 'sales_orders')
    // The space behind the clerk's name is gone, and the colleague who voids the sale is its
    // operator but not its maker.
    expect(versions).toMatchObject([
      { operatedBy: clerk.userId, createdBy: clerk.userId },
      { operatedBy: colleague.userId, createdBy: clerk.userId },
    ])
  })
})

function payment(
  caller: Caller,
  head: SyncRecord,
  { paidAmount, ...fields }: { readonly paidAmount: number; readonly totalAmount?: number },
  hiddenLine?: SyncRecord,
): SyncPushRequest {
  const { created, updated } = payLater(caller, head, paidAmount, fields)
  // To hide a line is to update it, so it goes with the updated rows of the payment.
  const hidden = hiddenLine ? [changed(hiddenLine, { isLatest: false })] : []
  return pushOf(created, { ...updated, sales_order_details: hidden })
}

/**
 * Joins the rows table by table in the order of the documents: two sales with one header each give
 * one list of two headers. Nothing is dropped, not even a row that occurs twice.
 */
function merge(...documents: readonly RowsByTable[]): RowsByTable {
  const tables = new Set(documents.flatMap(Object.keys))
  return Object.fromEntries(
    [...tables].map((table) => [table, documents.flatMap((rows) => rows[table] ?? [])]),
  )
}

/**
 * Gives the shape of `heldIds`. Tables without rows are left out, because `toEqual` would tell an
 * empty list from a missing one.
 */
function idsOf(rows: RowsByTable) {
  const filled = Object.entries(rows).filter(([, { length }]) => length > 0)
  return Object.fromEntries(filled.map(([table, sent]) => [table, sent.map(({ id }) => id)]))
}
