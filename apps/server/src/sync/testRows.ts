/** Rows as devices write them, for tests. */

import { generateId } from '@corvane/shared/catalog'
import { resolveArFlowType } from '@corvane/shared/ledger'
import {
  resolveOrderPaymentStatus,
  type SyncChanges,
  type SyncPushRequest,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'

type Fields = Readonly<Record<string, unknown>>
/**
 * Rows under the names of their tables, as pushOf takes them for created and updated rows.
 */
export type RowsByTable = Readonly<Record<string, readonly SyncRecord[]>>

/**
 * Fills in whatever a test leaves open. The shop and the permissions are settled before the rest
 * because permissionsByShop is built from both; a shop generated inside the object would not match
 * its key there. Fields come last, so a test can still give a permissionsByShop of its own.
 */
export function makeCaller(fields: Partial<Caller> = {}): Caller {
  const shopId = fields.shopId ?? generateId()
  const permissions = fields.permissions ?? ['*']
  return {
    userId: generateId(),
    tenantId: generateId(),
    shopId,
    isSuperAdmin: false,
    permissions,
    permissionsByShop: { [shopId]: permissions },
    ...fields,
  }
}

/** Somebody who is signed in. */
export function callerOf({
  id: userId,
  tenantId,
  shopId,
}: Pick<Caller, 'tenantId' | 'shopId'> & { readonly id: string }): Caller {
  // Permissions are left out, so makeCaller grants '*'.
  return makeCaller({ userId, tenantId, shopId })
}

/** The same business and shop on another device, in another pair of hands. */
export function makeColleague(caller: Caller, permissions: readonly string[] = ['*']): Caller {
  // The user's id is left out on purpose: makeCaller then generates a new one, which makes this
  // another person.
  const { tenantId, shopId } = caller
  return makeCaller({ tenantId, shopId, permissions })
}

/**
 * Turns maps by table into one request. A table named in just one of the three maps still gets all
 * three lists: pushOf({ receipts: [row] }) gives receipts one created row and empty lists for
 * updated and deleted.
 */
export function pushOf(
  created: RowsByTable,
  updated: RowsByTable = {},
  deleted: Readonly<Record<string, string[]>> = {},
): SyncPushRequest {
  // The set keeps a table once when several maps name it, as sales_orders does when a new version
  // is created and the old one updated.
  const tables = new Set([created, updated, deleted].flatMap(Object.keys))
  const changes: SyncChanges = Object.fromEntries(
    [...tables].map((table) => [
      table,
      {
        created: [...(created[table] ?? [])],
        updated: [...(updated[table] ?? [])],
        deleted: deleted[table] ?? [],
      },
    ]),
  )
  return { schemaVersion: 20, lastPulledAt: 0, changes }
}

/** A row that the device has changed in these fields. */
export function changed(row: SyncRecord, fields: Fields): SyncRecord {
  // _changed lists column names in snake case, separated by commas: { isLatest: false, paidAmount:
  // 50 } becomes 'is_latest,paid_amount'. It replaces an earlier list instead of adding to it, so
  // name everything that changed since the last push in one call.
  const columns = Object.keys(fields).map((field) =>
    field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
  )
  return { ...row, ...fields, _status: 'updated', _changed: columns.join(',') }
}

/**
 * The base for the other makers. Fields may replace the id, the tenant and createdAt, but not the
 * two sync marks, which are spread last: the row always counts as created and unsent. Use
 * changed() for an edited one.
 */
export function makeRow(caller: Caller, fields: Fields): SyncRecord {
  const { tenantId } = caller
  const unsent = { _status: 'created', _changed: '' }
  return { id: generateId(), tenantId, createdAt: 1_000, isDeleted: false, ...fields, ...unsent }
}

export function makeCustomer(caller: Caller, fields: Fields = {}): SyncRecord {
  return makeRow(caller, { name: '王芳', phone: '13800000001', tags: '[]', ...fields })
}

/**
 * The row's id names this version, while businessId is a separate value that SKUs and order lines
 * also refer to. Give both sequence and eventType in the fields for a later version.
 */
export function makeProduct(caller: Caller, fields: Fields = {}): SyncRecord {
  return makeRow(caller, {
    businessId: generateId(),
    code: 'A100',
    ...firstVersion(),
    images: '',
    status: 'active',
    specMode: 'multi',
    ...fields,
  })
}

/**
 * Names its product twice, by row id and by businessId, and takes its text from the product's
 * code: 'A100' gives 'A100__红__M'. Pass the same product again for SKUs that belong together.
 */
export function makeSku(caller: Caller, product: SyncRecord, fields: Fields = {}): SyncRecord {
  return makeRow(caller, {
    businessId: generateId(),
    productId: product.id,
    productBusinessId: product.businessId,
    sku: `${product.code}__红__M`,
    ...firstVersion(),
    ...fields,
  })
}

/**
 * Call it once for each row: the eventId is generated here, so a result that is spread into two
 * rows gives both the same event.
 */
function firstVersion(): Fields {
  return { sequence: 1, eventType: 'created', isLatest: true, eventId: generateId() }
}

/**
 * What a test may fix about a sale; makeSale chooses the rest. Here paid is the part of total that
 * is taken at once, not an amount on top of it.
 */
interface Sale {
  readonly billNo?: string
  readonly total?: number
  readonly paid?: number
  readonly customerId?: string
  readonly skuBusinessId?: string
  readonly productBusinessId?: string
  readonly at?: number
}

/** A sale of two pieces, with everything that is written together with it. */
export function makeSale(caller: Caller, sale: Sale = {}): RowsByTable {
  // The customer is chosen once here because the header, the flows and the receipt must all name
  // the same one.
  const { billNo = 'SO1', total = 200, paid = 0, customerId = generateId(), at = 2_000 } = sale
  const header = makeRow(caller, {
    shopId: caller.shopId,
    billNo,
    ...firstVersion(),
    customerId,
    billDate: at,
    status: resolveOrderPaymentStatus(total, paid),
    totalAmount: total,
    totalQuantity: 2,
    finalAmount: total,
    paidAmount: paid,
    operatedBy: caller.userId,
    createdBy: caller.userId,
  })
  // The line and the stock movement share this SKU. Give one to sell a SKU that a test has already
  // stored.
  const { skuBusinessId = generateId(), productBusinessId = generateId() } = sale
  // The price follows from the total: 200 for two pieces makes a unitPrice of 100. The product
  // code and the SKU's text are fixed and don't follow the ids given in the sale.
  const line = makeRow(caller, {
    shopId: caller.shopId,
    orderId: header.id,
    billNo,
    lineBusinessId: generateId(),
    ...firstVersion(),
    skuBusinessId,
    productBusinessId,
    productCode: 'A100',
    sku: 'A100__红__M',
    colorName: '红',
    sizeName: 'M',
    quantity: 2,
    unitPrice: total / 2,
    amount: total,
    finalAmount: total,
    sortOrder: 1,
  })
  // The flows add up to what is still owed. A total of 200 with 50 paid gives flows of 200 and -50
  // and a receipt of 50. With nothing paid the second amount is -0, which equals 0, so the filter
  // drops it and there is no receipt either.
  return {
    sales_orders: [header],
    sales_order_details: [line],
    stock_movements: [
      makeMovement(caller, billNo, { skuBusinessId, quantity: -2, occurredAt: at }),
    ],
    partner_ar_flows: [total, -paid]
      .filter((amount) => amount !== 0)
      .map((amount) =>
        makeFlow(caller, customerId, { amount, referenceNo: billNo, occurredAt: at }),
      ),
    receipts:
      paid === 0 ? [] : [makeReceipt(caller, customerId, billNo, paid, { receiptDate: at })],
  }
}

/** A stocktake that finds none of the three pieces of a product. */
export function makeCheck(caller: Caller, product: SyncRecord, remark: string): RowsByTable {
  const billNo = 'IC1'
  // Header and line both take these fields, including one generated eventId, which is why the line
  // sets its own afterwards.
  const shared = { shopId: caller.shopId, billNo, remark, ...firstVersion() }
  const header = makeRow(caller, {
    ...shared,
    checkDate: 2_000,
    status: 'confirmed',
    diffQuantity: -3,
    operatedBy: caller.userId,
  })
  const skuBusinessId = generateId()
  // Three pieces on the books and none found: the header's diffQuantity and the movement below
  // both say -3, and have to change together with these two quantities.
  const line = makeRow(caller, {
    ...shared,
    eventId: generateId(),
    checkId: header.id,
    lineBusinessId: generateId(),
    skuBusinessId,
    productBusinessId: product.businessId,
    productCode: product.code,
    sku: `${product.code}__红__M`,
    colorName: '红',
    sizeName: 'M',
    bookQuantity: 3,
    actualQuantity: 0,
  })
  // Replaces the type and referenceType that makeMovement would otherwise set for a sale.
  const counted = { type: 'check_loss', referenceType: 'inventory_check' }
  return {
    inventory_checks: [header],
    inventory_check_details: [line],
    stock_movements: [makeMovement(caller, billNo, { ...counted, skuBusinessId, quantity: -3 })],
  }
}

/** Of so many SKUs. */
export function makeLargeCheck(caller: Caller, count: number): RowsByTable {
  const check = makeCheck(caller, makeProduct(caller), '')
  // Drawn once for both tables, so that the line and the movement at the same position name the
  // same SKU.
  const skus = Array.from({ length: count }, () => generateId())
  // Copies the first row once for each SKU. Every copy gets a new id; names lists the further
  // fields that must differ between copies. Movements need none, as they carry no event or line
  // id.
  const repeat = ([row]: readonly SyncRecord[] = [], names: readonly string[] = []) =>
    skus.map((skuBusinessId) => ({
      ...row,
      ...Object.fromEntries(names.map((name) => [name, generateId()])),
      skuBusinessId,
      id: generateId(),
    }))
  return {
    ...check,
    inventory_check_details: repeat(check.inventory_check_details, ['eventId', 'lineBusinessId']),
    stock_movements: repeat(check.stock_movements),
  }
}

/**
 * Defaults to a sale's movement. The SKU and the quantity have no default and must come in the
 * fields; a negative quantity takes goods out.
 */
export function makeMovement(caller: Caller, billNo: string, fields: Fields): SyncRecord {
  return makeRow(caller, {
    shopId: caller.shopId,
    type: 'sale',
    referenceType: 'sales',
    referenceNo: billNo,
    operatedBy: caller.userId,
    occurredAt: 2_000,
    operatedAt: 2_000,
    ...fields,
  })
}

/**
 * The amount must come in the fields, because the flowType is resolved from it. A positive amount
 * raises what the customer owes and a negative one lowers it.
 */
export function makeFlow(caller: Caller, partnerId: string, fields: Fields): SyncRecord {
  return makeRow(caller, {
    shopId: caller.shopId,
    partnerType: 'customer',
    partnerId,
    flowType: resolveArFlowType('customer', Number(fields.amount)),
    referenceType: 'sales',
    operatedBy: caller.userId,
    occurredAt: 2_000,
    operatedAt: 2_000,
    ...fields,
  })
}

/** The money taken with a document, or later under a number of its own. */
export function makeReceipt(
  caller: Caller,
  customerId: string,
  sourceNo: string,
  amount: number,
  fields: Fields = {},
): SyncRecord {
  // The source number decides the reference: 'SO1' gives 'RCT-SO1' with type 'sales', 'REC1' gives
  // 'RCT-REC1' with type 'manual_receipt'.
  return makeRow(caller, {
    shopId: caller.shopId,
    billNo: `RCT-${sourceNo}`,
    customerId,
    receiptDate: 2_000,
    amount,
    paymentMethod: 'cash',
    referenceType: sourceNo.startsWith('SO') ? 'sales' : 'manual_receipt',
    referenceNo: sourceNo,
    createdBy: caller.userId,
    ...fields,
  })
}

/** The next version of a document, and the one before it as the writing device leaves it. */
export function nextVersion(caller: Caller, head: SyncRecord, fields: Fields) {
  // Sequence 1 becomes 2, and prevEventId points at the head's eventId to chain the versions. The
  // head's sync marks are copied too, so pass a head as makeRow left it, not one from changed().
  // Send next among the created rows and retired among the updated ones.
  const next: SyncRecord = {
    ...head,
    id: generateId(),
    sequence: Number(head.sequence) + 1,
    eventType: 'modified',
    eventId: generateId(),
    prevEventId: head.eventId,
    operatedBy: caller.userId,
    ...fields,
  }
  return { next, retired: changed(head, { isLatest: false }) }
}

/** Which part of a receipt was counted towards that version of a sale. */
export function makeShare(caller: Caller, version: SyncRecord, fields: Fields = {}): SyncRecord {
  // Bound to one version by its sequence and eventId, so make a new share for each version. The
  // amount defaults to all that the version has paid; give another if several receipts paid it.
  return makeRow(caller, {
    shopId: caller.shopId,
    direction: 'receipt',
    sourceBillNo: 'REC1',
    orderTable: 'sales_orders',
    orderBillNo: version.billNo,
    orderSequence: version.sequence,
    orderEventId: version.eventId,
    action: 'allocate',
    amount: version.paidAmount,
    origin: 'client',
    operatedBy: caller.userId,
    occurredAt: 2_000,
    ...fields,
  })
}

/** A receipt for a sale of which nothing was paid yet. */
export function payLater(
  caller: Caller,
  head: SyncRecord,
  paidAmount: number,
  fields: Fields = {},
) {
  // Since nothing was paid before, paidAmount is both the receipt's amount and the new version's
  // whole paid sum.
  const status = resolveOrderPaymentStatus(Number(head.finalAmount), paidAmount)
  const { next, retired } = nextVersion(caller, head, { paidAmount, status, ...fields })
  const customerId = String(head.customerId)
  // The number 'REC1' makes it 'RCT-REC1' of type 'manual_receipt'; referenceNo is then set to the
  // sale's number, which links the two.
  const receipt = makeReceipt(caller, customerId, 'REC1', paidAmount, { referenceNo: head.billNo })
  const owedLess = { amount: -paidAmount, referenceType: 'manual_receipt', referenceNo: 'REC1' }
  // The share is made from next, not from head, whose paidAmount and eventId belong to the version
  // before the payment.
  const created = {
    sales_orders: [next],
    receipts: [receipt],
    partner_ar_flows: [makeFlow(caller, customerId, owedLess)],
    settlement_allocations: [makeShare(caller, next)],
  }
  // Both parts fit pushOf as its first two arguments.
  return { created, updated: { sales_orders: [retired] } }
}

/** Voids a sale: its goods and its debt go back. */
export function cancelSale(caller: Caller, sale: RowsByTable): SyncPushRequest {
  const [head] = sale.sales_orders ?? []
  const [movement] = sale.stock_movements ?? []
  const { partner_ar_flows: flows = [] } = sale
  // Only the first header and the first movement are used, and both are needed. Missing flows are
  // fine: there is then no debt to reverse.
  if (!head || !movement) throw new Error('No sale to cancel')
  const { next, retired } = nextVersion(caller, head, {
    eventType: 'cancelled',
    status: 'cancelled',
    cancelledAt: 3_000,
    cancelledBy: caller.userId,
  })
  // Spread after the copied row to replace its reference type. The referenceNo stays, so the
  // reversal still names the sale.
  const reversed = {
    referenceType: 'sales_cancellation',
    operatedBy: caller.userId,
  }
  // Reversals are new rows beside the old ones. The quantity of 2 offsets the -2 of makeSale, and
  // flows of 200 and -50 get -200 and 50, which brings the debt to zero.
  return pushOf(
    {
      sales_orders: [next],
      stock_movements: [
        { ...movement, ...reversed, id: generateId(), type: 'sale_return', quantity: 2 },
      ],
      partner_ar_flows: flows.map((flow) => ({
        ...flow,
        ...reversed,
        id: generateId(),
        amount: -Number(flow.amount),
      })),
    },
    { sales_orders: [retired] },
  )
}
