/** The changes of a partner's account, debts and prepayments alike. No screen lists them: the money tab has the statement. */

import {
  inPartnerTerms,
  OPENING_BALANCE_ADJUSTMENT,
  type PartnerType,
} from '@corvane/shared/ledger'

export type PartnerLedgerCategory = keyof typeof CATEGORY_LABELS

export interface PartnerLedgerFlow {
  readonly id: string
  readonly occurredAt: Date
  readonly flowType: string
  readonly referenceType: string
  readonly referenceNo: string
  readonly remark: string | null
  /** Yuan, signed. */
  readonly amount: number
}

export interface PartnerLedgerEntry {
  readonly id: string
  readonly date: Date
  readonly partnerType: PartnerType
  /** A debt, or money paid in advance. */
  readonly source: 'ar' | 'wallet'
  readonly flowType: string
  readonly referenceType: string
  readonly referenceNo: string
  readonly remark: string | null
  readonly category: PartnerLedgerCategory
  readonly categoryLabel: string
  readonly title: string
  readonly description: string
  readonly rawAmount: number
  readonly displayAmount: number
  readonly direction: Direction
  readonly amountTone: 'danger' | 'success'
  readonly amountLabel: string
  readonly searchText: string
}

export interface PartnerLedgerFilters {
  readonly startDate?: Date | undefined
  readonly endDate?: Date | undefined
  readonly categories?: readonly PartnerLedgerCategory[] | undefined
  readonly minAmount?: number | undefined
  readonly maxAmount?: number | undefined
  readonly debtOnly?: boolean | undefined
}

type Direction = 'increase' | 'decrease'
type Titles = readonly (readonly [isMeant: boolean, title: string])[]

const CATEGORY_LABELS = {
  business: { customer: '销售', supplier: '进货' },
  settlement: { customer: '收款', supplier: '付款' },
  refund: { customer: '退货', supplier: '采退' },
  adjustment: { customer: '调整', supplier: '调整' },
  wallet: { customer: '预收', supplier: '预付' },
} as const

const CATEGORIES: readonly PartnerLedgerCategory[] = [
  'business',
  'settlement',
  'refund',
  'adjustment',
  'wallet',
]

const OPENING_TYPES: ReadonlySet<string> = new Set(['adjustment', OPENING_BALANCE_ADJUSTMENT])
const REFUND_TYPES: Readonly<Record<PartnerType, ReadonlySet<string>>> = {
  customer: new Set([
    'sales_return',
    'sales_exchange_in',
    'sales_exchange_out',
    'sales_exchange_in_cancel',
    'sales_exchange_out_cancel',
  ]),
  supplier: new Set(['purchase_return', 'purchase_return_cancellation']),
}

export function buildPartnerLedgerEntries({
  arFlows,
  walletFlows,
  partnerType,
  filters,
  searchText,
  limit,
}: {
  readonly arFlows: readonly PartnerLedgerFlow[]
  readonly walletFlows: readonly PartnerLedgerFlow[]
  readonly partnerType: PartnerType
  readonly filters?: PartnerLedgerFilters | undefined
  readonly searchText?: string | undefined
  readonly limit?: number | undefined
}): readonly PartnerLedgerEntry[] {
  const entries = [
    ...arFlows.map((flow) => mapArFlowToPartnerLedgerEntry(flow, partnerType)),
    ...walletFlows.map((flow) => mapWalletFlowToPartnerLedgerEntry(flow, partnerType)),
  ].sort((a, b) => b.date.getTime() - a.date.getTime())
  return applyPartnerLedgerFilters(entries, filters, searchText).slice(0, limit)
}

export function applyPartnerLedgerFilters(
  entries: readonly PartnerLedgerEntry[],
  filters: PartnerLedgerFilters = {},
  searchText = '',
): readonly PartnerLedgerEntry[] {
  const { startDate, endDate, categories = [], minAmount, maxAmount, debtOnly } = filters
  const wanted = searchText.trim().toLowerCase()
  return entries.filter(
    ({ date, category, displayAmount, source, searchText: text }) =>
      !(startDate && date < startDate) &&
      !(endDate && date > endDate) &&
      (categories.length === 0 || categories.includes(category)) &&
      displayAmount >= (minAmount ?? 0) &&
      displayAmount <= (maxAmount ?? Number.POSITIVE_INFINITY) &&
      !(debtOnly && source !== 'ar') &&
      text.includes(wanted),
  )
}

export function getPartnerLedgerCategoryLabel(
  partnerType: PartnerType,
  category: PartnerLedgerCategory,
): string {
  return CATEGORY_LABELS[category][partnerType]
}

export function getPartnerLedgerCategoryOptions(partnerType: PartnerType) {
  return CATEGORIES.map((value) => ({
    value,
    label: getPartnerLedgerCategoryLabel(partnerType, value),
  }))
}

