/** What the product search of an entry screen looks for: a sale wants other goods first than a purchase. */

import type { ProductSearchScene } from '@corvane/shared/recognition'
import type { ProductSearchFilters } from '../../queries/search/scope'
import { isPurchaseCartItem } from '../line'
import type { CartScene } from '../scenes'
import { policyOf } from './policies'

export interface ProductSearchPolicy {
  /** For the ranking. */
  readonly searchScene: ProductSearchScene
  readonly filters: ProductSearchFilters
}

export function productSearchPolicyOf(scene: CartScene): ProductSearchPolicy {
  return {
    searchScene: resolveProductSearchScene(scene),
    filters: {
      ...buildListingFilter(scene),
      ...(isPurchaseCartItem({ scene }) && { includeSupplierInfo: true }),
      ...(scene === 'inventoryTransfer' && { onlyWithStock: true }),
    },
  }
}

export function resolveProductSearchScene(scene: CartScene): ProductSearchScene {
  return scene === 'inventoryCheck' || scene === 'inventoryTransfer' ? 'selection' : scene
}

/** Whether what was taken off sale stays out. */
export function isListingLocked(scene: CartScene): boolean {
  return policyOf(scene).productSelection.listingFilter === 'activeOnly'
}

export function buildListingFilter(scene: CartScene): Pick<ProductSearchFilters, 'status'> {
  return isListingLocked(scene) ? { status: 'active' } : {}
}

export function resolvePreferredSupplierIdForScene(
  scene: CartScene,
  supplierId: string | undefined,
): string | undefined {
  return isPurchaseCartItem({ scene }) && supplierId ? supplierId : undefined
}
