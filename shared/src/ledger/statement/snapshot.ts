/**
 * A customer's statement frozen for the customer: only sales, and in the customer's words (money
 * that the shop took in is the customer's payment). Cutting it to what the server takes is up to
 * whoever shares it.
 */

import { formatBusinessCalendarDay } from '../../catalog/businessDates'
import { safeSubtract } from '../../money/cents'
import type { SpecAxisLabels } from '../../records/specAxisLabels'
import { ownValue } from '../../sync/ownValue'
import { isReceiptSelfLink } from '../financeBillNos'
import { sumBy } from '../sumBy'
import type { StatementEventTypeBreakdown } from './filters'
import type { AmountImpact, GoodsImpact, LinkedDocument, PartnerStatementItem } from './item'

type SnapshotEventType = keyof typeof SECTION_LABELS

export interface CustomerStatementMeta {
  readonly customerName: string
  readonly shopName: string
  readonly tenantName?: string | undefined
  /** Calendar days, as "2024-03-05". */
  readonly periodStart: string
  readonly periodEnd: string
  readonly generatedAt: string
  readonly specAxisLabels?: SpecAxisLabels | undefined
}

export interface CustomerStatementSection {
  readonly eventType: SnapshotEventType
  readonly label: string
  readonly count: number
  readonly accountIncrease: number
  readonly accountDecrease: number
  readonly moneyIn: number
  readonly moneyOut: number
  readonly arDelta: number
  readonly returnAmount: number
  readonly outAmount: number
}

export interface CustomerStatementAmountImpact {
  readonly label: string
  readonly amount: number
  readonly direction: 'increase' | 'decrease' | 'in' | 'out'
}

export interface CustomerStatementDocument {
  readonly id: string
  readonly eventType: SnapshotEventType
  readonly eventNo: string
  readonly eventDate: string
  readonly title: string
  readonly description: string
  readonly accountImpact?: CustomerStatementAmountImpact | undefined
  readonly moneyImpact?: CustomerStatementAmountImpact | undefined
  readonly goodsImpact?: Pick<GoodsImpact, 'label' | 'quantity' | 'direction'> | undefined
  /** What the event added to the customer's debt. */
  readonly arDelta: number
  readonly remark?: string | undefined
  readonly linkedDocuments?: readonly LinkedDocument[] | undefined
}

export interface CustomerStatementSnapshot {
  readonly schemaVersion: 1
  readonly meta: CustomerStatementMeta
  readonly balances: {
    readonly openingBalance: number
    readonly periodIncrease: number
    readonly periodDecrease: number
    readonly closingBalance: number
  }
  readonly sections: readonly CustomerStatementSection[]
  readonly documents: readonly CustomerStatementDocument[]
}

/** Balances come from the account's flows, the breakdown from the period's items. */
export interface CustomerStatementPeriod {
  readonly openingBalance: number
  readonly closingBalance: number
  readonly periodAccountIncrease: number
  readonly periodAccountDecrease: number
  readonly eventTypeBreakdown: readonly StatementEventTypeBreakdown[]
  readonly periodItems: readonly PartnerStatementItem[]
}

export function buildCustomerStatementSnapshotFromSummary({
  summary,
  meta,
  formatEventDate = formatBusinessCalendarDay,
}: {
  readonly summary: CustomerStatementPeriod
  readonly meta: CustomerStatementMeta
  readonly formatEventDate?: ((date: Date) => string) | undefined
}): CustomerStatementSnapshot {
  return {
    schemaVersion: 1,
    meta,
    balances: {
      openingBalance: summary.openingBalance,
      periodIncrease: summary.periodAccountIncrease,
      periodDecrease: summary.periodAccountDecrease,
      closingBalance: summary.closingBalance,
    },
    sections: summary.eventTypeBreakdown.flatMap((breakdown) => {
      const { eventType } = breakdown
      return isShared(eventType) ? buildSection(breakdown, eventType, summary.periodItems) : []
    }),
    documents: summary.periodItems.flatMap((item) =>
      isShared(item.eventType) ? buildDocument(item, item.eventType, formatEventDate) : [],
    ),
  }
}

