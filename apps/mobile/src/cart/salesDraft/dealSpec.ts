/** What a line sells, after its new product was given other colours and sizes in the editor. */

import {
  applyProductDraftSpecCommand,
  calculateSkuStateQuantity,
  createSingleSkuState,
  type DealSpecState,
  type MatrixSkuState,
  mapCells,
  type PackFields,
  readPackDisplayRatio,
  type SkuState,
  type SpecMode,
  toBaseQty,
} from '@corvane/shared/catalog'
import { readExplicitPrice } from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import type { SpecEditStash } from '../line'
import { requireMatrix } from './productGrid'

export interface SalesDraftDealState {
  readonly specMode: SpecMode
  readonly skuState: SkuState
  readonly quantity: number
  readonly specEditStash?: SpecEditStash | undefined
}

/** Cells keep what is being sold of them; their stock is the opening stock of the product. */
export function buildSaleMatrix(edited: MatrixSkuState, previous?: MatrixSkuState): MatrixSkuState {
  return mapCells(
    edited,
    ({ entered: _cost, history: _history, catalog: _catalog, ...cell }, key) => {
      const sold = previous?.allocations[key]
      const entered = sold?.entered ?? readExplicitPrice(cell.archiveRetailPrice)
      return {
        ...cell,
        quantity: sold?.quantity ?? 0,
        inventory: cell.quantity,
        ...(entered !== undefined && { entered }),
        ...(sold?.history !== undefined && { history: sold.history }),
        ...(sold?.catalog !== undefined && { catalog: sold.catalog }),
      }
    },
  )
}

export function transitionDealSpec<State extends DealSpecState | undefined>(
  state: State,
  targetMode: SpecMode,
): State | DealSpecState {
  if (!state || state.mode === targetMode) return state
  const result = applyProductDraftSpecCommand(state, { targetMode })
  if (result.ok) return result.state
  throw new ValidationError(`销售草稿规格模式迁移失败:${result.error.code}`)
}

/** Without a previous state the line is new. */
export function resolveSalesDraftDealState({
  previousDealState,
  specMode,
  editedMatrix: edited,
  pack = {},
}: {
  readonly previousDealState?: DealSpecState | undefined
  readonly specMode: SpecMode
  readonly editedMatrix: SkuState
  readonly pack?: PackFields | undefined
}): SalesDraftDealState {
  const editedMatrix = requireMatrix(edited)
  const moved = transitionDealSpec(previousDealState, specMode)
  const previous = moved?.mode === 'multi' ? moved.matrix : moved?.multiStash?.matrix
  const matrix = buildSaleMatrix(editedMatrix, previous)
  if (specMode === 'multi') {
    const singleQuantity = moved?.mode === 'multi' ? moved.singleQuantityStash : undefined
    return {
      specMode,
      skuState: matrix,
      quantity: calculateSkuStateQuantity(matrix),
      specEditStash: singleQuantity === undefined ? undefined : { singleQuantity },
    }
  }
  const { colors, sizes } = editedMatrix.catalog
  const stash = colors.length > 0 || sizes.length > 0 ? matrix : previous
  return {
    specMode,
    skuState: createSingleSkuState(),
    quantity:
      moved?.mode === 'single' ? moved.singleQuantity : toBaseQty(1, readPackDisplayRatio(pack)),
    specEditStash: stash && { matrix: stash },
  }
}
