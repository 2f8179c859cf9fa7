/** Narrowing a statement, and what the narrowed list adds up to. */

import { asCents, centsToYuan, toCents } from '../../money/cents'
import {
  getEventTypeLabel,
  isReceiptOrPayment,
  type MaybeText,
  type PartnerStatementEventType,
  type PartnerStatementItem,
  SETTLEMENT_STATUS_LABELS,
  type SettlementStatus,
} from './item'

/**
 * Apart from 'all', each mode keeps the items that carry one kind of impact; an item with several
 * impacts shows up in several modes.
 */
export type PartnerStatementViewMode = 'all' | 'account' | 'money' | 'goods'

/** All bounds are inclusive; an empty list filters nothing. */
export interface PartnerStatementFilters {
  /**
   * Bounds are instants, not calendar days: an endDate at 00:00 drops what happened later on that
   * day.
   */
  readonly startDate?: Date | undefined
  readonly endDate?: Date | undefined
  readonly eventTypes?: readonly PartnerStatementEventType[] | undefined
  readonly settlementStatuses?: readonly SettlementStatus[] | undefined
  /** Compared with an item's dominant amount. */
  readonly minAmount?: number | undefined
  readonly maxAmount?: number | undefined
  /**
   * Drops settled items and nothing else, so events with status 'not_involved' stay in the list.
   */
  readonly outstandingOnly?: boolean | undefined
  readonly viewMode?: PartnerStatementViewMode | undefined
}

export interface StatementEventTypeBreakdown {
  readonly eventType: PartnerStatementEventType
  readonly label: string
  readonly accountIncrease: number
  readonly accountDecrease: number
  readonly moneyIn: number
  readonly moneyOut: number
  readonly count: number
}

export interface PartnerStatementSummary {
  readonly periodAccountIncrease: number
  readonly periodAccountDecrease: number
  readonly periodMoneyIn: number
  readonly periodMoneyOut: number
  readonly eventTypeBreakdown: readonly StatementEventTypeBreakdown[]
}

interface Option<Value> {
  readonly value: Value
  readonly label: string
}

/**
 * An item must contain the search text and pass each filter that is set. The input list is left as
 * it is and its order is kept.
 */
export function applyPartnerStatementFilters(
  items: readonly PartnerStatementItem[],
  filters: PartnerStatementFilters = {},
  searchText?: MaybeText,
): readonly PartnerStatementItem[] {
  // Items store their search text in lower case, so the keyword has to be lowered as well or
  // "SO-1" would never match. It is looked for as one piece, inner spaces included, and a blank
  // one narrows nothing.
  const keyword = searchText?.trim().toLowerCase() ?? ''
  return items.filter((item) => item.searchText.includes(keyword) && passesFilters(item, filters))
}

export function matchesViewMode(item: PartnerStatementItem, viewMode: string): boolean {
  if (viewMode === 'all') return true
  if (viewMode === 'account') return item.accountImpact !== undefined
  if (viewMode === 'money') return item.moneyImpact !== undefined
  // The parameter is a plain string, so 'goods' and any unknown mode both end here.
  return item.goodsImpact !== undefined
}

/**
 * Money that moved with a document also changes the account, so an order of 500 with 200 paid adds
 * 500 and takes off 200. Receipts and payments are netted against their refunds.
 */
export function summarizePartnerStatementItems(
  items: readonly PartnerStatementItem[],
): PartnerStatementSummary {
  // Sums run in cents and turn into yuan once at the end, which keeps fractions of a yuan from
  // drifting over a long list.
  const period = emptyTotals()
  // Each event type nets its own receipts and refunds, while the period nets them all together. If
  // receipts came to -30 and payments to 100, the period would show a decrease of 70, but the
  // breakdowns an increase of 30 and a decrease of 100.
  const breakdowns = new Map<PartnerStatementEventType, { label: string; totals: Totals }>()
  for (const item of items) {
    const breakdown = breakdowns.get(item.eventType) ?? {
      label: getEventTypeLabel(item.partnerType, item.eventType) ?? '',
      totals: emptyTotals(),
    }
    // Setting a key again doesn't move it in the map, so the types stay in order of first
    // appearance, and the stable sort below keeps that order for equal weights.
    breakdowns.set(item.eventType, breakdown)
    book(item, period)
    book(item, breakdown.totals)
  }
  const { accountIncrease, accountDecrease, moneyIn, moneyOut } = inYuan(period)
  return {
    periodAccountIncrease: accountIncrease,
    periodAccountDecrease: accountDecrease,
    periodMoneyIn: moneyIn,
    periodMoneyOut: moneyOut,
    eventTypeBreakdown: [...breakdowns]
      .map(([eventType, { label, totals }]) => ({ eventType, label, ...inYuan(totals) }))
      .sort((a, b) => BREAKDOWN_WEIGHTS[b.eventType] - BREAKDOWN_WEIGHTS[a.eventType]),
  }
}

export function getPartnerStatementEventTypeOptions(
  partnerType: MaybeText,
): readonly Option<PartnerStatementEventType>[] {
  // Any partner type other than 'supplier', a missing one included, gets the customer's list.
  const eventTypes = partnerType === 'supplier' ? SUPPLIER_EVENT_TYPES : CUSTOMER_EVENT_TYPES
  return eventTypes.map((value) => ({ value, label: getEventTypeLabel(partnerType, value) ?? '' }))
}

