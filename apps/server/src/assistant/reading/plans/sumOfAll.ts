/** "还有L，一共三件": so many with those that stand there. */

import { askForSum, cellsOf } from '../cells'
import type { Group, Specs } from '../parts/parts'
import { countHeld } from './held'
import type { ProductLine } from './lines'

/** The groups with their own counts. A text asks. */
export function countBySum(
  groups: readonly Group[],
  line: ProductLine,
  said: string,
): readonly Group[] | string {
  // This goes first because there the whole is said ahead of its parts, while the code below looks
  // for a sum in the last group only.
  const parts = partAdded(groups)
  if (parts) return parts
  const sum = groups.at(-1)
  const named = groups.slice(0, -1)
  if (!sum?.isSum || !sum.count || sum.specs.length > 0 || named.length === 0) return groups
  const { quantity, unit } = sum.count
  const open = named.filter(({ count }) => !count)
  const counted = named.reduce((all, { count }) => all + (count?.quantity ?? 0), 0)
  const held = line.quantity ?? 0
  if (open.length === 0) {
    // Of two that stand there and one that is said, a sum of one or of three fits and the sum
    // group is dropped; four is asked about.
    return quantity === counted || quantity === held + counted ? named : askForSum(quantity)
  }
  // The sum can fill just one gap: two groups without a count, or one that spans several cells,
  // leave it open how to share it.
  const [group, another] = open
  if (!group || another || cellsOf(group.specs).length > 1) return askForSum(quantity)
  const isHeld = (countHeld(line, group.specs) ?? 0) > 0
  const isBeside = !isHeld && /[还再又也]/.test(said)
  // With two in M standing there, "还有L，一共三件" gives 3 - 0 - 2 = 1 more in L. If L stands there
  // already, the three are its new total.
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

/** "再加两件雾蓝的，一件M一件L": two in all, and not two beside these. */
function partAdded([whole, ...parts]: readonly Group[]): readonly Group[] | undefined {
  const [spec, another] = whole?.specs ?? []
  const isAdded = whole?.deed === 'more' || whole?.isAdded
  // The parts must name the axis that the whole leaves out: sizes beside a colour, or colours
  // beside a size.
  const isOfOther = ({ specs, count }: Group) =>
    count !== undefined &&
    specs.every(({ colors, sizes }) => (spec?.colors.length ? colors : sizes).length === 0)
  // A count holds for each cell of its group, so one piece in each of two sizes makes two.
  const sum = parts.reduce((all, { count, specs }) => {
    return all + (count?.quantity ?? 0) * cellsOf(specs).length
  }, 0)
  const isClear = spec && !another && spec.colors.length * spec.sizes.length === 0
  if (!isAdded || !isClear || sum !== whole.count?.quantity || !parts.every(isOfOther)) {
    return undefined
  }
  const complete = ({ first, colors, sizes }: Specs): Specs => ({
    first,
    colors: [...spec.colors, ...colors],
    sizes: [...spec.sizes, ...sizes],
  })
  // The whole itself is dropped, as its pieces would otherwise be added twice; its colour or size
  // passes on to each part.
  return parts.map((group) => ({ ...group, deed: 'more', specs: group.specs.map(complete) }))
}
