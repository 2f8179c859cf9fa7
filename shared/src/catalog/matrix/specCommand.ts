/** The one way in which colours, sizes and quantities of a line change: a command applies whole or not at all. */

import { isSkipSkuAttributeName } from '../codes/codes'
import { mapCells } from './matrixCells'
import {
  calculateSkuStateQuantity,
  createMatrixSkuState,
  type MatrixSkuState,
  type SkuAllocation,
  type SpecMode,
} from './skuState'
import {
  applySpecAxisChange,
  isSameSpecName,
  type SpecAxisChange,
  type SpecAxisChangeError,
  type SpecAxisFillers,
} from './specAxisChanges'

/** What a line holds now, and what it held in the other mode, so that switching back restores it. */
export type DealSpecState =
  | {
      readonly mode: 'single'
      readonly singleQuantity: number
      /**
       * Kept but not counted: allocatedQuantity ignores it while the line is single.
       */
      readonly multiStash?: { readonly matrix: MatrixSkuState } | undefined
    }
  | {
      readonly mode: 'multi'
      readonly matrix: MatrixSkuState
      /**
       * When absent, switching to single starts at 0, not at the sum of the matrix.
       */
      readonly singleQuantityStash?: number | undefined
    }

/** Names a cell; an absent or blank value means "not split" on that axis. */
export interface SpecCellName {
  readonly axis1Value?: string | undefined
  readonly axis2Value?: string | undefined
}

/**
 * The quantity replaces what the cell holds; it is not added to it.
 */
export interface SpecCellQuantity extends SpecCellName {
  readonly quantity: number
}

/**
 * set_single needs a single line, the other kinds a matrix. patch_cells leaves the cells it does
 * not name as they are, replace_cells sets them to 0.
 */
export type SpecQuantityPlan =
  | { readonly kind: 'set_single' | 'set_all'; readonly quantity: number }
  | {
      readonly kind: 'patch_cells' | 'replace_cells'
      readonly cells: readonly SpecCellQuantity[]
    }

/** Its parts apply in this order. */
export interface ProductDraftSpecCommand {
  /**
   * When absent, the line stays in its mode.
   */
  readonly targetMode?: SpecMode | undefined
  readonly axisChanges?: readonly SpecAxisChange[] | undefined
  readonly quantityPlan?: SpecQuantityPlan | undefined
}

export type SpecCommandErrorCode =
  | SpecAxisChangeError
  | 'matrix_required'
  | 'single_required'
  | 'invalid_quantity'
  | 'cell_not_found'
  | 'cell_ambiguous'
  | 'no_effect'

/**
 * allocatedQuantity is the total of the mode that holds after the command: the sum of the matrix
 * or the single quantity.
 */
export type SpecCommandResult =
  | { readonly ok: true; readonly state: DealSpecState; readonly allocatedQuantity: number }
  | { readonly ok: false; readonly error: { readonly code: SpecCommandErrorCode } }

/**
 * Passes the state through mode, axes and quantities in turn. A step answers with a new state or,
 * as a string, with an error code; the first code ends the command, and since the steps build new
 * states the caller still holds the old one.
 */
export function applyProductDraftSpecCommand(
  state: DealSpecState,
  command: ProductDraftSpecCommand,
  fillers: SpecAxisFillers = {},
): SpecCommandResult {
  const switched = switchMode(state, command.targetMode ?? state.mode)
  const reshaped = applyAxisChanges(switched, command.axisChanges ?? [], fillers)
  if (typeof reshaped === 'string') return refuse(reshaped)
  const changed = applyQuantityPlan(reshaped, command.quantityPlan)
  if (typeof changed === 'string') return refuse(changed)
  // Compared with the state before the switch, so that a change of mode alone counts as an effect.
  if (isSameData(comparable(changed), comparable(state))) return refuse('no_effect')
  const allocatedQuantity =
    changed.mode === 'multi' ? calculateSkuStateQuantity(changed.matrix) : changed.singleQuantity
  return { ok: true, state: changed, allocatedQuantity }
}

/**
 * Returns all matches, so that callers can tell no cell (empty) from one and from several that
 * share a name.
 */
export function findProductDraftSpecCellKeys(
  matrix: MatrixSkuState,
  { axis1Value, axis2Value }: SpecCellName,
): string[] {
  return Object.entries(matrix.allocations)
    .filter(([, cell]) => isNamed(cell.colorName, axis1Value) && isNamed(cell.sizeName, axis2Value))
    .map(([key]) => key)
}

/** Its colours and sizes, also while they are set aside because the line counts none. */
export function matrixOfSpecState(state: DealSpecState): MatrixSkuState | undefined {
  return state.mode === 'multi' ? state.matrix : state.multiStash?.matrix
}

