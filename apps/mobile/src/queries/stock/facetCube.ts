/** How many products there are of each category and status. All other counts are read off these. */

import type { SqlRow } from '../../database/projections/projectionRows'

export interface FacetCell {
  /** Null stands for products without a category. */
  readonly categoryId: string | null
  readonly status: string
  readonly cnt: number
}

/**
 * A pair without products has no cell. Two cells may have the same pair, since SQL groups '' and
 * NULL apart and both become null here, so readers add cells up instead of looking for one.
 */
export type FacetCube = readonly FacetCell[]

export interface CategoryProductCounts {
  /** With the products that have no category. */
  readonly total: number
  /**
   * Categories without products are absent, not 0.
   */
  readonly byCategoryId: Readonly<Record<string, number>>
}

export interface ProductStatusCounts {
  /**
   * May exceed active and inactive together, since products of any other status count here too.
   */
  readonly total: number
  readonly active: number
  readonly inactive: number
}

interface CountedProduct {
  readonly categoryId: string | null
  readonly status: string | null
}

export const EMPTY_CATEGORY_PRODUCT_COUNTS: CategoryProductCounts = { total: 0, byCategoryId: {} }
export const EMPTY_PRODUCT_STATUS_COUNTS: ProductStatusCounts = { total: 0, active: 0, inactive: 0 }

export function deriveCategoryProductCounts(
  cube: FacetCube,
  status?: string | undefined,
): CategoryProductCounts {
  // Only undefined means every status; '' would pick the cells with an empty one.
  const cells = status === undefined ? cube : cube.filter((cell) => cell.status === status)
  const counts = new Map<string, number>()
  for (const { categoryId, cnt } of cells) {
    // A category has a cell for each of its statuses: coats with 2 active and 1 inactive come to
    // 3.
    if (categoryId !== null) counts.set(categoryId, (counts.get(categoryId) ?? 0) + cnt)
  }
  return { total: countOf(cells), byCategoryId: Object.fromEntries(counts) }
}

export function deriveProductStatusCounts(cube: FacetCube): ProductStatusCounts {
  const having = (status: string) => countOf(cube.filter((cell) => cell.status === status))
  return { total: countOf(cube), active: having('active'), inactive: having('inactive') }
}

/** Nothing for any other word, which stands for all products. */
export function resolveProductFacetStatus(status: unknown): 'active' | 'inactive' | undefined {
  return status === 'active' || status === 'inactive' ? status : undefined
}

export function mapFacetCubeRawRows(rows: readonly SqlRow[]): FacetCube {
  return rows.map((row) => {
    // Number gives NaN for a missing count or for text, which would spoil every sum it enters, so
    // it becomes 0 below.
    const count = Number(row.cnt)
    return {
      categoryId: row.categoryId ? String(row.categoryId) : null,
      status: String(row.status ?? ''),
      cnt: Number.isFinite(count) ? count : 0,
    }
  })
}

/** The same as SQL counts, from the products themselves. */
export function buildFacetCube(products: readonly CountedProduct[]): FacetCube {
  const cells = new Map<string, FacetCell>()
  for (const product of products) {
    const categoryId = product.categoryId || null
    const status = product.status ?? ''
    // The \0 keeps the two parts apart: without it 'a' with 'bc' and 'ab' with 'c' would share a
    // key.
    const key = `${categoryId ?? ''}\0${status}`
    cells.set(key, { categoryId, status, cnt: (cells.get(key)?.cnt ?? 0) + 1 })
  }
  return [...cells.values()]
}

function countOf(cube: FacetCube): number {
  return cube.reduce((sum, { cnt }) => sum + cnt, 0)
}