/** What an event added to the debt: of an order of 500 with 200 paid at the counter, 300. */
export function computeArDelta(item: PartnerStatementItem): number {
  const account = signed(item.accountImpact)
  const isSettlement = item.eventType === 'receipt' || item.eventType === 'payment'
  return isSettlement ? account : safeSubtract(account, signed(item.moneyImpact))
}

/** The events that customers see; an adjustment keeps the statement's own label. */
const SECTION_LABELS = {
  sales_order: '发货记录',
  sales_exchange: '退换货记录',
  receipt: '付款记录',
  balance_adjustment: undefined,
} as const

const CUSTOMER_WORDS: Readonly<Record<string, string>> = {
  账增加: '账款增加',
  账减少: '账款减少',
  新增欠款: '账款增加',
  钱收入: '付款',
  钱支出: '退款',
  出库: '发货',
  退货出库: '退货',
  补货出库: '补货',
}

function isShared(eventType: string): eventType is SnapshotEventType {
  return Object.hasOwn(SECTION_LABELS, eventType)
}

function buildSection(
  breakdown: StatementEventTypeBreakdown,
  eventType: SnapshotEventType,
  periodItems: readonly PartnerStatementItem[],
): CustomerStatementSection {
  const items = periodItems.filter((item) => item.eventType === eventType)
  return {
    eventType,
    label: SECTION_LABELS[eventType] ?? breakdown.label,
    count: breakdown.count,
    accountIncrease: breakdown.accountIncrease,
    accountDecrease: breakdown.accountDecrease,
    moneyIn: breakdown.moneyIn,
    moneyOut: breakdown.moneyOut,
    arDelta: sumBy(items, computeArDelta),
    returnAmount: sumBy(items, (item) => item.goodsImpact?.returnAmount),
    outAmount: sumBy(items, (item) => item.goodsImpact?.outAmount),
  }
}

function buildDocument(
  item: PartnerStatementItem,
  eventType: SnapshotEventType,
  formatEventDate: (date: Date) => string,
): CustomerStatementDocument {
  const { accountImpact, moneyImpact, goodsImpact } = item
  const linkedDocuments = item.linkedDocuments.filter(
    ({ billNo }) => eventType !== 'receipt' || !isReceiptSelfLink(item.eventNo, billNo),
  )
  return {
    id: item.id,
    eventType,
    eventNo: item.eventNo || item.title,
    eventDate: formatEventDate(item.eventDate),
    title: item.title,
    description: item.description.replace(/^待[收付]\s*/, '未结 '),
    accountImpact: accountImpact && customerImpact(accountImpact, accountImpact.direction),
    moneyImpact:
      moneyImpact &&
      customerImpact(moneyImpact, moneyImpact.direction === 'increase' ? 'in' : 'out'),
    goodsImpact: goodsImpact && customerGoods(goodsImpact),
    arDelta: computeArDelta(item),
    remark: item.remark,
    ...(linkedDocuments.length > 0 ? { linkedDocuments } : {}),
  }
}

function customerImpact(
  { label, amount }: AmountImpact,
  direction: CustomerStatementAmountImpact['direction'],
): CustomerStatementAmountImpact {
  return { label: customerWord(label), amount: Math.abs(amount), direction }
}

/** The contract takes whole pieces only. */
function customerGoods({ label, quantity, direction }: GoodsImpact) {
  const goods = { label: customerWord(label), direction }
  return quantity === undefined ? goods : { ...goods, quantity: Math.trunc(quantity) }
}

function customerWord(label: string): string {
  return ownValue(CUSTOMER_WORDS, label) ?? label
}

function signed(impact: AmountImpact | undefined): number {
  if (!impact) return 0
  return impact.direction === 'increase' ? impact.amount : -impact.amount
}
