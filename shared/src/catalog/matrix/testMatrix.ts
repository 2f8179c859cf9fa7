/** Small matrices for tests, written as { '黑/M': 2 }; the id of a colour or size is its name. */

import {
  buildSkuAllocationKey,
  createMatrixSkuState,
  type MatrixSkuState,
  type SkuAllocation,
  type SkuMatrixCatalog,
  type SkuMatrixPolicy,
} from './skuState'

/**
 * Key and ids are left out because they come from the cell's name; colorName may be set, to give
 * two ids one name.
 */
type CellValues = Partial<Omit<SkuAllocation, 'key' | 'colorId' | 'sizeId'>>

export function matrixOf(
  cells: Readonly<Record<string, number | CellValues>>,
  options: Partial<SkuMatrixCatalog> & { readonly policy?: SkuMatrixPolicy } = {},
): MatrixSkuState {
  // What remains of the options, such as lockedColorIds, goes into the catalog and overrides the
  // colours and sizes derived from the cells.
  const { policy = 'required', ...catalog } = options
  const allocations = Object.entries(cells).map(([name, values]): SkuAllocation => {
    const [color = '', size = ''] = name.split('/')
    return {
      key: buildSkuAllocationKey(color, size),
      colorId: color,
      colorName: color,
      sizeId: size,
      sizeName: size,
      quantity: 0,
      inventory: 0,
      ...(typeof values === 'number' ? { quantity: values } : values),
    }
  })
  // A Set keeps the order of first appearance: 黑/S and 黑/M give one 黑, then S and M as sizes.
  const colors = [...new Set(allocations.map((cell) => cell.colorId))]
  const sizes = [...new Set(allocations.map((cell) => cell.sizeId))]
  return createMatrixSkuState({
    policy,
    catalog: {
      colors: colors.map((name) => ({ id: name, name })),
      sizes: sizes.map((name) => ({ id: name, name, sortOrder: 0 })),
      ...catalog,
    },
    allocations: Object.fromEntries(allocations.map((cell) => [cell.key, cell])),
  })
}

/** Quantities by colour and size name, in the order of the cells. */
export function quantitiesOf(matrix: MatrixSkuState): Record<string, number> {
  // Cells that share both names fall together and the last one wins, so look at the allocations
  // themselves for such twins.
  return Object.fromEntries(
    Object.values(matrix.allocations).map((cell) => [
      `${cell.colorName}/${cell.sizeName}`,
      cell.quantity,
    ]),
  )
}
