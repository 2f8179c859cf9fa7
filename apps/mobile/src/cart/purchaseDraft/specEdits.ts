/** Colours, sizes and quantities of a purchase draft. */

import {
  applyColorTotalDelta,
  applyProductDraftSpecCommand,
  buildSkuAllocationKey,
  changeCell,
  createMatrixSkuState,
  createSkuAllocation,
  isSpecValueLocked,
  type MatrixPricingState,
  type MatrixSkuState,
  renameSpecValue,
  type SpecAxisChange,
  type SpecAxisValue,
  type SpecCommandAxis,
  type SpecMode,
  specValuesOf,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice } from '@corvane/shared/money'
import { readSpecAxisFillers } from '../specFillers'
import {
  applyPricingToDraft,
  type PurchaseProductDraft,
  reconcileDraftPricing,
  wholePieces,
} from './draft'
import { pricingStateFromMatrix, reconcileProductDraftPricing } from './matrixPricing'

/** Each mode gets back what it held before: the cells with their prices, or the single quantity. */
export function switchSpecMode(
  draft: PurchaseProductDraft,
  specMode: SpecMode,
): PurchaseProductDraft {
  // Switching to the same mode must not run the code below, which would touch the stash and
  // `isExpanded`.
  if (specMode === draft.specMode) return draft
  return specMode === 'multi' ? switchToMulti(draft) : switchToSingle(draft)
}

/**
 * Turns the draft to multi whatever it was and drops the stash, so cells put aside earlier cannot
 * come back over the pricing given here. It has no refusal: the result is a new record.
 */
export function hydrateDraftPricing(
  draft: PurchaseProductDraft,
  pricing: MatrixPricingState,
): PurchaseProductDraft {
  return applyPricingToDraft(asMulti(draft), reconcileProductDraftPricing(pricing))
}

export function addSpecValue(
  draft: PurchaseProductDraft,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
): PurchaseProductDraft {
  if (draft.specMode !== 'multi') return draft
  // A multi draft may have no pricing yet; its first colour or size then starts from an empty
  // matrix.
  const matrix = draft.pricing?.matrix ?? emptyMatrix()
  return withAxisChange(draft, matrix, { op: 'add', axis, value })
}

export function removeSpecValue(
  draft: PurchaseProductDraft,
  axis: SpecCommandAxis,
  id: string,
): PurchaseProductDraft {
  if (!draft.pricing) return draft
  const { matrix } = draft.pricing
  // Callers know the value by id, but the remove command wants its name. An id that is not on the
  // axis is refused.
  const value = specValuesOf(matrix, axis).find((entry) => entry.id === id)
  if (!value) return draft
  return withAxisChange(draft, matrix, { op: 'remove', axis, valueName: value.name })
}

/** Two names that differ only in case are two names. */
export function renameDraftCatalogEntry(
  draft: PurchaseProductDraft,
  axis: SpecCommandAxis,
  id: string,
  newName: string,
): PurchaseProductDraft {
  // Trimmed before it is compared, so " 蓝 " clashes with 蓝, and a name of blanks alone is refused.
  const name = newName.trim()
  if (!draft.pricing || !name) return draft
  const { matrix } = draft.pricing
  const values = specValuesOf(matrix, axis)
  const isKnown = values.some((entry) => entry.id === id)
  // The entry's present name counts as taken, too, so a rename that changes nothing gives back the
  // same draft.
  const isTaken = values.some((entry) => entry.name === name)
  if (!isKnown || isTaken || isSpecValueLocked(matrix, axis, { id })) return draft
  const renamed = renameSpecValue(matrix, axis, { id, name }, readSpecAxisFillers())
  return renamed ? reconcileDraftPricing(draft, renamed) : draft
}

/**
 * A cell that exists only gets a new count and its prices are left alone. A missing cell is
 * created if both its colour and its size are in the catalogue, and the draft is then reconciled
 * because the cell is new to the pricing.
 */
