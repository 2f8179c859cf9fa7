/** The way of a recognised slip: from the purchase to the screen that asks what its rows are, and back. */

import type { PendingOcrRow } from '@corvane/shared/recognition'
import {
  createHandoffQueueStore,
  createHandoffSlotStore,
} from '../../documents/detail/handoff/stores'
import type { OcrConfirmRow } from './session'

interface SlipSupplier {
  readonly id: string
  readonly name: string
}

export interface PurchaseOcrToConfirm {
  readonly supplier: SlipSupplier
  readonly rows: readonly PendingOcrRow[]
  /** What of the slip is no row, and how sure the reader was. */
  readonly warnings: readonly string[]
  /** Lines of the slip that are in no row. */
  readonly leftOut: number
}

export interface PurchaseOcrToCart {
  readonly supplier: SlipSupplier
  readonly rows: readonly OcrConfirmRow[]
}

export const usePurchaseOcrToConfirmStore = createHandoffSlotStore<PurchaseOcrToConfirm>()

/** Rows whose goods are certain, for whoever has them before the purchase is open. */
export const usePurchaseOcrToCartStore = createHandoffQueueStore<PurchaseOcrToCart>()

/** One after the other: they share a cart. */
export async function processPurchaseOcrToCart(
  apply: (batch: PurchaseOcrToCart) => Promise<unknown>,
): Promise<void> {
  for (const batch of usePurchaseOcrToCartStore.getState().consumeAll()) {
    if (batch.rows.length > 0) await apply(batch)
  }
}
