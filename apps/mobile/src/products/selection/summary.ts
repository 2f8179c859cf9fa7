/** What the selected products come to. */

import type { CartScene } from '../../cart/scenes'
import { getSelectionStatus, type SelectionStatus } from '../../cart/selection'
import { calculateCartStats } from '../../cart/stats'
import type { ProductSelectionItem } from './items'

export interface SelectionSummary {
  readonly effectiveItems: readonly ProductSelectionItem[]
  /** Their colours and sizes are still without quantities. */
  readonly pendingItems: readonly ProductSelectionItem[]
  /** In pieces; in a stocktake, how many products there are to count. */
  readonly totalQuantity: number
  readonly totalAmount: number
}

export function getProductSelectionStatus(
  item: ProductSelectionItem | undefined,
  scene: CartScene,
): SelectionStatus {
  // A product without lines, or no product at all, is unselected. One pending line is enough to
  // make the whole product pending, even if its other lines have quantities.
  const statuses = item?.lines.map((line) => getSelectionStatus(line, scene)) ?? []
  if (statuses.length === 0) return 'unselected'
  return statuses.includes('pendingRefinement') ? 'pendingRefinement' : 'selected'
}

export function summarizeSelections(
  selections: Iterable<ProductSelectionItem>,
  scene: CartScene,
): SelectionSummary {
  // Copied because the caller may pass an iterator such as map.values(), which can be walked only
  // once, while the items are gone through several times below.
  const items = [...selections]
  const ofStatus = (status: SelectionStatus) =>
    items.filter((item) => getProductSelectionStatus(item, scene) === status)
  const effectiveItems = ofStatus('selected')
  const pendingItems = ofStatus('pendingRefinement')
  const count = effectiveItems.length
  if (scene === 'inventoryCheck') {
    return { effectiveItems, pendingItems, totalQuantity: count, totalAmount: 0 }
  }
  // Lines are taken from all items, not just the effective ones. A product with one line of 5 and
  // one pending line is listed as pending, yet its 5 pieces still count in the totals.
  const lines = items
    .flatMap((item) => item.lines)
    .filter((line) => getSelectionStatus(line, scene) === 'selected')
  const { totalQuantity, totalAmount } = calculateCartStats(lines, scene)
  return { effectiveItems, pendingItems, totalQuantity, totalAmount }
}
