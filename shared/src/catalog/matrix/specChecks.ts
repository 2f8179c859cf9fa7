/** Checks that a line's spec mode, its SKU state and its quantity agree before it is shown or submitted. */

import {
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type MatrixSkuState,
  type SkuState,
} from './skuState'
import { isValidSpecQuantity } from './specCommand'

/**
 * The mode is a plain string here, so an unknown one can arrive; it ends as a mode mismatch.
 */
export interface ProjectedProductDraftSpec {
  readonly quantity: number
  readonly specMode?: string | undefined
  readonly skuState?: SkuState | undefined
}

export interface ProductDraftSpec extends ProjectedProductDraftSpec {
  readonly productBusinessId?: string | undefined
  readonly productCode?: string | undefined
  readonly salesDraft?:
    | { readonly productBusinessId: string; readonly productCode: string }
    | null
    | undefined
}

export type ProductDraftSpecProblem =
  | 'invalid_quantity'
  | 'spec_mode_sku_state_mismatch'
  | 'matrix_catalog_reference_missing'
  | 'matrix_quantity_mismatch'
  | 'draft_cart_mismatch'
  | 'matrix_required'

/** `detail` is the key of the offending cell. */
export type ProductDraftSpecCheck =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly code: ProductDraftSpecProblem
      readonly detail?: string | undefined
    }

const PASSED: ProductDraftSpecCheck = { ok: true }

/**
 * Stops at the first problem: the line's quantity, then the mode against the state, then the
 * cells. A missing SKU state counts as a mode mismatch.
 */
export function validateProjectedProductDraftSpec(
  line: ProjectedProductDraftSpec,
): ProductDraftSpecCheck {
  const { quantity, skuState } = line
  if (!isValidSpecQuantity(quantity)) return fail('invalid_quantity')
  if (!skuState || !fitsSpecMode(line.specMode, skuState)) {
    return fail('spec_mode_sku_state_mismatch')
  }
  return isMatrixSkuState(skuState) ? checkMatrix(skuState, quantity) : PASSED
}

/**
 * Repeats the projected check first, so its problems take precedence and the code below can count
 * on a state that fits the mode and, for a matrix, on both catalogue lists being there.
 */
export function validateProductDraftSpecReadiness(line: ProductDraftSpec): ProductDraftSpecCheck {
  const projected = validateProjectedProductDraftSpec(line)
  if (!projected.ok) return projected
  const { salesDraft, specMode, skuState } = line
  const matrix = isMatrixSkuState(skuState) ? skuState : undefined
  if (salesDraft) {
    const isSameProduct =
      salesDraft.productBusinessId === line.productBusinessId &&
      salesDraft.productCode === line.productCode
    if (!isSameProduct) return fail('draft_cart_mismatch')
    // Stricter than fitsSpecMode, which lets a single line carry an optional matrix; beside a
    // sales draft it may not.
    if (specMode === 'single' && matrix) return fail('spec_mode_sku_state_mismatch')
  }
  // Without a matrix both sides are undefined, not 0, so a single state never counts as lacking an
  // axis.
  const lacksAxis = matrix?.catalog.colors.length === 0 || matrix?.catalog.sizes.length === 0
  return specMode === 'multi' && lacksAxis ? fail('matrix_required') : PASSED
}

/**
 * A required matrix fits "multi" only, and a mode other than the two fits nothing.
 */
function fitsSpecMode(specMode: string | undefined, skuState: SkuState): boolean {
  if (specMode === 'multi') return isMatrixSkuState(skuState)
  return specMode === 'single' && (!isMatrixSkuState(skuState) || skuState.policy === 'optional')
}

function checkMatrix(matrix: MatrixSkuState, quantity: number): ProductDraftSpecCheck {
  // Lines come back from storage, where older ones may lack parts of their catalogue.
  const catalog: Partial<MatrixSkuState['catalog']> | undefined = matrix.catalog
  if (!catalog?.colors || !catalog.sizes) return fail('matrix_catalog_reference_missing')
  const colorIds = new Set(catalog.colors.map(({ id }) => id))
  const sizeIds = new Set(catalog.sizes.map(({ id }) => id))
  // Each cell must have a valid quantity and point to a colour and a size of the catalogue; the
  // first that doesn't is named by its key.
  for (const [key, cell] of Object.entries(matrix.allocations)) {
    if (!isValidSpecQuantity(cell.quantity)) return fail('invalid_quantity', key)
    if (!colorIds.has(cell.colorId) || !sizeIds.has(cell.sizeId)) {
      return fail('matrix_catalog_reference_missing', key)
    }
  }
  const total = calculateSkuStateQuantity(matrix)
  // An optional matrix with no pieces leaves the quantity to the line: total 0 with quantity 5
  // passes, total 4 with quantity 5 fails. A required one is compared even at 0.
  const isCounted = matrix.policy === 'required' || total > 0
  return isCounted && total !== quantity ? fail('matrix_quantity_mismatch') : PASSED
}

function fail(code: ProductDraftSpecProblem, detail?: string): ProductDraftSpecCheck {
  return detail === undefined ? { ok: false, code } : { ok: false, code, detail }
}
