/** What a cart comes to. */

import { calculateSkuStateQuantity } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { type CartItem, ensureCartSkuState } from './line'
import { sumCartScreenQuantities } from './packs'
import type { InventoryCheckSummary } from './policies/inventoryCheck'
import { policyOf } from './policies/policies'
import { calculateSceneCartLineAmount } from './pricing/amounts'
import type { CartScene } from './scenes'
import { resolveCartLineQuantityState } from './spec/quantityState'

/** The totals of an inventory check are there in that scene only. */
export interface CartStats extends Partial<InventoryCheckSummary> {
  readonly totalAmount: number
  readonly totalItems: number
  readonly totalQuantity: number
  /** Packs where a line is shown in packs, pieces elsewhere. */
  readonly displayQuantity: number
}

export interface SkuConsistencyIssue {
  readonly productCode: string
  readonly outerQty: number
  readonly innerQty: number
}

export function calculateCartStats(lines: readonly CartItem[], scene: CartScene): CartStats {
  return {
    totalAmount: safeAdd(...lines.map(calculateSceneCartLineAmount)),
    totalItems: lines.length,
    totalQuantity: lines.reduce((total, line) => total + line.quantity, 0),
    displayQuantity: sumCartScreenQuantities(lines),
    ...policyOf(scene).extendStats?.(lines),
  }
}

/** Lines whose quantity isn't the sum of their cells; no command leaves one. */
export function validateCartSkuConsistency(lines: readonly CartItem[]): SkuConsistencyIssue[] {
  return lines.flatMap((line) => {
    const innerQty = calculateSkuStateQuantity(ensureCartSkuState(line))
    const isCounted = resolveCartLineQuantityState(line).quantitySource === 'matrix'
    if (!isCounted || innerQty === line.quantity) return []
    return { productCode: line.productCode, outerQty: line.quantity, innerQty }
  })
}
