/** For tests: the documents that clerks write and void, by the services that the screens call. */

import { generateId } from '@corvane/shared/catalog'
import { lineAmount, safeSubtract } from '@corvane/shared/money'
import { Q } from '@nozbe/watermelondb'
import { createEventStore } from '../../../bookkeeping/eventStore'
import type { CancelDocumentInput } from '../../../bookkeeping/services/cancelDocument'
import { createInventoryService } from '../../../bookkeeping/services/inventory'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import type { OrderToSettle } from '../../../bookkeeping/settlement'
import { recordsOf } from '../../../database/models'
import { fetchSkuQuantitiesFromMovements } from '../../../database/projections/stockFromMovements'
import { latest } from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import {
  resolveExclusiveLinkedReceipts,
  runLinkedReceiptCascadeVoid,
} from '../../../documents/detail/void/cascade'
import { loadSalesOrderVoidLinkedReceiptContext } from '../../../documents/detail/void/linkedReceipts'
import { billNoPrefixForOrderTable, type OrderTable, readColumn } from '../orders/keys'
import type { Shares } from './chance'
import {
  type Clerk,
  documentsInForce,
  IS_LIVE,
  inOrder,
  lineOf,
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
  [2, reopen],
  [2, takeBack],
]

export async function sell(clerk: Clerk): Promise<void> {
  // Picked before the order is put together, because both the discount and the sum paid depend on
  // the lines.
  const items = await pickLines(clerk, 'sales')
  // Nothing that its lines could share evenly.
  const discountAmount = items.length > 1 ? 0.07 : 0
  // pickPaid gives 0, 5 or the total before the discount, so the discount comes off here. For two
  // lines worth 100 together that makes 0, 4.93 or 99.93; the floor at 0 catches 0 - 0.07.
  await createSalesOrderService(createEventStore(clerk.database)).create({
    ...clerk.identity,
    billNo: await pickNewBillNo(clerk, 'sales_orders'),
    customerId: (await pickPartner(clerk, 'customer')).id,
    items,
    discountAmount,
    paidAmount: Math.max(0, safeSubtract(pickPaid(clerk, items), discountAmount)),
  })
}

/** What the goods cost goes into the catalogue. */
async function buy(clerk: Clerk): Promise<void> {
  const items = await pickLines(clerk, 'purchase')
  // A line costs at least 10, so of the three sums that pickPaid chooses from, 5 is always a part
  // payment.
  await createPurchaseOrderService(createEventStore(clerk.database)).create({
    ...clerk.identity,
    billNo: await pickNewBillNo(clerk, 'purchase_orders'),
    supplierId: (await pickPartner(clerk, 'supplier')).id,
    items,
    paidAmount: pickPaid(clerk, items),
    purchasePricingConfig: { markupRatePercent: 50, tailDigit: null },
  })
}

/** Half of them are mere returns. */
async function exchange(clerk: Clerk): Promise<void> {
  // Properties are evaluated from top to bottom, and each pick draws from the same chance.
  // Reordering them changes what a seed leads to.
  await createSalesExchangeService(createEventStore(clerk.database)).create({
    ...clerk.identity,
    billNo: await pickNewBillNo(clerk, 'sales_exchanges'),
    customerId: (await pickPartner(clerk, 'customer')).id,
    returnItems: await pickLines(clerk, 'salesExchangeReturn'),
    exchangeItems: clerk.chance.below(2) ? await pickLines(clerk, 'salesExchangeOut') : [],
  })
}

async function returnToSupplier(clerk: Clerk): Promise<void> {
  // pickLines adds new colours only for the scenes sales and purchase, so what goes back here is
  // made of skus that the catalogue already has.
  await createPurchaseReturnService(createEventStore(clerk.database)).createPurchaseReturn({
    ...clerk.identity,
    billNo: await pickNewBillNo(clerk, 'purchase_returns'),
    supplierId: (await pickPartner(clerk, 'supplier')).id,
    items: await pickLines(clerk, 'purchaseReturn'),
  })
}

