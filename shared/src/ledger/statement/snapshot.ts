/**
 * A customer's statement frozen for the customer: only sales, and in the customer's words (money
 * that the shop took in is the customer's payment). Cutting it to what the server takes is up to
 * whoever shares it.
 */

import type { z } from 'zod'
import { formatBusinessCalendarDay } from '../../catalog/businessDates'
import { safeSubtract } from '../../money/cents'
import type { customerStatementSnapshotSchema } from '../../records/customer/statement'
import { ownValue } from '../../sync/rows/ownValue'
import { isReceiptSelfLink } from '../financeBillNos'
import { sumBy } from '../sumBy'
import type { StatementEventTypeBreakdown } from './filters'
import {
  type AmountImpact,
  type GoodsImpact,
  isReceiptOrPayment,
  type PartnerStatementItem,
} from './item'
import { yuanText } from './settlementState'

/**
 * Derived from the schema, as are the types below, so a change of the contract shows up as a type
 * error in the functions that build it.
 */
export type CustomerStatementSnapshot = z.infer<typeof customerStatementSnapshotSchema>

type Section = CustomerStatementSnapshot['sections'][number]
type Document = CustomerStatementSnapshot['documents'][number]
type Impact = NonNullable<Document['accountImpact']>
type SnapshotEventType = Section['eventType']

/** Balances come from the account's flows, the breakdown from the period's items. */
export interface CustomerStatementPeriod {
  /**
   * Copied into the snapshot as given; nothing here checks them against the period's increase and
   * decrease.
   */
  readonly openingBalance: number
  readonly closingBalance: number
  readonly periodAccountIncrease: number
  readonly periodAccountDecrease: number
  readonly eventTypeBreakdown: readonly StatementEventTypeBreakdown[]
  readonly periodItems: readonly PartnerStatementItem[]
}

/**
 * The breakdown gives the sections and their order, the items give the documents. Both pass
 * through isShared, so an event type is either in both lists or in neither.
 */
export function buildCustomerStatementSnapshotFromSummary({
  summary,
  meta,
  formatEventDate = formatBusinessCalendarDay,
}: {
  readonly summary: CustomerStatementPeriod
  readonly meta: CustomerStatementSnapshot['meta']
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
      // flatMap drops the empty list, and the check narrows eventType to what buildSection
      // accepts.
      return isShared(eventType) ? buildSection(breakdown, eventType, summary.periodItems) : []
    }),
    documents: summary.periodItems.flatMap((item) => {
      if (!isShared(item.eventType)) return []
      const { description, openAmount = 0 } = item
      // buildDocument leaves the description out, so it has to be added here: an open amount of 20
      // replaces the item's own text, while 0 or none keeps it.
      return {
        ...buildDocument(item, item.eventType, formatEventDate),
        description: openAmount > 0 ? describeOpenAmount(openAmount) : description,
      }
    }),
  }
}

/** In the customer's words. */
export function describeOpenAmount(open: number): string {
  return open > 0 ? `未结 ${yuanText(open)}` : '已结清'
}

/** What an event added to the debt: of an order of 500 with 200 paid at the counter, 300. */
export function computeArDelta(item: PartnerStatementItem): number {
  const account = signed(item.accountImpact)
  // A receipt's account and money are the same 300, so the account alone gives -300; subtracting
  // the money too would give -600. A customer's adjustment of 100 in has no account impact and
  // gives 0 - 100 = -100.
  return isReceiptOrPayment(item) ? account : safeSubtract(account, signed(item.moneyImpact))
}

/** The events that customers see; an adjustment keeps the statement's own label. */
const SECTION_LABELS: Readonly<Record<SnapshotEventType, string | undefined>> = {
  sales_order: '发货记录',
  sales_exchange: '退换货记录',
  receipt: '付款记录',
  balance_adjustment: undefined,
}

/**
 * Keyed by the exact labels that the items carry. If a label is reworded there and not here, the
 * customer gets the shop's wording, with no error.
 */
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
  // Asks for the key, not the value: balance_adjustment is listed with undefined, and a test of
  // the value would hide it from customers.
  return Object.hasOwn(SECTION_LABELS, eventType)
}

/**
 * Count and totals are taken from the breakdown, the debt change and exchange amounts are summed
 * from the items. They agree only if the breakdown was made from these same periodItems.
 */
function buildSection(
  breakdown: StatementEventTypeBreakdown,
  eventType: SnapshotEventType,
  periodItems: readonly PartnerStatementItem[],
): Section {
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
): Omit<Document, 'description'> {
  const { accountImpact, moneyImpact, goodsImpact } = item
  // A receipt may list its own number among its links, which would tell the customer nothing;
  // other events keep all their links.
  const linkedDocuments = item.linkedDocuments.filter(
    ({ billNo }) => eventType !== 'receipt' || !isReceiptSelfLink(item.eventNo, billNo),
  )
  // An event without a number shows its title instead. Missing impacts stay undefined, and
  // linkedDocuments is left out altogether when no link remains.
  return {
    id: item.id,
    eventType,
    eventNo: item.eventNo || item.title,
    eventDate: formatEventDate(item.eventDate),
    title: item.title,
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

/**
 * The caller passes the direction because the two impacts differ: the account keeps 'increase' and
 * 'decrease', money becomes 'in' and 'out'.
 */
function customerImpact({ label, amount }: AmountImpact, direction: Impact['direction']): Impact {
  return { label: customerWord(label), amount: Math.abs(amount), direction }
}

/** The contract takes whole pieces only. */
function customerGoods({ label, quantity, direction }: GoodsImpact) {
  // An exchange has no single quantity, so it gets label and direction only; its amounts appear in
  // the section. Otherwise the fraction is cut, not rounded: 12.7 becomes 12.
  const goods = { label: customerWord(label), direction }
  return quantity === undefined ? goods : { ...goods, quantity: Math.trunc(quantity) }
}

function customerWord(label: string): string {
  return ownValue(CUSTOMER_WORDS, label) ?? label
}

/**
 * Gives the unsigned amount its sign back, so that impacts can be subtracted; a missing one counts
 * as 0.
 */
function signed(impact: AmountImpact | undefined): number {
  if (!impact) return 0
  return impact.direction === 'increase' ? impact.amount : -impact.amount
}
