/** "黑色T恤两件", then "一件L一件XL": pieces that had no size yet get one, and don't become more. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '@corvane/shared/catalog'
import type { GoodsBefore } from '../before'
import { askForSum, cellsOf } from '../cells'
import type { Group } from '../parts'
import { countHeld, heldCells } from './held'
import type { ProductLine } from './lines'

/** The groups as they are where the pieces on the line have their sizes. A text asks. */
export function sizeLater(
  groups: readonly Group[],
  { cells = [] }: ProductLine,
): readonly Group[] | string {
  const [open, another] = cells
  // "一条27一条28", of two in size 27
  const isOwn = ({ specs }: Group) => heldCells({ cells }, specs).length > 0
  const isTold =
    open && !another && groups.length > 1 && groups.every(isSized) && groups.some(isOwn)
  const said = groups.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
  const isBare = groups.every(({ deed, says, isEach }) => deed === 'add' && !says && !isEach)
  if (isTold && isBare && said === open.quantity) {
    return groups.map((group) => ({ ...group, deed: 'set' }))
  }
  const isOpen = open?.axis2Value === SKIP_SKU_ATTRIBUTE_NAMES.SIZE && !another
  if (!isOpen || groups.length === 0 || !groups.every(isSized)) return groups
  const named = groups.map(({ specs }) => cellsOf(specs))
  const isOfOthers = named.flat().some(({ axis1Value = open.axis1Value }) => {
    return axis1Value !== open.axis1Value
  })
  if (isOfOthers) return groups
  const [only, other] = named.flat()
  const counts = groups.map(({ count }) => count?.quantity ?? (only && !other ? open.quantity : 0))
  const sum = counts.reduce((all, count, index) => all + count * (named[index]?.length ?? 0), 0)
  if (sum !== open.quantity) return askForSum(open.quantity)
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
  if (!added || added.sizes.some((size) => said.includes(size.toUpperCase()))) return groups
  const sum = groups.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
  const isTold = groups.length > 1 && sum === before.quantity && groups.every(isSized)
  const held = countHeld(line, [added]) ?? 0
  // A line that holds no more than these was counted without its size, too.
  if (!isTold || held <= sum || groups.some(({ deed }) => deed !== 'add')) return groups
  const [own] = heldCells(line, [added])
  const isOwn = ({ specs }: Group) => heldCells(line, specs).some((cell) => cell === own)
  const setTo = (group: Group, quantity: number): Group => {
    return { ...group, deed: 'set', count: { unit: '件', quantity } }
  }
  const told = groups.map((group) => {
    const all = (countHeld(line, group.specs) ?? 0) + (group.count?.quantity ?? 0)
    return setTo(group, isOwn(group) ? all - sum : all)
  })
  const rest = setTo({ deed: 'set', specs: [added], prices: {} }, held - sum)
  return groups.some(isOwn) ? told : [rest, ...told]
}
