/** Where the tip about filling a whole column is shown, and dismissed, apart. */

import { ownValue } from '@corvane/shared/sync'
import type { CartScene } from '../../scenes'
import type { MatrixColumn } from './columns'

export type BatchFillTipScene =
  | 'sales'
  | 'purchase'
  | 'purchaseReturn'
  | 'salesReturnExchange'
  | 'inventoryCheck'
  | 'inventoryTransfer'
  | 'productCreate'
  | 'productEdit'

/**
 * Needs a scene and at least one column that can be both edited and filled from its heading. Where
 * all of them are locked there is nothing to explain.
 */
export function shouldShowColumnHeaderBatchFillTip(
  tipScene: BatchFillTipScene | null | undefined,
  columns: readonly MatrixColumn[],
): boolean {
  return Boolean(tipScene) && columns.some(({ editable, headerFill }) => editable && headerFill)
}

/**
 * Hosts of cart lines such as "sales" have no entry, so they resolve to null.
 */
const FORM_SCENES: Readonly<Record<string, BatchFillTipScene>> = {
  'catalog-create': 'productCreate',
  'purchase-product-editor': 'productCreate',
  'purchase-line-draft': 'productCreate',
  'archive-edit': 'productEdit',
}

/** Both panes of an exchange share one tip. */
export function resolveColumnHeaderBatchFillTipSceneFromCart(scene: CartScene): BatchFillTipScene {
  // The remaining cart scenes pass through under their own names. The return type checks this: a
  // new cart scene that isn't also a tip scene won't compile.
  return scene === 'salesExchangeOut' || scene === 'salesExchangeReturn'
    ? 'salesReturnExchange'
    : scene
}

/** Null: no tip. */
export function resolveColumnHeaderBatchFillTipSceneFromFormHost(
  host: string,
): BatchFillTipScene | null {
  return ownValue(FORM_SCENES, host) ?? null
}
