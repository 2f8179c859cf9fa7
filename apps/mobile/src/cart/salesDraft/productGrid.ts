/** The two grids of a new product that is sold: one counts what is sold, the other the opening stock. */

import {
  isMatrixSkuState,
  type MatrixSkuState,
  mapCells,
  type SkuState,
} from '@corvane/shared/catalog'
import { ValidationError } from '@corvane/shared/records'

/** The prices of the sale stay behind, the retail prices come along. */
export function productGridOf(sold: MatrixSkuState, openingStock = 0): MatrixSkuState {
  return mapCells(sold, ({ entered, history, catalog, ...cell }) => ({
    ...cell,
    quantity: openingStock,
    inventory: 0,
  }))
}

export function requireMatrix(skuState: SkuState): MatrixSkuState {
  if (isMatrixSkuState(skuState)) return skuState
  throw new ValidationError('销售新品多规格矩阵构造失败')
}