export function mapArFlowToPartnerLedgerEntry(
  flow: PartnerLedgerFlow,
  partnerType: PartnerType,
): PartnerLedgerEntry {
  const isIncrease = inPartnerTerms(partnerType, flow.amount) >= 0
  return toEntry(flow, partnerType, {
    source: 'ar',
    category: categoryOf(flow, partnerType),
    title:
      partnerType === 'customer'
        ? titleOfCustomerFlow(flow, isIncrease)
        : titleOfSupplierFlow(flow),
    direction: isIncrease ? 'increase' : 'decrease',
    amountTone: isIncrease ? 'danger' : 'success',
    amountLabel: isIncrease ? '欠款增加' : '欠款减少',
  })
}

export function mapWalletFlowToPartnerLedgerEntry(
  flow: PartnerLedgerFlow,
  partnerType: PartnerType,
): PartnerLedgerEntry {
  const { flowType, referenceType, amount } = flow
  const isIncrease =
    flowType === 'deposit' || flowType === 'refund_in' || (flowType === 'adjust' && amount >= 0)
  const prepayment = getPartnerLedgerCategoryLabel(partnerType, 'wallet')
  const amountLabel = `${prepayment}${isIncrease ? '增加' : '减少'}`
  return toEntry(flow, partnerType, {
    source: 'wallet',
    category: 'wallet',
    title: firstTitle(
      [
        [referenceType === 'adjustment' || referenceType === 'balance_adjust', '余额调整'],
        [referenceType === 'deposit', `${prepayment}款入账`],
        [referenceType === 'deposit_cancellation', `${prepayment}款作废`],
        [referenceType === 'withdraw', `${prepayment}款退回`],
      ],
      amountLabel,
    ),
    direction: isIncrease ? 'increase' : 'decrease',
    amountTone: isIncrease ? 'success' : 'danger',
    amountLabel,
  })
}

function categoryOf(
  { referenceType, flowType }: PartnerLedgerFlow,
  partnerType: PartnerType,
): PartnerLedgerCategory {
  if (OPENING_TYPES.has(referenceType)) return 'adjustment'
  if (REFUND_TYPES[partnerType].has(referenceType)) return 'refund'
  const business = partnerType === 'customer' ? 'receivable' : 'payable'
  return flowType === business ? 'business' : 'settlement'
}

function titleOfCustomerFlow(
  { referenceType, flowType }: PartnerLedgerFlow,
  isIncrease: boolean,
): string {
  return firstTitle(
    [
      [OPENING_TYPES.has(referenceType), '期初调整'],
      [REFUND_TYPES.customer.has(referenceType), isIncrease ? '退换货补款' : '销售退货'],
      [referenceType === 'sales_cancellation', '销售单作废'],
      [referenceType === 'manual_receipt_cancellation', '收款作废'],
      [flowType === 'receivable', '销售挂账'],
      [referenceType === 'sales', '订单收款'],
    ],
    '收款',
  )
}

function titleOfSupplierFlow({ referenceType, flowType }: PartnerLedgerFlow): string {
  return firstTitle(
    [
      [OPENING_TYPES.has(referenceType), '期初调整'],
      [referenceType === 'purchase_return', '采购退货冲减'],
      [referenceType === 'purchase_return_cancellation', '采购退货作废'],
      [referenceType === 'purchase_cancellation', '进货单作废'],
      [referenceType === 'manual_payment_cancellation', '付款作废'],
      [flowType === 'payable', '进货挂账'],
      [referenceType === 'purchase', '订单付款'],
    ],
    '付款',
  )
}

function firstTitle(titles: Titles, otherwise: string): string {
  return titles.find(([isMeant]) => isMeant)?.[1] ?? otherwise
}

function toEntry(
  flow: PartnerLedgerFlow,
  partnerType: PartnerType,
  reading: Pick<
    PartnerLedgerEntry,
    'source' | 'category' | 'title' | 'direction' | 'amountTone' | 'amountLabel'
  >,
): PartnerLedgerEntry {
  const { id, occurredAt, flowType, referenceType, referenceNo, remark, amount } = flow
  const description = [referenceNo, remark].filter(Boolean).join(' · ') || reading.title
  const texts = [reading.title, description, referenceNo, remark, referenceType, flowType]
  return {
    id,
    date: occurredAt,
    partnerType,
    flowType,
    referenceType,
    referenceNo,
    remark,
    ...reading,
    categoryLabel: getPartnerLedgerCategoryLabel(partnerType, reading.category),
    description,
    rawAmount: amount,
    displayAmount: Math.abs(amount),
    searchText: texts.filter(Boolean).join(' ').toLowerCase(),
  }
}
