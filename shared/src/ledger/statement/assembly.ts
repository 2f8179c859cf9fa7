/** The statement of one partner, put together from the rows that the caller has read. */

import { ownValue } from '../../sync/rows/ownValue'
import type { PartnerType } from '../balances/moneyFlows'
import { isOpeningBalanceSource, OPENING_BALANCE_ADJUSTMENT } from '../balances/openingBalance'
import type { SettlementBreakdown } from '../balances/settlement'
import { type LedgerAction, REFERENCE_TYPES } from '../enums'
import {
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  tryBuildPaymentBillNo,
  tryBuildReceiptBillNo,
} from '../financeBillNos'
import { isDocumentTerminalCancelled } from '../referenceTypes'
import { buildArAdjustmentStatement } from './adjustmentEvents'
import {
  buildPurchaseOrderStatement,
  buildPurchaseReturnStatement,
  buildSalesExchangeStatement,
  buildSalesOrderStatement,
  type ExchangePieceCounts,
} from './documentEvents'
import { applyPartnerStatementFilters, type PartnerStatementFilters } from './filters'
import type { MaybeText, PartnerStatementItem } from './item'
import { buildPaymentStatement, buildReceiptStatement, buildWalletStatement } from './moneyEvents'
import {
  buildSnapshots,
  type DocumentHeaderRow,
  type DocumentSnapshot,
  type FlowRow,
  type PaymentRow,
  type PurchaseRow,
  type ReceiptRow,
  type SalesExchangeRow,
  type SalesOrderRow,
} from './storedRows'

/** How much of a receipt or payment went to which document. */
type AllocationByBillNo = Readonly<Record<string, number>>

interface StatementView {
  readonly filters?: PartnerStatementFilters | undefined
  readonly searchText?: MaybeText
  readonly limit?: number | undefined
}

/**
 * Documents come with all versions of their headers, and so do cancelled ones: they tell which links
 * are void. Receipts, payments and flows that were voided are left out by the caller.
 */
export interface PartnerStatementInput extends StatementView {
  readonly salesOrders?: readonly SalesOrderRow[] | undefined
  readonly salesExchanges?: readonly SalesExchangeRow[] | undefined
  readonly purchaseOrders?: readonly PurchaseRow[] | undefined
  readonly purchaseReturns?: readonly PurchaseRow[] | undefined
  readonly receipts?: readonly ReceiptRow[] | undefined
  readonly payments?: readonly PaymentRow[] | undefined
  readonly walletFlows?: readonly FlowRow[] | undefined
  readonly arFlows?: readonly FlowRow[] | undefined
  /** By the document's bill number. */
  readonly orderSettlementBreakdowns?: Readonly<Record<string, SettlementBreakdown>> | undefined
  /** By the document's bill number, unless it is what was not paid for the document. */
  readonly openAmounts?: ReadonlyMap<string, number> | undefined
  readonly exchangeQuantityByBillNo?: Readonly<Record<string, ExchangePieceCounts>> | undefined
  /** By the source number of the receipt or payment, as `indexSettlementAllocationsBySource` gives it. */
  readonly settlementAllocationsBySource?: Readonly<Record<string, AllocationByBillNo>> | undefined
  /** Cancelled documents that are not among the headers. */
  readonly cancelledLinkedBillNos?: ReadonlySet<string> | undefined
}

export function buildPartnerStatementItems({
  partnerType,
  ...input
}: PartnerStatementInput & { readonly partnerType: PartnerType }): readonly PartnerStatementItem[] {
  return partnerType === 'customer'
    ? buildCustomerPartnerStatementItems(input)
    : buildSupplierPartnerStatementItems(input)
}