export function getPartnerStatementStatusOptions(): readonly Option<SettlementStatus>[] {
  const statuses = ['unsettled', 'partial', 'settled'] as const
  return statuses.map((value) => ({ value, label: SETTLEMENT_STATUS_LABELS[value] }))
}

export function getPartnerStatementViewModeOptions(): readonly Option<PartnerStatementViewMode>[] {
  return [
    { value: 'all', label: '全部' },
    { value: 'account', label: '看账' },
    { value: 'money', label: '看钱' },
    { value: 'goods', label: '看物' },
  ]
}

const CUSTOMER_EVENT_TYPES: readonly PartnerStatementEventType[] = [
  'sales_order',
  'receipt',
  'sales_exchange',
  'prepayment',
  'balance_adjustment',
]

const SUPPLIER_EVENT_TYPES: readonly PartnerStatementEventType[] = [
  'purchase_order',
  'payment',
  'purchase_return',
  'balance_adjustment',
]

/** Trade first, then money, then what corrects them. */
const BREAKDOWN_WEIGHTS: Readonly<Record<PartnerStatementEventType, number>> = {
  sales_order: 3,
  purchase_order: 3,
  receipt: 2,
  payment: 2,
  prepayment: 2,
  sales_exchange: 1,
  purchase_return: 1,
  balance_adjustment: 0,
}

/**
 * Returns at the first filter that fails. A filter that is undefined is skipped, so an empty
 * filters object lets everything through.
 */
function passesFilters(item: PartnerStatementItem, filters: PartnerStatementFilters): boolean {
  const { startDate, endDate, eventTypes, settlementStatuses, minAmount, maxAmount } = filters
  if (startDate && item.eventDate < startDate) return false
  if (endDate && item.eventDate > endDate) return false
  // The length check makes an empty list behave like a missing one; includes alone would reject
  // every item.
  if (eventTypes?.length && !eventTypes.includes(item.eventType)) return false
  if (settlementStatuses?.length && !settlementStatuses.includes(item.settlementStatus))
    return false
  // A dominant amount is never below 0, so the default minimum rejects nothing. Items without
  // account or money impact count as 0 and drop out as soon as a minimum above 0 is set.
  if (item.dominantAmount < (minAmount ?? 0)) return false
  if (item.dominantAmount > (maxAmount ?? Number.POSITIVE_INFINITY)) return false
  if (filters.outstandingOnly && item.settlementStatus === 'settled') return false
  return !filters.viewMode || matchesViewMode(item, filters.viewMode)
}

/** In cents, while a summary is being taken. */
interface Totals {
  /**
   * Leaves out receipts and payments until inYuan adds their net.
   */
  accountIncrease: number
  accountDecrease: number
  moneyIn: number
  moneyOut: number
  /** What receipts and payments took off the account, less what refunds put back. */
  settled: number
  count: number
}

/**
 * Has to be a new object on each call, because book changes the totals it is given and the period
 * and the breakdowns must not share them.
 */
function emptyTotals(): Totals {
  return { accountIncrease: 0, accountDecrease: 0, moneyIn: 0, moneyOut: 0, settled: 0, count: 0 }
}

/**
 * Called twice per item, for the period and for its event type. An item without any impact still
 * counts as one event.
 */
function book(item: PartnerStatementItem, totals: Totals): void {
  totals.count += 1
  bookAccount(item, totals)
  bookMoney(item, totals)
}

function bookAccount(item: PartnerStatementItem, totals: Totals): void {
  const { accountImpact } = item
  if (!accountImpact) return
  const cents = toCents(accountImpact.amount)
  const isIncrease = accountImpact.direction === 'increase'
  // A receipt of 300 lowers the account and adds 30000 here, a refund of 50 raises it and adds
  // -5000. Which side of the account they land on is known only when all are booked, hence the
  // separate sum.
  if (isReceiptOrPayment(item)) totals.settled += isIncrease ? -cents : cents
  else if (isIncrease) totals.accountIncrease += cents
  else totals.accountDecrease += cents
}

function bookMoney(item: PartnerStatementItem, totals: Totals): void {
  const { moneyImpact } = item
  if (!moneyImpact) return
  const cents = toCents(moneyImpact.amount)
  const isMoneyIn = moneyImpact.direction === 'increase'
  if (isMoneyIn) totals.moneyIn += cents
  else totals.moneyOut += cents
  // bookAccount has already put this same amount into settled; going on would take a receipt of
  // 300 off the account twice.
  if (isReceiptOrPayment(item)) return
  // A customer settles by paying in, a supplier is settled by paying out, so both sides being true
  // or both false means the debt shrinks. A deposit of 100 from a customer has no account impact
  // of its own and lowers the account here.
  const settlesAccount = isMoneyIn === (item.partnerType === 'customer')
  if (settlesAccount) totals.accountDecrease += cents
  else totals.accountIncrease += cents
}

/**
 * The net of receipts and payments goes to one side only: 300 less 50 refunded adds 250 to the
 * decrease, while 20 less 50 refunded adds 30 to the increase and leaves the decrease alone.
 */
function inYuan({ accountIncrease, accountDecrease, moneyIn, moneyOut, settled, count }: Totals) {
  return {
    accountIncrease: yuan(accountIncrease + Math.max(0, -settled)),
    accountDecrease: yuan(accountDecrease + Math.max(0, settled)),
    moneyIn: yuan(moneyIn),
    moneyOut: yuan(moneyOut),
    count,
  }
}

function yuan(cents: number): number {
  return centsToYuan(asCents(cents))
}
