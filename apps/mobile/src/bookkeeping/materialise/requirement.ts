/** Which SKUs a cart line stands for, or why it can't be written yet. */

import {
  calculateAllocatedQuantity,
  isMatrixSkuState,
  type SkuBreakdown,
} from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS, type SpecAxisLabels } from '@corvane/shared/records'
import { type CartItem, deriveVisibleBreakdown, ensureCartSkuState } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import { resolveCartLineQuantityState } from '../../cart/spec/quantityState'
import { isEphemeralBusinessId } from '../../cart/tempIds'

/**
 * A cell of the breakdown, flattened. Its quantity can be 0 only where zero quantities are
 * allowed, and inventory is passed on as the breakdown has it.
 */
export interface MaterializationEntry {
  readonly colorName: string
  readonly sizeName: string
  readonly quantity: number
  readonly inventory?: number | undefined
}

/**
 * Callers branch on type. Only the two breakdown forms have entries, so a test for that field is
 * enough to tell whether a line is written cell by cell or as a whole.
 */
export type MaterializationRequirement =
  /** Each entry has its own SKU. */
  | {
      readonly type: 'breakdown'
      readonly productBusinessId: string
      readonly entries: readonly MaterializationEntry[]
    }
  /** The catalogue doesn't split the product: only the document tells colours and sizes apart. */
  | {
      readonly type: 'default-breakdown'
      readonly productBusinessId: string
      readonly entries: readonly MaterializationEntry[]
    }
  | { readonly type: 'resolved'; readonly skuBusinessId: string }
  | { readonly type: 'default'; readonly productBusinessId: string }

/**
 * The record of messages below is keyed by this union, so a new code doesn't compile until it has
 * a text for the user.
 */
export type MaterializationRefusalCode =
  | 'MULTI_SPEC_NOT_REFINED'
  | 'INVALID_QUANTITY_SOURCE'
  | 'PENDING_CATALOG_ENTRIES'
  | 'REFINEMENT_NOT_READY'
  | 'QUANTITY_MISMATCH'

export interface MaterializationRefusal {
  readonly kind: 'invalid'
  readonly code: MaterializationRefusalCode
  readonly productLabel: string
}

export type MaterializationDecision =
  | { readonly kind: 'valid'; readonly requirement: MaterializationRequirement }
  | MaterializationRefusal

export interface MaterializationOptions {
  /** In a stocktake, 0 pieces of a colour are a finding. */
  readonly allowsZeroQuantityBreakdown: boolean
  readonly scene?: CartScene | undefined
}

export function analyzeSkuMaterializationRequirement(
  line: CartItem,
  options: MaterializationOptions,
): MaterializationDecision {
  // Derived once and handed to both steps, so that the check and the requirement judge the same
  // cells.
  const breakdown = deriveVisibleBreakdown(line)
  const code = findRefusal(line, breakdown, options)
  if (!code) return { kind: 'valid', requirement: requirementOf(line, breakdown, options) }
  // An empty code counts as missing too: then the id stands in, and without an id the generic
  // label.
  const productLabel = line.productCode || line.productBusinessId || '未知商品'
  return { kind: 'invalid', code, productLabel }
}

/** Says what the user has to do, in the words that the business has for colour and size. */
export function materializationDecisionToValidationMessage(
  { code, productLabel }: MaterializationRefusal,
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): string {
  const axes = labels.color + labels.size
  const reasons: Readonly<Record<MaterializationRefusalCode, string>> = {
    PENDING_CATALOG_ENTRIES: ` 已新增${axes}但未填写数量，请在细化面板完成后再提交`,
    REFINEMENT_NOT_READY: ` 的${axes}数量尚未完成，请在细化面板填写后再提交`,
    INVALID_QUANTITY_SOURCE: ' 规格状态异常，请移除后重新添加',
    MULTI_SPEC_NOT_REFINED:
      ` 已选择"多规格"但还未细化${axes}。\n` +
      '请点击该商品的"多规格"按钮完成细化，或改回"单规格"后再提交。',
    QUANTITY_MISMATCH: ` ${axes}数量与总数量不一致，请在细化面板调整后再提交`,
  }
  return `商品 "${productLabel}"${reasons[code]}`
}

