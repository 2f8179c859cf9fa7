/**
 * The prices of a colour × size line as its screens show them: one price, a range, or a row for each
 * price. Shown prices are per pack on a line priced per pack, and always whole cents.
 */

import { centsToYuan, toCents } from '../../money/cents'
import {
  formatSkuPriceRangeLabel,
  type PriceSummary,
  readExplicitPrice,
} from '../../money/unitPrice'
import { isTempId } from '../codes/ids'
import { allCells, filledCells } from '../matrix/matrixCells'
import {
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type SkuAllocation,
  type SkuState,
} from '../matrix/skuState'
import { displayUnitPrice } from '../packs/pack'
import {
  type AllocationPriceContext,
  calculatePricedSkuStateAmount,
  resolveMatrixAllocationPiecePrice,
} from './cellPrices'
import { formatCellLabel } from './missingPrices'

type DisplayRatio = number | null | undefined

export interface SkuPriceRow {
  readonly key: string
  /** Missing on a row that stands for several cells. */
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  readonly quantity: number
  readonly unitPrice: number
  readonly retailPrice?: number | undefined
  readonly allocationKeys: readonly string[]
  readonly allocationCount: number
}

export interface GroupedSkuPriceRow extends SkuPriceRow {
  readonly label: string
}

export interface SummaryOptions {
  /** Also counts cells that hold a price but no pieces yet. */
  readonly includeZeroQuantityPriced?: boolean | undefined
}

export interface RowPriceInput {
  readonly skuState?: SkuState | undefined
  readonly quantity: number
  readonly displayRatio?: DisplayRatio
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}

interface PriceGroup {
  readonly key: string
  readonly unitPrice: number
  readonly retailPrice: number | undefined
  readonly cells: SkuAllocation[]
}

export function resolveAllocationDisplayPrice(
  cell: SkuAllocation,
  displayRatio: DisplayRatio,
  context?: AllocationPriceContext,
): number | undefined {
  const price = resolveMatrixAllocationPiecePrice(cell, context)
  return price === undefined ? undefined : displayUnitPrice(price, displayRatio)
}

export function summarizeAllocationUnitPrices(
  skuState: SkuState | undefined,
  displayRatio: DisplayRatio,
  { includeZeroQuantityPriced = false }: SummaryOptions = {},
  context?: AllocationPriceContext,
): PriceSummary {
  const cells = includeZeroQuantityPriced ? allCells(skuState) : filledCells(skuState)
  const prices = cells
    .map((cell) => resolveAllocationDisplayPrice(cell, displayRatio, context))
    .filter((price) => price !== undefined)
  if (prices.length === 0) return { shape: 'none' }
  const minPrice = Math.min(...prices)
  const maxPrice = Math.max(...prices)
  return minPrice === maxPrice
    ? { shape: 'uniform', uniformPrice: minPrice, minPrice, maxPrice }
    : { shape: 'mixed', minPrice, maxPrice }
}

/** Judges by the prices that the cells themselves hold. */
export function resolveSessionAllocationPriceShape(
  skuState: SkuState | undefined,
  displayRatio?: DisplayRatio,
  options?: SummaryOptions,
): PriceSummary['shape'] {
  return summarizeAllocationUnitPrices(skuState, displayRatio, options).shape
}

export function formatAllocationUnitPriceRangeLabel(
  skuState: SkuState | undefined,
  displayRatio: DisplayRatio,
  options?: SummaryOptions,
  context?: AllocationPriceContext,
): string | null {
  const summary = summarizeAllocationUnitPrices(skuState, displayRatio, options, context)
  return formatSkuPriceRangeLabel(summary) ?? null
}

/** The mean price of the filled cells; before any is filled, the price that all cells share. */
export function deriveRowUnitPriceSummary({
  skuState,
  quantity,
  displayRatio,
  allocationPriceContext,
}: RowPriceInput): number {
  if (!isMatrixSkuState(skuState)) return 0
  const pieces = calculateSkuStateQuantity(skuState)
  if (pieces <= 0) {
    const options = { includeZeroQuantityPriced: true }
    return (
      summarizeAllocationUnitPrices(skuState, displayRatio, options, allocationPriceContext)
        .uniformPrice ?? 0
    )
  }
  const line = { skuState, quantity, lineUnitPrice: 0, allocationPriceContext }
  return displayUnitPrice(calculatePricedSkuStateAmount(line) / pieces, displayRatio)
}

