/** The rows of one partner's account, read without making records. */

import {
  buildPartnerArBalanceCentsSql,
  type LedgerRow,
  type PartnerType,
  projectEffectiveRows,
} from '@corvane/shared/ledger'
import { asCents, centsToYuan } from '@corvane/shared/money'
import { getReversedFlowVoidedRule } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { fetchSqlRows, readRowNumber } from '../../database/projections/projectionRows'
import { fetchFields } from '../../database/queries/fields'
import {
  fetchCancelledCustomerLinkedBillNos,
  fetchCancelledSupplierLinkedBillNos,
} from '../../queries/partners/partnerDocuments'
import type { DateRange } from '../../ui/calendar/datePresets'

/** What one partner and one shop have with each other. */
export interface PartnerAccount {
  readonly tenantId: string
  readonly shopId: string
  readonly partnerType: PartnerType
  readonly partnerId: string
}

export interface PartnerVoids {
  readonly cancelledBillNos: ReadonlySet<string>
  /** The rows that nothing has undone. */
  readonly keepInForce: <Row extends LedgerRow>(
    table: string,
    rows: readonly Row[],
  ) => readonly Row[]
}

/** What a partner has had voided is little; looking for what undid each row would be a read for each of them. */
export async function readPartnerVoids(
  database: Database,
  account: PartnerAccount,
): Promise<PartnerVoids> {
  const { tenantId, shopId, partnerType, partnerId } = account
  const isCustomer = partnerType === 'customer'
  // A customer has no payments here and a supplier no receipts, so the other side stays an empty
  // list without a read.
  const [cancelledBillNos, receipts, payments] = await Promise.all([
    isCustomer
      ? fetchCancelledCustomerLinkedBillNos(database, { tenantId, shopId, customerId: partnerId })
      : fetchCancelledSupplierLinkedBillNos(database, { tenantId, shopId, supplierId: partnerId }),
    isCustomer ? readReceipts(database, account, isReversal('receipts')) : [],
    isCustomer ? [] : readPayments(database, account, isReversal('payments')),
  ])
  const cancelled = [...cancelledBillNos].map((billNo) => ({
    tenantId,
    billNo,
    status: 'cancelled',
  }))
  // The same cancelled rows stand under all four document tables, because the numbers come as one
  // set that does not say which table each belongs to.
  const rowsByTable = {
    sales_orders: cancelled,
    sales_exchanges: cancelled,
    purchase_orders: cancelled,
    purchase_returns: cancelled,
    receipts,
    payments,
  }
  return {
    cancelledBillNos,
    // Uses the rows read above for every call, so flows, receipts and payments can be checked one
    // after another without going back to the database.
    keepInForce: (table, rows) => projectEffectiveRows({ table, rows, validity: { rowsByTable } }),
  }
}

/**
 * There is a start but no end: the statement takes these flows away from the total of all time to
 * find the opening balance, and that works only if later flows are among them. Voided flows are
 * still included; the caller filters them with keepInForce.
 */
export function readFlowsSince(
  database: Database,
  table: 'partner_ar_flows' | 'partner_wallet_flows',
  account: PartnerAccount,
  start: Date,
) {
  const isSince = Q.where('occurred_at', Q.gte(start.getTime()))
  return fetchFields(recordsOf(database, table).query(...ownFlows(account), isSince), FLOW)
}

/** The sum of all flows: what a void undid and the void itself come to nothing. Added up by SQLite, as for lists. */
export async function readArTotal(database: Database, account: PartnerAccount): Promise<number> {
  const { partnerId, tenantId, shopId, partnerType } = account
  // The values are bound by position and must keep the order of the question marks. If no row
  // comes back, an empty object takes its place.
  const [sum = {}] = await fetchSqlRows(
    database,
    `SELECT ${buildPartnerArBalanceCentsSql('amount')} AS cents FROM partner_ar_flows
     WHERE partner_id = ? AND tenant_id = ? AND shop_id = ? AND partner_type = ? AND is_deleted = 0`,
    [partnerId, tenantId, shopId, partnerType],
  )
  return centsToYuan(asCents(readRowNumber(sum, 'cents')))
}

/**
 * The extra clauses narrow the read, to a time for the statement or to reversals for the voids.
 * Rows come as stored, so voided receipts are among them until keepInForce has run.
 */
export function readReceipts(database: Database, account: PartnerAccount, ...which: Q.Clause[]) {
  const isOwn = Q.where('customer_id', account.partnerId)
  const receipts = recordsOf(database, 'receipts').query(...inShop(account), isOwn, ...which)
  return fetchFields(receipts, [...MONEY, 'receiptDate'])
}

/**
 * The supplier's counterpart of readReceipts, with the same rules; only the partner column and the
 * date field differ.
 */
