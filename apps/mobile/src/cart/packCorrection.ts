/**
 * Somebody corrects how many pieces a pack holds. What was entered in packs stays that many packs at that price: it is
 * the pieces and their price that were wrong.
 */

import {
  isMatrixSkuState,
  isValidPackRatio,
  type MatrixPricingState,
  type MatrixSkuState,
  mapCells,
  type PackFields,
  readPackDisplayRatio,
  screenQtyFromBase,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import type { CartItem } from './line'
import type { PurchaseProductDraft } from './purchaseDraft/draft'
import type { SalesProductCatalogDraft } from './salesDraft/record'

/**
 * Both functions are bound to one old and one new ratio, so a correction may be applied only once
 * to the same figures; a second run would scale them again.
 */
export interface PackCorrection {
  /** Of pieces. */
  readonly quantity: (pieces: number) => number
  /** Of a piece; one that isn't known stays unknown. */
  readonly price: <Price extends number | null | undefined>(price: Price) => Price | number
}

/** Nothing where pieces were entered, or no pack is left. */
export function findPackCorrection(
  before: PackFields,
  packRatio: PackFields['packRatio'],
): PackCorrection | undefined {
  // This must read the line or draft before the new ratio is stored on it, because the old ratio
  // tells how many packs were entered.
  const entered = readPackDisplayRatio(before)
  if (entered === undefined || !isValidPackRatio(packRatio) || entered === packRatio) {
    return undefined
  }
  return {
    // 50 pieces in packs of 10 are 5 packs, which makes 60 pieces in packs of 12. Part packs scale
    // too, 5 pieces becoming 6, and rounding keeps the count whole where the new ratio doesn't
    // divide evenly.
    quantity: (pieces) => Math.round(toBaseQty(screenQtyFromBase(pieces, entered), packRatio)),
    // A pack for ¥50 is 10 pieces at ¥5, or 12 at ¥4.16666667.
    price: (price) =>
      typeof price === 'number' ? toPiecePrice(price * entered, packRatio) : price,
  }
}

/**
 * Used for both the active pricing and the stashed one, so that the two stay in terms of the same
 * pack.
 */
export function correctPricing(
  { matrix, uniform, overrides }: MatrixPricingState,
  correction: PackCorrection,
): MatrixPricingState {
  const { cost, archiveRetail } = uniform
  return {
    matrix: correctMatrix(matrix, correction),
    uniform: { cost: correction.price(cost), archiveRetail: correction.price(archiveRetail) },
    overrides,
  }
}

type DraftFigures = Pick<
  PurchaseProductDraft,
  'lineQuantity' | 'spuCostPrice' | 'spuRetailPrice' | 'pricing' | 'pricingStash'
>

/**
 * Generic over the draft so that fields beyond these figures pass through with their type. That
 * lets correctCatalogDraft reuse it for a record that names its quantity differently.
 */
export function correctDraft<Draft extends DraftFigures>(
  draft: Draft,
  correction: PackCorrection | undefined,
): Draft {
  // Callers can pass the result of findPackCorrection straight in; with nothing to correct they
  // get the same object back, not a copy.
  if (!correction) return draft
  const { lineQuantity, spuCostPrice, spuRetailPrice, pricing, pricingStash } = draft
  return {
    ...draft,
    lineQuantity: correction.quantity(lineQuantity),
    spuCostPrice: correction.price(spuCostPrice),
    spuRetailPrice: correction.price(spuRetailPrice),
    pricing: pricing && correctPricing(pricing, correction),
    pricingStash: pricingStash && correctPricing(pricingStash, correction),
  }
}

/** What the line sells, at what price, and what the catalogue is to receive of a new product. */
export function correctLine(line: CartItem, correction: PackCorrection | undefined): CartItem {
  // The corrected copy still has the old packRatio, as only quantities and prices change here.
  // Storing the new ratio is left to the caller.
  if (!correction) return line
  const { quantity, linePricing, skuState, specEditStash: stash, salesNewProductDraft } = line
  // The empty fallback only keeps the destructuring from failing on a line without pricing;
  // linePricing itself then stays undefined in the result.
  const { entered, catalog } = linePricing ?? {}
  return {
    ...line,
    quantity: correction.quantity(quantity),
    linePricing: linePricing && {
      ...linePricing,
      entered: correction.price(entered),
      catalog: correction.price(catalog),
    },
    skuState: isMatrixSkuState(skuState) ? correctMatrix(skuState, correction) : skuState,
    specEditStash: stash && {
      matrix: stash.matrix && correctMatrix(stash.matrix, correction),
      singleQuantity:
        stash.singleQuantity === undefined ? undefined : correction.quantity(stash.singleQuantity),
    },
    salesNewProductDraft: salesNewProductDraft && {
      ...salesNewProductDraft,
      catalogDraft: correctCatalogDraft(salesNewProductDraft.catalogDraft, correction),
    },
  }
}

function correctCatalogDraft(
  draft: SalesProductCatalogDraft | undefined,
  correction: PackCorrection,
): SalesProductCatalogDraft | undefined {
  if (!draft) return undefined
  const { singleOpeningQuantity, ...figures } = draft
  // The opening quantity travels as lineQuantity through correctDraft and gets its own name back
  // afterwards, so no lineQuantity key is left on the catalogue draft.
  const corrected = correctDraft({ ...figures, lineQuantity: singleOpeningQuantity }, correction)
  const { lineQuantity, ...rest } = corrected
  return { ...rest, singleOpeningQuantity: lineQuantity }
}

function correctMatrix(
  matrix: MatrixSkuState,
  { quantity, price }: PackCorrection,
): MatrixSkuState {
  // Prices are written only where the cell has the key, so a cell without its own price doesn't
  // gain an undefined one. Fields not named here, such as history, are carried over unchanged.
  return mapCells(matrix, (cell) => ({
    ...cell,
    quantity: quantity(cell.quantity),
    ...(cell.entered !== undefined && { entered: price(cell.entered) }),
    ...(cell.catalog !== undefined && { catalog: price(cell.catalog) }),
    ...(cell.archiveRetailPrice !== undefined && {
      archiveRetailPrice: price(cell.archiveRetailPrice),
    }),
  }))
}
