/** Prices of a product that is still being created: product-level defaults, and cells that differ. */

import { toCents } from '../../money/cents'
import { readExplicitPrice } from '../../money/unitPrice'
import { CODE_SEPARATOR } from '../codes/codes'
import {
  buildSkuAllocationKey,
  idsOnLine,
  type MatrixSkuState,
  reconcileMatrixSkuCatalog,
  type SkuAllocation,
  type SkuCatalogColor,
} from '../matrix/skuState'

export type MatrixPriceField = 'cost' | 'archiveRetail'

export interface UniformPrices {
  readonly cost: number | null
  readonly archiveRetail: number | null
}

/** The prices a user set on one cell; no product-level edit touches them. */
export type CellPriceOverride = { readonly [field in MatrixPriceField]?: true }
export type CellPriceOverrides = Readonly<Record<string, CellPriceOverride>>

/**
 * A cell's own cost is its `entered` price, its own retail its `archiveRetailPrice`.
 * What a cell lacks it takes from `uniform`; its quantity is the opening stock of that SKU.
 */
export interface MatrixPricingState {
  readonly matrix: MatrixSkuState
  readonly uniform: UniformPrices
  readonly overrides: CellPriceOverrides
}

export const NO_UNIFORM_PRICES: UniformPrices = { cost: null, archiveRetail: null }

export function createMatrixPricingState(
  matrix: MatrixSkuState,
  uniform: UniformPrices = NO_UNIFORM_PRICES,
  overrides: CellPriceOverrides = {},
): MatrixPricingState {
  return {
    matrix: reconcileMatrixSkuCatalog(matrix),
    uniform: { ...uniform },
    overrides: { ...overrides },
  }
}

export function resolveCellCost(
  state: MatrixPricingState,
  colorId: string,
  sizeId: string,
): number | undefined {
  const key = buildSkuAllocationKey(colorId, sizeId)
  const cell = state.matrix.allocations[key]
  const own = readExplicitPrice(cell?.entered) ?? readExplicitPrice(cell?.catalog)
  if (own !== undefined) return own
  const isClearedHere = cell !== undefined && state.overrides[key]?.cost === true
  return isClearedHere ? undefined : readExplicitPrice(state.uniform.cost)
}

export function resolveCellRetail(
  state: MatrixPricingState,
  colorId: string,
  sizeId: string,
): number | undefined {
  const own = state.matrix.allocations[buildSkuAllocationKey(colorId, sizeId)]?.archiveRetailPrice
  if (own === null) return undefined
  return readExplicitPrice(own) ?? readExplicitPrice(state.uniform.archiveRetail)
}

/** Completes the cells after a catalogue edit; overrides follow when their cell has one clear heir. */
export function reconcileMatrixPricingCatalog(state: MatrixPricingState): MatrixPricingState {
  const before = state.matrix.allocations
  const matrix = reconcileMatrixSkuCatalog(state.matrix)
  const overrides: Record<string, CellPriceOverride> = {}
  for (const [key, override] of Object.entries(state.overrides)) {
    if (before[key] && matrix.allocations[key]) overrides[key] = override
  }
  for (const [key, override] of Object.entries(state.overrides)) {
    const heir = matrix.allocations[key] ? undefined : findHeir(matrix, before[key], key)
    if (!heir || overrides[heir.key]) continue
    const inherited = keepPricedFlags(override, heir)
    if (inherited.cost || inherited.archiveRetail) overrides[heir.key] = inherited
  }
  return { ...state, matrix, overrides }
}

export function resolveMatrixPricingRetailPriceShape(
  state: MatrixPricingState,
): 'uniform' | 'mixed' {
  const prices = Object.values(state.matrix.allocations).map(({ colorId, sizeId }) => {
    const retail = resolveCellRetail(state, colorId, sizeId)
    return retail === undefined ? null : toCents(retail)
  })
  return new Set(prices).size > 1 ? 'mixed' : 'uniform'
}

/** The cell that took over a vanished one: renamed, or of the same colour or size where the other axis has one entry. */
function findHeir(
  matrix: MatrixSkuState,
  vanished: SkuAllocation | undefined,
  key: string,
): SkuAllocation | undefined {
  const { colors, sizes } = matrix.catalog
  const ids = vanished ?? splitAllocationKey(key)
  if (!ids) return undefined
  const color = findPresent(colors, ids.colorId)
  const size = findPresent(sizes, ids.sizeId)
  const heirOfColor = color ?? (size && onlyOne(colors))
  const heirOfSize = size ?? (color && onlyOne(sizes))
  return (
    heirOfColor &&
    heirOfSize &&
    matrix.allocations[buildSkuAllocationKey(heirOfColor.id, heirOfSize.id)]
  )
}

function findPresent(values: readonly SkuCatalogColor[], id: string): SkuCatalogColor | undefined {
  return values.find((value) => idsOnLine(value, values).includes(id))
}

function onlyOne(values: readonly SkuCatalogColor[]): SkuCatalogColor | undefined {
  return values.length === 1 ? values[0] : undefined
}

/** Only for overrides whose cell is gone already: a made-up colour id that holds the separator is cut wrongly. */
function splitAllocationKey(key: string): { colorId: string; sizeId: string } | undefined {
  const at = key.indexOf(CODE_SEPARATOR)
  if (at <= 0) return undefined
  return { colorId: key.slice(0, at), sizeId: key.slice(at + CODE_SEPARATOR.length) }
}

function keepPricedFlags(override: CellPriceOverride, cell: SkuAllocation): CellPriceOverride {
  return {
    ...(override.cost && cell.entered !== undefined && { cost: true }),
    ...(override.archiveRetail && cell.archiveRetailPrice !== undefined && { archiveRetail: true }),
  }
}
