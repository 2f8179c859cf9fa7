import type { PartnerType } from '@corvane/shared/ledger'
import { useOpenAmounts } from '../../../screenData/lists/useOpenAmounts'
import type { OpenOrder } from './settlingForm'

/** The chosen orders with what they lack by now: somebody else may have settled or voided them. */
export function useOrdersByNow<Order extends OpenOrder>(
  partnerType: PartnerType,
  chosen: readonly Order[],
): readonly Order[] {
  const { openAmounts, loading } = useOpenAmounts(partnerType, chosen)
  if (loading || !openAmounts) return chosen
  // One that is missing lacks nothing any more.
  return chosen.map((order) => ({ ...order, unpaidAmount: openAmounts.get(order.billNo) ?? 0 }))
}
