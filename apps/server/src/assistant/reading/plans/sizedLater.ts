/** "黑色T恤两件", then "一件L一件XL": pieces that had no size yet get one, and don't become more. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '@corvane/shared/catalog'
import { askForSum, cellsOf } from '../cells'
import type { Group } from '../parts'
import type { ProductLine } from './lines'

/** The groups as they are where the pieces on the line have their sizes. A text asks. */
export function sizeLater(
  groups: readonly Group[],
  { cells = [] }: ProductLine,
): readonly Group[] | string {
  const [open, another] = cells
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