/** A row whose SKUs have different prices shows no price of its own. */
export function syncRowUnitPriceFromAllocations({
  skuPriceShape,
  currentRowUnitPrice,
  ...row
}: RowPriceInput & {
  readonly skuPriceShape: PriceSummary['shape']
  readonly currentRowUnitPrice?: number | undefined
}): number | undefined {
  if (skuPriceShape === 'mixed') return undefined
  const isMatrix = isMatrixSkuState(row.skuState)
  return isMatrix ? deriveRowUnitPriceSummary(row) : currentRowUnitPrice
}

export function resolveAllocationDisplayUnitPrice({
  allocation,
  catalogUnitPrice,
  displayRatio,
  allocationPriceContext,
}: {
  readonly allocation?: SkuAllocation | undefined
  readonly catalogUnitPrice?: number | null | undefined
  readonly displayRatio?: DisplayRatio
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}): number {
  const ownPrice =
    allocation && resolveMatrixAllocationPiecePrice(allocation, allocationPriceContext)
  const mayUseCatalog = !allocation || !allocationPriceContext
  const piecePrice = ownPrice ?? (mayUseCatalog ? readExplicitPrice(catalogUnitPrice) : undefined)
  return piecePrice === undefined ? 0 : displayUnitPrice(piecePrice, displayRatio)
}

export function hasPricedSkuLineRows(skuState: SkuState | undefined): boolean {
  return filledCells(skuState).length > 0
}

/** One row for each filled cell, priced per piece. */
export function materializeSkuLinePrices({
  skuState,
  allocationPriceContext,
}: {
  readonly skuState: SkuState
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}): readonly SkuPriceRow[] {
  return filledCells(skuState).map((cell) => ({
    key: cell.key,
    colorName: cell.colorName,
    sizeName: cell.sizeName,
    quantity: cell.quantity,
    unitPrice: resolveMatrixAllocationPiecePrice(cell, allocationPriceContext) ?? 0,
    retailPrice: cell.archiveRetailPrice ?? undefined,
    allocationKeys: [cell.key],
    allocationCount: 1,
  }))
}

/** One row for each price, as shown; none when a single price covers the line. */
export function materializeGroupedSkuPriceRows({
  skuState,
  displayRatio,
  allocationPriceContext,
  includeZeroQuantityPriced = false,
  fallbackRetailPrice,
}: SummaryOptions & {
  readonly skuState: SkuState
  readonly displayRatio?: DisplayRatio
  readonly allocationPriceContext?: AllocationPriceContext | undefined
  readonly fallbackRetailPrice?: number | null | undefined
}): readonly GroupedSkuPriceRow[] {
  const groups = new Map<string, PriceGroup>()
  for (const cell of allCells(skuState)) {
    const price = resolveAllocationDisplayPrice(cell, displayRatio, allocationPriceContext)
    const isShown = cell.quantity > 0 || (includeZeroQuantityPriced && price !== undefined)
    if (!isShown) continue
    const unitPrice = price ?? 0
    const retailPrice = cell.archiveRetailPrice ?? fallbackRetailPrice ?? undefined
    const key = isTemporary(cell) ? cell.key : priceGroupKey(unitPrice, retailPrice)
    const group = groups.get(key) ?? { key, unitPrice, retailPrice, cells: [] }
    group.cells.push(cell)
    groups.set(key, group)
  }
  const rows = [...groups.values()]
  const needsRows = rows.length > 1 || rows.some(({ cells }) => cells.some(isTemporary))
  return needsRows ? rows.map(groupedRow) : []
}

/** A colour or size that the catalogue doesn't have yet: its cell always gets a row of its own. */
function isTemporary({ colorId, sizeId }: SkuAllocation): boolean {
  return isTempId(colorId) || isTempId(sizeId)
}

function priceGroupKey(unitPrice: number, retailPrice: number | undefined): string {
  const retail = retailPrice === undefined ? '' : centsToYuan(toCents(retailPrice))
  return `${centsToYuan(toCents(unitPrice))}|${retail}`
}

function groupedRow({ key, unitPrice, retailPrice, cells }: PriceGroup): GroupedSkuPriceRow {
  const [cell, ...others] = cells
  const only = others.length === 0 ? cell : undefined
  return {
    key: only?.key ?? key,
    label: only ? formatCellLabel(only) : '其余',
    colorName: only?.colorName,
    sizeName: only?.sizeName,
    quantity: cells.reduce((total, { quantity }) => total + quantity, 0),
    unitPrice,
    retailPrice,
    allocationKeys: cells.map((each) => each.key),
    allocationCount: cells.length,
  }
}
