/** Statement items of documents: orders, exchanges and returns. */

import type { PartnerType } from '../balances/moneyFlows'
import { getOrderUnpaid } from '../balances/orderTotals'
import { REFERENCE_TYPES } from '../enums'
import { toDebtSnapshotNumber } from '../rowValues'
import { accountImpact, buildSignedAccountImpact, buildSignedMoneyImpact } from './impacts'
import {
  buildStatementItem,
  type GoodsImpact,
  type PartnerStatementEventType,
  type PartnerStatementItem,
} from './item'
import {
  resolveCreatedVsCurrentStatus,
  resolveSettlementDescription,
  yuanText,
} from './settlementState'
import {
  type DocumentHeaderRow,
  type DocumentSnapshot,
  type PurchaseRow,
  readEventDate,
  type SalesExchangeRow,
  type SalesOrderRow,
} from './storedRows'

/** Of an order's settlement, a document's own item only shows the money paid with the document. */
export interface EmbeddedSettlement {
  /**
   * Left undefined, the paid amount of the first version is used instead; 0 is a known amount and
   * is kept.
   */
  readonly embeddedAmount?: number | undefined
}

export interface ExchangePieceCounts {
  readonly returnQuantity: number
  readonly outQuantity: number
}

/**
 * The first version gives debt, money and goods, the current one what is still open. An order of
 * 1000 with 300 paid at first and 900 by now shows a debt of 1000, money of 300 and 100 to
 * collect, so later receipts can have items of their own without their money being shown twice.
 */
export function buildSalesOrderStatement(
  { created, current }: DocumentSnapshot<SalesOrderRow>,
  settlement?: EmbeddedSettlement,
  openAmount?: number,
): PartnerStatementItem {
  const unpaid = unpaidOf(current, openAmount)
  return buildStatementItem({
    ...documentEvent('sales_order', 'customer', created, REFERENCE_TYPES.SALES),
    badgeLabel: '销售',
    description: resolveSettlementDescription(unpaid),
    settlementStatus: statusOf(unpaid, created),
    openAmount: unpaid,
    accountImpact: accountImpact(totalOf(created), 'increase'),
    moneyImpact: buildSignedMoneyImpact(paidWithOrder(created, settlement)),
    goodsImpact: pieces('出库', created, 'out'),
    searchParts: [created.billNo, created.remark, created.customerName, '销售'],
  })
}

export function buildPurchaseOrderStatement(
  { created, current }: DocumentSnapshot<PurchaseRow>,
  settlement?: EmbeddedSettlement,
  openAmount?: number,
): PartnerStatementItem {
  const unpaid = unpaidOf(current, openAmount)
  const paid = paidWithOrder(created, settlement)
  // The paid amount is negated because money leaves the shop: 300 becomes -300 and reads as an
  // outflow. The account still increases, as it counts what the shop owes. An overpaid order reads
  // the same as one paid exactly, unlike on the sales side.
  return buildStatementItem({
    ...documentEvent('purchase_order', 'supplier', created, REFERENCE_TYPES.PURCHASE),
    badgeLabel: '进货',
    description: unpaid > 0 ? `待付 ${yuanText(unpaid)}` : '已结清',
    settlementStatus: statusOf(unpaid, created),
    accountImpact: accountImpact(totalOf(created), 'increase'),
    moneyImpact: buildSignedMoneyImpact(-paid),
    goodsImpact: pieces('入库', created, 'in'),
    searchParts: [created.billNo, created.remark, created.supplierName, '进货'],
  })
}

/**
 * Takes `totalAmount`, where orders take `finalAmount`, and reads the first version only, so later
 * changes of the header don't alter the item. A return lowers the debt at once: it counts as
 * settled and has no money impact.
 */
export function buildPurchaseReturnStatement({
  created,
}: DocumentSnapshot<PurchaseRow>): PartnerStatementItem {
  // The total may be stored with either sign: -80 and 80 both reduce the debt by 80.
  const amount = Math.abs(toDebtSnapshotNumber(created.totalAmount))
  return buildStatementItem({
    ...documentEvent('purchase_return', 'supplier', created, REFERENCE_TYPES.PURCHASE_RETURN),
    badgeLabel: '采购退货',
    description: `冲减应付 ${yuanText(amount)}`,
    settlementStatus: 'settled',
    accountImpact: accountImpact(amount, 'decrease'),
    goodsImpact: pieces('退货出库', created, 'out'),
    searchParts: [created.billNo, created.remark, created.supplierName, '采购退货'],
  })
}

/**
 * The account moves by the difference between goods handed out and taken back, so its direction
 * follows the sign of the net amount: 50 raises the debt, -50 lowers it.
 */
