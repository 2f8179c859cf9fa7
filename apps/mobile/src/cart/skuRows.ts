/** The colours and sizes of a product's SKUs, as a list, as a breakdown and as the matrix of a line. */

import {
  createMatrixSkuState,
  createSingleSkuState,
  createSkuAllocation,
  isDefaultSkuByFields,
  isMatrixSkuState,
  type MatrixSkuState,
  SKIP_SKU_ATTRIBUTE_NAMES,
  type SkuAllocation,
  type SkuBreakdown,
  type SkuCatalogSize,
  type SkuMatrixCatalog,
  type SkuMatrixPolicy,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import type { SkuAttributeRow } from '@corvane/shared/recognition'
import { getProductColors, getProductSizes } from '../queries/products/searchProduct'

export interface SkuStockRow extends SkuAttributeRow {
  readonly inventory?: number | null | undefined
}

type SkuRows = readonly SkuStockRow[] | null | undefined

/** Colours and sizes of the stored product: they can be neither removed nor renamed on a line. */
export interface LockedIds {
  readonly colorIds: readonly string[]
  readonly sizeIds: readonly string[]
}

type LockFields = 'lockedColorIds' | 'lockedSizeIds'

interface MatrixPolicy {
  readonly policy?: SkuMatrixPolicy | undefined
}

interface MatrixFrame {
  readonly specMode: SpecMode
  readonly lockedIds?: LockedIds | undefined
  readonly currentState?: SkuState | undefined
}

/** Every colour × size with its stock and no pieces yet. */
export function initializeSkuBreakdown(rows: SkuRows): SkuBreakdown {
  const sizes = getProductSizes(rows)
  const stock = new Map(
    (rows ?? []).map((row) => [`${row.colorId}\n${row.sizeId}`, row.inventory ?? 0]),
  )
  return getProductColors(rows).map((color) => ({
    colorId: color.id,
    colorName: color.name,
    colorTotalQty: 0,
    sizes: sizes.map((size) => ({
      sizeId: size.id,
      sizeName: size.name,
      quantity: 0,
      inventory: stock.get(`${color.id}\n${size.id}`) ?? 0,
    })),
  }))
}

/** With what is left from before the goods had colours and sizes: it must be sold and counted, too. */
export function breakdownWithLeftovers(rows: SkuRows): SkuBreakdown {
  const colors = initializeSkuBreakdown(rows)
  return colors.length === 0 ? [] : [...colors, ...unsplitPieces(rows)]
}

function unsplitPieces(rows: SkuRows): SkuBreakdown {
  const sku = (rows ?? []).find((row) => isDefaultSkuByFields(row))
  const { colorId, sizeId, inventory } = sku ?? {}
  if (!colorId || !sizeId || !inventory) return []
  const { COLOR: colorName, SIZE: sizeName } = SKIP_SKU_ATTRIBUTE_NAMES
  return [
    { colorId, colorName, colorTotalQty: 0, sizes: [{ sizeId, sizeName, quantity: 0, inventory }] },
  ]
}

/** The colours and sizes of stored SKUs. */
export function registeredIds(rows: readonly SkuAttributeRow[]): LockedIds {
  const distinct = (ids: readonly (string | null | undefined)[]) => [
    ...new Set(ids.flatMap((id) => id || [])),
  ]
  return {
    colorIds: distinct(rows.map(({ colorId }) => colorId)),
    sizeIds: distinct(rows.map(({ sizeId }) => sizeId)),
  }
}

export function buildMatrixSkuStateFromBreakdown({
  breakdown,
  fallbackSkuBusinessId,
  ...frame
}: MatrixFrame & {
  readonly breakdown: SkuBreakdown | null | undefined
  readonly fallbackSkuBusinessId?: string | undefined
}): SkuState {
  const { currentState } = frame
  if (!breakdown?.length) {
    const current = currentState?.mode === 'single' ? currentState.skuBusinessId : undefined
    return createSingleSkuState(fallbackSkuBusinessId ?? current)
  }
  return matrixOfBreakdown(breakdown, {
    policy: policyFor(frame.specMode),
    ...lockedIdsOf(frame),
  })
}

export function createEmptyMatrixSkuState(frame: MatrixFrame): MatrixSkuState {
  const { currentState } = frame
  const { colors, sizes } = isMatrixSkuState(currentState)
    ? currentState.catalog
    : { colors: [], sizes: [] }
  return createMatrixSkuState({
    policy: policyFor(frame.specMode),
    catalog: { colors, sizes, ...lockedIdsOf(frame) },
  })
}

/** Cells without prices, for the colours and sizes in the order of the breakdown. */
export function matrixOfBreakdown(
  breakdown: SkuBreakdown,
  { policy, ...locks }: Partial<Pick<SkuMatrixCatalog, LockFields>> & MatrixPolicy = {},
): MatrixSkuState {
  const sizes = new Map<string, SkuCatalogSize>()
  const allocations: Record<string, SkuAllocation> = {}
  for (const { colorId, colorName, sizes: cells } of breakdown) {
    for (const { sizeId, sizeName, quantity, inventory } of cells) {
      const size = sizes.get(sizeId) ?? { id: sizeId, name: sizeName, sortOrder: 0 }
      sizes.set(sizeId, size)
      const cell = createSkuAllocation(
        { id: colorId, name: colorName },
        { id: sizeId, name: sizeName },
        quantity,
      )
      allocations[cell.key] = { ...cell, inventory }
    }
  }
  const colors = breakdown.map(({ colorId, colorName }) => ({ id: colorId, name: colorName }))
  return createMatrixSkuState({
    policy,
    catalog: { colors, sizes: [...sizes.values()], ...locks },
    allocations,
  })
}

/** Goods with colours and sizes must be told apart, others may be. */
function policyFor(specMode: SpecMode): SkuMatrixPolicy {
  return specMode === 'multi' ? 'required' : 'optional'
}

/** What is locked on a line stays so. */
export function lockedIdsOf({
  lockedIds,
  currentState,
}: Omit<MatrixFrame, 'specMode'>): Pick<SkuMatrixCatalog, LockFields> {
  if (isMatrixSkuState(currentState)) {
    const { lockedColorIds, lockedSizeIds } = currentState.catalog
    return { lockedColorIds, lockedSizeIds }
  }
  return {
    lockedColorIds: lockedIds?.colorIds ?? [],
    lockedSizeIds: lockedIds?.sizeIds ?? [],
  }
}
