/**
 * What the colour × size editor of a line does. A command changes the line or leaves it as it was, and tells
 * nobody why; refusals that a user may wonder about are in the run log.
 */

import {
  applyColorTotalDelta,
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  changeCell,
  isMatrixSkuState,
  isSpecValueLocked,
  type MatrixSkuState,
  reconcileMatrixSkuCatalog,
  renameSpecValue,
  type SkuCatalogColor,
  type SpecAxisChange,
  type SpecAxisValue,
  type SpecCommandAxis,
  type SpecMode,
  specValuesOf,
  withSpecValues,
} from '@corvane/shared/catalog'
import { createLogger } from '../../log/logger'
import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { captureMatrixAllocationKeys, finalizeCartItemMatrix } from '../pricing/cells'
import { reducePurchaseDraftOnCartItem } from '../purchaseDraft/cartCommits'
import { applyPurchaseDraftToCartItem, purchaseDraftFromCartItem } from '../purchaseDraft/cartLine'
import type { PurchaseDraftAction } from '../purchaseDraft/reducer'
import { applyColorTotalDeltaToDraft } from '../purchaseDraft/specEdits'
import { createEmptyMatrixSkuState } from '../skuRows'
import { readSpecAxisFillers } from '../specFillers'
import {
  applyProductLineSpecCommandToCartItem,
  setProductLineRegistrationExpanded,
} from './commands'
import { withoutSkuQuantityModeLocked } from './quantityLock'
import {
  activateCartLineMatrixIngress,
  canEditProductLineMatrix,
  resolveCartLineQuantityState,
  stampPendingFocus,
} from './quantityState'

const log = createLogger('CartSkuRefinement')
/**
 * The log speaks of colours and sizes, not of numbered axes.
 */
const AXIS_NAMES = { axis1: 'color', axis2: 'size' } as const

/**
 * The focus is set even when the colour is there already, in which case adding it only updates its
 * name.
 */
export function applyAddColor(line: CartItem, color: SkuCatalogColor): void {
  if (!canEditProductLineMatrix(line)) return
  stampPendingFocus(line, color.id)
  addValue(line, 'axis1', color, { type: 'ADD_COLOR', color })
}

export function applyAddSize(line: CartItem, size: SpecAxisValue): void {
  if (canEditProductLineMatrix(line)) addValue(line, 'axis2', size, { type: 'ADD_SIZE', size })
}

export function applyDeleteColor(line: CartItem, colorId: string): void {
  deleteValue(line, 'axis1', colorId, { type: 'DELETE_COLOR', colorId })
}

export function applyDeleteSize(line: CartItem, sizeId: string): void {
  deleteValue(line, 'axis2', sizeId, { type: 'DELETE_SIZE', sizeId })
}

/**
 * The name is trimmed before it goes into the action, so the draft reducer and the other routes
 * compare the same text. One of blanks becomes empty and is dropped in `renameValue`.
 */
export function applyUpdateColorName(line: CartItem, colorId: string, name: string): void {
  renameValue(line, 'axis1', colorId, { type: 'RENAME_COLOR', colorId, name: name.trim() })
}

export function applyUpdateSizeName(line: CartItem, sizeId: string, name: string): void {
  renameValue(line, 'axis2', sizeId, { type: 'RENAME_SIZE', sizeId, name: name.trim() })
}

/** The colour and the size join the line when it lacks them. */
export function applyUpdateSkuQuantity(
  line: CartItem,
  colorId: string,
  sizeId: string,
  quantity: number,
): void {
  if (!canEditProductLineMatrix(line)) return
  // Halves round up and negatives become 0: 2.5 gives 3, -1 gives 0.
  const pieces = Math.max(0, Math.round(quantity))
  if (isPurchaseNewProductDraft(line)) {
    editDraft(line, { type: 'SET_ALLOCATION_QTY', colorId, sizeId, quantity: pieces })
    return
  }
  const isOuter = resolveCartLineQuantityState(line).quantitySource === 'outer'
  // The order matters: typing 0 returns before the line is switched over. With more pieces the
  // line must first agree to count cells, which sets its outer quantity aside; if it refuses,
  // nothing is written.
  if (isOuter && (pieces === 0 || !setProductLineRegistrationExpanded(line, true))) return
  editMatrix(line, (matrix) => {
    const ofColor = withMissingValue(matrix, 'axis1', colorId)
    // The cells are completed before the change, because a colour or size that has just joined has
    // no cell yet for `changeCell` to find.
    const complete = reconcileMatrixSkuCatalog(withMissingValue(ofColor, 'axis2', sizeId))
    const key = buildSkuAllocationKey(colorId, sizeId)
    return changeCell(complete, key, (cell) => ({ ...cell, quantity: pieces }))
  })
}