export function readPayments(database: Database, account: PartnerAccount, ...which: Q.Clause[]) {
  const isOwn = Q.where('supplier_id', account.partnerId)
  const payments = recordsOf(database, 'payments').query(...inShop(account), isOwn, ...which)
  return fetchFields(payments, [...MONEY, 'paymentDate'])
}

/**
 * One order can give two rows, its first and its latest version, or a single one if it was never
 * changed. Callers must not count rows as orders.
 */
export function readSalesOfCustomer(
  database: Database,
  account: PartnerAccount,
  period: DateRange,
) {
  const isOwn = Q.where('customer_id', account.partnerId)
  const orders = recordsOf(database, 'sales_orders').query(isOwn, ...versions(account, period))
  return fetchFields(orders, [...HEADER, 'finalAmount', 'paidAmount', 'customerName'])
}

/**
 * Besides the net amount it reads the totals of both directions, since goods brought back and
 * goods handed out are separate movements on the account.
 */
export function readSalesExchanges(database: Database, account: PartnerAccount, period: DateRange) {
  const isOwn = Q.where('customer_id', account.partnerId)
  const exchanges = recordsOf(database, 'sales_exchanges').query(
    isOwn,
    ...versions(account, period),
  )
  return fetchFields(exchanges, [
    ...HEADER,
    'netAmount',
    'paidAmount',
    'customerName',
    'returnTotalAmount',
    'outTotalAmount',
  ])
}

export function readPurchasesOfSupplier(
  database: Database,
  account: PartnerAccount,
  period: DateRange,
) {
  const isOwn = Q.where('supplier_id', account.partnerId)
  const orders = recordsOf(database, 'purchase_orders').query(isOwn, ...versions(account, period))
  return fetchFields(orders, [...HEADER, 'finalAmount', 'paidAmount', 'supplierName'])
}

/**
 * Unlike the other documents, a purchase return is read without a paid amount.
 */
export function readPurchaseReturns(
  database: Database,
  account: PartnerAccount,
  period: DateRange,
) {
  const isOwn = Q.where('supplier_id', account.partnerId)
  const returns = recordsOf(database, 'purchase_returns').query(isOwn, ...versions(account, period))
  return fetchFields(returns, [...HEADER, 'totalAmount', 'supplierName'])
}

/**
 * Both ends belong to the range, and dates are compared as milliseconds. An end date must
 * therefore be the last moment of its day, or the rest of that day is lost.
 */
export function isWithin(column: string, { startDate, endDate }: DateRange): Q.Clause {
  return Q.where(column, Q.between(startDate.getTime(), endDate.getTime()))
}

/**
 * The constant lists below keep their names as literal types, so a misspelt field can be caught
 * when the code is compiled.
 */
const FLOW = [
  'id',
  'tenantId',
  'partnerType',
  'partnerId',
  'amount',
  'flowType',
  'referenceType',
  'referenceNo',
  'remark',
  'occurredAt',
  'createdAt',
] as const

const MONEY = [
  'id',
  'tenantId',
  'billNo',
  'amount',
  'referenceType',
  'referenceNo',
  'remark',
] as const

const HEADER = [
  'billNo',
  'billDate',
  'eventType',
  'sequence',
  'isLatest',
  'status',
  'cancelledAt',
  'totalQuantity',
  'remark',
  'createdBy',
] as const

/**
 * Every read through WatermelonDB in this module starts from these clauses; the SQL of readArTotal
 * repeats them by hand, so a change here must be made there too.
 */
function inShop({ tenantId, shopId }: PartnerAccount): readonly Q.Where[] {
  return [Q.where('tenant_id', tenantId), Q.where('shop_id', shopId), Q.where('is_deleted', false)]
}

/**
 * Customers and suppliers share the flow tables, so the id is matched together with the partner
 * type.
 */
function ownFlows(account: PartnerAccount): readonly Q.Where[] {
  return [
    ...inShop(account),
    Q.where('partner_id', account.partnerId),
    Q.where('partner_type', account.partnerType),
  ]
}

/** Of each document the first version, which says what it was, and the latest. */
function versions(account: PartnerAccount, period: DateRange): readonly Q.Clause[] {
  // Of versions 1 (created), 2 and 3 (latest), this keeps 1 and 3. Asking for the latest alone
  // would lose what the document first said.
  const isEnd = Q.or(Q.where('event_type', 'created'), Q.where('is_latest', true))
  return [...inShop(account), isWithin('bill_date', period), isEnd]
}

/**
 * Reversals are known by the start of their number; the % lets anything follow the prefix.
 */
function isReversal(table: 'receipts' | 'payments'): Q.Clause {
  return Q.where('bill_no', Q.like(`${getReversedFlowVoidedRule(table)?.reversePrefix}%`))
}
