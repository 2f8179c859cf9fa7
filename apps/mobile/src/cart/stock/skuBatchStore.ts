/** The SKUs and stock of the products on a screen, so that a line hears only of changes to its own product. */

import { type CartItemInventorySource, EMPTY_CART_ITEM_INVENTORY_SOURCE } from './stockFigures'

export interface ProductSkuData extends CartItemInventorySource {
  /** The figures of the SKUs account for all stock of the product. */
  readonly canAccuratelyCalculate: boolean
  /** There is a colour or size to choose. */
  readonly hasRefinedSkus: boolean
}

/** By product business id; a product that is missing is still being read. */
export type ProductSkuBatch = ReadonlyMap<string, ProductSkuData>

export const EMPTY_PRODUCT_SKU_DATA: ProductSkuData = {
  ...EMPTY_CART_ITEM_INVENTORY_SOURCE,
  canAccuratelyCalculate: true,
  hasRefinedSkus: false,
}

export class ProductSkuBatchStore {
  readonly #listeners = new Map<string, Set<() => void>>()
  #batch: ProductSkuBatch

  constructor(batch: ProductSkuBatch) {
    this.#batch = batch
  }

  update(batch: ProductSkuBatch): void {
    const before = this.#batch
    this.#batch = batch
    for (const [productBusinessId, listeners] of this.#listeners) {
      if (batch.get(productBusinessId) === before.get(productBusinessId)) continue
      for (const listener of [...listeners]) listener()
    }
  }

  /** The answer ends it. */
  subscribe(productBusinessId: string, listener: () => void): () => void {
    const listeners = this.#listeners.get(productBusinessId) ?? new Set()
    this.#listeners.set(productBusinessId, listeners.add(listener))
    return () => {
      listeners.delete(listener)
      if (listeners.size === 0 && this.#listeners.get(productBusinessId) === listeners) {
        this.#listeners.delete(productBusinessId)
      }
    }
  }

  getSnapshot(productBusinessId: string): ProductSkuData {
    return this.#batch.get(productBusinessId) ?? EMPTY_PRODUCT_SKU_DATA
  }
}
