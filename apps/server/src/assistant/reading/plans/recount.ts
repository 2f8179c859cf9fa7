/**
 * "看错了，是L", of what a stocktake has counted: so many are there of the other, and nobody counted the first. Of "七件里
 * 有三件是雾蓝" the other four stay.
 */

import { cellsOf } from '../cells'
import type { Page } from '../page'
import type { GoodsPart, Group, Specs } from '../parts/parts'
import type { Context } from './context'
import { countedCells, isToldCell } from './counted'
import { heldCells, specsOf } from './held'
import { findProduct, linesOf, readLabel } from './lines'

export function moveCount(
  { of, groups, ...part }: GoodsPart,
  page: Page,
  context: Context,
): readonly GoodsPart[] | undefined {
  const [group, another] = joinSwap(groups)
  const wanted = group && !another ? readOther(group) : undefined
  if (!group || !wanted || of?.kind === 'place' || of?.kind === 'all') return undefined
  const lines = of ? findProduct(of, page) : linesOf(page)
  const counted = lines.flatMap((line) => {
    return countedCells(line, { ...context, page }).map((cell) => ({ line, cell }))
  })
  const isOf = (cell: (typeof counted)[number]['cell'], specs: readonly Specs[]) =>
    specs.length === 0 || heldCells({ cells: [{ ...cell, quantity: 1 }] }, specs).length > 0
  // "错了，是鹅黄" is said of what was told last.
  const last = counted.filter(({ cell }) => context.before?.cells?.some(isToldCell(cell)))
  const isNamed = group.to !== undefined && group.specs.length > 0
  // Of "都是鹅黄的" nobody knows whether it means these or all of them.
  const isOpen = last.length > 0 && last.length < counted.length && /[都全]/.test(context.said)
  if (isOpen && !isNamed) return undefined
  const found = (isNamed || last.length === 0 ? counted : last).filter(({ cell }) =>
    isOf(cell, isNamed ? group.specs : []),
  )
  const [{ line } = { line: undefined }] = found
  const isOne = found.length === 1
  // "错了，是鹅黄", of red ones in two sizes
  const axis = wanted.colors.length > 0 ? 'axis1Value' : 'axis2Value'
  const isOfKind =
    !group.count &&
    cellsOf([wanted]).every((cell) => !cell.axis1Value || !cell.axis2Value) &&
    found.every((each) => each.line === line && each.cell[axis] === found[0]?.cell[axis])
  if (!line || !(isOne || isOfKind)) return undefined
  const named = { ...part, of: { kind: 'product', ...readLabel(line) } as const }
  const countAs = (quantity: number, spec: Specs): GoodsPart => ({
    ...named,
    groups: [{ deed: 'add', specs: [spec], prices: {}, count: { quantity, unit: '件' } }],
  })
  const moves = found.map(({ cell }) => {
    const to = specsOf({
      axis1Value: wanted.colors[0] ?? cell.axis1Value,
      axis2Value: wanted.sizes[0] ?? cell.axis2Value,
    })
    const there = counted.find((each) => each.line === line && isOf(each.cell, [to]))
    const pieces = cell.actualQuantity
    return { cell, to, there, pieces, moved: group.count?.quantity ?? pieces }
  })
  // "M换成L" may mean those that stand there in L already; "M那件也是L" is one more of these.
  const isUnclear = moves.some(({ cell, there, moved, pieces }) => {
    return moved > pieces || (there && (there.cell === cell || !context.said.includes('是')))
  })
  if (isUnclear) return undefined
  return moves.flatMap(({ cell, to, there, pieces, moved }) => [
    moved === pieces
      ? { ...named, groups: [{ deed: 'restore', specs: [specsOf(cell)], prices: {} }] }
      : countAs(pieces - moved, specsOf(cell)),
    countAs(moved + (there?.cell.actualQuantity ?? 0), to),
  ])
}

/** "三件是雾蓝", and "灰的里面有两件其实是白的": the count stands ahead of what they are. */
function joinSwap(groups: readonly Group[]): readonly Group[] {
  const [counted, other, another] = groups
  const isOther = other?.deed === 'set' && !other.count && !other.to && !another
  const { colors = [], sizes = [] } = counted?.to ?? {}
  const isUntold = counted?.to ? colors.length + sizes.length === 0 : counted?.deed === 'add'
  const isOpen = counted?.count && !counted.isAdded && isUntold
  return isOther && isOpen
    ? [{ ...other, count: counted.count, to: other.specs[0], specs: counted.specs }]
    : groups
}

/** The one colour or size that holds instead */
function readOther({ to, deed, says, specs, count, prices }: Group): Specs | undefined {
  const [only, another] = specs
  const isCorrected = deed === 'set' && says === 'inAll' && !another
  const wanted = to ?? (isCorrected ? only : undefined)
  const isPlain = (!count || to) && Object.keys(prices).length === 0
  const isOne = wanted && wanted.colors.length < 2 && wanted.sizes.length < 2
  return isPlain && isOne ? wanted : undefined
}
