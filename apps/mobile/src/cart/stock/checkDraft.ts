/** A stocktake that is being entered: what was counted, what the books say, and what has moved meanwhile. */

import {
  allCells,
  calculateSkuStateQuantity,
  isMatrixSkuState,
  mapCells,
  type SkuState,
} from '@corvane/shared/catalog'
import { firstCountOf } from '../adding/searchPayload'
import {
  type CartItem,
  type CartLineFlags,
  ensureCartSkuState,
  isInventoryCheckCartItem,
} from '../line'
import {
  calculateInventoryCheckSummary,
  getInventoryCheckBookQuantitySnapshot,
  type InventoryCheckFigures,
  type InventoryCheckSummary,
  readInventoryCheckFigures,
} from '../policies/inventoryCheck'
import { getCartLineUnitPrice } from '../pricing/amounts'
import { type CartItemInventorySource, projectCartItemInventory } from './stockFigures'

/** By product business id. */
export type InventorySources = ReadonlyMap<string, CartItemInventorySource>

/** Goods that were sold or came in since the counting began. */
export interface SkuSnapshotDrift {
  /** Both missing on a line without colours and sizes. */
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  readonly bookQuantitySnapshot: number
  readonly currentBookQuantity: number
  /** Missing when nobody has changed the figure at which counting starts. */
  readonly countedQuantity?: number | undefined
}

/**
 * Stands both on the draft line and in the customFields of its renderData; resolveLine spreads one
 * object into the two, so they agree.
 */
interface CountedFigures {
  readonly bookQuantitySnapshot: number
  readonly currentBookQuantity: number
  readonly skuSnapshotDrifts: readonly SkuSnapshotDrift[]
  readonly hasSnapshotDrift: boolean
}

/**
 * The figures of one line beside a copy of it for drawing. It is a picture of the moment it was
 * resolved; a rebase takes only itemId from it and fetches the line anew.
 */
export interface InventoryCheckDraftLine extends InventoryCheckFigures, CountedFigures {
  readonly itemId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly skuBusinessId: string | undefined
  readonly skuState: SkuState
  readonly unitPrice: number
  readonly renderData: CartItem & { readonly customFields: CartLineFlags & CountedFigures }
}

export interface InventoryCheckDraftResolution {
  readonly lines: readonly InventoryCheckDraftLine[]
  readonly summary: InventoryCheckSummary
  readonly hasSnapshotDrift: boolean
}

/**
 * Keeps the order of the items. A product without a source counts as unmoved, so that without any
 * sources hasSnapshotDrift is false.
 */
export function resolveInventoryCheckDraft(
  items: readonly CartItem[],
  sources?: InventorySources,
): InventoryCheckDraftResolution {
  const lines = items.map((item) => resolveLine(item, sources?.get(item.productBusinessId)))
  return {
    lines,
    summary: calculateInventoryCheckSummary(lines),
    hasSnapshotDrift: lines.some(({ hasSnapshotDrift }) => hasSnapshotDrift),
  }
}

export const getInventoryCheckItemSkuState = ensureCartSkuState

/** Exact: a stocktake whose books don't agree with the server's is given up when it is sent. */
export function detectInventoryCheckSkuSnapshotDrifts(
  line: CartItem,
  source?: CartItemInventorySource,
): readonly SkuSnapshotDrift[] {
  // Without a source there is nothing to compare with, which is reported as no drift.
  if (!source) return []
  const now = projectCartItemInventory(line, source)
  const before = ensureCartSkuState(line)
  // Cells can be compared only when both sides have them. Otherwise the whole line is one SKU, and
  // the single drift bears no names.
  if (!isMatrixSkuState(before) || !isMatrixSkuState(now.skuState)) {
    const bookQuantitySnapshot = getInventoryCheckBookQuantitySnapshot(line)
    const currentBookQuantity = now.inventory ?? 0
    // A source that lists no SKUs proves no movement, whatever quantity comes out of the
    // projection.
    const hasMoved = source.skus.length > 0 && currentBookQuantity !== bookQuantitySnapshot
    const countedQuantity = countOf(line, line.quantity, bookQuantitySnapshot)
    return hasMoved ? [{ bookQuantitySnapshot, currentBookQuantity, countedQuantity }] : []
  }
  const { allocations } = now.skuState
  return allCells(before).flatMap(({ key, colorName, sizeName, inventory, quantity }) => {
    // A cell that the projection lacks falls back to its own snapshot and so doesn't drift. With 5
    // in the snapshot and 3 now, the cell is reported; with 5 and 5 it is left out.
    const currentBookQuantity = allocations[key]?.inventory ?? inventory
    if (currentBookQuantity === inventory) return []
    const countedQuantity = countOf(line, quantity, inventory)
    const names = { colorName, sizeName }
    return [{ ...names, bookQuantitySnapshot: inventory, currentBookQuantity, countedQuantity }]
  })
}

/**
 * Compares figures alone: a count equal to the start is taken as untouched and comes back as
 * undefined. On a line that counts from zero, 0 is untouched and 4 is a count, whatever the books
 * say.
 */
function countOf(line: CartItem, quantity: number, bookQuantity: number): number | undefined {
  return quantity === startOfCount(line, bookQuantity) ? undefined : quantity
}

/**
 * The one place that decides where counting starts. countOf and withKeptCounts must both use it,
 * or an untouched figure would be taken for a count after a rebase.
 */
function startOfCount({ countsFromZero }: CartItem, bookQuantity: number): number {
  return countsFromZero ? 0 : firstCountOf(bookQuantity)
}

