/** What is still owed on a document. Every page, list, paper and report asks here. */

import { safeSubtract } from '../../money/cents'
import { type CancellableHeader, isDocumentTerminalCancelled } from '../referenceTypes'
import { getOrderUnpaid, type PaidDocument } from './orderTotals'

/** Goods of a document that came back later, and settle it beside the money paid for it. */
export interface GoodsBack {
  /** What they were worth, less what went out in their place. */
  readonly creditedAmount: number
  /** What was handed out of that. The rest was set off against the debt. */
  readonly refundedAmount: number
}

/**
 * What was charged, less what was paid for this very document, less what came back of it and was set off. A customer owes
 * it for a sale, the shop for a purchase. Below 0 when more was paid than the document comes to.
 */
export function getStillOwed(document: PaidDocument, goodsBack: GoodsBack | undefined): number {
  const { finalAmount, paidAmount } = document
  const { creditedAmount, refundedAmount } = goodsBack ?? { creditedAmount: 0, refundedAmount: 0 }
  // Money handed out beyond what was paid for this document had come in for no document in particular.
  const paidAndKept = Math.max(0, safeSubtract(paidAmount, refundedAmount))
  const owed = safeSubtract(safeSubtract(finalAmount, creditedAmount), paidAndKept)
  // What goods are worth beyond the debt is credit on the account.
  return Math.max(owed, Math.min(0, getOrderUnpaid(document)))
}

/**
 * What is open of the documents on one account, of which each comes with what is still owed on it, the newest first. Money
 * for no document in particular, and goods of none, leave documents owed that the account has long paid for: what is owed
 * in all is owed for the newest.
 */
export function limitToDebt<Document>(
  owed: readonly (readonly [Document, number])[],
  debt: number,
): readonly (readonly [Document, number])[] {
  let left = Math.max(0, debt)
  return owed.map(([document, amount]) => {
    const open = Math.min(amount, left)
    left = safeSubtract(left, Math.max(0, open))
    return [document, open]
  })
}

/** How far a document is settled, whatever settled it. */
export function resolveSettledStatus(
  document: PaidDocument & CancellableHeader,
  openAmount = getOrderUnpaid(document),
): 'unpaid' | 'partial' | 'completed' | 'cancelled' {
  if (isDocumentTerminalCancelled(document)) return 'cancelled'
  if (openAmount <= 0) return 'completed'
  return openAmount < document.finalAmount ? 'partial' : 'unpaid'
}
