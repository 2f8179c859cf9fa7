/** Works out what a sentence makes of a product that is still being created. Nothing is changed here. */

import {
  type ConfigureProductLineParams,
  type ProductLinePriceOperation,
  type ProductLinePricingPlan,
  productLineQuantityPlanToBase,
  resolveProductLineUnitRatio,
} from '@corvane/shared/ai'
import {
  allCells,
  applyProductDraftSpecCommand,
  type DealSpecState,
  type MarkupSetting,
  type MatrixPricingState,
  type MatrixSkuState,
  matrixOfSpecState,
  resolveCellCost,
  resolveCellRetail,
  type SkuAllocation,
  type SpecAxisChange,
} from '@corvane/shared/catalog'
import { readExplicitPrice } from '@corvane/shared/money'
import type { SpecProfile } from '@corvane/shared/recognition'
import { correctPricing, findPackCorrection } from '../../cart/packCorrection'
import { operationOfCell, planProductLinePriceOperation } from '../../cart/pricing/planOperation'
import { findSpokenCell, orderProductLinePricingPlans } from '../../cart/pricing/plans'
import {
  type DraftPriceField,
  overwriteProductDraftUniformField,
  reconcileProductDraftPricing,
  setProductDraftAllocationPrice,
} from '../../cart/purchaseDraft/matrixPricing'
import { isAlreadySo } from '../../cart/spec/commands'
import { readSpecAxisFillers } from '../../cart/specFillers'
import { resolveSpokenUnits } from './linePlans'
import { refuse } from './results'
import { priceEverySize } from './spokenCells'

/** A new product as its form shows it. */
export interface DraftLine {
  readonly state: DealSpecState
  readonly pricing: MatrixPricingState
  readonly packRatio: number | null
  /**
   * Null while the form shows pieces. Any other value is taken by withPackOf as the sign that
   * prices were entered per pack.
   */
  readonly displayRatio: number | null
}

export interface DraftPlanRequest {
  readonly draft: DraftLine
  readonly params: ConfigureProductLineParams
  /** Those of the parameters, with the colours and sizes that they add. */
  readonly axisChanges: readonly SpecAxisChange[]
  /**
   * Used to match the cells named in a price with those of the matrix.
   */
  readonly profile: SpecProfile
  readonly markup: MarkupSetting
}

export type DraftPlan =
  | { readonly ok: true; readonly state: DealSpecState; readonly pricing: MatrixPricingState }
  | { readonly ok: false; readonly error: string }

type Plan = ProductLinePricingPlan[number]

/**
 * How one price is to be applied. The ratio belongs to the unit of that price, so two prices in
 * one sentence can be said in different units.
 */
interface Pricing {
  readonly field: DraftPriceField
  readonly ratio: number | null
  readonly markup: MarkupSetting
}

/**
 * The steps depend on each other: units first, then the correction of what was entered in packs,
 * then stock and shape, and prices last, because they may name colours and sizes that the same
 * sentence adds. Any failure returns an error alone, so the caller never gets a half-applied
 * state.
 */
export function planDraftProductLine(request: DraftPlanRequest): DraftPlan {
  const { params, axisChanges, profile, markup } = request
  const { targetMode, openingStockPlan, packPlan, pricingPlan = [] } = params
  // The new units hold for the whole sentence: a draft shown in packs of 12 that is told to hold
  // 10 has its stock and prices read in packs of 10, unless they name a unit of their own.
  const units = resolveSpokenUnits(request.draft, packPlan)
  if (!units.ok) return units
  const { displayRatio, packRatio } = units
  const draft = withPackOf(request.draft, packRatio)
  const stock = productLineQuantityPlanToBase(openingStockPlan, displayRatio, packRatio)
  if (!stock.ok) return stock
  const command = { targetMode, axisChanges, quantityPlan: stock.plan }
  const shaped = applyProductDraftSpecCommand(draft.state, command, readSpecAxisFillers())
  // A shape that is already as asked must not stop the prices of the same sentence, so planning
  // goes on with the state as it was.
  if (!shaped.ok && !isAlreadySo(shaped.error)) return refuse(`${shaped.error.code}:`)
  const state = shaped.ok ? shaped.state : draft.state

  const matrix = matrixOfSpecState(state)
  // Pricing carries a matrix of its own. It has to take over the new one before any price is set,
  // or cells just added would not be found. A state without a matrix leaves the old one in place.
  let pricing = reconcileProductDraftPricing({
    ...draft.pricing,
    matrix: matrix ?? draft.pricing.matrix,
  })
  // Each plan works on the result of the one before, so a markup can build on a cost set earlier
  // in this loop; the order of the plans therefore matters.
  for (const plan of orderProductLinePricingPlans(priceEverySize(pricingPlan, state))) {
    const unit = resolveProductLineUnitRatio(plan.unit, displayRatio, packRatio)
    if (!unit.ok) return unit
    const field = fieldOf(plan.role)
    if (!field) return refuse(`draft_price_role_unavailable:${plan.role}`)
    const how = { field, ratio: unit.ratio, markup }
    // A price for everything fits both modes; a price for named cells needs a matrix. A string as
    // the result is an error code, which is refused below.
    const priced =
      plan.scope === 'all'
        ? priceAll(pricing, plan.price, how, state.mode === 'multi')
        : state.mode === 'multi'
          ? priceCells(pricing, plan.cells, how, profile)
          : 'price_cell_requires_matrix'
    if (typeof priced === 'string') return refuse(priced)
    pricing = priced
  }
  return { ok: true, state, pricing }
}

