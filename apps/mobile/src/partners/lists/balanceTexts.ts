/** How a balance reads: what is owed, what is left over, or that the two are even. */

import { formatLabeledImpactAmount } from '@corvane/shared/money'

export type PartnerBalanceTone = 'pending' | 'debt' | 'credit' | 'settled'

export interface PartnerBalanceDisplay {
  readonly tone: PartnerBalanceTone
  readonly label: string
  /** Empty while the balances are being added up. */
  readonly amount: string
}

export function getPartnerBalanceTone(balance: number | undefined): PartnerBalanceTone {
  if (balance === undefined) return 'pending'
  if (balance > 0) return 'debt'
  return balance < 0 ? 'credit' : 'settled'
}

/** Whoever is no customer is worded as a supplier. */
export function getPartnerBalanceDisplay(
  balance: number | undefined,
  partnerKind: string,
): PartnerBalanceDisplay {
  const tone = getPartnerBalanceTone(balance)
  const label = LABELS[partnerKind === 'customer' ? 'customer' : 'supplier'][tone]
  return { tone, label, amount: balance === undefined ? '' : formatLabeledImpactAmount(balance) }
}

const LABELS = {
  customer: { pending: '--', settled: '已结清', credit: '余额', debt: '待收' },
  supplier: { pending: '--', settled: '已结清', credit: '结余', debt: '应付' },
} as const
