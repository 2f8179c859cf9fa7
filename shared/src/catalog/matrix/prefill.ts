/** Lines that arrive with names and quantities only, made ready for the cart. */

import { isWritableUnitPrice, readExplicitPrice, unitPriceValue } from '../../money/unitPrice'
import { DEFAULT_SKU_IDENTIFIERS, SKIP_SKU_ATTRIBUTE_NAMES } from '../codes/codes'
import { temporaryAttributeId } from '../codes/ids'
import { type CartLinePricing, resolveUnitPrice } from '../pricing/linePricing'
import type { SkuHint } from './skuHint'
import {
  createMatrixSkuState,
  createSkuAllocation,
  type MatrixSkuState,
  type SkuAllocation,
  type SkuCatalogColor,
  type SpecMode,
} from './skuState'
import { isValidSpecQuantity } from './specCommand'

export interface PrefillPrice {
  readonly unitPrice?: number | null | undefined
  readonly linePricing?: CartLinePricing | null | undefined
}

/**
 * SkuHint supplies the optional colour and size names; a name that is absent, blank or the default
 * one counts as not given.
 */
export interface CartPrefill extends SkuHint, PrefillPrice {
  readonly specMode: SpecMode
  readonly quantity?: number | undefined
}

export interface PrefillCartOptions {
  readonly quantity?: number
  readonly unitPrice?: number
  /**
   * Required, because both names are filled whenever a hint is passed on: an axis nobody named
   * carries its skip name instead of being left out.
   */
  readonly tagOcrHint?: Required<SkuHint>
}

/** One colour × size of a new product, by name: its attributes may not exist yet. */
export interface PrefillMatrixCell {
  readonly colorName: string
  readonly sizeName: string
  readonly quantity: number
  /**
   * Ends up as `entered` on the allocation; undefined means that this cell states no price, not
   * that the price is zero.
   */
  readonly dealPrice?: number | undefined
  readonly archiveRetailPrice?: number | undefined
}

/**
 * Chooses between three results. With no visible name, a multi line gets at most a price, and
 * another line gets quantity and price. With at least one visible name the line also gets a hint
 * that fills both axes: colour 黑 without a size becomes 黑 plus the skip size name, so the hint
 * names one whole cell.
 */
export function resolvePrefillCartEntry(prefill: CartPrefill): PrefillCartOptions {
  const unitPrice = resolvePrefillExplicitUnitPrice(prefill)
  // An empty object rather than `unitPrice: undefined`, so that spreading it below adds no key at
  // all.
  const price = unitPrice === undefined ? {} : { unitPrice }
  const namesNothing = hasBothPrefillSkuDimensionsMissing(prefill)
  // The quantities of a product with colours and sizes come from its matrix.
  if (namesNothing && prefill.specMode === 'multi') return price
  // Only an absent quantity turns into 1; a quantity of 0 is kept as it is.
  const line = { quantity: prefill.quantity ?? 1, ...price }
  if (namesNothing) return line
  return {
    ...line,
    tagOcrHint: {
      colorName: visibleColor(prefill) ?? SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
      sizeName: visibleSize(prefill) ?? SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
    },
  }
}

/**
 * The price resolved from the line pricing wins, and the plain `unitPrice` is read only when that
 * gives null or undefined. Because of `??`, a resolved price of 0 would not fall through.
 */
export function resolvePrefillExplicitUnitPrice(prefill: PrefillPrice): number | undefined {
  const layered = unitPriceValue(resolveUnitPrice(prefill.linePricing ?? undefined))
  return layered ?? readExplicitPrice(prefill.unitPrice)
}

/** The axis that is missing while the other one is named. */
export function getPrefillSkuGaps(names: SkuHint): ('color' | 'size')[] {
  const color = visibleColor(names)
  const size = visibleSize(names)
  // An empty answer therefore has two meanings, both axes named or neither;
  // hasBothPrefillSkuDimensionsMissing tells them apart.
  if (size && !color) return ['color']
  return color && !size ? ['size'] : []
}

export function hasBothPrefillSkuDimensionsMissing(names: SkuHint): boolean {
  return !visibleColor(names) && !visibleSize(names)
}

/**
 * Expects a name that is already trimmed: a single space would pass as visible here.
 */
