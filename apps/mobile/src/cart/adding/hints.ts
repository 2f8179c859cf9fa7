/** The colour and size that came with a product, from a hang tag, by voice or from an older document. */

import {
  allCells,
  applySkuHintToMatrixState,
  areCartMatrixAllocationPricesMergeCompatible,
  cleanAttributeName,
  createMatrixSkuState,
  createSingleSkuState,
  DEFAULT_SKU_IDENTIFIERS,
  isMatrixApplicableSkuHint,
  isMatrixSkuState,
  type MatrixSkuState,
  type NormalizedSkuHint,
  normalizedSkuHintOf,
  normalizeSkuRefinementHint,
  type ParsedSkuHint,
  type SkuCatalogColor,
  type SkuMatrixCatalog,
  type SkuState,
  type SpecMode,
  temporaryAttributeId,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice, resolvePriceKindForCartScene } from '@corvane/shared/money'
import {
  deriveProductSpecCatalog,
  findColorAttributeByName,
  isSameColorName,
  normalizeSpokenSizeText,
  resolveSpokenSkuAttributes,
} from '@corvane/shared/recognition'
import type { CartItem } from '../line'
import type { CartScenePolicy } from '../policies/policies'
import { buildCartLineAllocationPriceContext, getCartLineUnitPrice } from '../pricing/amounts'
import type { CartScene } from '../scenes'
import type { TenantAttributes } from '../specFillers'
import { generateShortId } from '../tempIds'
import type { CartAddPayload } from './payload'

/** Yuan; below it two prices differ by rounding. */
const PRICE_TOLERANCE = 0.001

/** Where the hint goes: into a line that is there, or into one that is being made. */
type HintPhase = 'merge_existing' | 'create_new'

export interface TagOcrSkuApplyPlan {
  readonly strategy: 'matrix_hint' | 'color_only' | 'none'
  readonly quantityMode: 'set' | 'add'
}

export type TagOcrMergeAction =
  | { readonly action: 'merge'; readonly existingIndex: number }
  | {
      readonly action: 'create_new'
      readonly blockedReason:
        | 'not_ocr'
        | 'auto_merge_disabled'
        | 'no_existing'
        | 'partial_skip_price_conflict'
    }

interface ResolvedHint {
  readonly normalizedHint: NormalizedSkuHint
  /** The product's own colours and sizes, when the names were found among these. */
  readonly productAttributes?: TenantAttributes | undefined
}

/** Names that were heard only ever mean what the product has. */
export function applySpokenSkuHint(
  payload: CartAddPayload,
  normalizedHint: NormalizedSkuHint,
  allowSingleSpecRefinement: boolean,
): ResolvedHint {
  const { colorName, sizeName } = normalizedHint.parsed
  if (payload.hintMatchPolicy !== 'spoken') return { normalizedHint }
  if (payload.specMode === 'single') {
    const spoken = { colorName, sizeName: normalizeSpokenSizeText(sizeName) }
    return {
      normalizedHint: normalizeSkuRefinementHint(allowSingleSpecRefinement ? spoken : undefined),
    }
  }
  if (allCells(payload.skuState).some((cell) => cell.quantity > 0)) return { normalizedHint }
  const { colors, sizes } = deriveProductSpecCatalog(payload.skus)
  const { color, size } = resolveSpokenSkuAttributes({ colorName, sizeName }, { colors, sizes })
  // A size would pass for one of the only colour there is.
  const isOtherColor = colorName !== undefined && color.status !== 'resolved'
  const names = {
    ...(color.status === 'resolved' && { colorName: color.entry.name }),
    ...(size.status === 'resolved' && !isOtherColor && { sizeName: size.entry.name }),
  }
  const kinds = ['none', 'partial_single', 'tag_ocr_complete'] as const
  const kind = kinds[Object.keys(names).length] ?? 'none'
  return {
    normalizedHint: normalizedSkuHintOf({ kind, ...names, skipColor: false, skipSize: false }),
    productAttributes: {
      globalColors: colors,
      globalSizes: sizes.map((entry) => ({ ...entry, sortOrder: 0 })),
    },
  }
}

/** A size alone names a cell of goods that come in one colour. */
export function completeSizeOnlyHint(
  normalizedHint: NormalizedSkuHint,
  skuState: SkuState | undefined,
): NormalizedSkuHint {
  const { parsed } = normalizedHint
  const color = parsed.colorName ? undefined : getSoleVisibleColorFromSkuState(skuState)
  return color && parsed.kind === 'partial_single'
    ? normalizedSkuHintOf({ ...parsed, kind: 'tag_ocr_complete', colorName: color.name })
    : normalizedHint
}

export function resolveTagOcrMergeAction({
  hasTagOcr,
  autoMerge,
  existingIndex,
  existingItem,
  ...incoming
}: {
  readonly hasTagOcr: boolean
  readonly autoMerge: boolean
  readonly existingIndex: number
  readonly existingItem: CartItem | undefined
  readonly product: CartAddPayload
  readonly scene: CartScene
  readonly parsed: ParsedSkuHint
}): TagOcrMergeAction {
  if (!hasTagOcr) return { action: 'create_new', blockedReason: 'not_ocr' }
  if (!autoMerge) return { action: 'create_new', blockedReason: 'auto_merge_disabled' }
  if (!existingItem) return { action: 'create_new', blockedReason: 'no_existing' }
  return hasPartialSkipMergePriceConflict({ existingItem, ...incoming })
    ? { action: 'create_new', blockedReason: 'partial_skip_price_conflict' }
    : { action: 'merge', existingIndex }
}

