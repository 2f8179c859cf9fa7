/** The price at which a colour × size line is traded: on its header and in its cells. */

import {
  formatSkuPriceRangeLabel,
  isExplicitFiniteUnitPrice,
  isWritableUnitPrice,
  type PriceSummary,
  readExplicitPrice,
} from '../../money/unitPrice'
import { allCells, mapCells } from '../matrix/matrixCells'
import { isMatrixSkuState, type SkuAllocation, type SkuState } from '../matrix/skuState'
import type { AllocationPriceContext } from './cellPrices'
import { resolveActivePrice, withLayer } from './linePricing'
import { summarizeAllocationUnitPrices } from './priceRows'

interface DealPriceHeader {
  readonly editable: boolean
  readonly warnMixed: boolean
  /**
   * Filled in even when the header shows the line's own price, so a caller can still see that the
   * cells differ.
   */
  readonly sessionShape: PriceSummary['shape']
  /** Without the currency sign; null where the line shows its own price. */
  readonly displayedTopPriceText: string | null
}

/** The line's own price, the one price of its filled cells, or their range. */
export type CartLineDealPriceChrome = DealPriceHeader &
  (
    | { readonly kind: 'line-scalar' }
    | {
        readonly kind: 'session-scalar'
        readonly uniformPrice: number | undefined
        readonly minPrice: number | undefined
        readonly maxPrice: number | undefined
      }
    | {
        readonly kind: 'session-range'
        readonly minPrice: number | undefined
        readonly maxPrice: number | undefined
      }
  )

export interface SeedOptions {
  /** Prices these cells only, whatever the partner's last price or the catalogue says. */
  readonly onlyAllocationKeys?: readonly string[] | undefined
  /**
   * Without this, a matrix in which no cell has an entered price is left alone, since there is no
   * sign yet that the row price applies to its cells.
   */
  readonly seedWhenNoExistingEntered?: boolean | undefined
}

export type DecisionOptionPriceMeta =
  | { readonly priceLabel: string; readonly price: number }
  | {
      readonly priceLabel: string
      readonly priceRangeLabel: string
      readonly priceRange: { readonly min: number; readonly max: number }
    }

/**
 * The element type admits undefined so that includes can be asked about an absent scene, which is
 * then simply not in the list.
 */
const DEAL_PRICE_SCENES: readonly (string | undefined)[] = [
  'sales',
  'salesExchangeOut',
  'salesExchangeReturn',
  'purchase',
  'purchaseReturn',
]

export function isDealPriceDocumentScene(scene: string | undefined): boolean {
  return DEAL_PRICE_SCENES.includes(scene)
}

export function resolveCartLineSessionDealSummary(
  skuState: SkuState | undefined,
  displayRatio?: number | null,
  context?: AllocationPriceContext,
): PriceSummary {
  // With a display ratio the summary is per pack: cells at 10 a piece and a ratio of 120 give
  // 1200.
  return summarizeAllocationUnitPrices(skuState, displayRatio, {}, context)
}

export function resolveCartLineSessionDealShape(
  skuState: SkuState | undefined,
  displayRatio?: number | null,
  context?: AllocationPriceContext,
): PriceSummary['shape'] {
  return resolveCartLineSessionDealSummary(skuState, displayRatio, context).shape
}

/**
 * Two things lead to the line's own price: a scene in which no deal price applies, or cells that
 * yield no price. Otherwise the shape of the filled cells' prices picks between one price and a
 * range, and only a range warns. Editing needs both a deal scene and the caller's permission.
 */
export function resolveCartLineDealPriceChrome({
  scene,
  skuState,
  displayRatio,
  enablePriceEdit,
  allocationPriceContext,
}: {
  readonly scene?: string | undefined
  readonly skuState?: SkuState | undefined
  readonly displayRatio?: number | null | undefined
  readonly enablePriceEdit: boolean
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}): CartLineDealPriceChrome {
  const summary = resolveCartLineSessionDealSummary(skuState, displayRatio, allocationPriceContext)
  const { shape, uniformPrice, minPrice, maxPrice } = summary
  const isDealScene = isDealPriceDocumentScene(scene)
  const header = {
    editable: isDealScene && enablePriceEdit,
    warnMixed: false,
    sessionShape: shape,
    displayedTopPriceText: null,
  }
  if (!isDealScene || shape === 'none') return { kind: 'line-scalar', ...header }

  const displayedTopPriceText = toFieldText(formatSkuPriceRangeLabel(summary)) ?? null
  // The spread replaces the null text of the header, so the fields of the chosen branch must come
  // after it; the range likewise overrides warnMixed.
  const shown = { ...header, displayedTopPriceText }
  return shape === 'mixed'
    ? { kind: 'session-range', ...shown, warnMixed: true, minPrice, maxPrice }
    : { kind: 'session-scalar', ...shown, uniformPrice, minPrice, maxPrice }
}

