/**
 * Writes a price that was typed on a line or in its cells to where the line keeps it. Prices come in as they are
 * shown, per pack on a line in packs. A refusal changes nothing.
 */

import { allCells, isMatrixSkuState, type SkuState, toPiecePrice } from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import { type CartItem, isPurchaseNewProductDraft } from '../../line'
import { resolveCartDisplayRatio } from '../../packs'
import {
  commitPurchaseDraftAllocationCostMap,
  commitPurchaseDraftAllocationPrices,
  commitPurchaseDraftReducerOnCart,
} from '../../purchaseDraft/cartCommits'
import { matrixAllocationFocusColorId } from '../../spec/quantityState'
import type { AllocationPrices } from '../stores/linePrices'

/**
 * What a write needs of a line: where to write, whether a draft keeps its prices, its cells, and
 * the pack fields that turn a shown price into a piece price.
 */
type PricedLine = Pick<
  CartItem,
  'id' | 'isNewProductDraft' | 'skuState' | 'isPackPrice' | 'packRatio' | 'packUnitName'
>

/**
 * `ok` with `changed` false is no failure: either no price was given or the line already has it.
 */
export type CommitCostResult =
  | { readonly ok: true; readonly changed: boolean }
  | { readonly ok: false; readonly reason: 'missing_item' | 'invalid_price' | 'not_matrix' }

/**
 * The cell writes answer with this or with undefined. Undefined stands both for a finished write
 * and for no price to write, so a caller can't tell the two apart.
 */
export interface CellPriceRefusal {
  readonly ok: false
  readonly error: 'stale_price_target' | 'invalid_value'
}

export interface SetValueRefusal {
  readonly ok: false
  readonly error: 'invalid_value' | 'matrix_required' | 'execute_failed'
}

/**
 * Generic in the line so that `prepareCells` hands back the same type it was given, with fields
 * such as `scene` that only one caller needs.
 */
interface CellWrite<Line> {
  readonly item: Line | undefined
  readonly allocationKeys: readonly string[]
  readonly price: number | null
  readonly setAllocationPrices: SetAllocationPrices
}

type SetAllocationPrices = (itemId: string, prices: AllocationPrices) => void
type PiecePrices = Readonly<Record<string, number>>

const UNCHANGED: CommitCostResult = { ok: true, changed: false }
const CHANGED: CommitCostResult = { ok: true, changed: true }

export function commitLineCostWrite({
  item,
  price,
  setLineDealPrice,
}: {
  readonly item: (PricedLine & Pick<CartItem, 'linePricing'>) | undefined
  readonly price: number | null
  readonly setLineDealPrice: (itemId: string, piecePrice: number) => void
}): CommitCostResult {
  if (!item) return refuse('missing_item')
  if (price === null) return UNCHANGED
  const value = parsePiecePrice(item, price)
  if (value === undefined) return refuse('invalid_price')
  // The draft is not compared with the new cost, so this answers `changed` even if the cost was
  // the same.
  if (item.isNewProductDraft === true) {
    commitPurchaseDraftReducerOnCart(item.id, { type: 'UNIFY_DEAL_COST', value })
    return CHANGED
  }
  // The line's own price and every cell must match before the write is skipped. With 10 on the
  // line and 10 and 12 in the cells, typing 10 still writes, because the second cell differs. A
  // line without `linePricing` never matches.
  const prices = [item.linePricing, ...allCells(item.skuState)]
  if (prices.every((pricing) => pricing?.entered === value)) return UNCHANGED
  setLineDealPrice(item.id, value)
  return CHANGED
}

/** One price for several cells. */
export function commitMatrixAllocationCostWrite({
  allocationKeys,
  price,
  ...write
}: CellWrite<PricedLine>): CommitCostResult {
  // Has to come before the map is built: with no keys the map would be empty, and a bad price
  // would pass as unchanged.
  if (price !== null && !isWritableUnitPrice(price)) return refuse('invalid_price')
  // A key given twice ends up as one entry.
  const pricesByAllocationKey = Object.fromEntries(allocationKeys.map((key) => [key, price]))
  return commitMatrixAllocationCostPricesBulk({ ...write, pricesByAllocationKey })
}

/** All or nothing; cells without a price stay as they are. */
export function commitMatrixAllocationCostPricesBulk({
  item,
  pricesByAllocationKey,
  setAllocationPrices,
}: {
  readonly item: PricedLine | undefined
  readonly pricesByAllocationKey: Readonly<Record<string, number | null>>
  readonly setAllocationPrices: SetAllocationPrices
}): CommitCostResult {
  if (!item) return refuse('missing_item')
  const { skuState } = item
  if (!isMatrixSkuState(skuState)) return refuse('not_matrix')
  // Filled completely before anything is written, so a refusal at the last key leaves the earlier
  // cells untouched.
  const prices: Record<string, number> = {}
  for (const [key, price] of Object.entries(pricesByAllocationKey)) {
    // Only own keys count, so a name inherited from the object prototype is not taken for a cell.
    // This stands before the null check: an unknown cell is refused even when no price comes with
    // it.
    if (!Object.hasOwn(skuState.allocations, key)) return refuse('missing_item')
    if (price === null) continue
    const piecePrice = parsePiecePrice(item, price)
    if (piecePrice === undefined) return refuse('invalid_price')
    prices[key] = piecePrice
  }
  // Reached with an empty map, or when every price in it is null.
  if (Object.keys(prices).length === 0) return UNCHANGED
  if (item.isNewProductDraft === true) {
    commitPurchaseDraftAllocationCostMap(item.id, prices)
    return CHANGED
  }
  // Compares piece prices with piece prices. With cells at 10 and 12, a map that sets both to 10
  // shrinks to the second cell alone.
  const changed = Object.fromEntries(
    Object.entries(prices).filter(
      ([key, price]) => ownValue(skuState.allocations, key)?.entered !== price,
    ),
  )
  if (Object.keys(changed).length === 0) return UNCHANGED
  // Gets the filtered map, so the colour to open is that of the first cell that really changes.
  setAllocationPrices(item.id, cellPrices('entered', changed, skuState))
  return CHANGED
}

