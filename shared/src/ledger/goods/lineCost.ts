/** What goods cost is written on the line that moves them, so that later prices don't change past profit. */

import { lineAmount, safeAdd, safeDivide, safeMultiply } from '../../money/cents'
import { sqlRoundHalfUpCents } from '../../money/moneySql'
import type { Figure } from '../sumBy'

export interface LineCostInput {
  /** Pieces; only the size counts. */
  readonly baseQty: number
  /** The line that these goods come back from. */
  readonly originalLine?:
    | { readonly baseQty: number; readonly totalCost?: Figure }
    | null
    | undefined
  /** What the stock of the SKU is worth now. */
  readonly precise?:
    | { readonly inventoryQty: number; readonly inventoryValue: number }
    | null
    | undefined
  readonly pieceCost?: Figure
}

export interface LineCostFields {
  readonly totalCost: number
  readonly unitCostSnapshot: number
}

export function resolveTotalCostFromPiece(pieceCost: number, quantity: number): number {
  return lineAmount(pieceCost, quantity)
}

export function resolveProportionalCost(
  totalCost: number,
  totalQuantity: number,
  quantity: number,
): number {
  if (totalQuantity <= 0 || quantity <= 0) return 0
  return safeDivide(safeMultiply(totalCost, quantity), totalQuantity)
}

/** Goods that come back cost what they cost when they left, 0 included; others what the stock or else a piece costs. */
export function resolveWriteBoundaryTotalCost(input: LineCostInput): number {
  const quantity = Math.abs(input.baseQty)
  const { originalLine, precise } = input
  if (originalLine && originalLine.baseQty > 0 && typeof originalLine.totalCost === 'number') {
    return resolveProportionalCost(Math.abs(originalLine.totalCost), originalLine.baseQty, quantity)
  }
  if (precise && precise.inventoryQty > 0 && precise.inventoryValue > 0) {
    return resolveProportionalCost(precise.inventoryValue, precise.inventoryQty, quantity)
  }
  return Math.max(0, resolveTotalCostFromPiece(input.pieceCost ?? 0, quantity))
}

export function buildLineCostWriteFields(input: LineCostInput): LineCostFields {
  const totalCost = resolveWriteBoundaryTotalCost(input)
  return { totalCost, unitCostSnapshot: unitCost(totalCost, Math.abs(input.baseQty)) }
}

/** A stored cost wins, 0 included; lines of old documents have only a unit cost. */
export function resolveLineTotalCost(line: {
  readonly totalCost?: Figure
  readonly unitCost?: Figure
  readonly quantity: number
}): number {
  const { totalCost, unitCost, quantity } = line
  if (typeof totalCost === 'number' && Number.isFinite(totalCost)) return totalCost
  return lineAmount(unitCost ?? 0, quantity)
}

/** The same in cents, for the lines of a table in SQLite or PostgreSQL. */
export function sqlLineTotalCostCents(line: string, toCents = sqlRoundHalfUpCents): string {
  const ofPieces = toCents(`(COALESCE(${line}.unit_cost_snapshot, 0) * ${line}.quantity)`)
  const stored = toCents(`${line}.total_cost`)
  return `(CASE WHEN ${line}.total_cost IS NULL THEN ${ofPieces} ELSE ${stored} END)`
}

export interface StockValue {
  readonly quantity: number
  readonly totalCost: number
}

export interface MovingAverageStep extends StockValue {
  readonly unitCost: number
}

/** The cost of a piece after each arrival of goods; stock below 0 has no value to average with. */
export function calculateMovingAverageCostWithTrace(
  stock: StockValue,
  arrivals: readonly StockValue[],
): { readonly unitCost: number; readonly steps: readonly MovingAverageStep[] } {
  const steps: MovingAverageStep[] = []
  let current = stock
  for (const arrival of arrivals) {
    const held = current.quantity > 0 ? current : { quantity: 0, totalCost: 0 }
    const quantity = held.quantity + arrival.quantity
    const totalCost = safeAdd(held.totalCost, arrival.totalCost)
    current = { quantity, totalCost }
    steps.push({ ...current, unitCost: unitCost(totalCost, quantity) })
  }
  return { unitCost: unitCost(current.totalCost, current.quantity), steps }
}

export function calculateMovingAverageCost(
  stock: StockValue,
  arrivals: readonly StockValue[],
): number {
  return calculateMovingAverageCostWithTrace(stock, arrivals).unitCost
}

function unitCost(totalCost: number, quantity: number): number {
  return quantity > 0 ? safeDivide(totalCost, quantity, 8) : 0
}
