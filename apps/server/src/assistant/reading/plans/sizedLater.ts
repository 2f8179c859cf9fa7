/** "黑色T恤两件", then "一件L一件XL": pieces that had no size yet get one, and don't become more. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '@corvane/shared/catalog'
import type { GoodsBefore } from '../before'
import { askForSum, cellsOf } from '../cells'
import type { Group } from '../parts/parts'
import { countHeld, heldCells, specsOf } from './held'
import type { ProductLine } from './lines'

/** The groups as they are where the pieces on the line have their sizes. A text asks. */
export function sizeLater(
  groups: readonly Group[],
  { cells = [] }: ProductLine,
): readonly Group[] | string {
  // Open means that the line holds one cell only, and that cell has the placeholder for a skipped
  // size. Any other line gets its groups back untouched.
  const [open, another] = cells
  const isOpen = open?.axis2Value === SKIP_SKU_ATTRIBUTE_NAMES.SIZE && !another
  // The length is checked because `every` passes on an empty list, which would then end in a
  // question about the sum.
  if (!isOpen || groups.length === 0 || !groups.every(isSized)) return groups
  const named = groups.map(({ specs }) => cellsOf(specs))
  // A size said without a color counts as the open cell's color; naming another color leaves the
  // groups as they were.
  const isOfOthers = named.flat().some(({ axis1Value = open.axis1Value }) => {
    return axis1Value !== open.axis1Value
  })
  if (isOfOthers) return groups
  const [only, other] = named.flat()
  // A group without a number counts 0, except where a single cell is named in all: a bare "L" on
  // two open pieces takes both.
  const counts = groups.map(({ count }) => count?.quantity ?? (only && !other ? open.quantity : 0))
  // The count holds for each cell of its group, so one piece in each of two sizes makes 1 × 2 = 2.
  // The sum has to meet the open quantity exactly, or the question goes back instead of groups.
  const sum = counts.reduce((all, count, index) => all + count * (named[index]?.length ?? 0), 0)
  if (sum !== open.quantity) return askForSum(open.quantity)
  // The spread order matters: '件' stands in only where the group has no unit, while the quantity
  // worked out above replaces whatever the group had.
  return groups.map((group, index) => ({
    ...group,
    deed: index === 0 ? 'only' : 'set',
    count: { unit: '件', ...group.count, quantity: counts[index] ?? 0 },
  }))
}

/** "再来一件L" is one more. */
function isSized({ deed, specs, to, isAdded }: Group): boolean {
  const isMore = deed === 'more' || isAdded || to !== undefined
  return !isMore && specs.length > 0 && specs.every(({ sizes }) => sizes.length > 0)
}

/** "再补三件", then "一件S，两件L": it tells which three, and wants no more. */
export function sizeAdded(
  groups: readonly Group[],
  line: ProductLine,
  before: GoodsBefore | undefined,
): readonly Group[] {
  const added = before?.specs[0]
  const said = before?.said?.toUpperCase() ?? ''
  // Where the earlier words already named one of the sizes, there is nothing left to tell. Both
  // sides are put in upper case, so "l" matches "L".
  if (!added || added.sizes.some((size) => said.includes(size.toUpperCase()))) return groups
  const sum = groups.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
  const isTold = groups.length > 1 && sum === before.quantity && groups.every(isSized)
  const held = countHeld(line, [added]) ?? 0
  // A line that holds no more than these was counted without its size, too.
  if (!isTold || held <= sum || groups.some(({ deed }) => deed !== 'add')) return groups
  // The cell the added pieces went into. It is compared by identity, so a group is "own" only if
  // its specs lead to that same cell object.
  const [own] = heldCells(line, [added])
  const isOwn = ({ specs }: Group) => heldCells(line, specs).some((cell) => cell === own)
  const setTo = (group: Group, quantity: number): Group => {
    return { ...group, deed: 'set', count: { unit: '件', quantity } }
  }
  // Say the cell holds 5, 3 of them just added, and the words are "一件S，两件L". If S is that cell, it
  // becomes 5 + 1 - 3 = 3 and L, with none so far, 2. If neither is, S becomes 1, L 2, and the
  // rest below keeps 5 - 3 = 2. Both ways the line still has 5.
  const told = groups.map((group) => {
    const all = (countHeld(line, group.specs) ?? 0) + (group.count?.quantity ?? 0)
    return setTo(group, isOwn(group) ? all - sum : all)
  })
  const rest = setTo({ deed: 'set', specs: [added], prices: {} }, held - sum)
  return groups.some(isOwn) ? told : [rest, ...told]
}

