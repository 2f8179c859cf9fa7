/**
 * "看错了，是L", of what a stocktake has counted: so many are there of the other, and nobody counted the first. Of "七件里
 * 有三件是雾蓝" the other four stay.
 */

import type { Page } from '../page'
import type { GoodsPart, Group, Specs } from '../parts'
import type { Context } from './context'
import { countedCells } from './counted'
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
  const [found, other] = counted.filter(({ cell }) => isOf(cell, group.to ? group.specs : []))
  if (!found || other) return undefined
  const { line, cell } = found
  const specs = specsOf({
    axis1Value: wanted.colors[0] ?? cell.axis1Value,
    axis2Value: wanted.sizes[0] ?? cell.axis2Value,
  })
  if (counted.some((each) => each.line === line && isOf(each.cell, [specs]))) return undefined
  const pieces = cell.actualQuantity
  const moved = group.count?.quantity ?? pieces
  if (moved > pieces) return undefined
  const named = { ...part, of: { kind: 'product', ...readLabel(line) } as const }
  const countAs = (quantity: number, spec: Specs): GoodsPart => ({
    ...named,
    groups: [{ deed: 'add', specs: [spec], prices: {}, count: { quantity, unit: '件' } }],
  })
  return [
    moved === pieces
      ? { ...named, groups: [{ deed: 'restore', specs: [specsOf(cell)], prices: {} }] }
      : countAs(pieces - moved, specsOf(cell)),
    countAs(moved, specs),
  ]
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