export function buildCustomerPartnerStatementItems(
  input: PartnerStatementInput,
): readonly PartnerStatementItem[] {
  const { orderSettlementBreakdowns: breakdowns = {}, exchangeQuantityByBillNo = {} } = input
  const { settlementAllocationsBySource = {} } = input
  const orders = buildSnapshots(input.salesOrders ?? [])
  const exchanges = buildSnapshots(input.salesExchanges ?? [])
  const documents = [...orders, ...exchanges]
  const cancelledLinkedBillNos = mergeCancelledLinkedBillNos(
    input.cancelledLinkedBillNos,
    documents,
  )
  const ownBillNos = billNosOf(documents)

  const items: PartnerStatementItem[] = []
  for (const order of orders) {
    const { billNo } = order.created
    const settlement = ownValue(breakdowns, billNo)
    const item = buildSalesOrderStatement(order, settlement, input.openAmounts?.get(billNo))
    pushEffectiveDocument(items, order, item)
  }
  for (const exchange of exchanges) {
    const { billNo } = exchange.created
    const pieceCounts = ownValue(exchangeQuantityByBillNo, billNo)
    const settlement = ownValue(breakdowns, billNo)
    const openAmount = input.openAmounts?.get(billNo)
    const item = buildSalesExchangeStatement(exchange, { pieceCounts, settlement, openAmount })
    pushEffectiveDocument(items, exchange, item)
  }
  for (const receipt of input.receipts ?? []) {
    if (receipt.isDeleted || isEmbeddedReceipt(receipt, ownBillNos)) continue
    const source = normalizeReceiptSourceBillNo(receipt.billNo)
    const allocationByBillNo = ownValue(settlementAllocationsBySource, source)
    items.push(buildReceiptStatement(receipt, { cancelledLinkedBillNos, allocationByBillNo }))
  }
  return finalizePartnerStatementItems([...items, ...flowItems(input, 'customer')], input)
}

export function buildSupplierPartnerStatementItems(
  input: PartnerStatementInput,
): readonly PartnerStatementItem[] {
  const { orderSettlementBreakdowns: breakdowns = {}, settlementAllocationsBySource = {} } = input
  const orders = buildSnapshots(input.purchaseOrders ?? [])
  const returns = buildSnapshots(input.purchaseReturns ?? [])
  const cancelledLinkedBillNos = mergeCancelledLinkedBillNos(input.cancelledLinkedBillNos, [
    ...orders,
    ...returns,
  ])
  // No money is paid out with a return, so only orders have payments of their own.
  const ownBillNos = billNosOf(orders)

  const items: PartnerStatementItem[] = []
  for (const order of orders) {
    const { billNo } = order.created
    const settlement = ownValue(breakdowns, billNo)
    const item = buildPurchaseOrderStatement(order, settlement, input.openAmounts?.get(billNo))
    pushEffectiveDocument(items, order, item)
  }
  for (const entry of returns) {
    pushEffectiveDocument(items, entry, buildPurchaseReturnStatement(entry))
  }
  for (const payment of input.payments ?? []) {
    if (payment.isDeleted || isEmbeddedPayment(payment, ownBillNos)) continue
    const source = normalizePaymentSourceBillNo(payment.billNo)
    const allocationByBillNo = ownValue(settlementAllocationsBySource, source)
    items.push(buildPaymentStatement(payment, { cancelledLinkedBillNos, allocationByBillNo }))
  }
  return finalizePartnerStatementItems([...items, ...flowItems(input, 'supplier')], input)
}

/** The known cancelled documents and those among the snapshots. */
export function mergeCancelledLinkedBillNos(
  known: ReadonlySet<string> | undefined,
  documents: readonly DocumentSnapshot<DocumentHeaderRow>[],
): ReadonlySet<string> {
  const cancelled = documents.filter(({ current }) => isDocumentTerminalCancelled(current))
  return new Set([...(known ?? []), ...billNosOf(cancelled)])
}

export function pushEffectiveDocument(
  items: PartnerStatementItem[],
  { current }: DocumentSnapshot<DocumentHeaderRow>,
  item: PartnerStatementItem | undefined,
): void {
  if (item && !isDocumentTerminalCancelled(current)) items.push(item)
}