/** The delta goes to every size of the colour, in pieces. */
export function applyUpdateColorTotal(line: CartItem, colorId: string, delta: number): void {
  if (!canEditProductLineMatrix(line)) return
  if (isPurchaseNewProductDraft(line)) {
    // The keys are taken before the draft is written back, since afterwards the line has its new
    // cells.
    const previousAllocationKeys = captureMatrixAllocationKeys(line)
    const draft = applyColorTotalDeltaToDraft(purchaseDraftFromCartItem(line), colorId, delta)
    applyPurchaseDraftToCartItem(line, draft)
    finalizeCartItemMatrix(line, { previousAllocationKeys })
  } else if (isMatrixSkuState(line.skuState)) {
    // A line without cells has no sizes to spread the delta over, so it is left alone.
    editMatrix(line, (matrix) => applyColorTotalDelta(matrix, colorId, delta))
  }
}

/**
 * Closing is possible even where editing isn't. Lines that the registration handles itself end at
 * the second check; the rest just get their flag, and a multi line gets an empty matrix to open
 * on.
 */
export function applySetRefinementExpanded(line: CartItem, expanded: boolean): void {
  if (expanded && !canEditProductLineMatrix(line)) return
  if (setProductLineRegistrationExpanded(line, expanded)) return
  if (expanded && line.specMode === 'multi') line.skuState = ensureMatrixSkuStateForItem(line)
  line.isExpanded = expanded
  // Opened and closed again without a piece, a line that isn't multi gives up its quantity lock.
  const isEmptyRegistration =
    line.specMode !== 'multi' && (!line.skuState || calculateSkuStateQuantity(line.skuState) === 0)
  if (!expanded && isEmptyRegistration) {
    line.customFields = withoutSkuQuantityModeLocked(line.customFields)
  }
}

/** Only a product that the catalogue doesn't have yet can become one with or without colours. */
export function applySetItemSpecMode(line: CartItem, specMode: SpecMode): void {
  if (line.isNewProductDraft !== true || line.specMode === specMode) return
  if (isPurchaseNewProductDraft(line)) editDraft(line, { type: 'SET_SPEC_MODE', specMode })
  else applyProductLineSpecCommandToCartItem(line, { targetMode: specMode })
}

export function ensureMatrixSkuStateForItem({ skuState, specMode }: CartItem): MatrixSkuState {
  return isMatrixSkuState(skuState) ? skuState : createEmptyMatrixSkuState({ specMode })
}

/**
 * There are three routes. A purchase draft is changed through its reducer; stored goods in single
 * mode and sales drafts go through the spec command; what remains has its cells edited in place.
 */
function addValue(
  line: CartItem,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
  action: PurchaseDraftAction,
): void {
  const isUnsplit = line.isNewProductDraft !== true && line.specMode === 'single'
  if (isPurchaseNewProductDraft(line)) editDraft(line, action)
  else if (isUnsplit || line.salesNewProductDraft) changeAxis(line, { op: 'add', axis, value })
  else editMatrix(line, (matrix) => withValue(matrix, axis, value))
}

/**
 * The lock is checked before the routes part, so it holds for purchase drafts as well.
 */
function deleteValue(
  line: CartItem,
  axis: SpecCommandAxis,
  entryId: string,
  action: PurchaseDraftAction,
): void {
  const matrix = editableMatrix(line)
  if (!matrix) return
  if (isSpecValueLocked(matrix, axis, { id: entryId })) {
    log.warn('删除被拒绝：基线规格不可删除', { axis: AXIS_NAMES[axis], entryId })
  } else if (isPurchaseNewProductDraft(line)) editDraft(line, action)
  else if (line.salesNewProductDraft) {
    // The command names the value instead of giving its id, so the name is looked up in the matrix
    // as it is before the change.
    changeAxis(line, { op: 'remove', axis, valueName: nameOf(matrix, axis, entryId) })
  } else {
    // Taking the value out of the list is enough: `editMatrix` then reconciles the cells and
    // counts again. A line whose only pieces are 2 of 黑/M ends at 0 without 黑.
    const values = specValuesOf(matrix, axis).filter(({ id }) => id !== entryId)
    editMatrix(line, () => withSpecValues(matrix, axis, values))
  }
}

