/** The cells of a matrix grouped by colour, sizes in the order in which a shop reads them. */

import type { SkuAllocation, SkuState } from './skuState'

export interface SkuBreakdownSize {
  readonly sizeId: string
  readonly sizeName: string
  readonly quantity: number
  readonly inventory: number
}

export interface SkuBreakdownRow {
  readonly colorId: string
  readonly colorName: string
  readonly colorTotalQty: number
  readonly sizes: readonly SkuBreakdownSize[]
}

export type SkuBreakdown = readonly SkuBreakdownRow[]

/** The cells that exist, colours in the order in which their first cells were made. */
export function buildVisibleSkuBreakdown(state: SkuState): SkuBreakdown {
  // With no colours or sizes to start from, rows and sizes come from the cells alone; a cell of
  // quantity 0 still shows.
  return state.mode === 'matrix' ? breakdownOf(Object.values(state.allocations), [], []) : []
}

/** Every colour × size of the catalogue, and after it the cells that have left the catalogue. */
export function buildEditableSkuBreakdown(state: SkuState): SkuBreakdown {
  if (state.mode !== 'matrix') return []
  const { colors, sizes } = state.catalog
  const emptySizes = sizes.map(({ id, name }) => ({
    sizeId: id,
    sizeName: name,
    quantity: 0,
    inventory: 0,
  }))
  return breakdownOf(Object.values(state.allocations), colors, emptySizes)
}

export function calculateAllocatedQuantity(breakdown: SkuBreakdown | null | undefined): number {
  return (breakdown ?? []).reduce((total, row) => total + row.colorTotalQty, 0)
}

/**
 * A missing breakdown adds up to 0, so it is valid for quantity 0 and for no other.
 */
export function isBreakdownValid(
  quantity: number,
  breakdown: SkuBreakdown | null | undefined,
): boolean {
  return calculateAllocatedQuantity(breakdown) === quantity
}

export function compareSizeNamesForDisplay(a: string, b: string): number {
  return compareSizeRanks(rankSize(a), rankSize(b))
}

/**
 * Each name is ranked once, before sorting, instead of at every comparison. The mapping also makes
 * a new array, so the caller's entries stay in their order.
 */
export function sortSizeQuantitiesForDisplay<Entry extends { readonly sizeName: string }>(
  entries: readonly Entry[],
): Entry[] {
  return entries
    .map((entry) => ({ entry, rank: rankSize(entry.sizeName) }))
    .sort((a, b) => compareSizeRanks(a.rank, b.rank))
    .map(({ entry }) => entry)
}

function breakdownOf(
  cells: readonly SkuAllocation[],
  colors: readonly { readonly id: string; readonly name: string }[],
  emptySizes: readonly SkuBreakdownSize[],
): SkuBreakdown {
  // Each row needs a Map of its own, or the cells of one colour would appear under the others. The
  // size records inside may be shared, as they are replaced and not changed.
  const openRow = (colorName: string) => ({
    colorName,
    sizes: new Map(emptySizes.map((size) => [size.sizeId, size])),
  })
  // Catalogue colours come first and keep the catalogue's name; a cell's own colorName is used
  // only when it opens a new row.
  const rows = new Map(colors.map(({ id, name }) => [id, openRow(name)]))
  for (const { colorId, colorName, sizeId, sizeName, quantity, inventory } of cells) {
    const row = rows.get(colorId) ?? openRow(colorName)
    // Replaces the zero placeholder with the same sizeId, or adds a size that only this colour
    // has.
    row.sizes.set(sizeId, { sizeId, sizeName, quantity, inventory })
    rows.set(colorId, row)
  }
  return [...rows].map(([colorId, { colorName, sizes }]) => ({
    colorId,
    colorName,
    colorTotalQty: [...sizes.values()].reduce((total, size) => total + size.quantity, 0),
    sizes: sortSizeQuantitiesForDisplay([...sizes.values()]),
  }))
}

/**
 * The position is the rank, so the order of this list matters: S is 3 and XL is 6. Sizes written
 * like 2XL are not in it and rank by their number.
 */
const LETTER_SIZES = ['XXXS', 'XXS', 'XS', 'S', 'M', 'L', 'XL', 'XXL', 'XXXL', 'XXXXL']
const ONE_SIZE_NAMES = ['均码', '均', 'ONESIZE', 'FREE', 'FREESIZE']

/** Letters, then numbers, then names with a number in them (2XL, 160/84A), one-size, the rest. */
const SIZE_CATEGORIES = { letter: 0, number: 1, mixed: 2, oneSize: 3, other: 4 } as const

interface SizeRank {
  readonly category: number
  readonly rank: number
  readonly name: string
}

/**
 * Turns a name into three sort keys, compared in turn. "160/84A" is no letter size and its first
 * number is 160, so it becomes mixed with rank 160; "36.5" is all number and gets rank 36.5.
 */
function rankSize(sizeName: string): SizeRank {
  const name = sizeName.trim().toUpperCase().replace(/\s+/g, ' ')
  const compact = name.replaceAll(' ', '')
  // Tested on the name without spaces, so "free size" and "FREESIZE" both match.
  if (ONE_SIZE_NAMES.includes(compact)) return { category: SIZE_CATEGORIES.oneSize, rank: 0, name }
  const letter = LETTER_SIZES.indexOf(compact)
  if (letter >= 0) return { category: SIZE_CATEGORIES.letter, rank: letter, name }
  const [number] = /\d+(?:\.\d+)?/.exec(compact) ?? []
  if (number === undefined) return { category: SIZE_CATEGORIES.other, rank: 0, name }
  // Only a name that is nothing but its number counts as a number; any further character makes it
  // mixed.
  const category = number === compact ? SIZE_CATEGORIES.number : SIZE_CATEGORIES.mixed
  return { category, rank: Number(number), name }
}

const chineseOrder = new Intl.Collator('zh-Hans-CN')

/**
 * Each key decides only when the ones before it are equal: S against 38 is settled by category, 36
 * against 36.5 by rank, and two unranked names by Chinese collation.
 */
function compareSizeRanks(a: SizeRank, b: SizeRank): number {
  return a.category - b.category || a.rank - b.rank || chineseOrder.compare(a.name, b.name)
}
