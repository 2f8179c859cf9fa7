/** A colour and a size that arrive before anyone opens the matrix: from a hang tag, by voice, prefilled. */

import {
  findColorAttributeByName,
  stripColorSuffix,
} from '../../recognition/speech/spokenAttributes'
import { ownValue } from '../../sync/rows/ownValue'
import {
  DEFAULT_SKU_IDENTIFIERS,
  findNamedAttribute,
  isDefaultSkuByFields,
  isSkipSkuAttributeName,
  SKIP_SKU_ATTRIBUTE_NAMES,
} from '../codes/codes'
import { generateId, temporaryAttributeId } from '../codes/ids'
import {
  buildSkuAllocationKey,
  createMatrixSkuState,
  createSkuAllocation,
  isMatrixSkuState,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SkuMatrixCatalog,
  type SkuState,
  type SpecMode,
} from './skuState'

export interface SkuHint {
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
}

/**
 * "tag_ocr_complete" names one cell, "partial_skip" one cell with an axis that isn't split;
 * "partial_single" names one axis and says nothing of the other.
 */
export type SkuHintKind = 'none' | 'partial_single' | 'partial_skip' | 'tag_ocr_complete'

export interface ParsedSkuHint extends SkuHint {
  readonly kind: SkuHintKind
  readonly skipColor: boolean
  readonly skipSize: boolean
}

export interface NormalizedSkuHint {
  readonly hint: SkuHint | null
  readonly hasHint: boolean
  readonly canUseVisibleRefinement: boolean
  readonly kind: SkuHintKind
  readonly parsed: ParsedSkuHint
}

export interface SkuAttributeLists {
  readonly colors: readonly SkuCatalogColor[]
  readonly sizes: readonly SkuSizeAttribute[]
}

type SkuSizeAttribute = SkuCatalogColor & { readonly sortOrder?: number | null | undefined }

export interface SkuHintPlacement {
  readonly baseState: SkuState
  readonly specMode: SpecMode
  readonly parsed: ParsedSkuHint
  readonly quantity: number
  readonly quantityMode?: 'set' | 'add' | undefined
  readonly attributes: SkuAttributeLists
}

export interface SkuRefinement {
  readonly hasRefinedSkus: boolean
  readonly defaultSkuBusinessId: string | null
  readonly defaultSkuInventory: number
}

export function parseSkuRefinementHint(hint: SkuHint | undefined): ParsedSkuHint {
  const colorName = visibleName(hint?.colorName, DEFAULT_SKU_IDENTIFIERS.COLOR_NAME)
  const sizeName = visibleName(hint?.sizeName, DEFAULT_SKU_IDENTIFIERS.SIZE_NAME)
  const skipColor = isSkipSkuAttributeName(colorName)
  const skipSize = isSkipSkuAttributeName(sizeName)
  return {
    kind: classify(colorName, sizeName, skipColor || skipSize),
    ...presentNames({ colorName, sizeName }),
    skipColor,
    skipSize,
  }
}

export function normalizeSkuRefinementHint(hint: SkuHint | undefined): NormalizedSkuHint {
  return normalizedSkuHintOf(parseSkuRefinementHint(hint))
}

export function normalizedSkuHintOf(parsed: ParsedSkuHint): NormalizedSkuHint {
  const hasHint = parsed.kind !== 'none'
  return {
    hint: hasHint ? presentNames(parsed) : null,
    hasHint,
    canUseVisibleRefinement: parsed.kind === 'tag_ocr_complete',
    kind: parsed.kind,
    parsed,
  }
}

export function isMatrixApplicableSkuHint(parsed: ParsedSkuHint): boolean {
  return parsed.kind === 'partial_skip' || parsed.kind === 'tag_ocr_complete'
}

