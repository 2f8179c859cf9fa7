/** Sells what is in the cart. */

import {
  buildReceiptBillNo,
  getStillOwed,
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { assertSalesOrderForPersistence, ValidationError } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { CartItem } from '../../cart/line'
import {
  buildPrefillItems,
  projectDocumentDetailForCopy,
  type SnapshotPrefillItem,
} from '../../cart/prefill'
import { prepareSoldOrder, prepareUnpark, readParkedOrder } from '../../cart/salesDraft/parkedOrder'
import { recordsOf } from '../../database/models'
import { fetchFields } from '../../database/queries/fields'
import { findOptionalById, historyByBillNo } from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import { readGoodsBack } from '../../queries/documents/goodsBack'
import { queryPartnerAccountBalance } from '../../queries/partners/balances'
import {
  isOfflineSalesOnlyPolicyActive,
  OFFLINE_NEW_SKU_ERROR,
} from '../../services/offline/offlinePolicy'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { salesOrderEvents } from '../events'
import { assertNothingReturned, readReturnedGoods } from '../exchangesOfSale'
import { withPresentNames } from '../materialise/presentNames'
import { analyseSubmitLines, prepareGoods, type SubmitLines } from '../materialise/submitLines'
import { newProductsSold, withStoredProductCode } from '../newProducts'
import {
  assertOfflineSalesAttributeInputsAllowed,
  assertOfflineSalesSkuInputsAllowed,
} from '../offlineSalesChecks'
import { readVoidedVersion } from '../reopening'
import { prepareSale, type Sale } from '../rows/sale'
import type { MaterializedItem } from '../submitLine'
import { type CancelDocumentInput, cancelDocument } from './cancelDocument'
import { readDocument, readLines } from './prefill'
import { atPricesPaid } from './pricesPaid'
import {
  authorOf,
  type DocumentInput,
  readPartner,
  type WrittenDocument,
  writeDocument,
} from './writeDocument'

/**
 * `customer` and `lines` are left out because `sell` works them out itself, from `customerId` and
 * `items`.
 */
export interface SalesOrderInput extends DocumentInput, Omit<Sale, 'customer' | 'lines'> {
  readonly customerId: string
  readonly customerName?: string | undefined
  readonly items: readonly CartItem[]
  /** What the sale was parked as. It goes with the sale, so that nobody sells it again. */
  readonly parkedOrderId?: string | undefined
}

export interface SalesOrderService {
  create(input: SalesOrderInput): Promise<WrittenDocument>
  cancel(input: CancelDocumentInput): Promise<void>
  getPrefillData(orderId: string): Promise<{
    readonly order: SoldOrder
    readonly items: readonly SnapshotPrefillItem[]
  }>
  /** What the customer may bring back, at what was paid for it: all lines, or those chosen. */
  getSalesExchangePrefillData(
    orderId: string,
    options?: { readonly selectedDetailIds?: readonly string[] | undefined },
  ): Promise<{
    readonly order: ReturnedSale
    readonly details: readonly ReturnType<typeof projectDocumentDetailForCopy>[]
  }>
}

export interface SoldOrder {
  /** Of its first version, by which others name the sale: later ones may give way to those of another device. */
  readonly id: string
  readonly billNo: string
  readonly customerId: string | null
  readonly customerName: string | null
  readonly customerPhone: string | null
  readonly remark: string | null
  readonly discountAmount: number
  /** Missing when nothing was paid with the sale itself. */
  readonly paymentMethod: PaymentMethod | undefined
}

export interface ReturnedSale extends SoldOrder {
  /**
   * The lower of what the sale lacks and what the customer's account owes, and not below 0.
   */
  readonly unpaidAmount: number
  /** Of what is still owed: a customer who was deleted won't pay it any more. */
  readonly lostAmount: number
}

export function createSalesOrderService(store: EventStore): SalesOrderService {
  const { database } = store
  return {
    create: (input) => sell(store, input),
    // The check for returned goods is handed over as a function, so that it is `cancelDocument`
    // that runs it as part of voiding.
    cancel: (input) =>
      cancelDocument(store, salesOrderEvents, input, () => assertNothingReturned(database, input)),
    async getPrefillData(orderId) {
      const { order, lines } = await readSoldOrder(database, orderId)
      return { order, items: buildPrefillItems(lines) }
    },
    async getSalesExchangePrefillData(orderId, { selectedDetailIds = [] } = {}) {
      const { order, lines, head, isCustomerGone } = await readSoldOrder(database, orderId)
      const { tenantId, billNo, finalAmount } = head
      const unpaidAmount = await readStillOwed(database, head)
      // A debt counts as worth its full amount as long as there is a customer to pay it. With a
      // total of 130 and nothing paid, the goods are worth 130; once the customer is gone, 130 is
      // lost and they are worth 0.
      const lostAmount = isCustomerGone ? unpaidAmount : 0
      const paidAmount = safeSubtract(finalAmount, lostAmount)
      const returned = await readReturnedGoods(database, head)
      // All lines are priced before any is chosen, because the amount paid is spread over the
      // whole sale. Pricing just the chosen ones would load all the money onto them.
      const details = atPricesPaid(
        { tenantId, billNo, paidAmount, returned },
        lines.map(projectDocumentDetailForCopy),
      )
      const chosen = details.filter(({ id }) => selectedDetailIds.includes(String(id)))
      // An empty choice means all lines, whereas ids that match no line give an empty list.
      return {
        order: { ...order, unpaidAmount, lostAmount },
        details: selectedDetailIds.length > 0 ? chosen : details,
      }
    },
  }
}

/** Money received for no sale in particular may have paid for it, too. */
async function readStillOwed(database: Database, sale: RecordOf<'sales_orders'>): Promise<number> {
  const { tenantId, shopId, billNo, customerId } = sale
  const account = { tenantId, shopId, partnerId: customerId ?? '' }
  const [goodsBack, balance] = await Promise.all([
    readGoodsBack(database, 'sales_orders', tenantId, [billNo]),
    queryPartnerAccountBalance(database, { ...account, partnerType: 'customer' }),
  ])
  const owed = getStillOwed(sale, goodsBack.get(billNo))
  // Takes the lower of the two: if the sale lacks 20 but the account owes 5, the other 15 was
  // settled elsewhere. An account in the customer's favour, say -30, gives 0.
  return Math.max(0, Math.min(owed, balance))
}

/**
 * Whatever can be refused from the cart, the rights and the offline rules is refused before the
 * writer is started. Inside it, everything is read and checked first, and the prepared rows are
 * handed over only at the end, so an error on the way leaves nothing to write.
 */
async function sell(store: EventStore, given: SalesOrderInput): Promise<WrittenDocument> {
  const { database } = store
  // From here on `input` is used and not `given`, so that checks, goods and sale all go by the
  // same names.
  const input = { ...given, items: await withPresentNames(database, given.tenantId, given.items) }
  const { tenantId, items, customerId: id, customerName: name } = input
  assertCanWriteSyncTable(input.permissions, { table: 'sales_orders', label: '销售开单' })
  const submitted = analyseSubmitLines('sales', items.map(withStoredProductCode))
  await assertSellableOffline(database, tenantId, submitted)
  const products = newProductsSold(input)
  return writeDocument(store, input, async (entry) => {
    // Takes the place of the id that was given, both in the sale and in the choice of what happens
    // to the parked order.
    const originalOrderId = await readVoidedVersion(database, 'sales_orders', input.originalOrderId)
    const parked = await readParkedOrder(database, input.parkedOrderId)
    const customer = await readPartner(store, 'sales_orders', tenantId, { id, name })
    const goods = await prepareGoods(database, authorOf(input), [submitted], products)
    const lines = goods.linesOf(submitted)
    // Checks the lines as they will be stored, which is possible only after `prepareGoods` has
    // settled their SKUs.
    assertSalesOrderForPersistence({ ...input, items: withDrafts(lines, submitted) })
    const sale = prepareSale(store, entry, { ...input, originalOrderId, customer, lines })
    const sold = parked.map((order) =>
      // In place of a voided sale only one can stand, and there is no other to tell of.
      originalOrderId
        ? prepareUnpark(order, input.operatedBy)
        : prepareSoldOrder(order, input.operatedBy, entry.billNo),
    )
    // The sale comes first because `writeDocument` returns the id of the first row as that of the
    // document.
    return [...sale, ...goods.ops, ...sold]
  })
}

/** The drafts of new products are checked with the lines that they have become. */
function withDrafts(
  lines: readonly MaterializedItem[],
  { lines: cartLines }: SubmitLines,
): readonly object[] {
  // Keyed by the id of the cart line, which a line keeps when it is turned into one to store. A
  // line whose id isn't found here passes unchanged.
  const drafts = new Map(
    cartLines.map(({ id, isNewProductDraft, salesNewProductDraft }) => [
      id,
      { isNewProductDraft, salesNewProductDraft },
    ]),
  )
  return lines.map((line) => ({ ...line, ...drafts.get(line.id) }))
}

/** Nothing may be created on the way. */
async function assertSellableOffline(
  database: Database,
  tenantId: string,
  { lines, requirements }: SubmitLines,
): Promise<void> {
  if (!(await isOfflineSalesOnlyPolicyActive())) return
  // Checked apart from the specs below and before any of them is looked up: a new product can't be
  // in the stock at all.
  if (lines.some((line) => line.isNewProductDraft)) throw new ValidationError(OFFLINE_NEW_SKU_ERROR)
  // Only lines broken down by colour and size name a spec to look up. The product id is added to
  // each entry because the specs of all lines end up in one list.
  const specs = requirements.flatMap((requirement) => {
    if (requirement.type !== 'breakdown') return []
    const { productBusinessId, entries } = requirement
    return entries.map((entry) => ({ ...entry, productBusinessId }))
  })
  // Colours and sizes go first, so that an unknown colour is reported as such. The other way round
  // it would appear as a missing SKU, which is only the consequence.
  await assertOfflineSalesAttributeInputsAllowed(database, tenantId, specs)
  await assertOfflineSalesSkuInputsAllowed(database, tenantId, specs)
}

/**
 * Shared by both kinds of prefill. `head` is the row with the figures to reckon with, while
 * `order` is what the caller gets to see.
 */
async function readSoldOrder(database: Database, orderId: string) {
  const head = await readDocument(database, 'sales_orders', orderId)
  // Relies on the history beginning with the oldest version. Should it be empty, the id of `head`
  // is used.
  const [first = head] = await fetchFields(historyByBillNo(database, 'sales_orders', head), ['id'])
  const lines = await readLines(database, 'sales_order_details', head)
  const customer = await findOptionalById(recordsOf(database, 'customers'), head.customerId ?? '')
  // Money paid with the sale has a receipt whose number is derived from that of the sale, so it
  // can be found without a link. A deleted receipt no longer counts.
  const [receipt] = await recordsOf(database, 'receipts')
    .query(
      Q.where('tenant_id', head.tenantId),
      Q.where('bill_no', buildReceiptBillNo(head.billNo)),
      Q.where('is_deleted', false),
    )
    .fetch()
  // Name and remark are those noted on the sale, but the phone number is the customer's present
  // one. A payment method that the picker doesn't offer is left out like a missing one.
  const order: SoldOrder = {
    id: first.id,
    billNo: head.billNo,
    customerId: head.customerId,
    customerName: head.customerName,
    customerPhone: customer?.phone ?? null,
    remark: head.remark,
    discountAmount: head.discountAmount,
    paymentMethod: PAYMENT_METHOD_PICKER_VALUES.find((known) => known === receipt?.paymentMethod),
  }
  // A customer who can't be found counts as gone, just like one flagged as deleted.
  return { order, lines, head, isCustomerGone: !customer || customer.isDeleted }
}
