/** Price and quantity edits of a product that is still being created. */

import { isWritableUnitPrice, readExplicitPrice, type StoredPrice } from '../../money/unitPrice'
import { buildSkuAllocationKey, type SkuAllocation } from '../matrix/skuState'
import {
  type MatrixPriceField,
  type MatrixPricingState,
  NO_UNIFORM_PRICES,
  type UniformPrices,
} from './matrixPricing'

/**
 * An apply flag decides whether cells take part; when absent, a price that is a number turns it
 * on. Null therefore needs its flag set to true to clear prices on cells.
 */
export interface UniformDefaults {
  readonly cost?: number | null | undefined
  readonly archiveRetail?: number | null | undefined
  readonly applyCost?: boolean | undefined
  readonly applyArchiveRetail?: boolean | undefined
  /** Prices the cells of this colour only and leaves the product-level prices alone. */
  readonly colorId?: string | undefined
}

/**
 * Marks the cell as overridden, so later product-level edits pass it by. An unknown cell or a
 * price that cannot be written returns the same state object.
 */
export function applyCellPrice(
  state: MatrixPricingState,
  colorId: string,
  sizeId: string,
  field: MatrixPriceField,
  price: StoredPrice,
): MatrixPricingState {
  const cell = state.matrix.allocations[buildSkuAllocationKey(colorId, sizeId)]
  return cell ? overrideCellPrices(state, [cell], field, price) : state
}

export function broadcastMatrixFieldToColorCells(
  state: MatrixPricingState,
  colorId: string,
  field: MatrixPriceField,
  price: StoredPrice,
): MatrixPricingState {
  return overrideCellPrices(state, cellsOfColor(state, colorId), field, price)
}

/** Sets product-level prices; cells without an override follow. */
export function applyUniformDefaults(
  state: MatrixPricingState,
  defaults: UniformDefaults,
): MatrixPricingState {
  const { cost, archiveRetail, colorId } = defaults
  // One refused price rejects the whole edit, so a valid cost is not stored beside a bad retail
  // price. Null and undefined pass, as they mean "clear" and "keep".
  if (isRefusedPrice(cost) || isRefusedPrice(archiveRetail)) return state
  const fields: MatrixPriceField[] = []
  if (defaults.applyCost ?? isGiven(cost)) fields.push('cost')
  if (defaults.applyArchiveRetail ?? isGiven(archiveRetail)) fields.push('archiveRetail')

  if (!colorId) {
    const uniform = {
      cost: cost === undefined ? state.uniform.cost : cost,
      archiveRetail: archiveRetail === undefined ? state.uniform.archiveRetail : archiveRetail,
    }
    const cells = Object.values(state.matrix.allocations)
    // Cells that hold no price of their own show the new uniform ones.
    return { ...withFollowingCells(state, cells, fields, NO_UNIFORM_PRICES), uniform }
  }
  // The product-level price cannot speak for one colour, so the price is written onto the cells.
  // They get no override flag: a later product-level edit may replace it. A null or absent price
  // falls back to the product's current one.
  return withFollowingCells(state, cellsOfColor(state, colorId), fields, {
    cost: cost ?? state.uniform.cost,
    archiveRetail: archiveRetail ?? state.uniform.archiveRetail,
  })
}

/** Sets a product-level price that every cell takes, whatever was set on it before. */
export function overwriteUniformField(
  state: MatrixPricingState,
  field: MatrixPriceField,
  price: StoredPrice,
): MatrixPricingState {
  // Null is refused here as well, so this function cannot be used to clear a product-level price.
  if (!isWritableUnitPrice(price)) return state
  const cells = Object.values(state.matrix.allocations).map((cell) => clearPrice(cell, field))
  const uniform = { ...state.uniform, [field]: price }
  // Both steps are needed: clearing the cells lets the new price show through, and dropping the
  // flags lets later product-level edits reach them.
  return clearCellPriceOverrides({ ...withCells(state, cells), uniform }, field)
}

/** Prices cells in passing: later product-level edits may change them again. Null clears. */
export function patchAllocationPricesWithoutOverride(
  state: MatrixPricingState,
  keys: readonly string[],
  field: MatrixPriceField,
  price: number | null,
): MatrixPricingState {
  if (isRefusedPrice(price)) return state
  const changed = keys.flatMap((key) => {
    const cell = state.matrix.allocations[key]
    // Unknown keys and cells that already hold the price are skipped. If none remain, the same
    // state object goes back and callers can tell by identity that nothing changed.
    if (!cell || holdsPrice(cell, field, price)) return []
    return [price === null ? erasePrice(cell, field) : writePrice(cell, field, price)]
  })
  return changed.length === 0 ? state : withCells(state, changed)
}

/** The retail price suggested by a new cost; never replaces one that the user set on a cell. */
export function applySuggestedRetailAfterCost(
  state: MatrixPricingState,
  keys: readonly string[],
  retailPrice: number | null,
): MatrixPricingState {
  const following = keys.filter((key) => !state.overrides[key]?.archiveRetail)
  return patchAllocationPricesWithoutOverride(state, following, 'archiveRetail', retailPrice)
}