function renameValue(
  line: CartItem,
  axis: SpecCommandAxis,
  entryId: string,
  action: PurchaseDraftAction & { readonly name: string },
): void {
  const { name } = action
  const matrix = editableMatrix(line)
  if (!name || !matrix) return
  const values = specValuesOf(matrix, axis)
  const context = { axis: AXIS_NAMES[axis], entryId, name }
  // Purchase drafts leave here, before the lock and the duplicate names are checked, so for them
  // the answer is up to the reducer.
  if (isPurchaseNewProductDraft(line)) editDraft(line, action)
  else if (isSpecValueLocked(matrix, axis, { id: entryId })) {
    log.warn('改名被拒绝：基线规格不可改名', context)
  } else if (values.some((value) => value.id !== entryId && value.name === name)) {
    // The value itself is left out of the comparison, so giving it its present name is no clash.
    log.warn('改名被拒绝：目标名与已有规格重名', context)
  } else if (line.salesNewProductDraft) {
    changeAxis(line, { op: 'rename', axis, from: nameOf(matrix, axis, entryId), to: name })
  } else {
    // The fillers can turn a typed name into a known value with its own id. A rename that comes
    // back empty is logged as a clash too, although the check above let it pass.
    const renamed = renameSpecValue(matrix, axis, { id: entryId, name }, readSpecAxisFillers())
    if (renamed) editMatrix(line, () => renamed)
    else log.warn('改名被拒绝：目标名与已有规格重名', context)
  }
  // This has to follow the rename, as the new id is only in the catalogue by then. Sizes have no
  // focus to keep.
  if (axis === 'axis1') keepInView(line, entryId)
}

/** The editor knows a colour by its id, and that is another after a new name. */
function keepInView(line: CartItem, formerColorId: string): void {
  const { catalog } = ensureMatrixSkuStateForItem(line)
  stampPendingFocus(line, catalog.colors.find((color) => color.replacedId === formerColorId)?.id)
}

/** For lines that keep more than their cells: a quantity set aside, or the product that will be created. */
function changeAxis(line: CartItem, change: SpecAxisChange): void {
  applyProductLineSpecCommandToCartItem(line, { axisChanges: [change] })
}

/**
 * An id that the matrix doesn't know gives an empty name.
 */
function nameOf(matrix: MatrixSkuState, axis: SpecCommandAxis, id: string): string {
  return specValuesOf(matrix, axis).find((value) => value.id === id)?.name ?? ''
}

/**
 * Order matters: capture the keys, change the draft, then finalise with both the old keys and the
 * new cells at hand.
 */
function editDraft(line: CartItem, action: PurchaseDraftAction): void {
  const previousAllocationKeys = captureMatrixAllocationKeys(line)
  reducePurchaseDraftOnCartItem(line, action)
  finalizeCartItemMatrix(line, { previousAllocationKeys })
}

/** The cells are completed to the colours and sizes that the change leaves. */
function editMatrix(line: CartItem, change: (matrix: MatrixSkuState) => MatrixSkuState): void {
  // Everything up to the admission works on copies, so a refused change leaves the line as it was.
  const matrix = ensureMatrixSkuStateForItem(line)
  const changed = change(matrix)
  const skuState = reconcileMatrixSkuCatalog(changed)
  const admission = activateCartLineMatrixIngress({ ...line, skuState })
  // A `change` reports that it did nothing by returning the matrix it was given. The comparison
  // uses its result before reconciling, so reconciliation alone doesn't count as an edit.
  if (changed === matrix || !admission.ok) return
  const previousAllocationKeys = captureMatrixAllocationKeys(line)
  line.skuState = skuState
  line.customFields = admission.customFields
  // The total is set from the new cells before finalising, so the line's quantity and its cells
  // agree at that point.
  line.quantity = calculateSkuStateQuantity(skuState)
  finalizeCartItemMatrix(line, { previousAllocationKeys })
}

function editableMatrix(line: CartItem): MatrixSkuState | undefined {
  const { skuState } = line
  const isEditable = isMatrixSkuState(skuState) && canEditProductLineMatrix(line)
  return isEditable ? skuState : undefined
}

/** A value that is there already takes the new name. */
function withValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
): MatrixSkuState {
  const values = specValuesOf(matrix, axis)
  const isKnown = values.some(({ id }) => id === value.id)
  // The new fields are laid over the known ones, so whatever else the value carries, and its place
  // in the list, stays.
  const named = values.map((known) => (known.id === value.id ? { ...known, ...value } : known))
  return withSpecValues(matrix, axis, isKnown ? named : [...values, value])
}

/** Only its id is known. */
function withMissingValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  id: string,
): MatrixSkuState {
  // A known id returns the same matrix object. An unknown one joins with its id as its name, since
  // a quantity command brings nothing else.
  const isKnown = specValuesOf(matrix, axis).some((value) => value.id === id)
  return isKnown ? matrix : withValue(matrix, axis, { id, name: id })
}