/**
 * Breakdowns tell for each document who settled it; a receipt's item asks the other way round, and by the
 * number that all names of a receipt or payment have in common.
 */
export function indexSettlementAllocationsBySource(
  breakdowns: Readonly<Record<string, Pick<SettlementBreakdown, 'linkedAllocations'>>>,
): Readonly<Record<string, AllocationByBillNo>> {
  const sources = new Map<string, Map<string, number>>()
  for (const [billNo, { linkedAllocations }] of Object.entries(breakdowns)) {
    for (const { sourceBillNo, amount } of linkedAllocations) {
      const source = normalizePaymentSourceBillNo(normalizeReceiptSourceBillNo(sourceBillNo))
      const allocations = sources.get(source) ?? new Map<string, number>()
      sources.set(source, allocations.set(billNo, amount))
    }
  }
  return Object.fromEntries(
    [...sources].map(([source, allocations]) => [source, Object.fromEntries(allocations)]),
  )
}

export function isAdjustmentArFlow(flow: Pick<FlowRow, 'referenceType' | 'flowType'>): boolean {
  return ADJUSTMENT_TYPES.has(flow.referenceType ?? '') || flow.flowType === 'adjust'
}

const ADJUSTMENT_TYPES: ReadonlySet<string> = new Set([
  REFERENCE_TYPES.ADJUSTMENT,
  REFERENCE_TYPES.BALANCE_ADJUST,
  OPENING_BALANCE_ADJUSTMENT,
])

/** Money taken with one of the documents, or given back when it was voided: the document's item shows it. */
export function isEmbeddedReceipt(
  receipt: Pick<ReceiptRow, 'billNo' | 'referenceNo'>,
  ownBillNos: ReadonlySet<string>,
): boolean {
  return isEmbedded(receipt, ownBillNos, tryBuildReceiptBillNo)
}

export function isEmbeddedPayment(
  payment: Pick<PaymentRow, 'billNo' | 'referenceNo'>,
  ownBillNos: ReadonlySet<string>,
): boolean {
  return isEmbedded(payment, ownBillNos, tryBuildPaymentBillNo)
}

function isEmbedded(
  { billNo, referenceNo }: Pick<ReceiptRow, 'billNo' | 'referenceNo'>,
  ownBillNos: ReadonlySet<string>,
  buildBillNo: (documentBillNo: string, action?: LedgerAction) => string | undefined,
): boolean {
  if (!referenceNo || !ownBillNos.has(referenceNo)) return false
  return billNo === buildBillNo(referenceNo) || billNo === buildBillNo(referenceNo, 'cancel')
}

/** Newest first; events of the same moment keep their order. */
export function finalizePartnerStatementItems(
  items: readonly PartnerStatementItem[],
  { filters, searchText, limit }: StatementView,
): readonly PartnerStatementItem[] {
  const newestFirst = [...items].sort((a, b) => b.eventDate.getTime() - a.eventDate.getTime())
  return applyPartnerStatementFilters(newestFirst, filters, searchText).slice(0, limit)
}

/** Opening balances give no item: the statement's balances hold them. */
function flowItems(input: PartnerStatementInput, partnerType: PartnerType) {
  const walletFlows = (input.walletFlows ?? []).filter((flow) => !flow.isDeleted)
  const adjustments = (input.arFlows ?? []).filter(
    (flow) => !flow.isDeleted && !isOpeningBalanceSource(flow) && isAdjustmentArFlow(flow),
  )
  return [
    ...walletFlows.map((flow) => buildWalletStatement(flow, partnerType)),
    ...adjustments.map((flow) => buildArAdjustmentStatement(flow, partnerType)),
  ]
}

function billNosOf(documents: readonly DocumentSnapshot<DocumentHeaderRow>[]): ReadonlySet<string> {
  return new Set(documents.map(({ created }) => created.billNo))
}
