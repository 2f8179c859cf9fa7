/** The model speaks in the unit that the user said; cart lines count pieces. */

import { isValidSpecQuantity, type SpecQuantityPlan } from '../../catalog/matrix/specCommand'
import { isValidPackRatio, toBaseQty } from '../../catalog/packs/pack'
import type { ProductLineQuantityPlan, ProductLineUnit } from './productLineValues'

/**
 * A null ratio means that the quantities are in pieces already.
 */
type Ratio = number | null

type UnitRatioResult =
  | { readonly ok: true; readonly ratio: Ratio }
  | { readonly ok: false; readonly error: 'pack_ratio_missing' }

type BasePlanResult =
  | { readonly ok: true; readonly plan?: SpecQuantityPlan }
  | { readonly ok: false; readonly error: 'pack_ratio_missing' | 'invalid_base_quantity' }

/** Pieces in one of the unit; null for pieces. The display ratio is that of the unit on the screen. */
export function resolveProductLineUnitRatio(
  unit: ProductLineUnit | undefined,
  displayRatio: Ratio,
  packRatio: Ratio,
): UnitRatioResult {
  // Both ratios are ignored for pieces, so a missing pack ratio can't refuse them.
  if (unit === 'piece') return { ok: true, ratio: null }
  // A unit that was left out means the one on the screen. Its ratio goes through unchecked, and
  // null stays null.
  if (unit !== 'pack') return { ok: true, ratio: displayRatio }
  if (!isValidPackRatio(packRatio)) return { ok: false, error: 'pack_ratio_missing' }
  return { ok: true, ratio: packRatio }
}

export function productLineQuantityPlanToBase(
  plan: ProductLineQuantityPlan | undefined,
  displayRatio: Ratio,
  packRatio: Ratio,
): BasePlanResult {
  // No plan is a success without a plan, so callers must still look whether `plan` is there.
  if (!plan) return { ok: true }
  const unit = resolveProductLineUnitRatio(plan.unit, displayRatio, packRatio)
  if (!unit.ok) return unit
  const basePlan = convertPlan(plan, unit.ratio)
  // The quantities are checked after conversion, because the limit holds for pieces: 3 packs at a
  // ratio of 12 are judged by what `toBaseQty` returns, not as 3.
  const quantities =
    'cells' in basePlan ? basePlan.cells.map(({ quantity }) => quantity) : [basePlan.quantity]
  // One bad cell refuses the whole plan, so no part of it is ever applied alone.
  if (!quantities.every(isValidSpecQuantity)) return { ok: false, error: 'invalid_base_quantity' }
  return { ok: true, plan: basePlan }
}

function convertPlan(plan: ProductLineQuantityPlan, ratio: Ratio): SpecQuantityPlan {
  if (plan.kind === 'set_single' || plan.kind === 'set_all') {
    return { kind: plan.kind, quantity: toBaseQty(plan.quantity, ratio) }
  }
  // The spread keeps the names of the cell; only its quantity is replaced.
  const cells = plan.cells.map((cell) => ({ ...cell, quantity: toBaseQty(cell.quantity, ratio) }))
  return { kind: plan.kind, cells }
}
