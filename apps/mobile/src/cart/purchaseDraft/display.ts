/** What a purchase draft looks like on its cart line: which cells hold prices, and what all of them cost. */

import {
  buildSkuPersistPolicy,
  type MatrixPricingState,
  type MatrixSkuState,
  mapCells,
  type PriceShape,
  resolveCellCost,
  resolveCellRetail,
  type SkuState,
} from '@corvane/shared/catalog'
import type { CartItem } from '../line'
import { resolveNewProductDraftSkuPriceShape } from '../pricing/shape'
import type { PurchaseProductDraft } from './draft'
import { derivePriceTouchedKeysFromPricing } from './matrixPricing'

/**
 * The three single prices belong to the style and are 0 where it has none; what a particular cell
 * costs stands in `skuState`.
 */
export interface DraftDisplayFields {
  readonly skuState: SkuState
  readonly unitPrice: number
  readonly costPrice: number
  readonly retailPrice: number
  readonly skuPriceShape: PriceShape
}

type DraftLine = Pick<CartItem, 'isNewProductDraft' | 'specMode' | 'purchaseNewProductDraft'>
type DraftShape = Pick<PurchaseProductDraft, 'specMode' | 'pricing'>

/** Null for a line that shows what it holds itself. */
export function toCartDisplayFields(line: DraftLine): DraftDisplayFields | null {
  const draft = line.purchaseNewProductDraft
  const isPricedByCell = line.isNewProductDraft === true && line.specMode === 'multi'
  // A multi-spec draft without `pricing` has no cells to work out, so the line falls back to its
  // own fields here too.
  if (!isPricedByCell || !draft?.pricing) return null
  const { cost, archiveRetail } = draft.pricing.uniform
  return {
    skuState: materializeEffectiveSkuStateFromPricing(draft.pricing),
    unitPrice: cost ?? 0,
    costPrice: cost ?? 0,
    retailPrice: archiveRetail ?? 0,
    skuPriceShape: resolveDraftSkuPriceShape(draft),
  }
}

/**
 * Goes by the spec mode of the draft, not that of the line. A single-spec draft has the shape
 * 'none' and is therefore not mixed.
 */
export function resolveDraftForceSessionMixed(line: DraftLine): boolean {
  const draft = line.purchaseNewProductDraft
  return (
    line.isNewProductDraft === true &&
    draft !== undefined &&
    resolveDraftSkuPriceShape(draft) === 'mixed'
  )
}

/**
 * A cell with a price of its own settles it as 'mixed' before the sparse cells are looked at. A
 * multi-spec product without cells counts as 'uniform', so its style price can still go onto the
 * line.
 */
export function resolveDraftSkuPriceShape({ specMode, pricing }: DraftShape): PriceShape {
  if (specMode === 'single') return 'none'
  if (!pricing) return 'uniform'
  if (derivePriceTouchedKeysFromPricing(pricing).size > 0) return 'mixed'
  return resolveNewProductDraftSkuPriceShape({
    specMode,
    skuState: pricingToSparseSkuState(pricing),
  })
}

export function draftPersistsRowUnitPrice(draft: DraftShape): boolean {
  return buildSkuPersistPolicy(resolveDraftSkuPriceShape(draft)).persistsRowUnitPrice
}

/** Goes onto the line: a cell that follows the style's prices holds none of its own. */
export function pricingToSparseSkuState({ matrix, overrides }: MatrixPricingState): MatrixSkuState {
  // Cost and retail are decided separately. With a style cost of 30 and only 蓝 marked as 40, 红
  // loses its `entered` and 蓝 keeps 40. A copied style price would no longer follow the style.
  return mapCells(matrix, ({ entered, archiveRetailPrice, ...cell }, key) => ({
    ...cell,
    ...(overrides[key]?.cost && { entered }),
    ...(overrides[key]?.archiveRetail && { archiveRetailPrice }),
  }))
}

/** Goes onto the screen: every cell with what it costs in effect. */
export function materializeEffectiveSkuStateFromPricing(
  pricing: MatrixPricingState,
): MatrixSkuState {
  // The prices stored in the cell are set aside and resolved anew, so that a cell that follows the
  // style shows the current price. One that resolves to undefined leaves its key out.
  return mapCells(pricing.matrix, ({ entered: _cost, archiveRetailPrice: _retail, ...cell }) => {
    const entered = resolveCellCost(pricing, cell.colorId, cell.sizeId)
    const archiveRetailPrice = resolveCellRetail(pricing, cell.colorId, cell.sizeId)
    return {
      ...cell,
      ...(entered !== undefined && { entered }),
      ...(archiveRetailPrice !== undefined && { archiveRetailPrice }),
    }
  })
}
