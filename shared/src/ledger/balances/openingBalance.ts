/**
 * What a partner owed before the first document. It is never overwritten: a change appends a flow
 * that tells on which earlier flows it stands, so that two devices can't both correct the same balance.
 */

import { z } from 'zod'
import { formatCurrencyFixed } from '../../money/amountText'
import { safeSubtract } from '../../money/cents'
import { hasAtMostDecimals } from '../../money/decimalBounds'
import { isScannedCode, toPlainDigits } from '../../money/typedNumber'
import { signedDecimalAmountSchema } from '../../records/decimals'
import type { Permission } from '../../records/people/permissions'
import { type RowNumber, sumAmounts } from '../rowValues'
import { inPartnerTerms, type PartnerType } from './moneyFlows'

export const OPENING_BALANCE_ADJUSTMENT = 'opening_balance_correction'
export const OPENING_BALANCE_SOURCES = [
  { referenceType: OPENING_BALANCE_ADJUSTMENT },
  { referenceType: 'adjustment', referenceNo: 'OPEN' },
] as const
export const OPENING_BALANCE_RESOURCE = 'opening_balance_adjustment'
export const OPENING_BALANCE_STALE_MESSAGE = '期初已被其他设备修改，本次调整未保存，请重新修改'
export const OPENING_BALANCE_PENDING_MESSAGE = '期初调整待同步，请先完成同步后再修改'

export const OPENING_BALANCE_LABELS = {
  customer: { debt: '期初欠款', prepayment: '期初预收' },
  supplier: { debt: '欠供应商款', prepayment: '预付供应商款' },
} as const

export const OPENING_BALANCE_MUTUAL_EXCLUSIVITY_ERRORS = {
  customer: '期初欠款和期初预收只能填一项，请只保留其中一个金额',
  supplier: '欠供应商款和预付供应商款只能填一项，请只保留其中一个金额',
} as const

export interface OpeningBalancePartner {
  readonly tenantId: string
  readonly shopId: string
  readonly partnerType: PartnerType
  readonly partnerId: string
}

export interface OpeningBalanceFlow {
  readonly referenceType?: string | null | undefined
  readonly referenceNo?: string | null | undefined
}

export interface PartnerFlow extends OpeningBalanceFlow, OpeningBalancePartner {
  readonly id: string
  readonly amount: RowNumber
  readonly isDeleted?: boolean | null | undefined
}

export interface OpeningBalance {
  /** Yuan; above 0 a debt of the customer, or of the shop to the supplier, below 0 a prepayment. */
  readonly openingBalance: number
  readonly flowIds: readonly string[]
}
export type OpeningBalanceSnapshot = OpeningBalancePartner & OpeningBalance

const balance = signedDecimalAmountSchema.refine(
  (value) => hasAtMostDecimals(value, 2),
  '金额最多保留两位小数',
)
const flowIds = z
  .array(z.string().min(1))
  .refine((ids) => new Set(ids).size === ids.length)
  .readonly()

export const openingBalanceAdjustmentChangesSchema = z.strictObject({
  openingBalance: z.object({ before: balance, after: balance }),
  openingFlowIds: z.object({ before: flowIds, after: flowIds }),
})
export type OpeningBalanceAdjustmentChanges = z.infer<typeof openingBalanceAdjustmentChangesSchema>

export interface OpeningBalanceAdjustment {
  readonly flowType: 'adjust'
  readonly referenceType: typeof OPENING_BALANCE_ADJUSTMENT
  /** The new flow's own id. */
  readonly referenceNo: string
  readonly amount: number
  readonly changes: OpeningBalanceAdjustmentChanges
}

export function isOpeningBalanceSource(flow: OpeningBalanceFlow): boolean {
  return OPENING_BALANCE_SOURCES.some(
    (source) =>
      source.referenceType === flow.referenceType &&
      (!('referenceNo' in source) || source.referenceNo === flow.referenceNo),
  )
}

export function buildOpeningBalanceSnapshot<Partner extends OpeningBalancePartner>(
  partner: Partner,
  flows: readonly PartnerFlow[],
): Partner & OpeningBalance {
  const opening = flows.filter(
    (flow) => !flow.isDeleted && isOpeningBalanceSource(flow) && belongsTo(flow, partner),
  )
  return {
    ...partner,
    openingBalance: inPartnerTerms(partner.partnerType, sumAmounts(opening)),
    flowIds: opening.map((flow) => flow.id).sort(),
  }
}

export function sameOpeningBalanceBasis(a: readonly string[], b: readonly string[]): boolean {
  const sorted = [...b].sort()
  return a.length === b.length && [...a].sort().every((id, index) => id === sorted[index])
}