/** Puts the quantity into the hinted cell; colours and sizes that the tenant lacks get made-up ids. */
export function applySkuHintToMatrixState(placement: SkuHintPlacement): SkuState {
  const { baseState, parsed, quantity } = placement
  if (!isMatrixApplicableSkuHint(parsed)) return baseState
  const base = isMatrixSkuState(baseState)
    ? baseState
    : createMatrixSkuState({ policy: placement.specMode === 'single' ? 'optional' : 'required' })
  const color = resolveColor(parsed, placement.attributes.colors, base.catalog)
  const size = resolveSize(parsed, placement.attributes.sizes, base.catalog)

  const existing = base.allocations[buildSkuAllocationKey(color.id, size.id)]
  const before = placement.quantityMode === 'add' ? (existing?.quantity ?? 0) : 0
  const cell = createSkuAllocation(color, size, before + quantity)
  // In an inventory check `inventory` is the book stock: losing it would book the count as a gain.
  const placed = { ...existing, ...cell, inventory: existing?.inventory ?? 0 }
  return {
    mode: 'matrix',
    policy: base.policy,
    catalog: {
      ...base.catalog,
      colors: withEntry(base.catalog.colors, color),
      sizes: withEntry(base.catalog.sizes, size),
    },
    allocations: { ...base.allocations, [cell.key]: placed },
  }
}

/** Tells whether a product is kept by colour and size, and which SKU holds what isn't split. */
export function analyzeSkuRefinement(
  skus: readonly (Required<SkuHint> & { readonly businessId: string })[],
  inventoryBySkuId: Readonly<Record<string, number>>,
): SkuRefinement {
  const id = skus.find(isDefaultSkuByFields)?.businessId
  return {
    hasRefinedSkus: skus.some((sku) => !isDefaultSkuByFields(sku)),
    defaultSkuBusinessId: id ?? null,
    defaultSkuInventory: ownValue(inventoryBySkuId, id ?? '') ?? 0,
  }
}

function visibleName(name: string | undefined, defaultName: string): string | undefined {
  const trimmed = name?.trim()
  return trimmed && trimmed !== defaultName ? trimmed : undefined
}

function presentNames({ colorName, sizeName }: SkuHint): SkuHint {
  return { ...(colorName && { colorName }), ...(sizeName && { sizeName }) }
}

function classify(
  colorName: string | undefined,
  sizeName: string | undefined,
  hasSkip: boolean,
): SkuHintKind {
  if (!colorName && !sizeName) return 'none'
  if (hasSkip) return 'partial_skip'
  return colorName && sizeName ? 'tag_ocr_complete' : 'partial_single'
}

function resolveColor(
  parsed: ParsedSkuHint,
  attributes: readonly SkuCatalogColor[],
  { colors, lockedColorIds }: SkuMatrixCatalog,
): SkuCatalogColor {
  const name = parsed.skipColor ? SKIP_SKU_ATTRIBUTE_NAMES.COLOR : parsed.colorName
  if (!name) throw new Error('SKU hint is missing color dimension')
  const known = findColorAttributeByName(name, attributes) ?? findColorAttributeByName(name, colors)
  return placeIn(colors, lockedColorIds, known ?? { id: temporaryAttributeId(name), name })
}

function resolveSize(
  parsed: ParsedSkuHint,
  attributes: readonly SkuSizeAttribute[],
  { sizes, lockedSizeIds }: SkuMatrixCatalog,
): SkuCatalogSize {
  const name = parsed.skipSize ? SKIP_SKU_ATTRIBUTE_NAMES.SIZE : parsed.sizeName
  if (!name) throw new Error('SKU hint is missing size dimension')
  const known = findNamedAttribute(attributes, name)
  const place = placeIn(sizes, lockedSizeIds, known ?? { id: temporaryAttributeId(name), name })
  return { ...place, sortOrder: known?.sortOrder ?? 0 }
}

/**
 * The name tells which row is meant, not the id: a colour made up for this matrix keeps its row once
 * the tenant has created it. A row renamed from black to white still has black's id, so the next
 * black gets a new one: it would take white's pieces.
 */
function placeIn(
  own: readonly SkuCatalogColor[],
  lockedIds: readonly string[],
  { id, name }: SkuCatalogColor,
): SkuCatalogColor {
  const namesake = findNamedAttribute(own, name)
  if (namesake) return { id: namesake.id, name: namesake.name }
  const holder = lockedIds.includes(id) ? undefined : own.find((entry) => entry.id === id)
  const isRenamed = holder && stripColorSuffix(holder.name) !== stripColorSuffix(name)
  return { id: isRenamed ? temporaryAttributeId(`${name}_${generateId()}`) : id, name }
}

function withEntry<T extends { readonly id: string }>(entries: readonly T[], entry: T) {
  return entries.some(({ id }) => id === entry.id) ? entries : [...entries, entry]
}