/**
 * Drops only the flags, not the prices on the cells. An entry flagged for both fields keeps the
 * other one; an entry flagged for this field alone disappears.
 */
export function clearCellPriceOverrides(
  state: MatrixPricingState,
  field: MatrixPriceField,
): MatrixPricingState {
  const other = field === 'cost' ? 'archiveRetail' : 'cost'
  const kept = Object.entries(state.overrides).filter(([, override]) => override[other])
  return {
    ...state,
    overrides: Object.fromEntries(kept.map(([key]) => [key, { [other]: true }])),
  }
}

export function setMatrixQuantityForColor(
  state: MatrixPricingState,
  colorId: string,
  quantity: number,
): MatrixPricingState {
  if (!colorId) return state
  // Rounds down and stops at zero: 3.9 becomes 3 and -1 becomes 0.
  const whole = Math.max(0, Math.floor(quantity))
  const cells = cellsOfColor(state, colorId).map((cell) => ({ ...cell, quantity: whole }))
  return withCells(state, cells)
}

function overrideCellPrices(
  state: MatrixPricingState,
  cells: readonly SkuAllocation[],
  field: MatrixPriceField,
  price: StoredPrice,
): MatrixPricingState {
  if (!isWritableUnitPrice(price) || cells.length === 0) return state
  // Merges with the flags a cell already has, so overriding its cost does not forget an overridden
  // retail price.
  const flagged = cells.map(({ key }) => [key, { ...state.overrides[key], [field]: true }])
  return {
    ...withCells(
      state,
      cells.map((cell) => writePrice(cell, field, price)),
    ),
    overrides: { ...state.overrides, ...Object.fromEntries(flagged) },
  }
}

/** Gives cells without an override the price of each field, or clears it where there is none. */
function withFollowingCells(
  state: MatrixPricingState,
  cells: readonly SkuAllocation[],
  fields: readonly MatrixPriceField[],
  prices: UniformPrices,
): MatrixPricingState {
  // Overrides are checked field by field: a cell with its own cost can still follow the product's
  // retail price. The reduce carries the cell along, so a second field builds on the result of the
  // first.
  const followed = cells.map((cell) =>
    fields
      .filter((field) => !state.overrides[cell.key]?.[field])
      .reduce((next, field) => {
        const price = readExplicitPrice(prices[field])
        return price === undefined ? clearPrice(next, field) : writePrice(next, field, price)
      }, cell),
  )
  return withCells(state, followed)
}

/**
 * Replaces cells by key and leaves the others, and their order, as they are. The state passed in
 * is not mutated.
 */
function withCells(state: MatrixPricingState, cells: readonly SkuAllocation[]): MatrixPricingState {
  const changed = Object.fromEntries(cells.map((cell) => [cell.key, cell]))
  const allocations = { ...state.matrix.allocations, ...changed }
  return { ...state, matrix: { ...state.matrix, allocations } }
}

function cellsOfColor(state: MatrixPricingState, colorId: string): SkuAllocation[] {
  if (!colorId) return []
  return Object.values(state.matrix.allocations).filter((cell) => cell.colorId === colorId)
}

/**
 * A cost lives in the cell's entered layer, the same one that cart pricing reads first; the retail
 * price has a field of its own.
 */
function writePrice(cell: SkuAllocation, field: MatrixPriceField, price: number): SkuAllocation {
  return field === 'cost' ? { ...cell, entered: price } : { ...cell, archiveRetailPrice: price }
}

/** An erased cost follows the product again; an erased retail price stays away. */
function erasePrice(cell: SkuAllocation, field: MatrixPriceField): SkuAllocation {
  return field === 'cost' ? clearPrice(cell, field) : { ...cell, archiveRetailPrice: null }
}

/** Leaves the field to the product-level price. */
function clearPrice(cell: SkuAllocation, field: MatrixPriceField): SkuAllocation {
  if (field === 'cost') {
    // The catalogue layer has to go too, because a cell's catalogue price ranks above the
    // product-level cost and would hide it.
    const { entered, catalog, ...rest } = cell
    return rest
  }
  const { archiveRetailPrice, ...rest } = cell
  return rest
}

/**
 * For retail, null and a missing value differ: null means "no price", missing means "follow the
 * product". A cost counts as erased only when both the entered and catalogue layers are gone, and
 * a catalogue price equal to the new cost does not count as held.
 */
function holdsPrice(cell: SkuAllocation, field: MatrixPriceField, price: number | null): boolean {
  if (field === 'archiveRetail') return cell.archiveRetailPrice === price
  if (price !== null) return cell.entered === price
  return cell.entered === undefined && cell.catalog === undefined
}

function isGiven(price: StoredPrice): boolean {
  return price !== undefined && price !== null
}

function isRefusedPrice(price: StoredPrice): boolean {
  return isGiven(price) && !isWritableUnitPrice(price)
}
