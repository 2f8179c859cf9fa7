/**
 * Every way on which a stored product reaches a cart ends here: it joins a line, waits there for its colour
 * and size, starts a line or is refused. The lines that are given stay as they are.
 */

import { calculateSkuStateQuantity, isMatrixSkuState, type SkuHint } from '@corvane/shared/catalog'
import { addedTo, type CartAddResult, rejected } from '../addResult'
import type { CartItem } from '../line'
import { policyOf } from '../policies/policies'
import type { CartScene } from '../scenes'
import {
  applyProductLineMatrixAdditionToCartItem,
  validatePlannedMatrixCommand,
} from '../spec/plannedMatrix'
import { resolveCartLineQuantityState } from '../spec/quantityState'
import type { TenantAttributes } from '../specFillers'
import {
  applyPackFieldsFromProduct,
  applyPayloadPrices,
  normalizeCartItemQuantity,
  resolveMergeQuantityDelta,
} from './applyPayload'
import { decideCartAddAction, resolveCartAddHint } from './decision'
import { mergeHintIntoLine } from './hintedMerge'
import { createLineFromPayload } from './newLine'
import type { CartAddPayload } from './payload'

/**
 * What the stages share. The places are found once, before the first stage, and stay valid because
 * no stage changes the lines.
 */
interface CartAdd {
  readonly lines: readonly CartItem[]
  readonly scene: CartScene
  readonly payload: CartAddPayload
  /** Where the lines of the product stand; only the one that was named, if one was. */
  readonly places: readonly number[]
}

/** The first stage that answers ends the add. */
export function addExistingProductToItems(
  lines: readonly CartItem[],
  scene: CartScene,
  payload: CartAddPayload,
  attributes: TenantAttributes,
  hint?: SkuHint,
): CartAddResult {
  // A stage answers undefined to pass the add on; a refusal is an answer too and stops it. The
  // order counts: contradictions go first, so later stages can rely on a named target being there,
  // and mergeOrCreate goes last because it always answers.
  const add = { lines, scene, payload, places: placesOfProduct(lines, payload) }
  return (
    refuseContradictions(add) ??
    openCountedLine(add, hint) ??
    addExplicitQuantity(add) ??
    addPlannedCells(add) ??
    openForUnresolvedCells(add) ??
    mergeOrCreate(add, attributes, hint)
  )
}

function placesOfProduct(
  lines: readonly CartItem[],
  { productBusinessId, targetItemId }: CartAddPayload,
): number[] {
  // A named target must also hold the same product. The id of another product's line gives no
  // place, and refuseContradictions then turns the add down.
  return [...lines.keys()].filter((index) => {
    const line = lines[index]
    const isTarget = targetItemId === undefined || line?.id === targetItemId
    return isTarget && line?.productBusinessId === productBusinessId
  })
}

function refuseContradictions({
  lines,
  scene,
  payload,
  places,
}: CartAdd): CartAddResult | undefined {
  // An initial quantity plan must stand alone: with a quantity mode, planned cells or a target
  // beside it, or in a scene that does not allow it, the add is refused.
  const { initialQuantityPlan, quantityMode, plannedMatrix, targetItemId } = payload
  const hasOtherPlan = quantityMode || plannedMatrix || targetItemId
  const refusesPlan =
    initialQuantityPlan && (hasOtherPlan || !policyOf(scene).allowInitialQuantityPlan)
  // Without this check an add whose target has gone would reach mergeOrCreate, which does not look
  // at the places and might put the goods on another line.
  const lacksTarget = targetItemId !== undefined && places.length === 0
  return refusesPlan || lacksTarget ? rejected(lines) : undefined
}