async function transfer(clerk: Clerk): Promise<void> {
  const { database, identity, shopIds } = clerk
  // The target is the first shop of the business other than the clerk's own. pickLines doesn't
  // look at stock, so the transfer may ask for more than the shop holds.
  await createInventoryService(createEventStore(database)).createInventoryTransfer({
    ...identity,
    billNo: await pickNewBillNo(clerk, 'inventory_transfers'),
    targetShopId: shopIds.find((id) => id !== identity.shopId) ?? '',
    items: await pickLines(clerk, 'inventoryTransfer'),
  })
}

/** Finds a piece more than the books say, a piece less, or as many. */
async function count(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const { tenantId, shopId } = identity
  const sku = await pickSku(clerk)
  const skuId = sku.businessId
  const stock = await fetchSkuQuantitiesFromMovements(database, tenantId, shopId, [skuId])
  const bookQuantitySnapshot = stock[skuId] ?? 0
  // With 5 in the books the clerk finds 4, 5 or 6. At 0 or below one piece is always found: books
  // of -3 give a quantity of 1, while the snapshot stays -3. The quantity therefore never falls
  // below 0.
  const found = bookQuantitySnapshot > 0 ? chance.below(3) - 1 : 1
  const quantity = Math.max(0, bookQuantitySnapshot) + found
  await createInventoryService(createEventStore(database)).createInventoryCheck({
    ...identity,
    billNo: `IC-${generateId()}`,
    items: [{ ...lineOf(sku, 'inventoryCheck'), quantity, bookQuantitySnapshot }],
  })
}

/** A receipt or payment, for up to two orders of the partner or for none. */
export async function settle(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const money = createMoneyFlowService(createEventStore(database))
  // Draws of 1, 2 and 3 make a receipt and 0 a payment, so three in four are receipts. The
  // partner, the column and the table below must all follow this one choice.
  const isReceipt = chance.below(4) > 0
  const partner = await pickPartner(clerk, isReceipt ? 'customer' : 'supplier')
  const ofPartner = Q.where(`${partner.type}_id`, partner.id)
  const table = isReceipt ? 'sales_orders' : 'purchase_orders'
  const unpaid = (await documentsInForce(database, table, ofPartner)).filter(
    ({ finalAmount, paidAmount }) => finalAmount > paidAmount,
  )
  // Both draws come from the same array, so the same order can come up twice; the Set below then
  // keeps it once. If nothing is unpaid, flatMap drops both undefined picks and the money is for
  // no order.
  const orders = [chance.pick(unpaid), chance.pick(unpaid)].flatMap((order) => order ?? [])
  // The amount, 10 to 99, is drawn without regard to what the orders still lack, so it may fall
  // short of that or exceed it.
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
  // Always above 0, because settle has already filtered out orders that are fully paid.
  return { orderId, billNo, unpaidAmount: safeSubtract(finalAmount, paidAmount) }
}

async function voidMoney({ database, chance, identity }: Clerk): Promise<void> {
  const money = createMoneyFlowService(createEventStore(database))
  const isReceipt = chance.below(4) > 0
  // Only money with a manual reference type can be picked; rows with another one are left alone
  // here.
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
  const inventory = createInventoryService(store)
  const { cancel: cancelSale } = createSalesOrderService(store)
  // Sales stand here twice, so they get two of seven picks. The functions are taken off their
  // services and called bare, so they must not rely on `this`.
  const kinds: readonly (readonly [OrderTable, (input: CancelDocumentInput) => Promise<void>])[] = [
    ['sales_orders', cancelSale],
    ['sales_orders', cancelSale],
    ['purchase_orders', createPurchaseOrderService(store).cancel],
    ['sales_exchanges', createSalesExchangeService(store).cancel],
    ['purchase_returns', createPurchaseReturnService(store).cancelPurchaseReturn],
    ['inventory_transfers', inventory.cancelInventoryTransfer],
    ['inventory_checks', inventory.cancelInventoryCheck],
  ]
  const [table, cancel] = chance.pick(kinds) ?? []
  // Cancelled documents are left out, so a document that this device knows as voided isn't picked
  // again. A table without candidates ends the work.
  const document = table && chance.pick(await documentsInForce(database, table))
  if (document) await cancel?.({ ...identity, billNo: readColumn(document, 'bill_no') })
}

