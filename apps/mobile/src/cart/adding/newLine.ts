/** Makes the line of a product that starts one. */

import {
  assertNoDefaultEntriesInBreakdown,
  buildVisibleSkuBreakdown,
  calculateSkuStateQuantity,
  createSingleSkuState,
  isMatrixSkuState,
  mapCells,
  type ParsedSkuHint,
  resolveCartItemQuantity,
  type SkuCatalogColor,
  type SkuState,
  type SpecQuantityPlan,
} from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState } from '../line'
import type { NewItemOverrides } from '../policies/inventoryCheck'
import { policyOf } from '../policies/policies'
import { handOnDealPrices } from '../pricing/cells'
import { resolveIncomingCartLinePricing } from '../pricing/layers'
import { seedPurchaseNewProductDraftFromCartItem } from '../purchaseDraft/seed'
import { finalizeSalesDraftEdit } from '../salesDraft/lineEdits'
import type { CartScene } from '../scenes'
import { lockedIdsOf, matrixOfBreakdown, registeredIds } from '../skuRows'
import { applyProductLineSpecCommandToCartItem, isAlreadySo } from '../spec/commands'
import { activateCartLineMatrixIngress, firstMatrixAllocationColorId } from '../spec/quantityState'
import type { TenantAttributes } from '../specFillers'
import { generateShortId, generateTempId } from '../tempIds'
import { applyPayloadPrices, normalizeCartItemQuantity } from './applyPayload'
import type { CartAddHint } from './decision'
import { findFocusColor } from './hintedMerge'
import { applyTagOcrSkuPlan, matchOcrColor, resolveTagOcrSkuApplyPlan } from './hints'
import type { CartAddPayload } from './payload'

/** Nothing comes back when the scene doesn't take the product in this form. */
export function createLineFromPayload(
  scene: CartScene,
  payload: CartAddPayload,
  { normalizedHint: { parsed, hasHint } }: CartAddHint,
  attributes: TenantAttributes,
): CartItem | undefined {
  const {
    plannedMatrix,
    quantityMode: _mode,
    unresolvedMatrixFallback: _fallback,
    initialQuantityPlan,
    ...fields
  } = payload
  const initialBreakdown = payload.skuState && buildVisibleSkuBreakdown(payload.skuState)
  const overrides =
    policyOf(scene).computeNewItemOverrides?.({ product: payload, initialBreakdown }) ?? {}
  const matchedColor = matchOcrColor(parsed.colorName, attributes)
  const hinted = applyHint(payload, initialStateOf(payload, overrides), {
    scene,
    parsed,
    attributes,
    matchedColor,
  })
  const skuState = hinted.skuState
  const quantity = resolveCartItemQuantity({
    specMode: payload.specMode,
    skuState,
    explicitQuantity: hinted.countsCells
      ? calculateSkuStateQuantity(skuState)
      : (overrides.initialQuantity ?? payload.quantity ?? 0),
    defaultSingleWhenEmpty: payload.quantity === undefined && policyOf(scene).minQuantity > 0,
  })
  const admission = activateCartLineMatrixIngress({ ...fields, scene, quantity, skuState })
  if (!admission.ok) return undefined
  const focus = hasHint ? findFocusColor(skuState, payload.skuState, matchedColor) : undefined
  const planned = plannedMatrix && firstMatrixAllocationColorId(plannedMatrix.skuState)
  const line: CartItem = {
    ...fields,
    id: generateShortId(10),
    scene,
    skuBusinessId: payload.skuBusinessId || payload.skus?.[0]?.id || generateTempId(),
    quantity,
    linePricing: resolveIncomingCartLinePricing(payload),
    skuState,
    pendingFocusColorId: focus ?? planned,
    isExpanded:
      hasHint ||
      payload.isExpanded === true ||
      payload.specMode === 'multi' ||
      overrides.shouldExpand === true,
    source: payload.source ?? (hasHint ? 'tag_ocr' : 'search'),
    customFields: admission.customFields,
  }
  const { colorName, sizeName } = parsed
  applyPayloadPrices(line, payload, { colorName, sizeName })
  if (line.wasTraded && !line.isOfSale) line.skuState = handOnDealPrices(ensureCartSkuState(line))
  const counted = {
    ...normalizeCartItemQuantity(line),
    ...(line.countsFromZero && uncounted(line)),
  }
  const isComplete = completeDraft(counted, payload)
  return isComplete && applyInitialPlan(counted, initialQuantityPlan) ? counted : undefined
}

function initialStateOf(payload: CartAddPayload, overrides: NewItemOverrides): SkuState {
  const single = createSingleSkuState(payload.skuBusinessId)
  if (overrides.forceDefaultSkuState) return single
  const { initialBreakdown, useBreakdownAsSkuState } = overrides
  if (!initialBreakdown || !useBreakdownAsSkuState) return payload.skuState ?? single
  assertNoDefaultEntriesInBreakdown({ breakdown: initialBreakdown })
  return matrixOfBreakdown(initialBreakdown, locksOf(payload))
}

function locksOf({ skuState, skus }: CartAddPayload) {
  return lockedIdsOf({ currentState: skuState, lockedIds: registeredIds(skus ?? []) })
}

function applyHint(
  payload: CartAddPayload,
  initialState: SkuState,
  hint: {
    readonly scene: CartScene
    readonly parsed: ParsedSkuHint
    readonly attributes: TenantAttributes
    readonly matchedColor: SkuCatalogColor | undefined
  },
): { readonly skuState: SkuState; readonly countsCells: boolean } {
  const { specMode, quantity = 1, skuState } = payload
  const plan = resolveTagOcrSkuApplyPlan({
    phase: 'create_new',
    specMode,
    parsed: hint.parsed,
    policy: policyOf(hint.scene),
    existingSkuState: initialState,
  })
  if (plan.strategy === 'none') return { skuState: initialState, countsCells: false }
  const baseState = (plan.strategy === 'matrix_hint' && skuState) || initialState
  const locks = locksOf(payload)
  const hinted = applyTagOcrSkuPlan({ plan, baseState, specMode, quantity, locks, ...hint })
  return { skuState: hinted, countsCells: true }
}

function uncounted({ skuState }: CartItem): Pick<CartItem, 'quantity' | 'skuState'> {
  const isMatrix = isMatrixSkuState(skuState)
  return {
    quantity: 0,
    skuState: isMatrix ? mapCells(skuState, (cell) => ({ ...cell, quantity: 0 })) : skuState,
  }
}

/** A new product that is sold takes its price from its draft. False when the two contradict each other. */
function completeDraft(line: CartItem, { purchasePricingConfig }: CartAddPayload): boolean {
  if (line.salesNewProductDraft) return finalizeSalesDraftEdit(line) !== undefined
  if (line.isNewProductDraft !== true || line.purchaseNewProductDraft) return true
  if (!purchasePricingConfig) {
    throw new Error(
      'addExistingProduct: purchasePricingConfig is required to seed new product draft pricing blob',
    )
  }
  line.purchaseNewProductDraft = seedPurchaseNewProductDraftFromCartItem(
    line,
    purchasePricingConfig,
  )
  return true
}

function applyInitialPlan(line: CartItem, quantityPlan: SpecQuantityPlan | undefined): boolean {
  if (!quantityPlan) return true
  const result = applyProductLineSpecCommandToCartItem(line, { quantityPlan })
  return result.ok || isAlreadySo(result.error)
}
