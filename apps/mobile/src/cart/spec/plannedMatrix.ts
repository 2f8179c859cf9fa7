/** Adds cells that were picked or said to the cells that a line has. */

import {
  allCells,
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  createMatrixSkuState,
  createSkuAllocation,
  type DealSpecState,
  isSkipSkuAttributeName,
  isValidSpecQuantity,
  type MatrixSkuState,
  matrixOfSpecState,
  type SkuAllocation,
  type SkuCatalogColor,
  type SkuMatrixCatalog,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice, type StoredPrice } from '@corvane/shared/money'
import type { PlannedMatrixCommand } from '../adding/payload'
import type { CartItem } from '../line'
import { captureMatrixAllocationKeys, finalizeCartItemMatrix } from '../pricing/cells'
import { projectArchivedLineState, readDealSpecState, validateCartItemSpecState } from './dealState'
import {
  activateCartLineMatrixIngress,
  canEditProductLineMatrix,
  firstMatrixAllocationColorId,
  stampPendingFocus,
} from './quantityState'

/**
 * The plan must be sound in itself before any line is looked at: it adds, has at least one cell,
 * and its cells make up the total it announces, such as 2 and 3 for 5. A key listed as explicitly
 * priced must belong to a cell that really has a price.
 */
export function validatePlannedMatrixCommand(plan: PlannedMatrixCommand): boolean {
  const { skuState, totalQuantity, explicitPriceKeys, explicitArchivePriceKeys = [] } = plan
  const cells = skuState.allocations
  const total = calculateSkuStateQuantity(skuState)
  return (
    plan.quantityMode === 'increment' &&
    Object.keys(cells).length > 0 &&
    isValidSpecQuantity(total) &&
    total === totalQuantity &&
    Object.entries(cells).every(([key, cell]) => isSoundCell(key, cell, skuState)) &&
    explicitPriceKeys.every((key) => isPrice(cells[key]?.entered)) &&
    explicitArchivePriceKeys.every((key) => isPrice(cells[key]?.archiveRetailPrice))
  )
}

/** True when the line took all of it; otherwise it is as it was. */
export function applyProductLineMatrixAdditionToCartItem(
  line: CartItem,
  plan: PlannedMatrixCommand,
  pricedIncoming?: MatrixSkuState,
): boolean {
  if (!validatePlannedMatrixCommand(plan) || !validateCartItemSpecState(line).ok) return false
  // A line in single mode takes cells only if it is stored goods, may be edited, and the plan
  // doesn't insist on cells. Multi lines skip this test.
  const isSingle = line.specMode === 'single'
  const mayRegister =
    line.isNewProductDraft !== true &&
    canEditProductLineMatrix(line) &&
    plan.skuState.policy === 'optional'
  if (isSingle && !mayRegister) return false

  const state = readDealSpecState(line)
  // For a single line these can be cells set aside earlier, and their pieces count again. With 2
  // set aside and 3 planned, the line ends at 5 in cells, and its single quantity moves to the
  // stash.
  const existing = matrixOf(state)
  const matrix = mergeMatrices(existing, plan, pricedIncoming)
  const quantity = calculateSkuStateQuantity(matrix)
  const expected = calculateSkuStateQuantity(existing) + plan.totalQuantity
  // This catches pieces that went missing or were counted twice in the merge: 4 there and 3
  // planned must give exactly 7.
  if (!isValidSpecQuantity(quantity) || quantity !== expected) return false
  const previousAllocationKeys = captureMatrixAllocationKeys(line)
  const admission = activateCartLineMatrixIngress({ ...line, skuState: matrix, quantity })
  if (!admission.ok) return false

  const { customFields } = admission
  // From here the work is done on a copy. Finalising and the second validation can still end in a
  // refusal, and the line must not show half of the addition.
  const changed = { ...line, skuState: matrix, quantity, isExpanded: true, customFields }
  if (isSingle) {
    const singleQuantityStash =
      state.mode === 'single' ? state.singleQuantity : state.singleQuantityStash
    // This follows the admission because it adds the quantity lock on top of the `customFields`
    // that the admission returned.
    projectArchivedLineState(changed, { mode: 'multi', matrix, singleQuantityStash })
  }
  finalizeCartItemMatrix(changed, { previousAllocationKeys })
  if (!validateCartItemSpecState(changed).ok) return false
  // The first write to the line itself, once the finished copy has been validated.
  Object.assign(line, changed)
  stampPendingFocus(line, firstMatrixAllocationColorId(plan.skuState))
  return true
}

/**
 * The record key, the cell's own key and the key built from its ids must be one and the same, and
 * both ids must be in the plan's catalogue. The merge relies on this when it looks up cells by
 * key.
 */
