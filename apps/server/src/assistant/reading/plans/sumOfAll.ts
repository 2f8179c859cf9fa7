/** "还有L，一共三件": so many with those that stand there. */

import { askForSum, cellsOf } from '../cells'
import type { Group } from '../parts'
import { countHeld } from './held'
import type { ProductLine } from './lines'

/** The groups with their own counts. A text asks. */
export function countBySum(
  groups: readonly Group[],
  line: ProductLine,
  said: string,
): readonly Group[] | string {
  const sum = groups.at(-1)
  const named = groups.slice(0, -1)
  if (!sum?.isSum || !sum.count || sum.specs.length > 0 || named.length === 0) return groups
  const { quantity, unit } = sum.count
  const open = named.filter(({ count }) => !count)
  const counted = named.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
  const held = line.quantity ?? 0
  if (open.length === 0) {
    return quantity === counted || quantity === held + counted ? named : askForSum(quantity)
  }
  const [group, another] = open
  if (!group || another || cellsOf(group.specs).length > 1) return askForSum(quantity)
  const isHeld = (countHeld(line, group.specs) ?? 0) > 0
  const isBeside = !isHeld && /[还再又也]/.test(said)
  const own = isBeside ? quantity - counted - held : quantity
  if (own <= 0 || !(isHeld || isBeside)) return askForSum(quantity)
  const completed: Group = {
    ...group,
    says: isHeld ? 'inAll' : undefined,
    deed: isHeld ? group.deed : 'more',
    prices: { ...group.prices, ...sum.prices },
    count: { quantity: own, unit },
  }
  return named.map((each) => (each === group ? completed : each))
}
