/** How far a document is settled, and which documents a receipt or payment settles. */

import { formatCurrencyCompact } from '../../money/amountText'
import { ownValue } from '../../sync/rows/ownValue'
import type { LinkedDocument, MaybeText, SettlementStatus } from './item'

/**
 * What a customer gets for goods and wasn't paid out is off the account at once. Nobody owes it any more, and nobody is
 * to hand it out once again.
 */
export const SET_OFF = '已冲减账款'

export function resolveCreatedVsCurrentStatus(
  unpaid: number,
  createdTotal: number | undefined,
): SettlementStatus {
  if (unpaid <= 0) return 'settled'
  return Math.abs(unpaid) < Math.abs(createdTotal ?? 0) ? 'partial' : 'unsettled'
}

export function resolveSettlementDescription(
  unpaid: number,
  options?: { readonly tracksSettlement: boolean; readonly fallbackDescription?: string },
): string {
  if (options && !options.tracksSettlement && options.fallbackDescription) {
    return options.fallbackDescription
  }
  if (unpaid === 0) return '已结清'
  return unpaid > 0 ? `待收 ${yuanText(unpaid)}` : SET_OFF
}

/** The amount without its sign: the words before it say which way it runs. */
export function yuanText(amount: number): string {
  return formatCurrencyCompact(Math.abs(amount))
}

interface LinkedSettlement {
  readonly linkedDocuments: readonly LinkedDocument[]
  readonly hasOnlyCancelledLinks: boolean
}

export function buildLinkedSettlementDocuments({
  linkedBillNos,
  cancelledLinkedBillNos,
  allocationByBillNo = {},
  labelForBillNo,
}: {
  readonly linkedBillNos: readonly string[]
  readonly cancelledLinkedBillNos?: ReadonlySet<string> | undefined
  readonly allocationByBillNo?: Readonly<Record<string, number>> | undefined
  readonly labelForBillNo: (billNo: string) => string
}): LinkedSettlement {
  const billNos = new Set([...linkedBillNos, ...Object.keys(allocationByBillNo)])
  const inForce = [...billNos].filter((billNo) => !cancelledLinkedBillNos?.has(billNo))
  return {
    linkedDocuments: inForce.map((billNo) => {
      const amount = ownValue(allocationByBillNo, billNo) ?? 0
      return { billNo, label: labelForBillNo(billNo), ...(amount > 0 ? { amount } : {}) }
    }),
    hasOnlyCancelledLinks: billNos.size > 0 && inForce.length === 0,
  }
}

export function resolveLinkedSettlementDescription(
  linkedCount: number,
  hasOnlyCancelledLinks: boolean,
  texts: { readonly fallbackRemark: MaybeText; readonly standaloneLabel: string },
): string {
  if (linkedCount > 0) return `关联 ${linkedCount} 笔单据`
  if (hasOnlyCancelledLinks) return '关联单据已作废'
  return texts.fallbackRemark || texts.standaloneLabel
}
