/** What an inventory check shows of a line or a size: the books, what was counted, and the difference. */

import { formatScreenQty, type SkuAllocation } from '@corvane/shared/catalog'
import { Colors } from '../../../ui/tokens'
import {
  type CartPackContext,
  displayPackQuantityToBase,
  resolveCartScreenQuantity,
} from '../../packs'

export type InventoryCheckDiffTone = 'surplus' | 'shortage' | 'even'

export interface InventoryCheckMetrics {
  readonly book: number
  readonly actual: number
  readonly diff: number
  readonly diffStr: string
  readonly tone: InventoryCheckDiffTone
}

type Count = number | null | undefined
type PackContext = Pick<CartPackContext, 'isPackPrice' | 'ratio'>

/** The books are in pieces, the count as it stands in its field. */
export function resolveInventoryCheckLineFromCart({
  bookBase,
  effectiveQuantity,
  packCtx,
}: {
  readonly bookBase: Count
  readonly effectiveQuantity: number
  readonly packCtx: PackContext
}): InventoryCheckMetrics {
  const { isPackPrice, ratio } = packCtx
  const actualBase = displayPackQuantityToBase(effectiveQuantity, isPackPrice, ratio)
  return resolveInventoryCheckLineScreenQuantities({ bookBase, actualBase, packCtx })
}

/** In the unit in which the line is shown: 30 pieces at 12 a pack are two and a half. */
export function resolveInventoryCheckLineScreenQuantities({
  bookBase,
  actualBase,
  packCtx,
}: {
  readonly bookBase: Count
  readonly actualBase: Count
  readonly packCtx: PackContext
}): InventoryCheckMetrics {
  return resolveInventoryCheckSkuMetrics({
    book: resolveCartScreenQuantity(countOf(bookBase), packCtx),
    actual: resolveCartScreenQuantity(countOf(actualBase), packCtx),
  })
}

export function resolveInventoryCheckSizeMetrics({
  inventory,
  quantity,
}: Pick<SkuAllocation, 'inventory' | 'quantity'>): InventoryCheckMetrics {
  return resolveInventoryCheckSkuMetrics({ book: inventory, actual: quantity })
}

export function resolveInventoryCheckSkuMetrics(counts: {
  readonly book: Count
  readonly actual: Count
}): InventoryCheckMetrics {
  const book = countOf(counts.book)
  const actual = countOf(counts.actual)
  const diff = actual - book
  const diffStr = formatInventoryCheckDiffStr(diff)
  // A difference that reads 0 has no colour either.
  return { book, actual, diff, diffStr, tone: resolveInventoryCheckDiffTone(Number(diffStr)) }
}

export function resolveInventoryCheckDiffTone(diff: number): InventoryCheckDiffTone {
  if (diff > 0) return 'surplus'
  return diff < 0 ? 'shortage' : 'even'
}

export function resolveInventoryCheckDiffColor(tone: InventoryCheckDiffTone): string {
  if (tone === 'surplus') return Colors.success.main
  return tone === 'shortage' ? Colors.danger : Colors.text.secondary
}

export function formatInventoryCheckDiffStr(diff: number): string {
  const text = formatScreenQty(diff)
  return Number(text) > 0 ? `+${text}` : text
}

function countOf(count: Count): number {
  return typeof count === 'number' && Number.isFinite(count) ? count : 0
}