/** The books of now; what was counted stays. */
export function rebaseInventoryCheckSnapshot(
  line: CartItem,
  source?: CartItemInventorySource,
): CartItem {
  // Without a source the line's own inventory becomes the new snapshot: snapshot 10 and inventory
  // 8 give 8 for both. The old snapshot stays only where there is no inventory either.
  const now = source ? projectCartItemInventory(line, source) : line
  const bookQuantity = now.inventory ?? getInventoryCheckBookQuantitySnapshot(line)
  // Both fields take the same figure. The quantity isn't settled here; withKeptCounts does that
  // afterwards, with the old line at hand.
  return { ...now, inventory: bookQuantity, bookQuantitySnapshot: bookQuantity }
}

export function getDriftedInventoryCheckLines({
  lines,
}: InventoryCheckDraftResolution): readonly InventoryCheckDraftLine[] {
  // Relies on the flag that resolveLine set, so the list is empty exactly when the resolution it
  // made has no drift.
  return lines.filter(({ hasSnapshotDrift }) => hasSnapshotDrift)
}

/** The rebased lines by their ids, for the cart to take over. */
export function applyInventoryCheckSnapshotRebase(
  lines: readonly InventoryCheckDraftLine[],
  getItem: (itemId: string) => CartItem | undefined,
  getSource: (productBusinessId: string) => CartItemInventorySource | undefined,
  keepCount: KeepCount = keepOwnCount,
): Readonly<Record<string, CartItem>> {
  return Object.fromEntries(
    lines.flatMap(({ itemId }) => {
      // Read again by id, since the cart may have changed after the draft was resolved. A line
      // that has gone or belongs to another scene gets no entry in the result.
      const item = getItem(itemId)
      if (!item || !isInventoryCheckCartItem(item)) return []
      const rebased = rebaseInventoryCheckSnapshot(item, getSource(item.productBusinessId))
      return [[itemId, withKeptCounts(item, rebased, keepCount)]]
    }),
  )
}

/** The count that stays when the books of a SKU change; nothing where counting starts at the books once more. */
type KeepCount = (
  line: CartItem,
  count: number,
  books: { readonly before: number; readonly now: number },
) => number | undefined

/** Where counting starts at the books, who never touched a figure has not found the piece that was sold since. */
const keepOwnCount: KeepCount = (line, count, { before }) => countOf(line, count, before)

/** For who goes back to the shelf: goods that moved are to be counted anew. */
export const keepUnlessMoved: KeepCount = (_, count, { before, now }) =>
  before === now ? count : undefined

/**
 * Carries the counts of the old line onto the new books. Wherever keepCount returns undefined,
 * counting starts at the new figure: on a line that counts from zero, an untouched 0 stays 0
 * though the books go from 10 to 8.
 */
function withKeptCounts(before: CartItem, rebased: CartItem, keepCount: KeepCount): CartItem {
  const old = ensureCartSkuState(before)
  // With a matrix missing on either side no cells can be matched, and the line's whole quantity is
  // kept or started anew.
  if (!isMatrixSkuState(old) || !isMatrixSkuState(rebased.skuState)) {
    const now = rebased.inventory ?? 0
    const books = { before: getInventoryCheckBookQuantitySnapshot(before), now }
    const count = keepCount(before, before.quantity, books)
    // Tests for undefined and not for falsy, because 0 is a count worth keeping.
    return { ...rebased, quantity: count ?? startOfCount(before, now) }
  }
  const skuState = mapCells(rebased.skuState, (cell) => {
    // The cells are those of the rebased matrix. One that the old matrix lacks enters as 0 counted
    // of 0 in the books, so under keepUnlessMoved a new cell with 5 starts anew.
    const { quantity = 0, inventory = 0 } = old.allocations[cell.key] ?? {}
    const count = keepCount(before, quantity, { before: inventory, now: cell.inventory })
    return { ...cell, quantity: count ?? startOfCount(before, cell.inventory) }
  })
  // Summed again after the cells have changed, or the line's quantity would no longer be the sum
  // of its cells.
  return { ...rebased, skuState, quantity: calculateSkuStateQuantity(skuState) }
}

function resolveLine(
  item: CartItem,
  source: CartItemInventorySource | undefined,
): InventoryCheckDraftLine {
  const skuState = getInventoryCheckItemSkuState(item)
  const counted = readInventoryCheckFigures(item)
  const { bookQuantitySnapshot, actualQuantity } = counted
  // The snapshot stands in when neither the projection nor the item has an inventory, so that the
  // current figure is never undefined.
  const { inventory = bookQuantitySnapshot } = source
    ? projectCartItemInventory(item, source)
    : item
  const skuSnapshotDrifts = detectInventoryCheckSkuSnapshotDrifts(item, source)
  const figures: CountedFigures = {
    bookQuantitySnapshot,
    currentBookQuantity: inventory,
    skuSnapshotDrifts,
    hasSnapshotDrift: skuSnapshotDrifts.length > 0,
  }
  // The item itself isn't changed. Its copy in renderData shows the counted quantity against the
  // snapshot, while the books of now travel in customFields.
  return {
    ...counted,
    ...figures,
    itemId: item.id,
    productBusinessId: item.productBusinessId,
    productCode: item.productCode,
    skuBusinessId: item.skuBusinessId,
    skuState,
    unitPrice: getCartLineUnitPrice(item),
    renderData: {
      ...item,
      quantity: actualQuantity,
      inventory: bookQuantitySnapshot,
      skuState,
      customFields: { ...item.customFields, ...figures, inventoryCheckResolved: true },
    },
  }
}