export function isValidSpecQuantity(quantity: number): boolean {
  return Number.isSafeInteger(quantity) && quantity >= 0
}

function switchMode(state: DealSpecState, mode: SpecMode): DealSpecState {
  // Asking for the current mode must change nothing, or it could not end in no_effect.
  if (state.mode === mode) return state
  if (state.mode === 'multi') {
    const { matrix, singleQuantityStash } = state
    return { mode: 'single', singleQuantity: singleQuantityStash ?? 0, multiStash: { matrix } }
  }
  // The single quantity is set aside, not spread over the cells; without a stash the matrix starts
  // empty.
  return {
    mode: 'multi',
    matrix: state.multiStash?.matrix ?? createMatrixSkuState({ policy: 'required' }),
    singleQuantityStash: state.singleQuantity,
  }
}

function applyAxisChanges(
  state: DealSpecState,
  changes: readonly SpecAxisChange[],
  fillers: SpecAxisFillers,
): DealSpecState | SpecCommandErrorCode {
  // Checked before the mode, so that an empty list is no error on a single line.
  if (changes.length === 0) return state
  if (state.mode === 'single') return 'matrix_required'
  let { matrix } = state
  for (const change of changes) {
    // Each change works on the result of the one before, so order matters: a colour can be renamed
    // and its old name then added again.
    const changed = applySpecAxisChange(matrix, change, fillers)
    if (typeof changed === 'string') return changed
    matrix = changed
  }
  return { ...state, matrix }
}

function applyQuantityPlan(
  state: DealSpecState,
  plan: SpecQuantityPlan | undefined,
): DealSpecState | SpecCommandErrorCode {
  if (!plan) return state
  if (plan.kind === 'set_single') {
    if (state.mode === 'multi') return 'single_required'
    if (!isValidSpecQuantity(plan.quantity)) return 'invalid_quantity'
    return { ...state, singleQuantity: plan.quantity }
  }
  if (state.mode === 'single') return 'matrix_required'
  const matrix = applyMatrixPlan(state.matrix, plan)
  return typeof matrix === 'string' ? matrix : { ...state, matrix }
}

function applyMatrixPlan(
  matrix: MatrixSkuState,
  plan: SpecQuantityPlan,
): MatrixSkuState | SpecCommandErrorCode {
  // Of the two kinds with a quantity only set_all arrives here; applyQuantityPlan has dealt with
  // set_single.
  if ('quantity' in plan) {
    const { quantity } = plan
    if (!isValidSpecQuantity(quantity)) return 'invalid_quantity'
    return mapCells(matrix, (cell) => ({ ...cell, quantity }))
  }
  // Collected before any cell is written, so a bad instruction refuses the whole plan. For a cell
  // named twice the last quantity wins: 5, then 7, gives 7.
  const quantities = new Map<string, number>()
  for (const instruction of plan.cells) {
    if (!isValidSpecQuantity(instruction.quantity)) return 'invalid_quantity'
    const [key, ...others] = findProductDraftSpecCellKeys(matrix, instruction)
    if (key === undefined) return 'cell_not_found'
    if (others.length > 0) return 'cell_ambiguous'
    quantities.set(key, instruction.quantity)
  }
  const unnamed = (cell: SkuAllocation) => (plan.kind === 'replace_cells' ? 0 : cell.quantity)
  // With ?? a named quantity of 0 stands; || would let a patch to 0 keep the old pieces.
  return mapCells(matrix, (cell, key) => ({
    ...cell,
    quantity: quantities.get(key) ?? unnamed(cell),
  }))
}

/**
 * A blank value is no wildcard: 黑 without a size means the cell of 黑 whose size is a placeholder,
 * not all sizes of 黑.
 */
function isNamed(name: string, value: string | undefined): boolean {
  return value?.trim() ? isSameSpecName(name, value) : isSkipSkuAttributeName(name)
}

function refuse(code: SpecCommandErrorCode): SpecCommandResult {
  return { ok: false, error: { code } }
}

/** The state with the order of its cells, which comparing records leaves out. */
function comparable(state: DealSpecState): unknown {
  const matrix = matrixOfSpecState(state)
  // As an array the keys are compared by position, so the same cells in another order count as a
  // change.
  return [state, matrix && Object.keys(matrix.allocations)]
}

/** Equal field by field; a field set to undefined counts as absent, null is a value of its own. */
function isSameData(a: unknown, b: unknown): boolean {
  // Also ends the descent early for parts that both states share.
  if (Object.is(a, b)) return true
  if (!isRecord(a) || !isRecord(b)) return false
  // Keys of both sides, or a field present only in b would go unnoticed. Arrays are compared here
  // too, by index.
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((key) =>
    isSameData(a[key], b[key]),
  )
}

function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  // typeof null is 'object' as well, and its fields could not be read.
  return typeof value === 'object' && value !== null
}