/** Voids a sale with the receipts that were taken for it alone, and writes another in its place. */
async function reopen(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const store = createEventStore(database)
  const sales = createSalesOrderService(store)
  const sale = chance.pick(await documentsInForce(database, 'sales_orders'))
  if (!sale) return
  const { billNo } = sale
  // The prefill data and the linked receipts are read before the cancel, so that they describe the
  // sale as it stood.
  const { order } = await sales.getPrefillData(sale.id)
  const { items } = await loadSalesOrderVoidLinkedReceiptContext({ ...identity, database, billNo })
  // Each step is awaited in turn. If the cancel is refused, its error ends the work before a
  // receipt is reversed or a new sale is written.
  await sales.cancel({ ...identity, billNo })
  await runLinkedReceiptCascadeVoid(items, resolveExclusiveLinkedReceipts(items), (receipt) =>
    createMoneyFlowService(store).reverseReceipt({ ...identity, billNo: receipt.sourceBillNo }),
  )
  const lines = await pickLines(clerk, 'sales')
  // The new sale keeps the customer and points to the old order, but its lines and payment are
  // drawn afresh.
  await sales.create({
    ...identity,
    billNo: await pickNewBillNo(clerk, 'sales_orders'),
    customerId: sale.customerId ?? '',
    originalOrderId: order.id,
    items: lines,
    paidAmount: pickPaid(clerk, lines),
  })
}

/** A piece of a sale comes back, and what was paid for it is handed out. */
async function takeBack(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const store = createEventStore(database)
  const sale = chance.pick(await documentsInForce(database, 'sales_orders'))
  if (!sale) return
  const sales = createSalesOrderService(store)
  const { order, details } = await sales.getSalesExchangePrefillData(sale.id)
  const line = chance.pick(details)
  const skus = await latest(database, 'product_skus').fetch()
  // The sale may name a sku that is no longer among the latest rows. Then, or if the sale has no
  // lines, nothing is taken back.
  const sku = skus.find(({ businessId }) => businessId === line?.skuBusinessId)
  if (!line || !sku) return
  const { unitPrice = 0 } = line
  // What is still owed is set off first. A piece at 30 with 10 unpaid hands out 20; with 50 unpaid
  // it hands out nothing.
  const refund = Math.max(0, safeSubtract(lineAmount(unitPrice, 1), order.unpaidAmount))
  // One piece comes back, at the price of the sale instead of lineOf's 20. The refund is a
  // negative payment, and `0 - refund` keeps a refund of 0 from becoming -0.
  await createSalesExchangeService(store).create({
    ...identity,
    billNo: await pickNewBillNo(clerk, 'sales_exchanges'),
    customerId: sale.customerId ?? '',
    originalOrderId: order.id,
    returnItems: [{ ...lineOf(sku, 'salesExchangeReturn'), unitPrice }],
    exchangeItems: [],
    paidAmount: 0 - refund,
  })
}

/** Devices without a network now and then give two documents one number. */
async function pickNewBillNo({ database, chance }: Clerk, table: OrderTable): Promise<string> {
  const prefix = billNoPrefixForOrderTable(table)
  const short = `${prefix}-${chance.below(8)}`
  // Looks only into this device's database, without leaving out cancelled documents. Another
  // device can still take the same short number before the two synchronise.
  const isFree = (await database.get(table).query(Q.where('bill_no', short)).fetchCount()) === 0
  // A free short number is taken one time in four. If it isn't free, `&&` skips the draw, so what
  // the database holds also affects the later draws of a seed.
  return isFree && chance.below(4) === 0 ? short : `${prefix}-${generateId()}`
}