/** For the agent, which sets values by command. */
export function mapCommitCostWriteToSetValue(
  result: CommitCostResult,
): SetValueRefusal | undefined {
  if (result.ok) return undefined
  // A vanished line and a vanished cell share the reason `missing_item`, so both end as
  // `execute_failed`.
  const errors = {
    invalid_price: 'invalid_value',
    not_matrix: 'matrix_required',
    missing_item: 'execute_failed',
  } as const
  return { ok: false, error: errors[result.reason] }
}

/** For scenes that don't trade at cost. */
export function commitAllocationDealWrite(
  write: CellWrite<PricedLine>,
): CellPriceRefusal | undefined {
  const prepared = prepareCells(write)
  // Undefined means no price was given, an object with `error` a refusal; either is already the
  // answer to the caller.
  if (!prepared || 'error' in prepared) return prepared
  const { item, prices } = prepared
  write.setAllocationPrices(item.id, cellPrices('entered', prices, item.skuState))
  return undefined
}

export function commitAllocationArchiveRetailWrite(
  write: CellWrite<PricedLine & Pick<CartItem, 'scene'>> & {
    /** False for a price that nobody typed. */
    readonly stampOverride?: boolean | undefined
  },
): CellPriceRefusal | undefined {
  const prepared = prepareCells(write)
  if (!prepared || 'error' in prepared) return prepared
  const { item, prices, piecePrice } = prepared
  const { allocationKeys, stampOverride } = write
  const field = 'archiveRetailPrice'
  // The draft takes one price and the list of keys, the setter a map of prices; both get the same
  // piece price. `stampOverride` is passed on only to the draft.
  if (isPurchaseNewProductDraft(item)) {
    const options = { stampOverride }
    commitPurchaseDraftAllocationPrices(item.id, allocationKeys, field, piecePrice, options)
  } else write.setAllocationPrices(item.id, cellPrices(field, prices, item.skuState))
  return undefined
}

/** Nothing comes back when there is no price to write. */
function prepareCells<Line extends PricedLine>({ item, allocationKeys, price }: CellWrite<Line>) {
  // Comes first, so without a price even a missing line is no refusal.
  if (price === null) return undefined
  const cells = new Set(allCells(item?.skuState).map(({ key }) => key))
  // `every` is true for an empty list, so the length check is what refuses a write that names no
  // cells.
  const isThere = allocationKeys.length > 0 && allocationKeys.every((key) => cells.has(key))
  if (!item || !isThere) return refuseCells('stale_price_target')
  const piecePrice = parsePiecePrice(item, price)
  if (piecePrice === undefined) return refuseCells('invalid_value')
  const prices = Object.fromEntries(allocationKeys.map((key) => [key, piecePrice]))
  return { item, piecePrice, prices }
}

/**
 * Turns a shown price into the price of a piece: 120 on a line in packs of 12 becomes 10. Checked
 * before and after the conversion, so that what is stored obeys the same rule as what was typed.
 */
function parsePiecePrice(line: PricedLine, price: StoredPrice): number | undefined {
  if (!isWritableUnitPrice(price)) return undefined
  const piecePrice = toPiecePrice(price, resolveCartDisplayRatio(line))
  return isWritableUnitPrice(piecePrice) ? piecePrice : undefined
}

/** The line's editor then opens the colour of the first cell. */
function cellPrices(
  field: AllocationPrices['field'],
  pricesByAllocationKey: PiecePrices,
  skuState: SkuState | undefined,
): AllocationPrices {
  // The callers pass at least one cell; the default only covers the type of an empty list.
  const [key = ''] = Object.keys(pricesByAllocationKey)
  const pendingFocusColorId = isMatrixSkuState(skuState)
    ? matrixAllocationFocusColorId(skuState, key)
    : undefined
  return { field, pricesByAllocationKey, pendingFocusColorId }
}

/**
 * Takes its reasons from `CommitCostResult`, so a reason that is not listed there does not
 * compile.
 */
function refuse(reason: Extract<CommitCostResult, { readonly ok: false }>['reason']) {
  return { ok: false, reason } as const
}

function refuseCells(error: CellPriceRefusal['error']): CellPriceRefusal {
  return { ok: false, error }
}