/** Choosing goods again whose colours and sizes are counted asks for a colour and a size. */
function openCountedLine(add: CartAdd, hint: SkuHint | undefined): CartAddResult | undefined {
  // Applies only when the product has exactly one line and the payload says nothing about which
  // cells are meant. With no line, place is -1 and lines[-1] is undefined, so the add passes on.
  const { scene, payload, places } = add
  const [place = -1, ...others] = places
  const line = add.lines[place]
  const saysWhat =
    payload.initialQuantityPlan ||
    payload.plannedMatrix ||
    payload.unresolvedMatrixFallback ||
    resolveCartAddHint(scene, payload, hint).normalizedHint.hasHint
  // Pieces that come with their colours and sizes would be lost, and so would a price.
  const isCounted = payload.skuState && calculateSkuStateQuantity(payload.skuState) > 0
  const isOwnRow = isCounted || payload.spokenUnitPrice !== undefined
  // Where the scene does not merge by itself, counted cells or a spoken price are left to the
  // later stages and do not stop here to ask.
  const startsLine = !policyOf(scene).autoMerge && isOwnRow
  if (!line || others.length > 0 || saysWhat || startsLine) return undefined
  const state = resolveCartLineQuantityState(line)
  if (state.quantitySource === 'invalid') return rejected(add.lines)
  return state.requiresSpecSelectionForIncrement ? needsSpecSelection(add.lines, place) : undefined
}

function addExplicitQuantity({ lines, payload, places }: CartAdd): CartAddResult | undefined {
  // A missing quantity becomes NaN, which is no integer, so a mode without a quantity is refused
  // instead of counting as 0.
  const { quantityMode, plannedMatrix, specMode, quantity = Number.NaN } = payload
  if (!quantityMode || plannedMatrix) return undefined
  // A placeholder brings a price and no pieces, so it must be 0; the other modes must bring at
  // least one.
  const isRightQuantity = quantityMode === 'placeholder' ? quantity === 0 : quantity > 0
  const isSound = specMode === 'single' && Number.isInteger(quantity) && isRightQuantity
  if (!isSound || places.length > 1) return rejected(lines)
  const [place = -1] = places
  const line = lines[place]
  // Loose pieces cannot be added to a line that counts by cell, since nobody could say which cell
  // they belong to.
  if (line && resolveCartLineQuantityState(line).requiresSpecSelectionForIncrement) {
    return needsSpecSelection(lines, place)
  }
  // A placeholder adds 0 and changes only prices: 3 pieces stay 3. If the product has no line yet,
  // changeLine answers undefined and mergeOrCreate may start one.
  return changeLine(lines, place, (copy) => {
    copy.quantity += quantity
    applyPayloadPrices(copy, payload)
    return true
  })
}

function addPlannedCells({ lines, scene, payload, places }: CartAdd): CartAddResult | undefined {
  const { plannedMatrix: plan, specMode, skuState } = payload
  if (!plan) return undefined
  // A product without colours and sizes may take planned cells only if the scene lets it be
  // refined and the plan itself is 'optional'.
  const mayRegister =
    policyOf(scene).allowSingleSpecRefinement && plan.skuState.policy === 'optional'
  const isSound = validatePlannedMatrixCommand(plan) && (specMode !== 'single' || mayRegister)
  if (!isSound || places.length > 1) return rejected(lines)
  // A plan of 0 pieces may still change a line that is there, but may start one only as a
  // placeholder.
  const isEmpty = plan.totalQuantity === 0 && payload.quantityMode !== 'placeholder'
  if (places.length === 0 && isEmpty) return rejected(lines)
  const priced = isMatrixSkuState(skuState) ? skuState : undefined
  return changeLine(lines, places[0], (line) => {
    // The mode is compared first because the call after it works on the line itself. If either
    // fails, changeLine drops the copy and refuses the add.
    const isTaken =
      line.specMode === specMode && applyProductLineMatrixAdditionToCartItem(line, plan, priced)
    if (!isTaken) return false
    applyPackFieldsFromProduct(line, payload)
    return true
  })
}

