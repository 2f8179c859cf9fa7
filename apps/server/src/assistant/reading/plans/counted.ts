/** What a stocktake has counted, and what was found beside it. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { type GoodsBefore, sharedSpecs } from '../before'
import { cellsOf } from '../cells'
import type { Page } from '../page'
import type { Group } from '../parts/parts'
import type { Context } from './context'
import { heldCells, specsOf } from './held'
import { isOfLine, linesOf, type ProductLine } from './lines'

/** "仓库还有五件", beside those that were counted: a stocktake wants to know how many there are in all. */
export function addToCounted(
  groups: readonly Group[],
  shown: ProductLine,
  context: Context,
): readonly Group[] {
  const { page, said } = context
  const line = readLine(shown, page)
  const [, another] = groups
  // "还有黑色M两件", where black ones in M were counted before
  const isStill = !another && /还有/.test(said) && isCounted(groups[0], shown, context)
  return groups.map((group) => {
    const { deed, isAdded, count, specs } = group
    // "多数了一件", and "少数了一件"
    const isLess = deed === 'less' && /多[扫录记算数点]|重|减|扣/.test(said)
    const isMore =
      isLess ||
      (isStill && deed === 'add') ||
      ((deed === 'more' || isAdded) && /[加再还又漏着没]|也有|少[扫录记算数点]/.test(said))
    if (!count || !isMore || !line) return group
    // "橱窗里还挂着两件L": of those that nobody has counted yet, more may be on the shelf.
    if (specs.length > 0 && !isCounted(group, shown, context)) return group
    const cells = line.cells?.map((cell) => ({ ...cell, quantity: cell.actualQuantity }))
    const [counted, other] = cells
      ? heldCells({ ...shown, cells }, specs)
      : [{ quantity: line.actualQuantity }]
    if (!counted || other) return group
    const quantity = counted.quantity + (isLess ? -count.quantity : count.quantity)
    if (quantity < 0) return group
    return { ...group, deed: 'add', isAdded: false, count: { ...count, quantity } }
  })
}

/** "26024改四条", and "衬衫裙L的是三条", where one of its colours and sizes was counted */
export function nameCounted(
  groups: readonly Group[],
  line: ProductLine,
  context: Context,
): readonly Group[] {
  const cells = countedCells(line, context).map((cell) => ({ ...cell, quantity: 1 }))
  const { colors } = sharedSpecs(cells)
  return groups.map((group) => {
    const [cell, another] = heldCells({ cells }, group.specs)
    const isRight = group.deed === 'set' || (group.says === 'inAll' && group.specs.length === 1)
    const isOne = cellsOf(group.specs).length < 2 && !group.isEach && !group.to
    if (isRight && isOne && group.count && cell && !another) {
      return { ...group, specs: [specsOf(cell)] }
    }
    // "针织的M五条", where blue ones were counted
    const specs = group.specs.map((spec) => (spec.colors.length > 0 ? spec : { ...spec, colors }))
    return group.count && !group.isEach && !group.to ? { ...group, specs } : group
  })
}

/** "粉的没了", where pink ones were counted in one size: the others stand there as the books have them. */
export function nameGone(counted: ProductLine, said: string): (group: Group) => Group {
  return (group) => {
    const isOfColor = group.specs.some(({ colors, sizes }) => colors.length > 0 && !sizes.length)
    const isGone = group.count?.quantity === 0 && isOfColor && !/[都全]|一[件条个双套]/.test(said)
    const cells = isGone ? heldCells(counted, group.specs) : []
    return cells.length > 0 ? { ...group, specs: cells.map(specsOf) } : group
  }
}

function isCounted(group: Group | undefined, line: ProductLine, context: Context): boolean {
  const counts = readLine(line, context.page)
  if (!group || !counts) return false
  if (counts.cells) {
    const cells = countedCells(line, context).map((cell) => ({ ...cell, quantity: 1 }))
    return heldCells({ cells }, group.specs).length > 0
  }
  return counts.actualQuantity !== counts.bookQuantity || isSpokenOf(line, context)
}

/** Who said 风衣 meant the only goods there. */
function isSpokenOf(line: ProductLine, { page, before }: Context): boolean {
  return before !== undefined && (linesOf(page).length === 1 || isOfLine(before, line))
}

export function readLine({ lineRef }: ProductLine, { context }: Page) {
  const counts = 'counts' in context ? context.counts : undefined
  return counts?.find((each) => each.lineRef === lineRef)
}

/** A stocktake tells the colours and sizes of its goods with what was counted. */
export function withCounts(line: ProductLine, page: Page): ProductLine {
  const cells = readLine(line, page)?.cells?.map((cell) => ({ ...cell, quantity: 1 }))
  return cells ? { ...line, cells } : line
}

export function withCounted(line: ProductLine, context: Context): ProductLine {
  const counted = countedCells(line, context)
  if (counted.length === 0) return withCounts(line, context.page)
  return { ...line, cells: counted.map((cell) => ({ ...cell, quantity: 1 })) }
}

/** Each colour and size that was told of these goods and still holds, the latest last */
export function toldCells(line: ProductLine, { before, page }: Pick<Context, 'before' | 'page'>) {
  const cells = readLine(line, page)?.cells ?? []
  return (before?.told ?? [])
    .filter((each) => isOfLine(each, line))
    .flatMap(({ cells: told = [] }) => told)
    .filter((told) =>
      cells.some((cell) => isToldCell(cell)(told) && cell.actualQuantity === told.quantity),
    )
}

/** Whether a colour and size that were told are these. */
export function isToldCell({ axis1Value: color, axis2Value: size }: CountedCell) {
  return (told: NonNullable<GoodsBefore['cells']>[number]): boolean =>
    isSameSpecValue(told.axis1Value ?? '', color, 'color') &&
    isSameSpecValue(told.axis2Value ?? '', size, 'size')
}

type CountedCell = NonNullable<NonNullable<ReturnType<typeof readLine>>['cells']>[number]

export function wasCounted({ isCounted, actualQuantity, bookQuantity }: CountedCell): boolean {
  return isCounted === true || actualQuantity !== bookQuantity
}

/** What was counted otherwise than it stands in the books was counted for sure, and so was what was spoken of last. */
export function countedCells(line: ProductLine, context: Context) {
  const spoken = isSpokenOf(line, context) ? (context.before?.cells ?? []) : []
  const cells = readLine(line, context.page)?.cells ?? []
  return cells.filter((cell) => wasCounted(cell) || spoken.some(isToldCell(cell)))
}