function isSoundCell(key: string, cell: SkuAllocation, { catalog }: MatrixSkuState): boolean {
  return (
    key === cell.key &&
    key === buildSkuAllocationKey(cell.colorId, cell.sizeId) &&
    isValidSpecQuantity(cell.quantity) &&
    catalog.colors.some(({ id }) => id === cell.colorId) &&
    catalog.sizes.some(({ id }) => id === cell.sizeId)
  )
}

/**
 * 0 is a price; a missing or negative one isn't.
 */
function isPrice(price: StoredPrice): boolean {
  return isExplicitFiniteUnitPrice(price) && price >= 0
}

function matrixOf(state: DealSpecState): MatrixSkuState {
  return matrixOfSpecState(state) ?? createMatrixSkuState({ policy: 'optional' })
}

/** Pieces add up. A price of the line stays unless the plan sets one for the cell. */
function mergeMatrices(
  existing: MatrixSkuState,
  { skuState: planned, explicitPriceKeys, explicitArchivePriceKeys = [] }: PlannedMatrixCommand,
  priced: MatrixSkuState | undefined,
): MatrixSkuState {
  // The plan comes last, so its names win where an id occurs more than once.
  const catalog = mergeCatalogs(existing, priced, planned)
  const allocations: Record<string, SkuAllocation> = { ...existing.allocations }
  for (const cell of allCells(planned)) {
    // The key is built anew from the values that stand in the merged catalogue, so it can differ
    // from the key the cell has in the plan.
    const place = createSkuAllocation(
      standingValue(catalog.colors, cell.colorId, cell.colorName),
      standingValue(catalog.sizes, cell.sizeId, cell.sizeName),
      cell.quantity,
    )
    // Read from the growing result, not from `existing`: if two planned cells of 2 and 3 land in
    // one place, the second finds the first and makes 5.
    const prior = allocations[place.key]
    const found = priced?.allocations[place.key]
    // The plan lists its prices under its own keys, so `cell.key` is asked here, not `place.key`.
    const setsPrice = explicitPriceKeys.includes(cell.key)
    const setsRetail = explicitArchivePriceKeys.includes(cell.key)
    // For history and catalogue prices the line comes first, then the priced matrix, then the
    // plan. An entered or retail price in the plan that isn't listed as explicit is ignored.
    allocations[place.key] = {
      ...place,
      quantity: (prior?.quantity ?? 0) + cell.quantity,
      inventory: prior?.inventory ?? cell.inventory,
      entered: setsPrice ? cell.entered : (prior?.entered ?? found?.entered),
      archiveRetailPrice: setsRetail
        ? cell.archiveRetailPrice
        : (prior?.archiveRetailPrice ?? found?.archiveRetailPrice),
      history: prior?.history ?? found?.history ?? cell.history,
      catalog: prior?.catalog ?? found?.catalog ?? cell.catalog,
    }
  }
  return { ...existing, catalog, allocations }
}

function mergeCatalogs(
  existing: MatrixSkuState,
  priced: MatrixSkuState | undefined,
  planned: MatrixSkuState,
): SkuMatrixCatalog {
  // Locks are gathered from these two catalogues alone, so a plan adds colours and sizes without
  // locking them.
  const stored = [existing.catalog, ...(priced ? [priced.catalog] : [])]
  const all = [...stored, planned.catalog]
  const union = (lists: readonly (readonly string[])[]) => [...new Set(lists.flat())]
  return {
    colors: mergeValues(all.flatMap(({ colors }) => colors)),
    sizes: mergeValues(all.flatMap(({ sizes }) => sizes)),
    lockedColorIds: union(stored.map(({ lockedColorIds }) => lockedColorIds)),
    lockedSizeIds: union(stored.map(({ lockedSizeIds }) => lockedSizeIds)),
  }
}

/** One value for each id, the later one telling its name; "not split" stands there once, whatever its id. */
function mergeValues<Value extends SkuCatalogColor>(values: readonly Value[]): Value[] {
  // A map keeps the place of the first entry and the value of the last. The ids a, b, a with the
  // names 红, 白, 大红 give 大红 and then 白.
  const byId = [...new Map(values.map((value) => [value.id, value])).values()]
  // Ordinary names may occur twice under different ids; only the "not split" names are reduced to
  // their first entry.
  return byId.filter(
    ({ name }, index) =>
      !isSkipSkuAttributeName(name) ||
      byId.findIndex((other) => other.name.trim() === name.trim()) === index,
  )
}

/** A "not split" that stands there under another id takes the pieces. */
function standingValue(
  values: readonly SkuCatalogColor[],
  id: string,
  name: string,
): SkuCatalogColor {
  // The id decides first. The name helps when `mergeValues` has dropped this id in favour of an
  // equal "not split" value.
  return (
    values.find((value) => value.id === id) ??
    values.find((value) => value.name.trim() === name.trim()) ?? { id, name }
  )
}