/** What was entered in packs stays, also when the same sentence says that they hold another number of pieces. */
function withPackOf(draft: DraftLine, packRatio: number | null): DraftLine {
  const { state, displayRatio } = draft
  // The ratio before is the one on display, not the pack ratio: a draft with packs of 12 that is
  // shown in pieces had its numbers entered in pieces, and these need no pack correction.
  const before = { isPackPrice: displayRatio !== null, packRatio: displayRatio }
  const correction = findPackCorrection(before, packRatio)
  if (!correction) return draft
  const pricing = correctPricing(draft.pricing, correction)
  // In multi mode the number of pieces is only stashed, but it is corrected as well, so that it
  // still fits when the form goes back to one spec.
  const pieces = state.mode === 'single' ? state.singleQuantity : (state.singleQuantityStash ?? 0)
  // Built on the corrected matrix from the pricing, so that state and pricing don't drift apart.
  const corrected = draftStateOf(state.mode, pricing.matrix, correction.quantity(pieces))
  return { ...draft, pricing, state: corrected }
}

/** A cell gets a price of its own only where it differs: colours that are added later follow the product. */
function priceAll(
  pricing: MatrixPricingState,
  operation: ProductLinePriceOperation,
  how: Pricing,
  isMulti: boolean,
): MatrixPricingState | string {
  const { field } = how
  const uniform = planPrice(pricing, operation, how)
  // A fixed price is the same for all cells, so none is looked at. Other operations can come out
  // differently for each: with a product cost of 10, a cell that costs 15 needs a markup of its
  // own.
  const cells = isMulti && operation.kind !== 'set' ? allCells(pricing.matrix) : []
  // The product may have no price to work from while its cells do. Then the cells are priced and
  // the product keeps what it has; only without cells is this an error.
  if (!uniform.ok && cells.length === 0) return uniform.error
  let priced = uniform.ok
    ? overwriteProductDraftUniformField(pricing, field, uniform.piece)
    : pricing
  for (const cell of cells) {
    // Reads from pricing, not from priced. A cell that follows the product would otherwise start
    // from the new price and be changed twice: raising 10 by 2 would give the product 12 and the
    // cell 14.
    const own = planPrice(pricing, operation, how, cell)
    // One cell that can't be priced fails the whole plan; the prices worked out so far are
    // dropped.
    if (!own.ok) return own.error
    if (uniform.ok && own.piece === uniform.piece) continue
    priced = setProductDraftAllocationPrice(priced, cell.colorId, cell.sizeId, field, own.piece)
  }
  return priced
}

function priceCells(
  pricing: MatrixPricingState,
  cells: Extract<Plan, { readonly scope: 'cells' }>['cells'],
  how: Pricing,
  profile: SpecProfile,
): MatrixPricingState | string {
  // Unlike priceAll, each step reads what the steps before have set, so a cell named twice is
  // worked out from its first result the second time.
  let priced = pricing
  for (const plan of cells) {
    const cell = findSpokenCell(pricing.matrix, plan, profile)
    // A name that leads to no cell stops the plan; skipping it would leave a price unset without a
    // word.
    if (!cell) return 'price_cell_unresolved'
    const operation = operationOfCell(plan)
    const own = planPrice(priced, operation, how, cell)
    if (!own.ok) return own.error
    const { colorId, sizeId } = cell
    priced = setProductDraftAllocationPrice(priced, colorId, sizeId, how.field, own.piece)
  }
  return priced
}

/** Of one cell, else of the product. */
function planPrice(
  pricing: MatrixPricingState,
  operation: ProductLinePriceOperation,
  { field, ratio, markup }: Pricing,
  cell?: SkuAllocation,
) {
  // A markup is reckoned on the cost, so it can't yield the cost itself.
  if (operation.kind === 'markup' && field === 'costPrice') {
    return { ok: false, error: 'markup_requires_retail' } as const
  }
  // The cost is looked up whichever field is being priced, because it is handed over beside the
  // base. For the cost field the two are the same value.
  const cost = cell
    ? resolveCellCost(pricing, cell.colorId, cell.sizeId)
    : readExplicitPrice(pricing.uniform.cost)
  const retail = cell
    ? resolveCellRetail(pricing, cell.colorId, cell.sizeId)
    : readExplicitPrice(pricing.uniform.archiveRetail)
  const base = field === 'costPrice' ? cost : retail
  return planProductLinePriceOperation(operation, base, ratio, markup, cost)
}

/**
 * Other roles have no field on the form of a new product; undefined makes the caller refuse them
 * by name.
 */
function fieldOf(role: Plan['role']): DraftPriceField | undefined {
  if (role === 'catalogCost') return 'costPrice'
  return role === 'archiveRetail' ? 'archiveRetailPrice' : undefined
}

/** The form keeps its colours and sizes while it shows none, and the number of pieces without any. */
export function draftStateOf(
  specMode: DealSpecState['mode'],
  matrix: MatrixSkuState,
  singleQuantity: number,
): DealSpecState {
  if (specMode === 'multi') return { mode: 'multi', matrix, singleQuantityStash: singleQuantity }
  const { colors, sizes } = matrix.catalog
  // One colour or one size is enough to keep the matrix. With neither there is nothing to return
  // to, so no stash is made.
  const isKept = colors.length + sizes.length > 0
  return { mode: 'single', singleQuantity, multiStash: isKept ? { matrix } : undefined }
}