/** Nobody could tell which cells were meant: the line opens, and its quantities stay. */
function openForUnresolvedCells({ lines, payload, places }: CartAdd): CartAddResult | undefined {
  const { unresolvedMatrixFallback, quantity, plannedMatrix, specMode } = payload
  if (!unresolvedMatrixFallback) return undefined
  // A product with colours and sizes but no line yet passes on to mergeOrCreate. One without them
  // has no cells to open, so without a line it is refused.
  const isSound = quantity === 0 && !plannedMatrix && places.length <= 1
  if (!isSound || (specMode === 'single' && places.length === 0)) return rejected(lines)
  return changeLine(lines, places[0], (line) => {
    const isCounted = isMatrixSkuState(line.skuState)
    if (line.specMode !== specMode || !isCounted) return false
    line.isExpanded = true
    applyPayloadPrices(line, payload)
    return true
  })
}

function mergeOrCreate(
  { lines, scene, payload }: CartAdd,
  tenantAttributes: TenantAttributes,
  hint: SkuHint | undefined,
): CartAddResult {
  // The decision searches the lines itself, by the hint as well, and may therefore choose
  // differently from the places found earlier.
  const decision = decideCartAddAction(lines, scene, payload, hint)
  if (decision.action === 'reject') return rejected(lines)
  const attributes = decision.productAttributes ?? tenantAttributes
  if (decision.action === 'create') {
    const line = createLineFromPayload(scene, payload, decision, attributes)
    if (!line) return rejected(lines)
    // The new line goes last, so its index is the old length: with 2 lines before, it stands at 2.
    return addedTo([...lines, line].map(normalizeCartItemQuantity), lines.length, false)
  }
  const { existingIndex, normalizedHint } = decision
  const existing = lines[existingIndex]
  if (decision.action === 'merge_ocr') {
    // Either a missing line or a merge that fails ends in a refusal, and the cart keeps its old
    // lines.
    const merged = existing && mergeHintIntoLine(existing, payload, normalizedHint, attributes)
    return merged ? withLine(lines, existingIndex, merged) : rejected(lines)
  }
  return (
    changeLine(lines, existingIndex, (line) => {
      // The amount to add is worked out from the line before its pack fields are replaced. No
      // stage follows, so a missing line, which elsewhere means "go on", is a refusal here.
      line.quantity += resolveMergeQuantityDelta(line, payload)
      applyPackFieldsFromProduct(line, payload)
      return true
    }) ?? rejected(lines)
  )
}

/** Without a line there is nothing to change, and the add goes on. */
function changeLine(
  lines: readonly CartItem[],
  place: number | undefined,
  change: (copy: CartItem) => boolean,
): CartAddResult | undefined {
  const line = place === undefined ? undefined : lines[place]
  if (!line || place === undefined) return undefined
  // The copy is shallow: objects inside it, such as skuState, are still those of the given line. A
  // change must replace them and not write into them, or the caller's line would change too, even
  // when the add is refused.
  const copy = { ...line, source: 'search' }
  return change(copy) ? withLine(lines, place, copy) : rejected(lines)
}

/**
 * All lines are normalised, not only the changed one. The place stays the same because nothing is
 * added or removed.
 */
function withLine(lines: readonly CartItem[], place: number, line: CartItem): CartAddResult {
  const changed = lines.map((other, index) => (index === place ? line : other))
  return addedTo(changed.map(normalizeCartItemQuantity), place, true)
}

/**
 * The line only opens; no quantity or price changes. The outcome is no success although merged is
 * true, because the pieces wait until a colour and size are chosen.
 */
function needsSpecSelection(lines: readonly CartItem[], index: number): CartAddResult {
  const items = lines.map((line, place) => (place === index ? { ...line, isExpanded: true } : line))
  const itemId = items[index]?.id ?? ''
  const outcome = 'needsSpecSelection'
  // The computed key sets needsSpecSelection to true, named by the same word as the outcome.
  const result = { outcome, success: false, itemId, merged: true, index, [outcome]: true } as const
  return { items, result }
}