export function setCellQuantity(
  draft: PurchaseProductDraft,
  colorId: string,
  sizeId: string,
  quantity: number,
): PurchaseProductDraft {
  if (!draft.pricing) return draft
  const { matrix } = draft.pricing
  const pieces = wholePieces(quantity)
  const key = buildSkuAllocationKey(colorId, sizeId)
  if (matrix.allocations[key]) {
    const counted = changeCell(matrix, key, (cell) => ({ ...cell, quantity: pieces }))
    return applyPricingToDraft(draft, { ...draft.pricing, matrix: counted })
  }
  const color = matrix.catalog.colors.find(({ id }) => id === colorId)
  const size = matrix.catalog.sizes.find(({ id }) => id === sizeId)
  // An id outside the catalogue is refused, so no cell can arise without its colour and size.
  if (!color || !size) return draft
  const allocations = { ...matrix.allocations, [key]: createSkuAllocation(color, size, pieces) }
  return reconcileDraftPricing(draft, { ...matrix, allocations })
}

/**
 * `delta` is added to each size, not shared out among them. The helper signals "no change" by
 * returning the same matrix, which is passed on here as the same draft.
 */
export function applyColorTotalDeltaToDraft(
  draft: PurchaseProductDraft,
  colorId: string,
  delta: number,
): PurchaseProductDraft {
  if (!draft.pricing) return draft
  const { matrix } = draft.pricing
  const changed = applyColorTotalDelta(matrix, colorId, delta)
  return changed === matrix ? draft : reconcileDraftPricing(draft, changed)
}

/** Prices typed while the product was single give way to those that the cells had. */
function switchToMulti(draft: PurchaseProductDraft): PurchaseProductDraft {
  const prices = { costPrice: draft.spuCostPrice, retailPrice: draft.spuRetailPrice }
  // The stash comes first, so returning cells keep their own prices. Only a draft with neither
  // stash nor pricing takes the prices of the style into a new, empty grid.
  const pricing =
    draft.pricingStash ?? draft.pricing ?? pricingStateFromMatrix(emptyMatrix(), prices)
  // `asMulti` clears the stash, which has been read by now. The pricing is put into the draft
  // before the reconcile, which is handed only the matrix beside it.
  return reconcileDraftPricing({ ...asMulti(draft), pricing }, pricing.matrix)
}

/** The prices of the style are those that its cells followed, unless it had a cost of its own. */
function switchToSingle(draft: PurchaseProductDraft): PurchaseProductDraft {
  const { pricing, spuCostPrice } = draft
  // A multi draft that never got a pricing stays multi; the switch is refused.
  if (!pricing) return draft
  const { cost, archiveRetail } = pricing.uniform
  // Cost and retail move together or not at all. With no style cost and cells that follow 20 and
  // 39, the style becomes 20 and 39; with a style cost of 40, both of its prices stay.
  const needsPrices = !isExplicitFiniteUnitPrice(spuCostPrice) && isExplicitFiniteUnitPrice(cost)
  const { colors, sizes } = pricing.matrix.catalog
  return {
    ...draft,
    ...(needsPrices && { spuCostPrice: cost, spuRetailPrice: archiveRetail }),
    specMode: 'single',
    pricing: null,
    // Without a colour or size there is nothing to come back to, and no reason to forget a price typed meanwhile.
    pricingStash: colors.length + sizes.length > 0 ? pricing : null,
    isExpanded: false,
  }
}

/**
 * Leaves `pricing` as it is: callers must set it themselves, and must read the stash from the
 * draft they passed in, not from the result.
 */
function asMulti(draft: PurchaseProductDraft): PurchaseProductDraft {
  return { ...draft, specMode: 'multi', pricingStash: null, isExpanded: true }
}

/**
 * The matrix is passed separately because the draft may have none yet. A command that fails gives
 * back the draft itself; otherwise the reconcile brings the pricing in line with the changed
 * cells.
 */
function withAxisChange(
  draft: PurchaseProductDraft,
  matrix: MatrixSkuState,
  change: SpecAxisChange,
): PurchaseProductDraft {
  const command = { axisChanges: [change] }
  const result = applyProductDraftSpecCommand(
    { mode: 'multi', matrix },
    command,
    readSpecAxisFillers(),
  )
  return result.ok && result.state.mode === 'multi'
    ? reconcileDraftPricing(draft, result.state.matrix)
    : draft
}

/**
 * Drafts begun from a line in `seed.ts` use the same policy when that line has no matrix.
 */
function emptyMatrix(): MatrixSkuState {
  return createMatrixSkuState({ policy: 'required' })
}
