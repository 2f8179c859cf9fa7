/** The price on a row of the selection: what the product trades at in the document for which it is picked. */

import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { policyOf } from '../../cart/policies/policies'
import { formatProductSearchDisplayPriceLabel } from '../../cart/pricing/searchLabels'
import type { CartScene } from '../../cart/scenes'
import { isSensitiveCostScene } from '../../cart/ui/matrix/policy'
import type { SearchProduct } from '../../queries/products/searchProduct'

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
  if (isSensitiveCostScene(scene) && !canViewPurchasePrice) {
    return HIDDEN_AMOUNT
  }
  return formatProductSearchDisplayPriceLabel({
    scene,
    product,
    fallbackPrice: policyOf(scene).resolveUnitPrice({ product, preferredSupplierId }) ?? 0,
    preferFallbackPrice: preferredSupplierId !== undefined,
  })
}
