/** Where the pieces of a line are counted: in its own quantity or in its cells. Everybody who must know asks here. */

import {
  calculateSkuStateQuantity,
  createSingleSkuState,
  getPendingSkuCatalogEntries,
  isMatrixSkuState,
  type MatrixSkuState,
  type PendingSkuCatalogEntry,
} from '@corvane/shared/catalog'
import type { CartItem, CartLineFlags } from '../line'
import { policyOf } from '../policies/policies'
import { isSkuQuantityModeLocked, withSkuQuantityModeLocked } from './quantityLock'

/** How a line contradicts itself. */
export type CartLineIntegrityError =
  | 'locked_single_without_matrix'
  | 'multi_without_matrix'
  | 'single_matrix_without_lock'
  | 'single_registration_not_allowed'

export type CountedLine = Pick<
  CartItem,
  'scene' | 'quantity' | 'specMode' | 'skuState' | 'customFields' | 'isNewProductDraft'
>

export interface CartLineQuantityState {
  readonly quantitySource: 'outer' | 'matrix' | 'invalid'
  /** "pending" until the cells hold enough to submit the line. */
  readonly refinementStatus: 'none' | 'pending' | 'ready'
  /** Pieces in the cells; 0 on a line that counts none. */
  readonly allocatedQuantity: number
  readonly pendingCatalogEntries: readonly PendingSkuCatalogEntry[]
  readonly integrityError?: CartLineIntegrityError | undefined
  /** The stepper of the line may change it. */
  readonly outerQuantityMutable: boolean
  /** One piece more needs a colour and a size. */
  readonly requiresSpecSelectionForIncrement: boolean
  readonly canSubmit: boolean
}

export type MatrixAdmission =
  | { readonly ok: true; readonly customFields: CartLineFlags | undefined }
  | { readonly ok: false; readonly integrityError: CartLineIntegrityError }

const OUTER: CartLineQuantityState = {
  quantitySource: 'outer',
  refinementStatus: 'none',
  allocatedQuantity: 0,
  pendingCatalogEntries: [],
  outerQuantityMutable: true,
  requiresSpecSelectionForIncrement: false,
  canSubmit: true,
}

const INVALID: CartLineQuantityState = {
  ...OUTER,
  quantitySource: 'invalid',
  outerQuantityMutable: false,
  canSubmit: false,
}

export function resolveCartLineQuantityState(line: CountedLine): CartLineQuantityState {
  const counted = countedIn(line)
  if (counted === 'outer') return OUTER
  const skuState = line.skuState ?? createSingleSkuState()
  const allocatedQuantity = calculateSkuStateQuantity(skuState)
  if (counted !== 'matrix') return { ...INVALID, integrityError: counted, allocatedQuantity }
  const policy = policyOf(line.scene)
  const pendingCatalogEntries = policy.allowUnallocatedCatalogEntries
    ? []
    : getPendingSkuCatalogEntries(skuState)
  const isEmpty = policy.minQuantity > 0 && (allocatedQuantity <= 0 || line.quantity <= 0)
  const isPending = isEmpty || pendingCatalogEntries.length > 0
  // A tag names one colour and size, so that more of the same needs no choice.
  const isTagSale = line.customFields?.inventorySale === true
  return {
    quantitySource: counted,
    refinementStatus: isPending ? 'pending' : 'ready',
    allocatedQuantity,
    pendingCatalogEntries,
    outerQuantityMutable: isTagSale,
    requiresSpecSelectionForIncrement: !isTagSale,
    canSubmit: !isPending,
  }
}

/** Whether the line may count colours and sizes at all. */
export function canEditProductLineMatrix({
  scene,
  specMode,
  customFields,
  isNewProductDraft,
}: Omit<CountedLine, 'quantity' | 'skuState'>): boolean {
  if (isNewProductDraft === true || specMode === 'multi') return true
  return !customFields?.inventorySale && policyOf(scene).allowSingleSpecRefinement
}

/** Asked before a matrix enters a line; the flags that come back go onto the line with it. */
export function activateCartLineMatrixIngress(line: CountedLine): MatrixAdmission {
  const { skuState, specMode, customFields } = line
  if (!isMatrixSkuState(skuState)) return { ok: true, customFields }
  if (line.isNewProductDraft === true && specMode === 'single') {
    return { ok: false, integrityError: 'locked_single_without_matrix' }
  }
  if (specMode === 'multi' || customFields?.inventorySale) return { ok: true, customFields }
  return policyOf(line.scene).allowSingleSpecRefinement
    ? { ok: true, customFields: withSkuQuantityModeLocked(customFields) }
    : { ok: false, integrityError: 'single_registration_not_allowed' }
}

export function firstMatrixAllocationColorId(matrix: MatrixSkuState): string | undefined {
  return Object.values(matrix.allocations)[0]?.colorId
}

export function matrixAllocationFocusColorId(
  matrix: MatrixSkuState,
  allocationKey: string,
): string | undefined {
  return matrix.allocations[allocationKey]?.colorId
}

/** Tells the line's editor which colour to open next. */
export function stampPendingFocus(
  line: CartItem,
  colorId: string | undefined,
  mode: 'replace' | 'if-empty' = 'replace',
): void {
  if (colorId && (mode === 'replace' || !line.pendingFocusColorId)) {
    line.pendingFocusColorId = colorId
  }
}

function countedIn(line: CountedLine): 'outer' | 'matrix' | CartLineIntegrityError {
  const { specMode, customFields, isNewProductDraft } = line
  const hasMatrix = isMatrixSkuState(line.skuState)
  if (isNewProductDraft === true && specMode === 'single') {
    return hasMatrix ? 'locked_single_without_matrix' : 'outer'
  }
  if (isNewProductDraft === true || specMode === 'multi') {
    return hasMatrix ? 'matrix' : 'multi_without_matrix'
  }
  if (customFields?.inventorySale) return hasMatrix ? 'matrix' : 'outer'
  if (!isSkuQuantityModeLocked(customFields)) {
    return hasMatrix ? 'single_matrix_without_lock' : 'outer'
  }
  if (!hasMatrix) return 'locked_single_without_matrix'
  return policyOf(line.scene).allowSingleSpecRefinement
    ? 'matrix'
    : 'single_registration_not_allowed'
}