/**
 * The first match wins, so the order decides which message the user gets: a missing matrix comes
 * before a bad state, and unfinished entries before any comparison of totals.
 */
function findRefusal(
  line: CartItem,
  breakdown: SkuBreakdown,
  { allowsZeroQuantityBreakdown, scene = 'sales' }: MaterializationOptions,
): MaterializationRefusalCode | undefined {
  const isMulti = line.specMode === 'multi'
  // The scene of the options replaces the line's own; without one the line is judged as a sale.
  const counted = resolveCartLineQuantityState({ ...line, scene })
  const isMatrix = counted.quantitySource === 'matrix'
  if (isMulti && !isMatrixSkuState(ensureCartSkuState(line))) return 'MULTI_SPEC_NOT_REFINED'
  if (counted.quantitySource === 'invalid') return 'INVALID_QUANTITY_SOURCE'
  if (counted.pendingCatalogEntries.length > 0) return 'PENDING_CATALOG_ENTRIES'
  // Where zeros count, neither a pending refinement nor a total that differs is a reason to
  // refuse. Only a multi line with nothing in its breakdown still is.
  if (allowsZeroQuantityBreakdown) {
    return isMulti && breakdown.length === 0 ? 'MULTI_SPEC_NOT_REFINED' : undefined
  }
  if (isMatrix && counted.refinementStatus === 'pending') return 'REFINEMENT_NOT_READY'
  const allocated = calculateAllocatedQuantity(breakdown)
  // With 3 pieces allocated, a line of 3 passes and a line of 4 is a mismatch. Lines whose
  // quantity doesn't come from a matrix have nothing to compare.
  if (!isMatrix || allocated === line.quantity) return undefined
  // The line has a quantity here but none of it is allocated: for a multi line that means the
  // colours and sizes haven't been filled in, which is a clearer hint than a mismatch.
  return isMulti && allocated === 0 ? 'MULTI_SPEC_NOT_REFINED' : 'QUANTITY_MISMATCH'
}

function requirementOf(
  { productBusinessId, skuBusinessId, specMode }: CartItem,
  breakdown: SkuBreakdown,
  { allowsZeroQuantityBreakdown: allowsZero }: MaterializationOptions,
): MaterializationRequirement {
  // The empty id makes skusOfLine ask for no SKU.
  if (!productBusinessId) return { type: 'default', productBusinessId: '' }
  // A total can't decide where zeros are allowed: a single cell counted as 0 adds up to 0 and
  // would be lost, though it is an entry.
  const hasEntries = allowsZero ? breakdown.length > 0 : calculateAllocatedQuantity(breakdown) > 0
  if (!hasEntries) {
    // A temporary id names nothing in the catalogue, and prepareGoods refuses a resolved SKU that
    // its registry lacks. Such a line falls back to the product's default SKU.
    return skuBusinessId && !isEphemeralBusinessId(skuBusinessId)
      ? { type: 'resolved', skuBusinessId }
      : { type: 'default', productBusinessId }
  }
  // From 黑 with M at 2 and L at 0, a sale keeps only M, a stocktake both.
  const entries = breakdown.flatMap(({ colorName, sizes }) =>
    sizes
      .filter(({ quantity }) => allowsZero || quantity > 0)
      .map(({ sizeName, quantity, inventory }) => ({ colorName, sizeName, quantity, inventory })),
  )
  // Only an explicit single mode gives the default form, for which skusOfLine prepares one default
  // SKU in place of one for each cell. A line without a mode counts as split.
  const type = specMode === 'single' ? 'default-breakdown' : 'breakdown'
  return { type, productBusinessId, entries }
}
