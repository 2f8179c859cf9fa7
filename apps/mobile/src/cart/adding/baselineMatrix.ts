/** Lays cells that somebody asked for over the colours and sizes that the product has. */

import {
  allCells,
  buildSkuAllocationKey,
  createMatrixSkuState,
  findNamedAttribute,
  type MatrixSkuState,
  mergeSkuMatrixAllocations,
  type SkuAllocation,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SkuMatrixCatalog,
} from '@corvane/shared/catalog'
import { findColorAttributeByName, resolveSpokenSkuAttributes } from '@corvane/shared/recognition'

interface CellPlace {
  readonly color: SkuCatalogColor
  readonly size: Pick<SkuCatalogSize, 'id' | 'name'>
}

/**
 * Spoken names only point at what the product has; a colour that it lacks is then no colour. Others may
 * bring colours and sizes of their own, which are all that the catalogue of the result holds.
 */
export function remapMatrixSkuStateToBaselineCatalog(
  overlay: MatrixSkuState,
  baseline: MatrixSkuState,
  existingOnly: boolean,
): MatrixSkuState {
  const { catalog } = baseline
  const allocations: Record<string, SkuAllocation> = {}
  const places: CellPlace[] = []
  for (const cell of allCells(overlay)) {
    const place = existingOnly
      ? resolveOverlayCellToBaseline(cell, catalog)
      : placeOf(cell, catalog)
    if (!place) continue
    places.push(place)
    const moved = moveCell(cell, place)
    const earlier = allocations[moved.key]
    allocations[moved.key] = earlier ? mergeSkuMatrixAllocations(earlier, moved) : moved
  }
  return createMatrixSkuState({
    policy: overlay.policy,
    catalog: {
      colors: newEntries(
        places.map((place) => place.color),
        catalog.colors,
      ),
      sizes: newEntries(
        places.map((place) => ({ ...place.size, sortOrder: 0 })),
        catalog.sizes,
      ),
    },
    allocations,
  })
}

/** Pieces add up; the cells, the policy and the locks of the base come first. */
export function mergeMatrixSkuStates(
  base: MatrixSkuState,
  overlay: MatrixSkuState,
): MatrixSkuState {
  const allocations: Record<string, SkuAllocation> = { ...base.allocations }
  for (const cell of allCells(overlay)) {
    const key = cell.key || buildSkuAllocationKey(cell.colorId, cell.sizeId)
    const existing = allocations[key]
    allocations[key] = existing ? mergeSkuMatrixAllocations(existing, cell) : cell
  }
  const catalog = {
    ...base.catalog,
    colors: mergeEntries([...base.catalog.colors, ...overlay.catalog.colors]),
    sizes: mergeEntries([...base.catalog.sizes, ...overlay.catalog.sizes]),
  }
  return { ...base, catalog, allocations }
}

function resolveOverlayCellToBaseline(
  { colorName, sizeName }: SkuAllocation,
  { colors, sizes }: SkuMatrixCatalog,
): CellPlace | undefined {
  const { color, size } = resolveSpokenSkuAttributes({ colorName, sizeName }, { colors, sizes })
  if (color.status !== 'resolved' || size.status !== 'resolved') return undefined
  return { color: color.entry, size: size.entry }
}

/** Colours may be written otherwise (红, 红色), sizes may not. */
function placeOf(cell: SkuAllocation, { colors, sizes }: SkuMatrixCatalog): CellPlace {
  return {
    color: findColorAttributeByName(cell.colorName, colors) ?? {
      id: cell.colorId,
      name: cell.colorName,
    },
    size: findNamedAttribute(sizes, cell.sizeName) ?? {
      id: cell.sizeId,
      name: cell.sizeName,
    },
  }
}

function moveCell(cell: SkuAllocation, { color, size }: CellPlace): SkuAllocation {
  return {
    ...cell,
    key: buildSkuAllocationKey(color.id, size.id),
    colorId: color.id,
    colorName: color.name,
    sizeId: size.id,
    sizeName: size.name,
  }
}

function newEntries<Entry extends SkuCatalogColor>(
  entries: readonly Entry[],
  known: readonly SkuCatalogColor[],
): Entry[] {
  return mergeEntries(entries).filter(({ id }) => !known.some((entry) => entry.id === id))
}

/** One for each id, in the order first met; the later one tells the name. */
function mergeEntries<Entry extends SkuCatalogColor>(entries: readonly Entry[]): Entry[] {
  return [...new Map(entries.map((entry) => [entry.id, entry])).values()]
}
