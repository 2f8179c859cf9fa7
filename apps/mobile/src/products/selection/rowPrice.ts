/** The price on a row of the selection: what the product trades at in the document for which it is picked. */

import { formatSensitiveValue } from '@corvane/shared/records'
import { policyOf } from '../../cart/policies/policies'
import { formatProductSearchDisplayPriceLabel } from '../../cart/pricing/searchLabels'
import type { CartScene } from '../../cart/scenes'
import type { SearchProduct } from '../../queries/products/searchProduct'

/** Here goods are priced at what they cost the shop. */
export const SENSITIVE_PRICE_SCENES: ReadonlySet<CartScene> = new Set([
  'purchase',
  'purchaseReturn',
  'inventoryCheck',
])

export function formatSelectionRowPrice({
  product,
  scene,
  canViewPurchasePrice,
  preferredSupplierId,
}: {
  readonly product: SearchProduct
  readonly scene: CartScene
  readonly canViewPurchasePrice: boolean
  readonly preferredSupplierId: string | undefined
}): string {
  if (SENSITIVE_PRICE_SCENES.has(scene) && !canViewPurchasePrice) {
    return formatSensitiveValue({ kind: 'currency', allowed: false })
  }
  return formatProductSearchDisplayPriceLabel({
    scene,
    product,
    fallbackPrice: policyOf(scene).resolveUnitPrice({ product, preferredSupplierId }) ?? 0,
    preferFallbackPrice: preferredSupplierId !== undefined,
  })
}
