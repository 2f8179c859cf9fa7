/**
 * The mark of a line that counts colours and sizes though its product has none in the catalogue. Without it
 * such a line can't be told from one whose matrix is left over.
 */

import type { CartLineFlags } from '../line'

export const SKU_QUANTITY_MODE_LOCKED_FIELD = 'skuQuantityModeLocked' satisfies keyof CartLineFlags

export function isSkuQuantityModeLocked(flags: CartLineFlags | undefined): boolean {
  return flags?.[SKU_QUANTITY_MODE_LOCKED_FIELD] === true
}

export function withSkuQuantityModeLocked(flags: CartLineFlags | undefined): CartLineFlags {
  return { ...flags, [SKU_QUANTITY_MODE_LOCKED_FIELD]: true }
}

export function withoutSkuQuantityModeLocked(
  flags: CartLineFlags | undefined,
): CartLineFlags | undefined {
  const { [SKU_QUANTITY_MODE_LOCKED_FIELD]: _lock, ...others } = flags ?? {}
  return Object.keys(others).length > 0 ? others : undefined
}
