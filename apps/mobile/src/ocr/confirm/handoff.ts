/** A recognised slip on its way from the purchase to the screen that asks what its rows are. */

import type { PendingOcrRow } from '@corvane/shared/recognition'
import { createHandoffSlotStore } from '../../handoff/stores'

export interface PurchaseOcrToConfirm {
  readonly supplier: { readonly id: string; readonly name: string }
  readonly rows: readonly PendingOcrRow[]
  /** What of the slip is no row, and how sure the reader was. */
  readonly warnings: readonly string[]
  /** Lines of the slip that are in no row. */
  readonly leftOut: number
}

export const usePurchaseOcrToConfirmStore = createHandoffSlotStore<PurchaseOcrToConfirm>()
