/** Sales orders that were parked before they were finished. */

import type { CartItem } from '../../../cart/line'
import { sumCartScreenQuantities } from '../../../cart/packs'

/** A day. */
export const SALES_DRAFT_TTL_MS = 86_400_000

export const SALES_DRAFT_STATUS = {
  ACTIVE: 'active',
  DELETED: 'deleted',
  EXPIRED: 'expired',
} as const

/**
 * A stored quantity of 0 is shown as 0. Null, undefined, NaN and the infinities fall back to the
 * sum over the lines.
 */
export function resolveDraftDisplayQuantity(
  { displayQuantity }: { readonly displayQuantity?: number | null | undefined },
  lines: readonly CartItem[],
): number {
  return typeof displayQuantity === 'number' && Number.isFinite(displayQuantity)
    ? displayQuantity
    : sumCartScreenQuantities(lines)
}
