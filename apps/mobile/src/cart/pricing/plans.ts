/** Carries out the price commands of one instruction on a line: prices set, changed or worked out from the cost. */

import {
  type ProductLinePriceOperation,
  type ProductLinePricingPlan,
  type ProductLineUnit,
  resolveProductLineUnitRatio,
} from '@corvane/shared/ai'
import {
  allCells,
  buildSkuAllocationKey,
  isMatrixSkuState,
  isProductLinePricingPlanMarkup,
  isValidPackRatio,
  type MarkupSetting,
  type MatrixSkuState,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import {
  resolveExistingSpokenProductMatrixCell,
  type SpecProfile,
  type SpokenMatrixCell,
} from '@corvane/shared/recognition'
import type { CartItem } from '../line'
import { resolveCartDisplayRatio } from '../packs'
import { stampPendingFocus } from '../spec/quantityState'
import { recalcCartLinePricing } from './cells'
import {
  operationOfCell,
  type PriceOperationError,
  planProductLinePriceOperation,
} from './planOperation'
import { isRoleOfLine, type PlanPrice, priceOfCell, priceOfLine } from './planPrices'

type Plan = ProductLinePricingPlan[number]
type CellPlan = Extract<Plan, { scope: 'cells' }>['cells'][number]

export type PricingPlanError =
  | PriceOperationError
  | 'pack_ratio_missing'
  | `price_role_unavailable:${Plan['role']}`
  | 'markup_requires_retail'
  | 'price_base_pending'
  | 'price_cell_requires_matrix'
  | 'price_cell_unresolved'
  | 'invalid_cell_price'

export type PricingPlanResult =
  { readonly ok: true } | { readonly ok: false; readonly error: PricingPlanError }

export interface PricingPlanOptions {
  /** The partner's last prices are still being read: nothing may be reckoned from another price. */
  readonly dealBasePending?: boolean | undefined
}

interface PlanRun {
  readonly line: CartItem
  readonly role: Plan['role']
  readonly unitRatio: number | null
  readonly profile: SpecProfile
  readonly markup: MarkupSetting
  readonly dealBasePending: boolean
}

/** Stops at the first refusal, with what came before it done: give it a copy, and keep that only when all went well. */
export function applyProductLinePricingPlan(
  line: CartItem,
  plans: ProductLinePricingPlan,
  profile: SpecProfile,
  markup: MarkupSetting,
  { dealBasePending = false }: PricingPlanOptions = {},
): PricingPlanResult {
  for (const plan of orderProductLinePricingPlans(plans)) {
    const unit = resolveUnit(line, plan.unit)
    if (!unit.ok) return unit
    const { role } = plan
    if (!isRoleOfLine(line, role)) return refuse(`price_role_unavailable:${role}`)
    const run = { line, role, unitRatio: unit.ratio, profile, markup, dealBasePending }
    const error = plan.scope === 'all' ? priceAll(run, plan.price) : priceCells(run, plan.cells)
    if (error) return refuse(error)
  }
  // What a new product will sell at is what it costs on this sale, too, unless that was said.
  if (line.salesNewProductDraft) recalcCartLinePricing(line)
  return { ok: true }
}

/** A retail price that follows from the cost waits for the cost that is set beside it. */
export function orderProductLinePricingPlans(plans: ProductLinePricingPlan): Plan[] {
  const remaining = [...plans]
  const ordered: Plan[] = []
  while (remaining.length > 0) {
    const awaitsCost = remaining.some((plan) => plan.role === 'catalogCost')
    const next = remaining.findIndex(
      (plan, index) =>
        remaining.findIndex((other) => other.role === plan.role) === index &&
        !(awaitsCost && isProductLinePricingPlanMarkup(plan)),
    )
    ordered.push(...remaining.splice(Math.max(0, next), 1))
  }
  return ordered
}

function priceAll(
  run: PlanRun,
  operation: ProductLinePriceOperation,
): PricingPlanError | undefined {
  const { line, role, dealBasePending } = run
  const matrix = matrixOf(line)
  if (matrix) {
    for (const cell of allCells(matrix)) {
      const error = priceCell(run, operation, cell)
      if (error) return error
    }
  }
  const error = applyOperation(run, operation, priceOfLine(line, role, dealBasePending))
  // A price for all is also that of the colours and sizes that are added later, if there is one to reckon from.
  return matrix ? undefined : error
}

function priceCells(run: PlanRun, cells: readonly CellPlan[]): PricingPlanError | undefined {
  for (const plan of cells) {
    const matrix = matrixOf(run.line)
    if (!matrix) return 'price_cell_requires_matrix'
    const cell = findSpokenCell(matrix, plan, run.profile)
    if (!cell) return 'price_cell_unresolved'
    const operation = operationOfCell(plan)
    const error = priceCell(run, operation, cell)
    if (error) return error
    stampPendingFocus(run.line, cell.colorId, 'if-empty')
  }
  return undefined
}

function priceCell(
  run: PlanRun,
  operation: ProductLinePriceOperation,
  cell: SkuAllocation,
): PricingPlanError | undefined {
  const { line, role, dealBasePending } = run
  return applyOperation(run, operation, priceOfCell(line, role, cell, dealBasePending))
}

function applyOperation(
  { role, unitRatio, markup }: PlanRun,
  operation: ProductLinePriceOperation,
  { base, isBasePending, markupCost, write }: PlanPrice,
): PricingPlanError | undefined {
  const { kind } = operation
  if (kind === 'markup' && role !== 'archiveRetail') return 'markup_requires_retail'
  if (isBasePending && (kind === 'delta' || kind === 'percent')) return 'price_base_pending'
  const planned = planProductLinePriceOperation(operation, base, unitRatio, markup, markupCost)
  if (!planned.ok) return planned.error
  return write(planned.piece) ? undefined : 'invalid_cell_price'
}

/** Only a cell that the words name beyond doubt. */
export function findSpokenCell(
  { catalog, allocations }: MatrixSkuState,
  { axis1Value, axis2Value }: SpokenMatrixCell,
  profile: SpecProfile,
): SkuAllocation | undefined {
  const named = resolveExistingSpokenProductMatrixCell({
    catalog: { axis1: catalog.colors, axis2: catalog.sizes },
    profile,
    axis1Value,
    axis2Value,
  })
  return named && allocations[buildSkuAllocationKey(named.axis1.id, named.axis2.id)]
}

function resolveUnit(line: CartItem, unit: ProductLineUnit | undefined) {
  const packRatio = isValidPackRatio(line.packRatio) ? line.packRatio : null
  return resolveProductLineUnitRatio(unit, resolveCartDisplayRatio(line), packRatio)
}

function matrixOf({ skuState }: CartItem): MatrixSkuState | undefined {
  return isMatrixSkuState(skuState) ? skuState : undefined
}

function refuse(error: PricingPlanError): PricingPlanResult {
  return { ok: false, error }
}
