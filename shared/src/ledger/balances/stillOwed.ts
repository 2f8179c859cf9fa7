/** What is still owed on documents, one by one and on one account. */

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
 * What a document and the goods that came back of it have left on its partner's account: what was charged, less what came
 * back, less the money that was paid and not handed out again. Below 0 when the partner has credit from it.
 */
export function getStillOwed(
  { finalAmount, paidAmount }: PaidDocument,
  { creditedAmount, refundedAmount }: GoodsBack = { creditedAmount: 0, refundedAmount: 0 },
): number {
  const keptAmount = safeSubtract(paidAmount, refundedAmount)
  return safeSubtract(safeSubtract(finalAmount, creditedAmount), keptAmount)
}

/** What is owed in all is owed for the newest document, as far as that is open. */
export function owedForNewest(amount: number, debt: number): number {
  return Math.max(0, Math.min(amount, debt))
}

/**
 * What is open of the documents on one account, of which each comes with what is still owed on it, the newest first. Money
 * for no document in particular, and goods of none, leave documents owed that the account has long paid for.
 */
export function limitToDebt<Document>(
  owed: readonly (readonly [Document, number])[],
  debt: number,
): readonly (readonly [Document, number])[] {
  let left = debt
  return owed.map(([document, amount]) => {
    const open = owedForNewest(amount, left)
    left = safeSubtract(left, open)
    return [document, open]
  })
}

/** How far a document is settled, whatever settled it. */
export function resolveSettledStatus(
  document: PaidDocument & CancellableHeader,
  openAmount = getOrderUnpaid(document),
): 'confirmed' | 'partial' | 'completed' | 'cancelled' {
  if (isDocumentTerminalCancelled(document)) return 'cancelled'
  if (openAmount <= 0) return 'completed'
  return openAmount < document.finalAmount ? 'partial' : 'confirmed'
}
