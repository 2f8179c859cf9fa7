/** The account of one customer or supplier over a time: what was owed before and after, and what happened between. */

import {
  buildPartnerStatementItems,
  calculateBalanceFromFlows,
  calculatePartnerPeriod,
  getOrderUnpaid,
  getStillOwed,
  indexSettlementAllocationsBySource,
  isDocumentTerminalCancelled,
  limitToDebt,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  type PartnerStatementItem,
  REFERENCE_TYPES,
  type StatementBalances,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { readExchangePieceCounts } from '../../queries/documents/exchangePieces'
import { readGoodsBack } from '../../queries/documents/goodsBack'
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
    const voids = await readPartnerVoids(database, account)
    const readEvents = partnerType === 'customer' ? readCustomerEvents : readSupplierEvents
    const [start, end] = [range.startDate, range.endDate]
    const [total, storedArFlows, storedWalletFlows, events] = await Promise.all([
      readArTotal(database, account),
      readFlowsSince(database, 'partner_ar_flows', account, start),
      readFlowsSince(database, 'partner_wallet_flows', account, start),
      readEvents(database, account, range, voids),
    ])
    const arFlows = voids.keepInForce('partner_ar_flows', storedArFlows)
    const walletFlows = voids.keepInForce('partner_wallet_flows', storedWalletFlows)
    // Sales without a name share one customer, who has too many flows to read them all.
    const earlier = {
      amount: safeSubtract(total, calculateBalanceFromFlows(arFlows)),
      occurredAt: start.getTime() - 1,
    }
    const isInRange = ({ occurredAt }: { readonly occurredAt: number }) =>
      occurredAt >= start.getTime() && occurredAt <= end.getTime()
    const period = calculatePartnerPeriod([earlier, ...arFlows], partnerType, { start, end })
    const laterFlows = arFlows.filter(({ occurredAt }) => occurredAt > end.getTime())
    const laterMoney = new Set(laterFlows.map(({ referenceNo }) => referenceNo))
    return {
      period,
      items: buildPartnerStatementItems({
        ...events,
        partnerType,
        openAmounts: openAtEnd(events, laterMoney, period.closingBalance),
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

export function isSeen(
  { eventNo }: PartnerStatementItem,
  statement: PartnerStatement | undefined,
  soldBy: string | undefined,
): boolean {
  const seller = statement?.soldBy.get(eventNo)
  return soldBy === undefined || seller === undefined || seller === soldBy
}

type PeriodEvents = Awaited<ReturnType<typeof readCustomerEvents | typeof readSupplierEvents>>

/** What the closing balance of the period was owed for. Money that came later had settled nothing by then. */
function openAtEnd(
  { payable, goodsBack, orderSettlementBreakdowns: breakdowns }: PeriodEvents,
  laterMoney: ReadonlySet<string | null>,
  closingBalance: number,
): ReadonlyMap<string, number> {
  const owed = payable
    .filter((document) => document.isLatest && !isDocumentTerminalCancelled(document))
    .sort((a, b) => b.billDate - a.billDate || (b.billNo > a.billNo ? 1 : -1))
    .flatMap(({ billNo, finalAmount, paidAmount }) => {
      const linked = ownValue(breakdowns, billNo)?.linkedAllocations ?? []
      const later = linked.filter(({ sourceBillNo }) => laterMoney.has(sourceBillNo))
      const paidLater = safeAdd(...later.map(({ amount }) => amount))
      const document = { finalAmount, paidAmount: safeSubtract(paidAmount, paidLater) }
      const isUnpaid = getOrderUnpaid(document) > 0
      return isUnpaid ? [[billNo, getStillOwed(document, goodsBack.get(billNo))] as const] : []
    })
  return new Map(limitToDebt(owed, closingBalance))
}

async function readCustomerEvents(
  database: Database,
  account: PartnerAccount,
  range: DateRange,
  { keepInForce }: PartnerVoids,
) {
  const [salesOrders, salesExchanges, storedReceipts] = await Promise.all([
    readSalesOfCustomer(database, account, range),
    readSalesExchanges(database, account, range),
    readReceipts(database, account, isWithin('receipt_date', range)),
  ])
  const receipts = keepInForce('receipts', storedReceipts).filter(isNoDeposit)
  const sources = receipts.map(({ billNo }) => normalizeReceiptSourceBillNo(billNo))
  const exchangeBillNos = salesExchanges.map(({ billNo }) => billNo)
  const billNos = salesOrders.map(({ billNo }) => billNo)
  const [goodsBack, settlements, exchangePieces] = await Promise.all([
    readGoodsBack(database, 'sales_orders', account.tenantId, billNos, range.endDate),
    readSettlements(database, account, sources, [
      ['sales_orders', salesOrders],
      ['sales_exchanges', salesExchanges],
    ]),
    readExchangePieceCounts(database, account.tenantId, exchangeBillNos),
  ])
  const soldBy = new Map(
    [...salesOrders, ...salesExchanges].map(({ billNo, createdBy }) => [billNo, createdBy ?? '']),
  )
  return {
    salesOrders,
    salesExchanges,
    receipts,
    payable: [
      ...salesOrders,
      ...salesExchanges.map((exchange) => ({ ...exchange, finalAmount: exchange.netAmount })),
    ],
    goodsBack,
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
  const billNos = purchaseOrders.map(({ billNo }) => billNo)
  const [goodsBack, settlements] = await Promise.all([
    readGoodsBack(database, 'purchase_orders', account.tenantId, billNos, range.endDate),
    readSettlements(database, account, sources, [['purchase_orders', purchaseOrders]]),
  ])
  return {
    purchaseOrders,
    purchaseReturns,
    payments,
    payable: purchaseOrders,
    goodsBack,
    soldBy: NOBODY,
    ...settlements,
  }
}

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
  const allocations = recordsOf(database, table).query(
    isAnyOf(table, 'source_bill_no', sourceBillNos),
  )
  const settled = await fetchFields(allocations, ['orderTable', 'orderBillNo'])
  const breakdowns = await Promise.all(
    documents.map(([orderTable, ofPeriod]) => {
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
  const orderSettlementBreakdowns = Object.fromEntries(
    breakdowns.flatMap((ofTable) => Object.entries(ofTable)),
  )
  return {
    orderSettlementBreakdowns,
    settlementAllocationsBySource: indexSettlementAllocationsBySource(orderSettlementBreakdowns),
  }
}