export function buildOpeningBalanceAdjustment(
  snapshot: OpeningBalanceSnapshot,
  newBalance: number,
  referenceNo: string,
): OpeningBalanceAdjustment {
  const before = snapshot.openingBalance
  const after = balance.parse(newBalance)
  const difference = signedDecimalAmountSchema.parse(safeSubtract(after, before))
  if (difference === 0) throw new Error('期初金额没有变化')
  if (snapshot.flowIds.includes(referenceNo)) throw new Error('调整记录 ID 已存在')
  return {
    flowType: 'adjust',
    referenceType: OPENING_BALANCE_ADJUSTMENT,
    referenceNo,
    amount: inPartnerTerms(snapshot.partnerType, difference),
    changes: {
      openingBalance: { before, after },
      openingFlowIds: {
        before: [...snapshot.flowIds].sort(),
        after: [...snapshot.flowIds, referenceNo].sort(),
      },
    },
  }
}

export function parseOpeningBalanceAdjustmentChanges(
  changes: unknown,
): OpeningBalanceAdjustmentChanges {
  return openingBalanceAdjustmentChangesSchema.parse(
    typeof changes === 'string' ? JSON.parse(changes) : changes,
  )
}

export interface ReceivedOpeningBalanceFlow {
  readonly flowType: string
  readonly amount: number
  readonly referenceNo?: string | null | undefined
}

/** "stale": another device changed the balance since; "invalid": the record contradicts itself. */
export function validateOpeningBalanceAdjustment(
  snapshot: OpeningBalanceSnapshot,
  flow: ReceivedOpeningBalanceFlow,
  changes: unknown,
): 'accept' | 'stale' | 'invalid' {
  try {
    const { openingBalance, openingFlowIds } = parseOpeningBalanceAdjustmentChanges(changes)
    if (!sameOpeningBalanceBasis(openingFlowIds.before, snapshot.flowIds)) return 'stale'
    if (openingBalance.before !== snapshot.openingBalance || !flow.referenceNo) return 'invalid'
    const expected = buildOpeningBalanceAdjustment(snapshot, openingBalance.after, flow.referenceNo)
    const agrees =
      flow.flowType === expected.flowType &&
      flow.amount === expected.amount &&
      sameOpeningBalanceBasis(openingFlowIds.after, expected.changes.openingFlowIds.after)
    return agrees ? 'accept' : 'invalid'
  } catch {
    // Whatever can't be read or rebuilt was not written by this rule.
    return 'invalid'
  }
}

export function openingBalanceLogAction(partnerType: string): string {
  return partnerType === 'customer'
    ? 'adjust_customer_opening_balance'
    : 'adjust_supplier_opening_balance'
}

export function openingBalancePermission(partnerType: string): Permission {
  return partnerType === 'customer' ? 'customer.edit' : 'goods.purchase.manage_supplier'
}

/** Nothing for an empty field or 0. */
export function parseOptionalPositiveMoney(text: string): number | undefined | 'invalid' {
  const typed = toPlainDigits(text)
  if (typed === '') return undefined
  if (isScannedCode(text) || !/^(\d+(\.\d{0,2})?|\.\d{1,2})$/.test(typed)) return 'invalid'
  const amount = Number(typed)
  if (!signedDecimalAmountSchema.safeParse(amount).success) return 'invalid'
  return amount === 0 ? undefined : amount
}

export function resolveOpeningBalancePair(fields: {
  readonly debt: string
  readonly prepayment: string
  readonly partnerType: PartnerType
}):
  | { readonly ok: true; readonly signedAmount: number }
  | { readonly ok: false; readonly error: string } {
  const debt = parseOptionalPositiveMoney(fields.debt)
  const prepayment = parseOptionalPositiveMoney(fields.prepayment)
  if (debt === 'invalid' || prepayment === 'invalid') return { ok: false, error: '请输入正数金额' }
  if (debt && prepayment) {
    return { ok: false, error: OPENING_BALANCE_MUTUAL_EXCLUSIVITY_ERRORS[fields.partnerType] }
  }
  return { ok: true, signedAmount: safeSubtract(debt ?? 0, prepayment ?? 0) }
}

export function describeOpeningBalance(partnerType: PartnerType, signedAmount: number): string {
  if (signedAmount === 0) return '无期初账款'
  const labels = OPENING_BALANCE_LABELS[partnerType]
  const label = signedAmount > 0 ? labels.debt : labels.prepayment
  return `${label} ${formatCurrencyFixed(Math.abs(signedAmount))}`
}

export function splitSignedOpeningBalance(signedAmount: number | null | undefined): {
  readonly debt: string
  readonly prepayment: string
} {
  const amount = signedAmount ?? 0
  return {
    debt: amount > 0 ? String(amount) : '',
    prepayment: amount < 0 ? String(-amount) : '',
  }
}

function belongsTo(flow: PartnerFlow, partner: OpeningBalancePartner): boolean {
  return (
    flow.tenantId === partner.tenantId &&
    flow.shopId === partner.shopId &&
    flow.partnerType === partner.partnerType &&
    flow.partnerId === partner.partnerId
  )
}