export function buildSalesExchangeStatement(
  { created, current }: DocumentSnapshot<SalesExchangeRow>,
  options: {
    readonly pieceCounts?: ExchangePieceCounts | undefined
    readonly settlement?: EmbeddedSettlement | undefined
    readonly openAmount?: number | undefined
  } = {},
): PartnerStatementItem {
  const net = toDebtSnapshotNumber(created.netAmount)
  // Unlike with orders, a negative amount is kept: it is money handed back to the customer and
  // shows as an outflow.
  const paid = options.settlement?.embeddedAmount ?? toDebtSnapshotNumber(created.paidAmount)
  // `unpaidOf` reads `finalAmount`, so the net amount is put in its place. A net of 50 with
  // nothing paid leaves 50 open.
  const unpaid = unpaidOf({ ...current, finalAmount: current.netAmount }, options.openAmount)
  // An even exchange leaves nothing to settle: its status is `not_involved` and its description
  // names the goods instead.
  const tracksSettlement = net !== 0
  const goods = EXCHANGE_GOODS[exchangeKind(created)]
  return buildStatementItem({
    ...documentEvent('sales_exchange', 'customer', created, REFERENCE_TYPES.SALES_EXCHANGE_OUT),
    badgeLabel: '退换货',
    description: resolveSettlementDescription(unpaid, {
      tracksSettlement,
      fallbackDescription: goods.label,
    }),
    settlementStatus: tracksSettlement
      ? resolveCreatedVsCurrentStatus(unpaid, net)
      : 'not_involved',
    openAmount: unpaid,
    accountImpact: buildSignedAccountImpact(net),
    moneyImpact: buildSignedMoneyImpact(paid),
    goodsImpact: {
      ...goods,
      returnQuantity: options.pieceCounts?.returnQuantity ?? 0,
      outQuantity: options.pieceCounts?.outQuantity ?? 0,
      returnAmount: toDebtSnapshotNumber(created.returnTotalAmount),
      outAmount: toDebtSnapshotNumber(created.outTotalAmount),
    },
    searchParts: [created.billNo, created.remark, created.customerName, '退换货'],
  })
}

type ExchangeKind = 'exchange' | 'returnOnly' | 'salesOnly' | 'unknown'

/**
 * The labels serve twice: as the goods impact and as the description of an even exchange.
 */
const EXCHANGE_GOODS: Readonly<Record<ExchangeKind, GoodsImpact>> = {
  exchange: { label: '退货并换出', direction: 'both' },
  returnOnly: { label: '退货入库', direction: 'in' },
  salesOnly: { label: '补货出库', direction: 'out' },
  unknown: { label: '货品变动', direction: 'out' },
}

/** Stored headers carry no flags: then the totals of the two sides tell what took place. */
function exchangeKind(header: SalesExchangeRow): ExchangeKind {
  // The order matters where several flags are set: the first true one decides.
  const { isExchange, isReturnOnly, isSalesOnly } = header
  if (isExchange) return 'exchange'
  if (isReturnOnly) return 'returnOnly'
  if (isSalesOnly) return 'salesOnly'
  // A flag that is explicitly false means the flags were filled in, so the totals are not
  // consulted and the kind stays unknown. Only flags that are all absent lead on to the totals.
  if ([isExchange, isReturnOnly, isSalesOnly].includes(false)) return 'unknown'
  // With 50 back and 50 out it is an exchange, with 50 back and 0 out a pure return; two zeros
  // remain unknown.
  const tookBack = toDebtSnapshotNumber(header.returnTotalAmount) > 0
  const handedOut = toDebtSnapshotNumber(header.outTotalAmount) > 0
  if (tookBack) return handedOut ? 'exchange' : 'returnOnly'
  return handedOut ? 'salesOnly' : 'unknown'
}

/** What every document's item takes from the document's first version. */
function documentEvent(
  eventType: PartnerStatementEventType,
  partnerType: PartnerType,
  created: DocumentHeaderRow,
  referenceType: string,
) {
  // The type is part of the id, so documents of different types can't clash even with equal
  // numbers. Date and remark come from the first version, so a later edit doesn't move the item in
  // the list.
  return {
    id: `${eventType}:${created.billNo}`,
    eventType,
    eventKind: 'business',
    eventDate: readEventDate(created.billDate),
    partnerType,
    eventNo: created.billNo,
    referenceType,
    referenceNo: created.billNo,
    remark: created.remark ?? undefined,
  } as const
}

function unpaidOf(current: DocumentHeaderRow, openAmount?: number): number {
  const finalAmount = toDebtSnapshotNumber(current.finalAmount)
  const paidAmount = toDebtSnapshotNumber(current.paidAmount)
  // A given open amount wins even when it is 0; the subtraction of paid from final is only for
  // documents without one.
  return openAmount ?? getOrderUnpaid({ finalAmount, paidAmount })
}

function statusOf(unpaid: number, created: DocumentHeaderRow) {
  // What is open now is measured against the first total: 100 of 1000 is partial, 1000 of 1000
  // unsettled.
  return resolveCreatedVsCurrentStatus(unpaid, totalOf(created))
}

function paidWithOrder(created: DocumentHeaderRow, settlement?: EmbeddedSettlement): number {
  // The settlement's amount goes before the header's, and anything below zero counts as no money
  // paid with the order.
  return Math.max(0, settlement?.embeddedAmount ?? toDebtSnapshotNumber(created.paidAmount))
}

function totalOf(created: DocumentHeaderRow): number {
  // The sign is dropped because callers state the direction separately.
  return Math.abs(toDebtSnapshotNumber(created.finalAmount))
}

function pieces(
  label: string,
  created: DocumentHeaderRow,
  direction: GoodsImpact['direction'],
): GoodsImpact {
  return { label, quantity: toDebtSnapshotNumber(created.totalQuantity), direction }
}
