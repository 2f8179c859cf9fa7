/** Whether a product joins a line that is there or starts another one. */

import {
  isSingleSkuState,
  type NormalizedSkuHint,
  normalizeSkuRefinementHint,
  type SkuHint,
} from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState } from '../line'
import { policyOf } from '../policies/policies'
import type { CartScene } from '../scenes'
import type { TenantAttributes } from '../specFillers'
import { applySpokenSkuHint, completeSizeOnlyHint, resolveTagOcrMergeAction } from './hints'
import type { CartAddPayload } from './payload'

export type CartAddDecision =
  | { readonly action: 'reject' }
  | (CartAddHint & { readonly action: 'create' })
  | (CartAddHint & {
      readonly action: 'merge_ocr' | 'merge_single'
      readonly existingIndex: number
    })

export interface CartAddHint {
  readonly normalizedHint: NormalizedSkuHint
  /** Where the names were found, when not among the tenant's. */
  readonly productAttributes?: TenantAttributes | undefined
}

export function decideCartAddAction(
  lines: readonly CartItem[],
  scene: CartScene,
  payload: CartAddPayload,
  hint?: SkuHint,
): CartAddDecision {
  const { productBusinessId, productCode, specMode } = payload
  const isKnownMode = specMode === 'single' || specMode === 'multi'
  if (!productBusinessId || !productCode || !isKnownMode) return { action: 'reject' }
  const policy = policyOf(scene)
  const resolved = resolveCartAddHint(scene, payload, hint)
  const { hasHint, parsed } = resolved.normalizedHint
  const isOfProduct = (line: CartItem) => line.productBusinessId === productBusinessId
  const existingIndex = lines.findIndex(isOfProduct)
  const hinted = resolveTagOcrMergeAction({
    hasTagOcr: hasHint,
    autoMerge: policy.autoMerge,
    existingIndex,
    existingItem: lines[existingIndex],
    product: payload,
    scene,
    parsed,
  })
  if (hinted.action === 'merge') return { action: 'merge_ocr', existingIndex, ...resolved }
  const singleIndex = lines.findIndex(
    (line) => isOfProduct(line) && isSingleSkuState(ensureCartSkuState(line)),
  )
  return !hasHint && policy.autoMerge && singleIndex >= 0
    ? { action: 'merge_single', existingIndex: singleIndex, ...resolved }
    : { action: 'create', ...resolved }
}

export function resolveCartAddHint(
  scene: CartScene,
  payload: CartAddPayload,
  hint: SkuHint | undefined,
): CartAddHint {
  const { allowSingleSpecRefinement } = policyOf(scene)
  const resolved = applySpokenSkuHint(
    payload,
    normalizeSkuRefinementHint(hint),
    allowSingleSpecRefinement,
  )
  return {
    ...resolved,
    normalizedHint: completeSizeOnlyHint(resolved.normalizedHint, payload.skuState),
  }
}
