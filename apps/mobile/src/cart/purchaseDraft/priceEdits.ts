/** Cost and retail prices of a purchase draft: of the style, of all its cells, of one. */

import {
  allCells,
  applySuggestedRetailAfterCost,
  buildSkuAllocationKey,
  type MatrixPricingState,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import {
  isExplicitFiniteUnitPrice,
  isWritableUnitPrice,
  type StoredPrice,
} from '@corvane/shared/money'
import { applyPricingToDraft, type PurchaseProductDraft } from './draft'
import {
  applyProductDraftQuickPrice,
  applyUniformField,
  applyUniformRetailIntent,
  type DraftPriceField,
  overwriteProductDraftUniformField,
  type QuickPrice,
  setProductDraftAllocationPrice,
  setProductDraftAllocationPricesWithoutOverride,
} from './matrixPricing'

/** "sync" writes what nobody typed, and may clear. */
export type PriceSource = 'user' | 'sync'

export interface StyleCostEdit {
  /** Cells with a cost of their own keep it, or take the price that was typed for the whole line. */
  readonly type: 'SET_SPU_COST' | 'UNIFY_DEAL_COST'
  readonly value: StoredPrice
  /** Worked out by the caller, who knows the shop's markup. */
  readonly suggestedRetailPrice?: StoredPrice
}

export interface CellPriceEdit {
  readonly colorId: string
  readonly sizeId: string
  readonly field: DraftPriceField
  readonly value: StoredPrice
  readonly source?: PriceSource | undefined
  readonly suggestedRetailPrice?: StoredPrice
}

export function setStyleCost(
  draft: PurchaseProductDraft,
  { type, value: cost, suggestedRetailPrice: suggestion }: StyleCostEdit,
): PurchaseProductDraft {
  if (!isWritableUnitPrice(cost)) return draft
  if (!isPricedByCell(draft)) return applySingleSpecSpuCostUpdate(draft, cost, suggestion)
  const { pricing } = draft
  if (type === 'UNIFY_DEAL_COST') {
    const levelled = overwriteProductDraftUniformField(pricing, 'costPrice', cost)
    return withRetailAfterCost(draft, levelled, cost, suggestion, () => true)
  }
  const costed = applyUniformField(pricing, 'costPrice', cost)
  const followsStyle = ({ key }: SkuAllocation) => !pricing.overrides[key]?.cost
  return withRetailAfterCost(draft, costed, cost, suggestion, followsStyle)
}

export function setStyleRetail(
  draft: PurchaseProductDraft,
  value: StoredPrice,
  source: PriceSource = 'user',
): PurchaseProductDraft {
  if (!isAccepted(value, source)) return draft
  const edited = {
    ...draft,
    retailManuallyEdited: source === 'user' || draft.retailManuallyEdited,
  }
  return isPricedByCell(draft)
    ? applyPricingToDraft(edited, applyUniformRetailIntent(draft.pricing, value))
    : { ...edited, spuRetailPrice: value }
}

export function setCellPrice(
  draft: PurchaseProductDraft,
  edit: CellPriceEdit,
): PurchaseProductDraft {
  const { colorId, sizeId, field, value, source = 'user' } = edit
  const { pricing } = draft
  if (!pricing || !isAccepted(value, source)) return draft
  const key = buildSkuAllocationKey(colorId, sizeId)
  const priced =
    source === 'sync'
      ? setProductDraftAllocationPricesWithoutOverride(pricing, [key], field, value)
      : setProductDraftAllocationPrice(pricing, colorId, sizeId, field, value)
  const cell = priced.matrix.allocations[key]
  const followsCost = field === 'costPrice' && cell && mayTakeSuggestion(draft, cell)
  return applyPricingToDraft(
    draft,
    followsCost ? suggestRetail(priced, [key], value, edit.suggestedRetailPrice) : priced,
  )
}

export function applyQuickPrice(
  draft: PurchaseProductDraft,
  price: QuickPrice,
): PurchaseProductDraft {
  if (!draft.pricing) return draft
  return applyPricingToDraft(draft, applyProductDraftQuickPrice(draft.pricing, price))
}

function applySingleSpecSpuCostUpdate(
  draft: PurchaseProductDraft,
  cost: number,
  suggestion: StoredPrice,
): PurchaseProductDraft {
  const costed = { ...draft, spuCostPrice: cost }
  if (draft.retailManuallyEdited) return costed
  if (cost === 0) return { ...costed, spuRetailPrice: null }
  return isWritableUnitPrice(suggestion) ? { ...costed, spuRetailPrice: suggestion } : costed
}

function withRetailAfterCost(
  draft: PurchaseProductDraft,
  costed: MatrixPricingState,
  cost: number,
  suggestion: StoredPrice,
  tookCost: (cell: SkuAllocation) => boolean,
): PurchaseProductDraft {
  const keys = allCells(costed.matrix)
    .filter((cell) => tookCost(cell) && mayTakeSuggestion(draft, cell))
    .map((cell) => cell.key)
  const suggested = suggestRetail(costed, keys, cost, suggestion)
  if (draft.retailManuallyEdited) return applyPricingToDraft(draft, suggested)
  const archiveRetail = cost === 0 ? null : resolveStyleRetail(suggested, suggestion)
  const uniform = { ...suggested.uniform, archiveRetail }
  return applyPricingToDraft(draft, { ...suggested, uniform })
}

/**
 * The suggestion is the price of the style, too, as soon as all cells have it: a colour that is added later
 * would otherwise be created at the price before, or at none.
 */
function resolveStyleRetail(
  { matrix, overrides, uniform }: MatrixPricingState,
  suggestion: StoredPrice,
): number | null {
  if (!isWritableUnitPrice(suggestion)) return uniform.archiveRetail
  const isShared = allCells(matrix).every(
    (cell) => overrides[cell.key]?.archiveRetail || cell.archiveRetailPrice === suggestion,
  )
  return isShared ? suggestion : uniform.archiveRetail
}

/** Goods that cost nothing, or whose cost is gone, have no retail price that follows from it. */
function suggestRetail(
  pricing: MatrixPricingState,
  keys: readonly string[],
  cost: StoredPrice,
  suggestion: StoredPrice,
): MatrixPricingState {
  const retail = cost ? suggestion : null
  if (retail !== null && !isExplicitFiniteUnitPrice(retail)) return pricing
  return applySuggestedRetailAfterCost(pricing, keys, retail)
}

/** A retail price that the user typed stays; only cells that have explicitly none are still filled. */
function mayTakeSuggestion(draft: PurchaseProductDraft, cell: SkuAllocation): boolean {
  return !draft.retailManuallyEdited || cell.archiveRetailPrice === null
}

function isAccepted(value: StoredPrice, source: PriceSource): value is number | null {
  return isWritableUnitPrice(value) || (value === null && source === 'sync')
}

type CellPricedDraft = PurchaseProductDraft & { readonly pricing: MatrixPricingState }

function isPricedByCell(draft: PurchaseProductDraft): draft is CellPricedDraft {
  return draft.specMode === 'multi' && draft.pricing !== null
}
