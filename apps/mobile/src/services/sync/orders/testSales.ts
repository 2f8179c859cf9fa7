/** For tests: sales with all the rows that selling, taking money and voiding write, as the server accepts them. */

import { generateId } from '@corvane/shared/catalog'
import {
  buildLinkedFinanceDocumentRemark,
  buildReceiptBillNo,
  reverseStockMovementType,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { type CausalityConflict, resolveOrderPaymentStatus } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { recordsOf, type SalesOrder } from '../../../database/models'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import {
  findLatestHeaderByBillNo,
  listHistoryByBillNo,
} from '../../../database/queries/versionedRows'
import type { StoredRow, TableName } from '../../../database/schema/tables'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { readLinkedCancelRollbackTargets } from '../settlement/linkedOrders'
import {
  type CreateRow,
  columnsOf,
  creatorOf,
  type Origin,
  SHOP,
  sellIn,
  shopOf,
  stamp,
  write,
} from './testRows'

/**
 * Writes the rows of sales, receipts and their cancellations directly, so that a test has orders
 * with a chain of versions. When this device changes a sale, prepareVersion builds the next
 * version and takes the mark of the latest off the one before, and both are committed together.
 * headOf finds the version in force, from which the next change starts, so a sale must exist
 * before it is paid, voided or changed. receiveVersion and conflictOn play the server's part, and
 * versionsOf and unsentRows tell what the device holds afterwards.
 */
export const TENANT = SHOP.tenantId

/**
 * sellIn comes before any write, because it registers the shop that shopOf answers and sets up the
 * projections.
 */
export async function openTestShop(): Promise<Database> {
  const database = await openTestDatabase()
  sellIn(database, SHOP)
  return database
}

export interface SoldGoods {
  readonly customerId: string
  readonly productBusinessId: string
  readonly skuBusinessId: string
}

const SHIRT: SoldGoods = {
  customerId: '40000000-0000-4000-8000-000000000001',
  productBusinessId: '50000000-0000-4000-8000-000000000001',
  skuBusinessId: '60000000-0000-4000-8000-000000000001',
}

/** Two pieces for 100, of which 40 are paid at once. */
export function sell(
  database: Database,
  billNo: string,
  origin: Origin = 'here',
  goods: Partial<SoldGoods> = {},
): Promise<void> {
  const { customerId, productBusinessId, skuBusinessId } = { ...SHIRT, ...goods }
  const customer = { customer_id: customerId, customer_name: '王姐' }
  const sku = { sku_business_id: skuBusinessId, sku: 'A1__红__M' }
  // Ties the movement, the flows and the receipt to the sale. voidSale finds them by exactly these
  // two columns, so a change here needs the same change there.
  const effect = { reference_no: billNo, reference_type: 'sales' }
  // A function rather than a constant, so that the header and the line each get an event id of
  // their own.
  const version = () => ({
    bill_no: billNo,
    sequence: 1,
    event_type: 'created',
    event_id: generateId(),
    is_latest: true,
  })
  return write(database, origin, (create) => {
    // Prepared first, because the line refers to the header's id.
    const header = create('sales_orders', {
      ...version(),
      ...customer,
      status: resolveOrderPaymentStatus(100, 40),
      total_amount: 100,
      total_quantity: 2,
      final_amount: 100,
      paid_amount: 40,
    })
    const line = create('sales_order_details', {
      ...version(),
      ...sku,
      order_id: header.id,
      line_business_id: generateId(),
      product_business_id: productBusinessId,
      product_code: 'A1',
      color_name: '红',
      size_name: 'M',
      quantity: 2,
      unit_price: 50,
      amount: 100,
      final_amount: 100,
      sort_order: 1,
    })
    // Below 0, as the pieces leave the shop.
    const movement = create('stock_movements', { ...effect, ...sku, type: 'sale', quantity: -2 })
    // The sale adds 100 to what the customer owes and the payment takes 40 off, which leaves 60.
    const flows = [100, -40].map((amount) =>
      create('partner_ar_flows', { ...effect, ...accountOf(customerId), amount }),
    )
    const receipt = create('receipts', {
      ...effect,
      ...customer,
      bill_no: buildReceiptBillNo(billNo),
      payment_method: 'cash',
      amount: 40,
    })
    return [header, line, movement, ...flows, receipt]
  })
}

/** A receipt on this device that settles so much of each sale. */
export async function takeMoney(
  database: Database,
  source: string,
  billNos: readonly string[],
  share = 10,
): Promise<void> {
  // Read before the write, and in the order of billNos.
  const heads = await Promise.all(billNos.map((billNo) => headOf(database, billNo)))
  // The receipt has a single customer, that of the first sale, so the sales should share one. The
  // default steps in when billNos is empty or the first sale has no customer.
  const customerId = heads[0]?.customerId ?? SHIRT.customerId
  // Not 'sales', so voidSale doesn't reverse this money when one of the sales is voided later.
  const effect = { reference_type: 'manual_receipt' }
  // Two sales at a share of 10 make a receipt of 20 and a flow of -20, while each sale gets a
  // settlement of 10.
  const amount = share * billNos.length
  await write(database, 'here', (create) => [
    create('receipts', {
      ...effect,
      bill_no: buildReceiptBillNo(source),
      reference_no: billNos.join(','),
      customer_id: customerId,
      payment_method: 'cash',
      amount,
      remark: buildLinkedFinanceDocumentRemark(billNos, '现金'),
    }),
    create('partner_ar_flows', {
      ...effect,
      ...accountOf(customerId),
      reference_no: source,
      amount: -amount,
    }),
    ...heads.flatMap((head) => prepareSettlement(create, head, { source, share })),
  ])
}

/** The receipt is voided on this device, and the sales that it settled are unpaid again by as much. */
export async function voidReceipt(database: Database, source: string): Promise<void> {
  const { tenantId } = shopOf(database)
  const [receipt] = await recordsOf(database, 'receipts')
    .query(Q.where('bill_no', buildReceiptBillNo(source)))
    .fetch()
  const settled = { database, tenantId, direction: 'receipt', sourceBillNo: source } as const
  // Tells which sales the receipt settled and the net amount for each, so the caller needs to name
  // only the receipt.
  const targets = await readLinkedCancelRollbackTargets(settled)
  // Promise.all keeps the order of targets, which lets the write below pair head and target by
  // index.
  const heads = await Promise.all(targets.map(({ orderBillNo }) => headOf(database, orderBillNo)))
  // Thrown before the write, so an unknown receipt leaves no rows behind.
  if (!receipt) throw new Error(`${source} was never written`)
  const { customerId, amount } = receipt
  const effect = { reference_type: 'manual_receipt_cancellation' }
  // The receipt and the flow get the opposite signs of those in takeMoney: for 20 taken, the
  // receipt is -20 and the flow 20. A net amount of 10 becomes a share of -10, which brings a sale
  // with 50 paid back to 40. Subtracting from 0 avoids the -0 that negating an amount of 0 would
  // give.
  await write(database, 'here', (create) => [
    create('receipts', {
      ...columnsOf(receipt),
      ...effect,
      bill_no: buildReceiptBillNo(source, 'cancel'),
      amount: 0 - amount,
    }),
    create('partner_ar_flows', {
      ...effect,
      ...accountOf(customerId ?? ''),
      reference_no: source,
      amount,
    }),
    ...heads.flatMap((head, index) =>
      prepareSettlement(create, head, { source, share: 0 - (targets[index]?.netAmount ?? 0) }),
    ),
  ])
}

/** Voided on this device: everything that the sale moved, the other way. */
export async function voidSale(database: Database, billNo: string): Promise<SalesOrder> {
  const head = await headOf(database, billNo)
  // The type matters as much as the number: it leaves out the reversals of an earlier voiding,
  // which are written as 'sales_cancellation'.
  const ofSale = [Q.where('reference_no', billNo), Q.where('reference_type', 'sales')]
  const [movements, flows, receipts] = await Promise.all([
    recordsOf(database, 'stock_movements')
      .query(...ofSale)
      .fetch(),
    recordsOf(database, 'partner_ar_flows')
      .query(...ofSale)
      .fetch(),
    recordsOf(database, 'receipts')
      .query(...ofSale)
      .fetch(),
  ])
  // Spread after the copied columns, so that it replaces the type of the original row.
  const reversal = { reference_type: 'sales_cancellation' }
  // With the rows of sell, the movement of -2 becomes 2, the flows of 100 and -40 become -100 and
  // 40, and the receipt of 40 becomes -40. Each pair adds up to 0.
  await write(database, 'here', (create) => [
    ...prepareVersion(create, head, {
      event_type: 'cancelled',
      status: 'cancelled',
      cancelled_at: Date.now(),
      cancelled_by: shopOf(database).userId,
    }),
    ...movements.map((row) =>
      create('stock_movements', {
        ...columnsOf(row),
        ...reversal,
        quantity: 0 - row.quantity,
        type: reverseStockMovementType(row.type),
      }),
    ),
    ...flows.map((row) =>
      create('partner_ar_flows', { ...columnsOf(row), ...reversal, amount: 0 - row.amount }),
    ),
    ...receipts.map((row) =>
      create('receipts', {
        ...columnsOf(row),
        ...reversal,
        amount: 0 - row.amount,
        bill_no: buildReceiptBillNo(billNo, 'cancel'),
      }),
    ),
  ])
  // Read again, because the head from above is retired by now and the cancelled version has taken
  // its place.
  return headOf(database, billNo)
}

/** The next version on this device; the one before is retired. */
export function addVersion(
  database: Database,
  billNo: string,
  changes: Partial<StoredRow<'sales_orders'>> = {},
): Promise<SalesOrder> {
  return writeWithProjections(database, 'test', async (context) => {
    const head = await headOf(database, billNo)
    const [version, retired] = prepareVersion(creatorOf(database, 'here'), head, changes)
    // Both belong in one commit: with only the first, two versions would be marked as the latest,
    // and with only the second, none.
    await context.commit([version, retired])
    return version
  })
}

/** Another device's version, as a pull stores it. */
export async function receiveVersion(
  database: Database,
  billNo: string,
  version: Partial<StoredRow<'sales_orders'>>,
): Promise<void> {
  // The given version is spread last, so it can replace these defaults. It should bring its own
  // sequence, as none is set here.
  const received = { bill_no: billNo, event_type: 'modified', is_latest: true, ...version }
  // The stamp comes last and wins, so id, times, shop and user can't be set through version, and
  // the row counts as synced. This step doesn't retire the version that the device already holds.
  await storeRows(database, { sales_orders: [{ ...received, ...stamp(database, 'server') }] })
}

/**
 * Throws instead of answering nothing, so the callers can build on the record without a check.
 */
export async function headOf(database: Database, billNo: string): Promise<SalesOrder> {
  const { tenantId } = shopOf(database)
  const head = await findLatestHeaderByBillNo(database, 'sales_orders', { tenantId, billNo })
  if (!head) throw new Error(`${billNo} was never sold`)
  return head
}

/** The server's answer to a version that doesn't continue its own. */
export function conflictOn(
  version: SalesOrder,
  serverHead: CausalityConflict['serverHead'],
): CausalityConflict {
  // The key names the order by its bill number, while recordId names the one version that was
  // refused.
  return {
    type: 'causality_conflict',
    table: 'sales_orders',
    entityType: 'order',
    entityKey: { field: 'bill_no', value: version.billNo },
    recordId: version.id,
    serverHead,
  }
}

/** Each version as its number, state of synchronisation and, when in force, a star. */
export async function versionsOf(
  database: Database,
  billNo: string,
  table: 'sales_orders' | 'sales_order_details' = 'sales_orders',
): Promise<readonly string[]> {
  const { tenantId } = shopOf(database)
  const versions = await listHistoryByBillNo(database, table, { tenantId, billNo })
  // A second version written here and in force reads '2 created *'. Once it is retired, the star
  // is gone.
  return versions.map(
    ({ sequence, syncStatus, isLatest }) => `${sequence} ${syncStatus}${isLatest ? ' *' : ''}`,
  )
}

/** Everything that the next push would send, as table and bill number. */
export async function unsentRows(database: Database): Promise<readonly string[]> {
  // The answer is grouped by table in this order, so a test that compares whole lists depends on
  // it.
  const tables: readonly TableName[] = [
    'sales_orders',
    'sales_order_details',
    'stock_movements',
    'partner_ar_flows',
    'receipts',
    'settlement_allocations',
  ]
  const rows = await Promise.all(
    tables.map((table) =>
      database
        .get(table)
        .query(Q.where('_status', Q.notEq('synced')))
        .fetch(),
    ),
  )
  return rows.flat().map(nameOf)
}

interface Settlement {
  readonly source: string
  /** Below 0 when it is taken back. */
  readonly share: number
}

/**
 * Gives the next version of the sale, the retired one and the row that records the settlement. The
 * caller has to commit them in one batch.
 */
function prepareSettlement(
  create: CreateRow,
  head: SalesOrder,
  { source, share }: Settlement,
): readonly Model[] {
  // With 40 of 100 paid, a share of 10 makes 50, and a share of -10 takes that back to 40. The
  // status is worked out afresh from the new sum, so it can also go back.
  const paidAmount = safeAdd(head.paidAmount, share)
  const status = resolveOrderPaymentStatus(head.finalAmount, paidAmount)
  const [version, retired] = prepareVersion(create, head, { paid_amount: paidAmount, status })
  // Refers to the version prepared above by sequence and event id, not to the head that it
  // replaces. A share of 0 would be recorded as 'cancel'.
  const settlement = create('settlement_allocations', {
    direction: 'receipt',
    source_bill_no: source,
    order_table: 'sales_orders',
    order_bill_no: head.billNo,
    order_sequence: version.sequence,
    order_event_id: version.eventId,
    action: share > 0 ? 'allocate' : 'cancel',
    amount: share,
    origin: 'client',
  })
  return [version, retired, settlement]
}

function prepareVersion(
  create: CreateRow,
  head: SalesOrder,
  changes: Partial<StoredRow<'sales_orders'>>,
): readonly [SalesOrder, SalesOrder] {
  // The order of the spreads matters: the head's columns come first, then what makes this a new
  // version, then the changes. So voidSale can turn 'modified' into 'cancelled'. prev_event_id
  // links the version to the head that it continues.
  const version = create('sales_orders', {
    ...columnsOf(head),
    sequence: head.sequence + 1,
    event_type: 'modified',
    event_id: generateId(),
    prev_event_id: head.eventId,
    ...changes,
  })
  // Only prepared here, so nothing is stored until the caller commits both records.
  return [version, head.prepareUpdate((row) => Object.assign(row, { isLatest: false }))]
}

/**
 * The flow type is the same for a charge and a payment, and the sign of the amount tells them
 * apart.
 */
function accountOf(customerId: string) {
  return { partner_type: 'customer', partner_id: customerId, flow_type: 'receivable' }
}

/**
 * The order of the columns decides the name: a receipt goes by its own number rather than by the
 * sale it refers to, and a settlement, written without the first two, goes by the sale's number.
 */
function nameOf(record: Model): string {
  const columns = ['bill_no', 'reference_no', 'order_bill_no']
  return `${record.table} ${columns.map((column) => record._getRaw(column)).find(Boolean)}`
}