/** "一条27一条28" and "卡其三件杏色两件", of as many that stand there in one of them: so they are, and no others come in. */
export function tellPieces(said: readonly Group[], line: ProductLine): readonly Group[] {
  const parted = said.flatMap(partEach)
  // withoutSum hands back the very same array when it drops nothing; the comparison of `groups`
  // with `parted` below relies on that.
  const groups = withoutSum(parted)
  const [cell, another] = heldCells(line, [])
  const isBare = ({ deed, says, isEach, isAdded, specs, count }: Group) => {
    const isMore = deed !== 'add' || isEach || isAdded
    return !isMore && says !== 'enough' && specs.length > 0 && count !== undefined
  }
  const isTold = groups.length > 1 && groups.every(isBare)
  const own = groups.find(({ specs }) => heldCells(line, specs).length > 0)
  if (!isTold || !own || !cell || another) return said
  // Either a spoken sum was dropped, or the parts add up to what the one cell holds: "一条27一条28" on
  // a cell of 2 is 1 + 1. In the repeated case the sum is 4, but the 28 said equals the 2 that
  // stand there.
  const isWhole = groups !== parted || sumOf(groups) === cell.quantity
  // "28的两条，29的两条", where two stand in 28
  const isRepeated = own.count?.quantity === cell.quantity
  return isWhole || isRepeated
    ? groups.map((group) => ({ ...group, deed: 'set', says: 'alike' }))
    : said
}

/** "27、28各一条" */
function partEach(group: Group): readonly Group[] {
  const cells = cellsOf(group.specs)
  if (!group.isEach || !group.count || cells.length < 2) return [group]
  // isEach has to go, since isBare in tellPieces turns down a group that still has it. "27、28各一条"
  // becomes two groups of one.
  const { isEach: _isEach, ...one } = group
  return cells.map((cell) => ({ ...one, specs: [specsOf(cell)] }))
}

/** "黑的两条，一条28一条30", and "一共四件，两件黑两件灰" */
function withoutSum(groups: readonly Group[]): readonly Group[] {
  const [whole, ...parts] = groups
  const [spec, another] = whole?.specs ?? []
  const isMore = whole?.deed !== 'add' || whole.isAdded || whole.isEach
  // The whole may name nothing, or one spec without a size; if it names one, the parts may give
  // sizes only. "黑的两条" passes with 28 and 30 after it, 2 = 1 + 1.
  const isOpen = !another && !spec?.sizes.length && (!spec || parts.every(isOfSize))
  const isSum = whole?.count?.quantity === sumOf(parts) && parts.length > 1
  if (isMore || !isOpen || !isSum) return groups
  const colors = spec?.colors
  // The parts take over the color of the dropped whole, so 28 and 30 both become black. With no
  // spec on the whole, as in "一共四件", they keep their own.
  return parts.map((group) => {
    return { ...group, specs: group.specs.map((each) => ({ ...each, ...(colors && { colors }) })) }
  })
}

function sumOf(groups: readonly Group[]): number {
  return groups.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
}

function isOfSize({ specs }: Group): boolean {
  return specs.length > 0 && specs.every(({ colors, sizes }) => !colors.length && sizes.length > 0)
}
