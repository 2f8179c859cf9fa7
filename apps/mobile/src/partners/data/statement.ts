/** The account of one customer or supplier over a time: what was owed before and after, and what happened between. */

import {
  buildPartnerStatementItems,
  calculateBalanceFromFlows,
  calculatePartnerPeriod,
  indexSettlementAllocationsBySource,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  type PartnerStatementItem,
  REFERENCE_TYPES,
  type StatementBalances,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { readExchangePieceCounts } from '../../queries/documents/exchangePieces'
import { readOpenAmounts } from '../../queries/documents/openAmounts'
import { BusinessReadContext } from '../../queries/readContext'
import { loadOrderSettlementBreakdowns } from '../../services/sync/settlement/ledger'
import type { SettledOrderTable } from '../../services/sync/settlement/settledOrders'
import type { DateRange } from '../../ui/calendar/datePresets'
import {
  isWithin,
  type PartnerAccount,
  type PartnerVoids,
  readArTotal,
  readFlowsSince,
  readPartnerVoids,
  readPayments,
  readPurchaseReturns,
  readPurchasesOfSupplier,
  readReceipts,
  readSalesExchanges,
  readSalesOfCustomer,
} from './partnerRows'

export interface PartnerStatementRequest extends PartnerAccount {
  readonly range: DateRange
}

export interface PartnerStatement {
  /** A range up to today closes at the balance that lists show of the partner. */
  readonly period: StatementBalances
  /** Newest first. */
  readonly items: readonly PartnerStatementItem[]
  /** Who sold: the user by the number of each sale and exchange. */
  readonly soldBy: ReadonlyMap<string, string>
}

/** All of it from one state of the database. Who is reading already hands on the read. */
export function readPartnerStatement(
  database: Database,
  { range, ...account }: PartnerStatementRequest,
  reads = new BusinessReadContext(database),
): Promise<PartnerStatement> {
  return reads.withConsistentRead(async () => {
    const { partnerType } = account
    // Must come before the other reads, as the events need to know the voids to drop undone
    // receipts or payments.
    const voids = await readPartnerVoids(database, account)
    const readEvents = partnerType === 'customer' ? readCustomerEvents : readSupplierEvents
    const [start, end] = [range.startDate, range.endDate]
    // The total covers all time, while the flows begin at the start of the range and run past its
    // end. The difference between them is what came earlier.
    const [total, storedArFlows, storedWalletFlows, events] = await Promise.all([
      readArTotal(database, account),
      readFlowsSince(database, 'partner_ar_flows', account, start),
      readFlowsSince(database, 'partner_wallet_flows', account, start),
      readEvents(database, account, range, voids),
    ])
    // A void and what it undid cancel out in the total, so both must be missing here too. For a
    // sale of 100 from yesterday that was cancelled today the total is 0; were the -100 left in,
    // the opening balance would be 0 - (-100) = 100.
    const arFlows = voids.keepInForce('partner_ar_flows', storedArFlows)
    const walletFlows = voids.keepInForce('partner_wallet_flows', storedWalletFlows)
    // Sales without a name share one customer, who has too many flows to read them all.
    const earlier = {
      amount: safeSubtract(total, calculateBalanceFromFlows(arFlows)),
      occurredAt: start.getTime() - 1,
    }
    // All earlier flows are replaced by a single one, a millisecond before the start. If the total
    // is 300.1 and the flows since then come to 300, it carries 0.1, which becomes the opening
    // balance.
    const period = calculatePartnerPeriod([earlier, ...arFlows], partnerType, { start, end })
    // What is open on each document depends on the debt at the end of the range, so the period has
    // to be worked out first.
    const owed = new Map([[account.partnerId, period.closingBalance]])
    const openAmounts = await readOpenAmounts(database, account, events.billNos, { owed, end })
    // Flows after the end were needed to work back to the opening balance, but they are not events
    // of this range. Both ends count as inside.
    const isInRange = ({ occurredAt }: { readonly occurredAt: number }) =>
      occurredAt >= start.getTime() && occurredAt <= end.getTime()
    return {
      period,
      items: buildPartnerStatementItems({
        ...events,
        partnerType,
        openAmounts,
        arFlows: arFlows.filter(isInRange),
        walletFlows: walletFlows.filter(isInRange),
        cancelledLinkedBillNos: voids.cancelledBillNos,
      }),
      soldBy: events.soldBy,
    }
  })
}

/** In the account the sales of others stay, or it would not add up; nobody reads them from there. */
export function seenItems(
  statement: PartnerStatement,
  soldBy: string | undefined,
): readonly PartnerStatementItem[] {
  return statement.items.filter((item) => isSeen(item, statement, soldBy))
}

/**
 * Only items whose number is in soldBy can be hidden. With a seller given, another user's sale
 * goes, while receipts and deposits stay because they have no entry; without a seller or a
 * statement everything is seen.
 */
export function isSeen(
  { eventNo }: PartnerStatementItem,
  statement: PartnerStatement | undefined,
  soldBy: string | undefined,
): boolean {
  const seller = statement?.soldBy.get(eventNo)
  return soldBy === undefined || seller === undefined || seller === soldBy
}

async function readCustomerEvents(
  database: Database,
  account: PartnerAccount,
  range: DateRange,
  { keepInForce }: PartnerVoids,
) {
  // The documents are read first because the second round of reads below needs their numbers.
  const [salesOrders, salesExchanges, storedReceipts] = await Promise.all([
    readSalesOfCustomer(database, account, range),
    readSalesExchanges(database, account, range),
    readReceipts(database, account, isWithin('receipt_date', range)),
  ])
  // Undone receipts go first, then deposits, which would otherwise appear twice: here and as
  // wallet flows.
  const receipts = keepInForce('receipts', storedReceipts).filter(isNoDeposit)
  // Allocations are looked up by the normalized number of the receipt, not by the number as
  // stored.
  const sources = receipts.map(({ billNo }) => normalizeReceiptSourceBillNo(billNo))
  const exchangeBillNos = salesExchanges.map(({ billNo }) => billNo)
  const [settlements, exchangePieces] = await Promise.all([
    readSettlements(database, account, sources, [
      ['sales_orders', salesOrders],
      ['sales_exchanges', salesExchanges],
    ]),
    readExchangePieceCounts(database, account.tenantId, exchangeBillNos),
  ])
  // An order read in two versions gets one entry, and the later row sets the user. A sale without
  // a recorded user still gets an entry, so isSeen does not treat it like a receipt.
  const soldBy = new Map(
    [...salesOrders, ...salesExchanges].map(({ billNo, createdBy }) => [billNo, createdBy ?? '']),
  )
  // Everything here is spread into buildPartnerStatementItems, so the names matter. Both event
  // readers must return billNos and soldBy, which readPartnerStatement uses itself.
  return {
    salesOrders,
    salesExchanges,
    receipts,
    billNos: [...soldBy.keys()],
    exchangeQuantityByBillNo: Object.fromEntries(exchangePieces),
    soldBy,
    ...settlements,
  }
}

async function readSupplierEvents(
  database: Database,
  account: PartnerAccount,
  range: DateRange,
  { keepInForce }: PartnerVoids,
) {
  const [purchaseOrders, purchaseReturns, storedPayments] = await Promise.all([
    readPurchasesOfSupplier(database, account, range),
    readPurchaseReturns(database, account, range),
    readPayments(database, account, isWithin('payment_date', range)),
  ])
  const payments = keepInForce('payments', storedPayments).filter(isNoDeposit)
  const sources = payments.map(({ billNo }) => normalizePaymentSourceBillNo(billNo))
  // Purchase returns are not handed over for settlement; they reach the statement as documents of
  // their own.
  const settlements = await readSettlements(database, account, sources, [
    ['purchase_orders', purchaseOrders],
  ])
  const billNos = purchaseOrders.map(({ billNo }) => billNo)
  return { purchaseOrders, purchaseReturns, payments, billNos, soldBy: NOBODY, ...settlements }
}

/**
 * Purchases have no seller to filter by, so with this empty map isSeen lets every item of a
 * supplier through.
 */
const NOBODY: ReadonlyMap<string, string> = new Map()

/** Money left in advance changes no debt; its wallet flow is the event. */
function isNoDeposit({ referenceType }: { readonly referenceType: string }): boolean {
  return referenceType !== REFERENCE_TYPES.DEPOSIT
}

type Documents = readonly { readonly billNo: string }[]

/** Of the documents of the period, and of older ones that its receipts or payments have settled. */
async function readSettlements(
  database: Database,
  { tenantId }: PartnerAccount,
  sourceBillNos: readonly string[],
  documents: readonly (readonly [SettledOrderTable, Documents])[],
) {
  const table = 'settlement_allocations'
  // Starts from the receipts or payments of the period to find what they settled, whatever the
  // date of those documents.
  const allocations = recordsOf(database, table).query(
    isAnyOf(table, 'source_bill_no', sourceBillNos),
  )
  const settled = await fetchFields(allocations, ['orderTable', 'orderBillNo'])
  const breakdowns = await Promise.all(
    documents.map(([orderTable, ofPeriod]) => {
      // Allocations for different kinds of documents come back in one list, so each table picks
      // out its own. A receipt of today that settles a sale of yesterday brings that sale in here,
      // though it is outside the range.
      const older = settled.filter((allocation) => allocation.orderTable === orderTable)
      return loadOrderSettlementBreakdowns({
        database,
        tenantId,
        table: orderTable,
        billNos: [
          ...ofPeriod.map(({ billNo }) => billNo),
          ...older.map(({ orderBillNo }) => orderBillNo),
        ],
        kind: orderTable === 'purchase_orders' ? 'payment' : 'receipt',
      })
    }),
  )
  // Merges the results by table into one object, from which the index by source is then built, so
  // both views rest on the same breakdowns.
  const orderSettlementBreakdowns = Object.assign({}, ...breakdowns)
  return {
    orderSettlementBreakdowns,
    settlementAllocationsBySource: indexSettlementAllocationsBySource(orderSettlementBreakdowns),
  }
}
