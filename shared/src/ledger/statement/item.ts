/**
 * A partner's statement is a list of events: documents, settlements and adjustments. This is the
 * record of one event, and the words in which it is shown.
 */

import { ownValue } from '../../sync/rows/ownValue'
import type { PartnerType } from '../balances/moneyFlows'

export type PartnerStatementEventType =
  | 'sales_order'
  | 'receipt'
  | 'sales_exchange'
  | 'prepayment'
  | 'balance_adjustment'
  | 'purchase_order'
  | 'payment'
  | 'purchase_return'

export type SettlementStatus = 'unsettled' | 'partial' | 'settled' | 'not_involved'

export interface PartnerStatementItem {
  /** Unique within a statement. */
  readonly id: string
  readonly eventType: PartnerStatementEventType
  readonly eventKind: 'business' | 'settlement'
  readonly eventDate: Date
  readonly partnerType: PartnerType
  /** The number on the card; may be empty. */
  readonly eventNo: string
  readonly title: string
  readonly badgeLabel: string
  readonly description: string
  readonly settlementStatus: SettlementStatus
  readonly settlementStatusLabel: string
  /** What a customer still has to pay for a document. */
  readonly openAmount?: number | undefined
  /** Change of what a customer owes the shop, or the shop owes a supplier. */
  readonly accountImpact?: AmountImpact | undefined
  /** Money that the shop took in ("increase") or paid out ("decrease"). */
  readonly moneyImpact?: AmountImpact | undefined
  readonly goodsImpact?: GoodsImpact | undefined
  /** The documents that a receipt or payment settles. */
  readonly linkedDocuments: readonly LinkedDocument[]
  readonly referenceType?: string | undefined
  readonly referenceNo?: string | undefined
  readonly remark?: string | undefined
  readonly searchText: string
  /** The amount that amount filters compare. */
  readonly dominantAmount: number
}

export interface AmountImpact {
  readonly label: string
  /** Never negative; the direction tells the sign. */
  readonly amount: number
  readonly direction: 'increase' | 'decrease'
  readonly tone: 'danger' | 'success' | 'neutral'
}

export interface GoodsImpact {
  readonly label: string
  readonly direction: 'in' | 'out' | 'both'
  /** Pieces; an exchange has the four figures below instead. */
  readonly quantity?: number
  readonly returnQuantity?: number
  readonly outQuantity?: number
  readonly returnAmount?: number
  readonly outAmount?: number
}

export interface LinkedDocument {
  readonly billNo: string
  readonly label: string
  /** The part of the settlement that went to this document, when known. */
  readonly amount?: number
}

/** What an event says of itself; the rest of its item follows from it. */
export interface StatementEvent
  extends Omit<
    PartnerStatementItem,
    'title' | 'settlementStatusLabel' | 'linkedDocuments' | 'searchText' | 'dominantAmount'
  > {
  /** Where the event type and number don't say it well. */
  readonly title?: string | undefined
  readonly linkedDocuments?: readonly LinkedDocument[]
  readonly searchParts: readonly MaybeText[]
}

export type MaybeText = string | null | undefined

/** Field by field: copying the event whole makes a long statement take twice the time. */
export function buildStatementItem(event: StatementEvent): PartnerStatementItem {
  return {
    id: event.id,
    eventType: event.eventType,
    eventKind: event.eventKind,
    eventDate: event.eventDate,
    partnerType: event.partnerType,
    eventNo: event.eventNo,
    title: event.title ?? getStatementTitle(event.eventType, event.eventNo),
    badgeLabel: event.badgeLabel,
    description: event.description,
    settlementStatus: event.settlementStatus,
    settlementStatusLabel: getSettlementStatusLabel(event.settlementStatus),
    openAmount: event.openAmount,
    accountImpact: event.accountImpact,
    moneyImpact: event.moneyImpact,
    goodsImpact: event.goodsImpact,
    linkedDocuments: event.linkedDocuments ?? [],
    referenceType: event.referenceType,
    referenceNo: event.referenceNo,
    remark: event.remark,
    searchText: buildSearchText(event.searchParts),
    dominantAmount: getDominantAmount(event),
  }
}

export function getEventTypeLabel(partnerType: MaybeText, eventType: string): string | undefined {
  const words = ownValue(EVENT_WORDS, eventType)
  return partnerType === 'supplier' ? (words?.supplierLabel ?? words?.label) : words?.label
}

export const getPartnerStatementEventTypeLabel = getEventTypeLabel

export function getSettlementStatusLabel(status: string): string {
  return ownValue(SETTLEMENT_STATUS_LABELS, status) ?? '无结算'
}

export function getStatementTitle(eventType: string, eventNo: string): string {
  const prefix = ownValue(EVENT_WORDS, eventType)?.title
  return prefix === undefined ? eventNo : `${prefix} ${eventNo}`
}

export function buildSearchText(parts: readonly MaybeText[]): string {
  return parts.filter(Boolean).join(' ').toLowerCase()
}

export function getDominantAmount(
  item: Pick<PartnerStatementItem, 'accountImpact' | 'moneyImpact'>,
): number {
  return Math.max(item.accountImpact?.amount ?? 0, item.moneyImpact?.amount ?? 0)
}

/** Its money and its change of the account are one and the same: a total counts them once. */
export function isReceiptOrPayment({
  eventType,
}: Pick<PartnerStatementItem, 'eventType'>): boolean {
  return eventType === 'receipt' || eventType === 'payment'
}

interface EventWords {
  readonly label: string
  readonly supplierLabel?: string
  readonly title: string
}

const EVENT_WORDS: Readonly<Record<PartnerStatementEventType, EventWords>> = {
  sales_order: { label: '销售', title: '销售单' },
  receipt: { label: '收款', title: '收款单' },
  sales_exchange: { label: '退换货', supplierLabel: '销售退换货', title: '销售退换货' },
  prepayment: { label: '预收', supplierLabel: '预付', title: '预收预付' },
  balance_adjustment: { label: '调整', title: '余额调整' },
  purchase_order: { label: '进货', title: '进货单' },
  payment: { label: '付款', title: '付款单' },
  purchase_return: { label: '采购退货', title: '采购退货' },
}

/** Statuses that a statement can be filtered by; an event without settlement has none of them. */
export const SETTLEMENT_STATUS_LABELS: Readonly<
  Record<Exclude<SettlementStatus, 'not_involved'>, string>
> = { unsettled: '未结', partial: '部分结', settled: '已结' }
