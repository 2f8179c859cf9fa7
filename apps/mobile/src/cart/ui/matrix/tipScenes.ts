/** Where the tip about filling a whole column is shown, and dismissed, apart. */

import { ownValue } from '@corvane/shared/sync'
import type { CartScene } from '../../scenes'

export type BatchFillTipScene =
  | 'sales'
  | 'purchase'
  | 'purchaseReturn'
  | 'salesReturnExchange'
  | 'inventoryCheck'
  | 'inventoryTransfer'
  | 'productCreate'
  | 'productEdit'

const FORM_SCENES: Readonly<Record<string, BatchFillTipScene>> = {
  'catalog-create': 'productCreate',
  'purchase-product-editor': 'productCreate',
  'purchase-line-draft': 'productCreate',
  'archive-edit': 'productEdit',
}

/** Both panes of an exchange share one tip. */
export function resolveColumnHeaderBatchFillTipSceneFromCart(scene: CartScene): BatchFillTipScene {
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