/** A field has the price as it is typed there: 1299 for ¥1,299. */
export function toFieldText(priceText: string | null | undefined): string | undefined {
  // The hyphen of a range survives, so "¥10-12" becomes "10-12".
  return priceText?.replaceAll(/[¥,]/g, '')
}

/**
 * Hands the price of a row to its cells without one, as long as no cell was given another. The same
 * state comes back when no cell changes.
 */
export function seedUnpricedAllocationsFromRowEntered<S extends SkuState>(
  skuState: S,
  entered: number | null | undefined,
  { onlyAllocationKeys, seedWhenNoExistingEntered = false }: SeedOptions = {},
): S {
  if (!isMatrixSkuState(skuState) || !isExplicitFiniteUnitPrice(entered)) return skuState
  // Only entered prices count as given. A history or catalogue price does not stop the seeding
  // here; takesRowPrice weighs it cell by cell.
  const given = allCells(skuState).filter(hasEntered)
  // A single different price blocks the whole matrix, even when onlyAllocationKeys names other
  // cells: with a row price of 15 and one cell at 16, nothing is seeded.
  if (given.some((cell) => cell.entered !== entered)) return skuState
  if (given.length === 0 && !seedWhenNoExistingEntered) return skuState

  // The order of the tests is the rule: a cell with an entered price is refused first, so naming
  // it in onlyAllocationKeys cannot overwrite it, and a named cell is accepted before its other
  // prices are looked at.
  const takesRowPrice = (cell: SkuAllocation, key: string) => {
    if (hasEntered(cell)) return false
    if (onlyAllocationKeys) return onlyAllocationKeys.includes(key)
    // A cell without any price falls back to the row price and so passes. One that already
    // resolves to another price is kept: with a row price of 15, a catalogue price of 18 fails and
    // a history price of 15 passes.
    return (resolveActivePrice(cell) ?? entered) === entered
  }
  const { allocations } = skuState
  // Asked before mapping so that the very same object is returned when no cell qualifies, which
  // lets callers detect a change by reference.
  if (!Object.entries(allocations).some(([key, cell]) => takesRowPrice(cell, key))) return skuState
  return mapCells(skuState, (cell, key) =>
    takesRowPrice(cell, key) ? withLayer(cell, 'entered', entered) : cell,
  )
}

/** A price that no document could store changes nothing. */
export function stampUniformDealPriceOnMatrix<S extends SkuState>(
  skuState: S,
  entered: number | null | undefined,
): S {
  if (!isMatrixSkuState(skuState) || !isWritableUnitPrice(entered)) return skuState
  // Cells without pieces are stamped as well, and earlier entered prices are replaced: 16 and an
  // unpriced cell both become 0 when 0 is stamped.
  return mapCells(skuState, (cell) => withLayer(cell, 'entered', entered))
}

export function buildDecisionOptionPriceDisplayMeta({
  summary,
  priceLabel,
  fallbackPrice,
}: {
  readonly summary?: PriceSummary | undefined
  readonly priceLabel: string
  readonly fallbackPrice?: number | null | undefined
}): DecisionOptionPriceMeta | undefined {
  const { shape, uniformPrice, minPrice: min, maxPrice: max } = summary ?? { shape: 'none' }
  const priceRangeLabel = summary && formatSkuPriceRangeLabel(summary)
  // A range needs both ends and a label. If one is missing, the code goes on to the single price
  // below.
  if (shape === 'mixed' && min !== undefined && max !== undefined && priceRangeLabel) {
    return { priceLabel, priceRangeLabel, priceRange: { min, max } }
  }
  // A uniform price of 0 is kept, as ?? passes over undefined only. A fallback that is not a
  // finite price counts as none, and then no meta is returned at all.
  const price = uniformPrice ?? readExplicitPrice(fallbackPrice)
  return price === undefined ? undefined : { priceLabel, price }
}

function hasEntered(cell: SkuAllocation): boolean {
  return isExplicitFiniteUnitPrice(cell.entered)
}
