/** For tests: the documents that clerks write and void, by the services that the screens call. */

import { generateId } from '@corvane/shared/catalog'
import { safeSubtract } from '@corvane/shared/money'
import { Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { fetchSkuQuantitiesFromMovements } from '../../../database/projections/stockFromMovements'
import type { RecordOf } from '../../../database/recordClass'
import { prepareInventoryCheckOps } from '../../../documents/write/check/operations'
import { dbWriter } from '../../../documents/write/dbWriter'
import type { PreparedDocument } from '../../../documents/write/documentVersion'
import { createEventStore, type EventStore } from '../../../documents/write/eventStore'
import {
  inventoryCheckEvents,
  inventoryTransferEvents,
  purchaseOrderEvents,
  purchaseReturnEvents,
  salesExchangeEvents,
  salesOrderEvents,
} from '../../../documents/write/events'
import { loadDocumentLineSnapshotsBySkuBusinessIds } from '../../../documents/write/lineSnapshots'
import type { Entry } from '../../../documents/write/moneyRows'
import { prepareExchange } from '../../../documents/write/rows/exchange'
import { preparePurchase } from '../../../documents/write/rows/purchase'
import { preparePurchaseReturn } from '../../../documents/write/rows/purchaseReturn'
import { prepareSale } from '../../../documents/write/rows/sale'
import { prepareTransfer } from '../../../documents/write/rows/transfer'
import { cancelDocument } from '../../../documents/write/services/cancelDocument'
import { createMoneyFlowService } from '../../../documents/write/services/moneyFlow'
import { writeDocument } from '../../../documents/write/services/writeDocument'
import type { OrderToSettle } from '../../../documents/write/settlement'
import { buildRequiredUserSyncWriteOptions } from '../../../documents/write/writeOptions'
import { billNoPrefixForOrderTable, type OrderTable, readColumn } from '../orders/keys'
import type { Shares } from './chance'
import {
  type Clerk,
  documentsInForce,
  IS_LIVE,
  inOrder,
  pickLines,
  pickPaid,
  pickPartner,
  pickSku,
  type Work,
} from './clerk'

/** How often each is done, and what. */
export const DOCUMENT_WORKS: Shares<Work> = [
  [6, sell],
  [3, buy],
  [2, exchange],
  [1, returnToSupplier],
  [1, transfer],
  [2, count],
  [5, settle],
  [2, voidMoney],
  [3, voidDocument],
]

export async function sell(clerk: Clerk): Promise<void> {
  const customer = await pickPartner(clerk, 'customer')
  const lines = await pickLines(clerk)
  const paidAmount = pickPaid(clerk, lines)
  await write(clerk, 'sales_orders', (store, entry) =>
    prepareSale(store, entry, { customer, lines, paidAmount }),
  )
}

async function buy(clerk: Clerk): Promise<void> {
  const supplier = await pickPartner(clerk, 'supplier')
  const lines = await pickLines(clerk)
  const paidAmount = pickPaid(clerk, lines)
  await write(clerk, 'purchase_orders', (store, entry) =>
    preparePurchase(store, entry, { supplier, lines, paidAmount }),
  )
}

/** Half of them are mere returns. */
async function exchange(clerk: Clerk): Promise<void> {
  const customer = await pickPartner(clerk, 'customer')
  const returnLines = await pickLines(clerk)
  const outLines = clerk.chance.below(2) ? await pickLines(clerk) : []
  await write(clerk, 'sales_exchanges', (store, entry) =>
    prepareExchange(store, entry, { customer, returnLines, outLines, originalLines: new Map() }),
  )
}

async function returnToSupplier(clerk: Clerk): Promise<void> {
  const supplier = await pickPartner(clerk, 'supplier')
  const lines = await pickLines(clerk)
  await write(clerk, 'purchase_returns', (store, entry) =>
    preparePurchaseReturn(store, entry, { supplier, lines, originalLines: new Map() }),
  )
}

async function transfer(clerk: Clerk): Promise<void> {
  const lines = await pickLines(clerk)
  const { shopIds, identity } = clerk
  const targetShopId = shopIds.find((id) => id !== identity.shopId) ?? ''
  const goods = { targetShopId, lines }
  await write(clerk, 'inventory_transfers', (store, entry) => prepareTransfer(store, entry, goods))
}

/** A receipt or payment, for up to two orders of the partner or for none. */
export async function settle(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const money = createMoneyFlowService(createEventStore(database))
  const isReceipt = chance.below(4) > 0
  const partner = await pickPartner(clerk, isReceipt ? 'customer' : 'supplier')
  const ofPartner = Q.where(`${partner.type}_id`, partner.id)
  const table = isReceipt ? 'sales_orders' : 'purchase_orders'
  const unpaid = (await documentsInForce(database, table, ofPartner)).filter(
    ({ finalAmount, paidAmount }) => finalAmount > paidAmount,
  )
  const orders = [chance.pick(unpaid), chance.pick(unpaid)].flatMap((order) => order ?? [])
  const input = {
    ...identity,
    amount: 10 + chance.below(90),
    orders: [...new Set(orders)].map(toSettle),
  }
  if (isReceipt) {
    await money.createReceipt({ ...input, billNo: `REC-${generateId()}`, customerId: partner.id })
  } else {
    await money.createPayment({ ...input, billNo: `PAY-${generateId()}`, supplierId: partner.id })
  }
}

function toSettle({
  id: orderId,
  billNo,
  finalAmount,
  paidAmount,
}: RecordOf<'sales_orders' | 'purchase_orders'>): OrderToSettle {
  return { orderId, billNo, unpaidAmount: safeSubtract(finalAmount, paidAmount) }
}

async function voidMoney({ database, chance, identity }: Clerk): Promise<void> {
  const money = createMoneyFlowService(createEventStore(database))
  const isReceipt = chance.below(4) > 0
  const rows = await recordsOf(database, isReceipt ? 'receipts' : 'payments')
    .query(IS_LIVE, Q.where('reference_type', isReceipt ? 'manual_receipt' : 'manual_payment'))
    .fetch()
  const billNo = chance.pick(inOrder(rows))?.billNo
  if (!billNo) return
  if (isReceipt) await money.reverseReceipt({ ...identity, billNo })
  else await money.reversePayment({ ...identity, billNo })
}

export async function voidDocument({ database, chance, identity }: Clerk): Promise<void> {
  const store = createEventStore(database)
  const voidOne = async <Table extends OrderTable>(
    table: Table,
    events: Parameters<typeof cancelDocument<Table>>[1],
  ) => {
    const document = chance.pick(await documentsInForce(database, table))
    if (!document) return
    await cancelDocument(store, events, { ...identity, billNo: readColumn(document, 'bill_no') })
  }
  const kinds = [
    () => voidOne('sales_orders', salesOrderEvents),
    () => voidOne('sales_orders', salesOrderEvents),
    () => voidOne('purchase_orders', purchaseOrderEvents),
    () => voidOne('sales_exchanges', salesExchangeEvents),
    () => voidOne('purchase_returns', purchaseReturnEvents),
    () => voidOne('inventory_transfers', inventoryTransferEvents),
    () => voidOne('inventory_checks', inventoryCheckEvents),
  ]
  await chance.pick(kinds)?.()
}

/** Finds a piece more than the books say, or a piece less. */
async function count(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const { tenantId, shopId } = identity
  const { businessId: skuBusinessId } = await pickSku(clerk)
  const stock = await fetchSkuQuantitiesFromMovements(database, tenantId, shopId, [skuBusinessId])
  const bookQuantity = stock[skuBusinessId] ?? 0
  const isLost = bookQuantity > 0 && chance.below(2) > 0
  const actualQuantity = isLost ? bookQuantity - 1 : Math.max(0, bookQuantity) + 1
  const snapshotBySkuBusinessId = await loadDocumentLineSnapshotsBySkuBusinessIds(
    database,
    tenantId,
    [skuBusinessId],
  )
  const eventStore = createEventStore(database)
  const billNo = `IC-${generateId()}`
  const check = {
    database,
    eventStore,
    tenantId,
    snapshotBySkuBusinessId,
    header: { ...identity, billNo, checkDate: new Date() },
    details: [{ skuBusinessId, bookQuantity, actualQuantity }],
    costMap: new Map(),
  }
  const build = () => ({ ops: prepareInventoryCheckOps(check).ops, result: undefined })
  const writer = { ...identity, userId: identity.operatedBy }
  await dbWriter(database, build, buildRequiredUserSyncWriteOptions(writer))
}

async function write(
  clerk: Clerk,
  table: OrderTable,
  prepare: (store: EventStore, entry: Entry) => PreparedDocument,
): Promise<void> {
  const { database, identity } = clerk
  const store = createEventStore(database)
  const billNo = await pickNewBillNo(clerk, table)
  await writeDocument(store, { ...identity, billNo }, async (entry) => prepare(store, entry))
}

/** Devices without a network now and then give two documents one number. */
async function pickNewBillNo({ database, chance }: Clerk, table: OrderTable): Promise<string> {
  const prefix = billNoPrefixForOrderTable(table)
  const short = `${prefix}-${chance.below(8)}`
  const isFree = (await database.get(table).query(Q.where('bill_no', short)).fetchCount()) === 0
  return isFree && chance.below(4) === 0 ? short : `${prefix}-${generateId()}`
}
