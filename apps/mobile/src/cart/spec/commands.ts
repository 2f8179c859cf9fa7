/**
 * The one gate for structured changes of a line's colours, sizes and quantities: a command applies whole or
 * leaves the line as it was.
 */

import {
  applyProductDraftSpecCommand,
  createMatrixSkuState,
  type DealSpecState,
  findProductDraftSpecCellKeys,
  isMatrixSkuState,
  type ProductDraftSpecCommand,
  type SpecCommandErrorCode,
  type SpecCommandResult,
  validateProjectedProductDraftSpec,
} from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState, isPurchaseNewProductDraft } from '../line'
import { captureMatrixAllocationKeys, finalizeCartItemMatrix } from '../pricing/cells'
import { readSpecAxisFillers } from '../specFillers'
import { noteCounted } from './countedCells'
import {
  projectArchivedLineState,
  projectPurchaseState,
  projectSalesDraftState,
  readDealSpecState,
} from './dealState'
import {
  canEditProductLineMatrix,
  matrixAllocationFocusColorId,
  resolveCartLineQuantityState,
  stampPendingFocus,
} from './quantityState'

/** `targetMode` switches new products only: what the catalogue has keeps its spec mode. */
export type ProductLineSpecCommand = ProductDraftSpecCommand

export interface ProductLineSpecError {
  readonly code: SpecCommandErrorCode
  readonly detail?: string | undefined
}

export type ProductLineSpecResult =
  | Extract<SpecCommandResult, { readonly ok: true }>
  | { readonly ok: false; readonly error: ProductLineSpecError }

/** The line is as the command wants it. With a detail the same code stands for a line that can't be changed. */
export function isAlreadySo({ code, detail }: ProductLineSpecError): boolean {
  return code === 'no_effect' && detail === undefined
}

export function applyProductLineSpecCommandToCartItem(
  line: CartItem,
  command: ProductLineSpecCommand,
): ProductLineSpecResult {
  const refusal = findContradiction(line) ?? findRefusal(line, command)
  if (refusal) return { ok: false, error: refusal }

  const changed = { ...line }
  const result = applyProductDraftSpecCommand(
    stateForCommand(changed, command),
    commandForLine(changed, command),
    readSpecAxisFillers(),
  )
  if (!result.ok) {
    if (isAlreadySo(result.error)) noteCounted(line, command.quantityPlan)
    return result
  }
  projectState(changed, result.state)
  noteCounted(changed, command.quantityPlan)
  focusChangedColor(changed, command)

  const spec = { ...changed, skuState: ensureCartSkuState(changed) }
  const check = validateProjectedProductDraftSpec(spec)
  if (!check.ok) {
    return { ok: false, error: noEffect('product_draft_spec_projection_failed', check.code) }
  }
  const contradiction = findContradiction(changed)
  if (contradiction) return { ok: false, error: contradiction }
  Object.assign(line, changed)
  return result
}

/**
 * Opens or closes the colours and sizes that a line counts though its product has none. False: it is no such
 * line, and the caller opens it itself.
 */
export function setProductLineRegistrationExpanded(line: CartItem, expanded: boolean): boolean {
  const mayRegister =
    line.isNewProductDraft !== true &&
    line.specMode === 'single' &&
    canEditProductLineMatrix(line) &&
    resolveCartLineQuantityState(line).quantitySource !== 'invalid'
  if (!mayRegister) return false
  const state = withMatrixAside(readDealSpecState(line))
  const result = applyProductDraftSpecCommand(state, { targetMode: expanded ? 'multi' : 'single' })
  if (result.ok || result.error.code === 'no_effect') {
    projectState(line, result.ok ? result.state : state)
  }
  line.isExpanded = expanded
  return true
}

function findRefusal(
  line: CartItem,
  command: ProductLineSpecCommand,
): ProductLineSpecError | undefined {
  const { targetMode, axisChanges = [], quantityPlan } = command
  if (line.isNewProductDraft === true) {
    const isUnsplit = line.specMode === 'single' && targetMode !== 'multi'
    return isUnsplit && axisChanges.length > 0
      ? { code: 'matrix_required', detail: 'targetMode_multi_required' }
      : undefined
  }
  if (line.specMode === 'multi') {
    // Ten pieces of goods with colours and sizes: of which?
    return targetMode === 'single' || quantityPlan?.kind === 'set_single'
      ? { code: 'single_required', detail: 'existing_multi_product_mode_locked' }
      : undefined
  }
  if (targetMode === 'multi') {
    return { code: 'matrix_required', detail: 'existing_single_product_mode_locked' }
  }
  return needsMatrix(command) && !canEditProductLineMatrix(line)
    ? { code: 'matrix_required', detail: 'single_spec_refinement_disabled' }
    : undefined
}

function findContradiction(line: CartItem): ProductLineSpecError | undefined {
  const { integrityError } = resolveCartLineQuantityState(line)
  return integrityError && noEffect('invalid_cart_line_state', integrityError)
}

function noEffect(problem: string, code: string): ProductLineSpecError {
  return { code: 'no_effect', detail: `${problem}:${code}` }
}

function needsMatrix({ axisChanges = [], quantityPlan }: ProductLineSpecCommand): boolean {
  return (
    axisChanges.length > 0 || (quantityPlan !== undefined && quantityPlan.kind !== 'set_single')
  )
}

/** The mode of stored goods follows from what is to be changed. */
function commandForLine(line: CartItem, command: ProductLineSpecCommand): ProductLineSpecCommand {
  if (line.isNewProductDraft === true) return command
  if (needsMatrix(command)) return { ...command, targetMode: 'multi' }
  const { quantityPlan } = command
  return { ...command, targetMode: quantityPlan?.kind === 'set_single' ? 'single' : undefined }
}

function stateForCommand(line: CartItem, command: ProductLineSpecCommand): DealSpecState {
  const state = readDealSpecState(line)
  return line.isNewProductDraft !== true && needsMatrix(command) ? withMatrixAside(state) : state
}

/** Goods that the catalogue doesn't split may leave cells empty. */
function withMatrixAside(state: DealSpecState): DealSpecState {
  if (state.mode === 'multi' || state.multiStash) return state
  return { ...state, multiStash: { matrix: createMatrixSkuState({ policy: 'optional' }) } }
}

function projectState(line: CartItem, state: DealSpecState): void {
  const previousAllocationKeys = captureMatrixAllocationKeys(line)
  if (isPurchaseNewProductDraft(line)) projectPurchaseState(line, state)
  else if (line.isNewProductDraft === true) projectSalesDraftState(line, state)
  else projectArchivedLineState(line, state)
  finalizeCartItemMatrix(line, { previousAllocationKeys })
}

/** The colour whose cells were named, else the first one that was added. */
function focusChangedColor(
  line: CartItem,
  { axisChanges = [], quantityPlan }: ProductLineSpecCommand,
): void {
  const added = axisChanges.find((change) => change.op === 'add' && change.axis === 'axis1')
  if (added?.op === 'add') stampPendingFocus(line, added.value.id)
  const { skuState } = line
  if (!quantityPlan || !('cells' in quantityPlan) || !isMatrixSkuState(skuState)) {
    return
  }
  const [key] = quantityPlan.cells.flatMap((cell) => findProductDraftSpecCellKeys(skuState, cell))
  if (key !== undefined) stampPendingFocus(line, matrixAllocationFocusColorId(skuState, key))
}
