/** Puts a piece that a tag or a voice names into the cells of a line that is there. */

import {
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type SkuCatalogColor,
  type SkuState,
} from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState } from '../line'
import { policyOf } from '../policies/policies'
import { activateCartLineMatrixIngress } from '../spec/quantityState'
import type { TenantAttributes } from '../specFillers'
import { applyPayloadPrices, resolveMergeQuantityDelta } from './applyPayload'
import type { CartAddHint } from './decision'
import {
  applyTagOcrSkuPlan,
  matchOcrColor,
  resolveHintBaseState,
  resolveTagOcrSkuApplyPlan,
} from './hints'
import type { CartAddPayload } from './payload'

/** Nothing comes back when the line may not count colours and sizes. */
export function mergeHintIntoLine(
  line: CartItem,
  payload: CartAddPayload,
  { parsed }: CartAddHint['normalizedHint'],
  attributes: TenantAttributes,
): CartItem | undefined {
  const before = ensureCartSkuState(line)
  const plan = resolveTagOcrSkuApplyPlan({
    phase: 'merge_existing',
    specMode: payload.specMode,
    parsed,
    policy: policyOf(line.scene),
    existingSkuState: before,
  })
  const matchedColor = matchOcrColor(parsed.colorName, attributes)
  const skuState = applyTagOcrSkuPlan({
    plan,
    baseState: resolveHintBaseState(line.skuState, payload.skuState, line.skuBusinessId),
    specMode: line.specMode,
    parsed,
    quantity: payload.quantity ?? 1,
    attributes,
    matchedColor,
  })
  const merged: CartItem = { ...line, skuState, isExpanded: true, source: 'tag_ocr' }
  if (isMatrixSkuState(skuState)) {
    merged.pendingFocusColorId = findFocusColor(skuState, before, matchedColor)
  }
  if (isMatrixSkuState(skuState) && !isMatrixSkuState(before)) {
    const admission = activateCartLineMatrixIngress(merged)
    if (!admission.ok) return undefined
    merged.customFields = admission.customFields
    // Closing the colours and sizes brings the pieces back that were counted without them.
    merged.specEditStash = { singleQuantity: line.quantity }
  }
  if (plan.strategy !== 'none') merged.quantity = calculateSkuStateQuantity(skuState)
  else if (!isMatrixSkuState(skuState)) {
    merged.quantity += resolveMergeQuantityDelta(line, payload)
  }
  const { colorName, sizeName } = parsed
  applyPayloadPrices(merged, payload, { colorName, sizeName, isRowPriceExplicit: true })
  return merged
}

/** The colour that was named, else the first that the line didn't have. */
export function findFocusColor(
  skuState: SkuState,
  before: SkuState | undefined,
  matched: SkuCatalogColor | undefined,
): string | undefined {
  if (!isMatrixSkuState(skuState)) return undefined
  const { colors } = skuState.catalog
  const known = isMatrixSkuState(before) ? before.catalog.colors : []
  const isNew = (color: SkuCatalogColor) => !known.some(({ id }) => id === color.id)
  return (colors.find(({ id }) => id === matched?.id) ?? colors.find(isNew))?.id
}