export function hasVisiblePrefillColor(trimmedName: string): boolean {
  return trimmedName !== '' && trimmedName !== DEFAULT_SKU_IDENTIFIERS.COLOR_NAME
}

export function hasVisiblePrefillSize(trimmedName: string): boolean {
  return trimmedName !== '' && trimmedName !== DEFAULT_SKU_IDENTIFIERS.SIZE_NAME
}

/**
 * Only assembles the cell and checks nothing; mergePrefillMatrixSkuStates does the checking, and
 * it turns down the whole list for one incomplete cell.
 */
export function buildPrefillMatrixCell(
  colorName: string,
  sizeName: string,
  quantity: number,
  dealPrice?: number,
  extra: { readonly archiveRetailPrice?: number | undefined } = {},
): PrefillMatrixCell {
  const { archiveRetailPrice } = extra
  return { colorName, sizeName, quantity, dealPrice, archiveRetailPrice }
}

/**
 * One matrix of exactly the cells given; a cell named twice holds both quantities and the later prices.
 * Nothing comes back when there is no cell, or when one lacks a name, a whole quantity or a price that can be stored.
 */
export function mergePrefillMatrixSkuStates(
  cells: readonly PrefillMatrixCell[],
): MatrixSkuState | undefined {
  // All cells are checked before the first is merged, so a partly filled matrix is never returned.
  // The length test is needed because `every` is true for an empty list.
  if (cells.length === 0 || !cells.every(isCompleteCell)) return undefined
  const colors = new Map<string, SkuCatalogColor>()
  const sizes = new Map<string, SkuCatalogColor>()
  const allocations: Record<string, SkuAllocation> = {}
  for (const cell of cells) {
    const color = entryNamed(colors, cell.colorName)
    const size = entryNamed(sizes, cell.sizeName)
    const added = createSkuAllocation(color, size, cell.quantity)
    const existing = allocations[added.key]
    // Order matters: `added` carries this cell's quantity alone, so the sum has to come after it.
    // Prices are spread in only when defined, so a later cell without one keeps the earlier: 2
    // pieces at 10, then 3 with no price, give 5 pieces at 10.
    allocations[added.key] = {
      ...existing,
      ...added,
      quantity: (existing?.quantity ?? 0) + cell.quantity,
      ...(cell.dealPrice !== undefined && { entered: cell.dealPrice }),
      ...(cell.archiveRetailPrice !== undefined && { archiveRetailPrice: cell.archiveRetailPrice }),
    }
  }
  // The maps iterate in insertion order, so colours and sizes stand in the order in which the
  // cells first named them. Every size gets the same sortOrder, which leaves that order undecided
  // by the number.
  const catalog = {
    colors: [...colors.values()],
    sizes: [...sizes.values()].map((size) => ({ ...size, sortOrder: 0 })),
  }
  return createMatrixSkuState({ policy: 'required', catalog, allocations })
}

export function sumPrefillSkuEntryQuantities(
  entries: readonly { readonly quantity: number }[],
): number {
  return entries.reduce((total, entry) => total + entry.quantity, 0)
}

/**
 * Returns the trimmed name, or undefined for a missing, blank or default one, so callers can use
 * `??` and truth tests alike.
 */
function visibleColor({ colorName }: SkuHint): string | undefined {
  const name = colorName?.trim() ?? ''
  return hasVisiblePrefillColor(name) ? name : undefined
}

function visibleSize({ sizeName }: SkuHint): string | undefined {
  const name = sizeName?.trim() ?? ''
  return hasVisiblePrefillSize(name) ? name : undefined
}

/**
 * Names need only be non-blank here, so a default name is accepted. An undefined price passes,
 * while a given one must be writable.
 */
function isCompleteCell(cell: PrefillMatrixCell): boolean {
  return (
    cell.colorName.trim() !== '' &&
    cell.sizeName.trim() !== '' &&
    isValidSpecQuantity(cell.quantity) &&
    [cell.dealPrice, cell.archiveRetailPrice].every(
      (price) => price === undefined || isWritableUnitPrice(price),
    )
  )
}

/** Equal names share one entry, and with it their cells. */
function entryNamed(entries: Map<string, SkuCatalogColor>, name: string): SkuCatalogColor {
  const id = temporaryAttributeId(name)
  const entry = entries.get(id) ?? { id, name: name.trim() }
  entries.set(id, entry)
  return entry
}
