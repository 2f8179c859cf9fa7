import { toCents } from '../../money/cents'

export type OrderPaymentStatus = 'confirmed' | 'partial' | 'completed'

/** A negative amount is money the shop gives back: it is settled when as much has gone out. */
export function resolveOrderPaymentStatus(
  finalAmount: number,
  paidAmount: number,
): OrderPaymentStatus {
  const due = toCents(finalAmount)
  const paid = toCents(paidAmount)
  const settled = due < 0 ? paid <= due : paid >= due
  if (settled) return 'completed'
  return paid === 0 ? 'confirmed' : 'partial'
}