/** Goods that aren't split are told apart by their price alone: two prices are two lines. */
export function hasPartialSkipMergePriceConflict({
  existingItem,
  product,
  scene,
  parsed,
}: {
  readonly existingItem: CartItem
  readonly product: CartAddPayload
  readonly scene: CartScene
  readonly parsed: ParsedSkuHint
}): boolean {
  const { unitPrice, skuState } = product
  if (parsed.kind !== 'partial_skip' || !isExplicitFiniteUnitPrice(unitPrice)) return false
  if (Math.abs(unitPrice - getCartLineUnitPrice(existingItem)) > PRICE_TOLERANCE) return true
  if (!skuState) return false
  const kind = resolvePriceKindForCartScene(scene)
  return !areCartMatrixAllocationPricesMergeCompatible(existingItem, product, {
    existingContext: buildCartLineAllocationPriceContext(existingItem, kind),
    incomingContext: buildCartLineAllocationPriceContext(product, kind),
  })
}

export function resolveTagOcrSkuApplyPlan({
  phase,
  specMode,
  parsed,
  policy,
  existingSkuState,
}: {
  readonly phase: HintPhase
  readonly specMode: SpecMode
  readonly parsed: ParsedSkuHint
  readonly policy: CartScenePolicy
  readonly existingSkuState: SkuState
}): TagOcrSkuApplyPlan {
  const quantityMode = phase === 'merge_existing' ? 'add' : 'set'
  const mayRefine = isMatrixSkuState(existingSkuState) || policy.allowSingleSpecRefinement
  // "Not split by colour" alone doesn't tell the size.
  const namesCell = isMatrixApplicableSkuHint(parsed) && parsed.colorName && parsed.sizeName
  if (namesCell && (specMode === 'multi' || mayRefine)) {
    return { strategy: 'matrix_hint', quantityMode }
  }
  const namesColorOnly = parsed.kind === 'partial_single' && parsed.colorName !== undefined
  return { strategy: namesColorOnly && mayRefine ? 'color_only' : 'none', quantityMode }
}

export function applyTagOcrSkuPlan({
  plan,
  baseState,
  specMode,
  parsed,
  quantity,
  attributes,
  matchedColor,
  locks,
}: {
  readonly plan: TagOcrSkuApplyPlan
  readonly baseState: SkuState
  readonly specMode: SpecMode
  readonly parsed: ParsedSkuHint
  readonly quantity: number
  readonly attributes: TenantAttributes
  readonly matchedColor: SkuCatalogColor | undefined
  readonly locks?: Partial<SkuMatrixCatalog> | undefined
}): SkuState {
  if (plan.strategy === 'matrix_hint') {
    return applySkuHintToMatrixState({
      baseState,
      specMode: isMatrixSkuState(baseState) ? 'multi' : specMode,
      parsed,
      quantity,
      quantityMode: plan.quantityMode,
      attributes: { colors: attributes.globalColors, sizes: attributes.globalSizes },
    })
  }
  if (plan.strategy === 'none' || !matchedColor) return baseState
  if (isMatrixSkuState(baseState)) return prioritizeOcrColorInSkuState(baseState, matchedColor)
  return createMatrixSkuState({ catalog: { ...locks, colors: [matchedColor] } })
}

export function resolveHintBaseState(
  lineState: SkuState | undefined,
  payloadState: SkuState | undefined,
  skuBusinessId: string | undefined,
): SkuState {
  const base = lineState ?? createSingleSkuState(skuBusinessId)
  return isMatrixSkuState(base) ? base : (payloadState ?? base)
}

/** A colour that the tenant doesn't have gets an id of its own until it is created. */
export function matchOcrColor(
  name: string | undefined,
  { globalColors }: TenantAttributes,
): SkuCatalogColor | undefined {
  if (!name) return undefined
  const known = findColorAttributeByName(name, globalColors)
  if (known) return { id: known.id, name: known.name }
  return { id: `${temporaryAttributeId(name)}_${generateShortId(6)}`, name }
}

function getSoleVisibleColorFromSkuState(
  skuState: SkuState | undefined,
): SkuCatalogColor | undefined {
  if (!isMatrixSkuState(skuState)) return undefined
  const [color, ...others] = skuState.catalog.colors.filter(
    ({ name }) => cleanAttributeName(name) !== DEFAULT_SKU_IDENTIFIERS.COLOR_NAME,
  )
  return others.length === 0 ? color : undefined
}

/** The colour of the tag is the first that the editor shows. */
function prioritizeOcrColorInSkuState(
  matrix: MatrixSkuState,
  { id, name }: SkuCatalogColor,
): MatrixSkuState {
  const { colors } = matrix.catalog
  const first = colors.find((color) => color.id === id || isSameColorName(color.name, name))
  if (!first || first === colors[0]) return matrix
  const reordered = [first, ...colors.filter((color) => color !== first)]
  return { ...matrix, catalog: { ...matrix.catalog, colors: reordered } }
}
