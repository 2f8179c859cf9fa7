/** What is still owed on a document. Every page, list, paper and report asks here. */

import { safeAdd, safeSubtract } from '../../money/cents'
import { type CancellableHeader, isDocumentTerminalCancelled } from '../referenceTypes'
import { getOrderUnpaid, type PaidDocument } from './orderTotals'

/** What settles a document beside the money paid for it: mostly goods that came back later. */
export interface GoodsBack {
  /** What they were worth, less what went out in their place. */
  readonly creditedAmount: number
  /** What was handed out of that. The rest was set off against the debt. */
  readonly refundedAmount: number
  /** Paid for the voided document that this one replaces, by receipts or payments that stayed in force. */
  readonly keptAmount?: number
  /** Paid for it once, by receipts or payments that were voided since. */
  readonly voidedAmount?: number
}

/**
 * What was charged, less what was paid, less what came back and was set off. A customer owes it for a sale, the shop for
 * a purchase. Below 0 when more was paid than the document comes to.
 */
export function getStillOwed(document: PaidDocument, goodsBack: GoodsBack | undefined): number {
  const { finalAmount, paidAmount } = document
  const back: Partial<GoodsBack> = goodsBack ?? {}
  const { creditedAmount = 0, refundedAmount = 0, keptAmount = 0, voidedAmount = 0 } = back
  // Money handed out beyond what was ever paid for this document had come in for no document in particular.
  const paidAndKept = Math.max(
    -voidedAmount,
    safeSubtract(safeAdd(paidAmount, keptAmount), refundedAmount),
  )
  const owed = safeSubtract(safeSubtract(finalAmount, creditedAmount), paidAndKept)
  // What goods are worth beyond the debt is credit on the account.
  return Math.max(owed, Math.min(0, getOrderUnpaid(document)))
}

/** How far a document is settled, whatever settled it. */
export function resolveSettledStatus(
  document: PaidDocument & CancellableHeader,
  goodsBack: GoodsBack | undefined,
): 'unpaid' | 'partial' | 'completed' | 'cancelled' {
  if (isDocumentTerminalCancelled(document)) return 'cancelled'
  const owed = getStillOwed(document, goodsBack)
  if (owed <= 0) return 'completed'
  return owed < document.finalAmount ? 'partial' : 'unpaid'
}
