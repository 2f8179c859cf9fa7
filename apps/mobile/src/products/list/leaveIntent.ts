/** What a screen that was opened from the product list tells the list, which hears it when the user comes back. */

import { registerSessionCache } from '../../services/session/sessionCaches'

export type ProductListLeaveIntent =
  /** Nothing has changed. */
  | { readonly kind: 'browse' }
  | { readonly kind: 'edit' | 'create'; readonly productBusinessId: string }
  /** The list keeps its place at the row of the anchor. */
  | { readonly kind: 'delete' | 'batch'; readonly anchorIndex: number }

let waiting: ProductListLeaveIntent | undefined

registerSessionCache(resetProductListLeaveIntent)

/** Only the newest word counts. */
export function setProductListLeaveIntent(intent: ProductListLeaveIntent): void {
  waiting = intent
}

export function peekProductListLeaveIntent(): ProductListLeaveIntent | undefined {
  return waiting
}

export function consumeProductListLeaveIntent(): ProductListLeaveIntent | undefined {
  const intent = waiting
  waiting = undefined
  return intent
}

export function resetProductListLeaveIntent(): void {
  waiting = undefined
}

/** Whether a detail was opened from a row of the list, be it the first. */
export function isProductListAnchoredSession(
  anchorIndex: number | undefined,
): anchorIndex is number {
  return anchorIndex !== undefined
}

export interface ProductListRefreshes {
  readonly syncProductRow: (productBusinessId: string) => unknown
  readonly reloadFromStartWithAnchor: (anchorIndex: number) => Promise<void>
  readonly refreshProducts?: (() => unknown) | undefined
  /** Before the list is read, so that the screen can mark the product. */
  readonly onEditReturn?: ((productBusinessId: string) => void) | undefined
  readonly onCreateReturn?: ((productBusinessId: string) => void) | undefined
  /** The screen may scroll back to the row. */
  readonly onReloadComplete?: ((anchorIndex: number) => void) | undefined
}

export function applyLeaveIntent(
  intent: ProductListLeaveIntent,
  refreshes: ProductListRefreshes,
): void {
  switch (intent.kind) {
    case 'browse':
      return
    case 'edit':
      refreshes.onEditReturn?.(intent.productBusinessId)
      refreshes.syncProductRow(intent.productBusinessId)
      return
    case 'create':
      refreshes.onCreateReturn?.(intent.productBusinessId)
      refreshes.refreshProducts?.()
      return
    default:
      // The list itself says when it can't be read.
      refreshes.reloadFromStartWithAnchor(intent.anchorIndex).then(
        () => refreshes.onReloadComplete?.(intent.anchorIndex),
        () => {},
      )
  }
}
