/** "只要藏青": what else stands there of these goods goes. */

import { cellsOf } from '../cells'
import type { Group } from '../parts/parts'
import type { Context } from './context'
import { heldCells, specsOf } from './held'
import { linesOf, type ProductLine } from './lines'
import { swapCells } from './swapCells'

/**
 * The last group says what stays, and each other cell that stands there becomes a removal of its
 * own. A sentence that doesn't clearly mean this gets its groups back as they were.
 */
export function keepOnly(
  groups: readonly Group[],
  line: ProductLine,
  { page, said }: Pick<Context, 'page' | 'said'>,
): readonly Group[] {
  const fewer = /[行够好可以]了?，/.test(said) ? swapFewer(groups, line) : undefined
  if (fewer) return fewer
  const kept = groups.at(-1)
  const [, another] = linesOf(page)
  // "只有白色打九折" says nothing of the others; "只要白色的，打九折" does.
  const isPriced = Object.keys(kept?.prices ?? {}).length > 0
  if (!kept || kept.count || kept.to || another || (isPriced && kept.deed !== 'only')) return groups
  const isSaid = kept.deed === 'only' || (kept.says === 'inAll' && /(?:^|，)就?只/.test(said))
  const cells = heldCells(line, kept.specs)
  const isOther = groups.slice(0, -1).some(({ deed }) => deed !== 'remove')
  if (!isSaid || isOther || cells.length === 0 || cellsOf(kept.specs).length === 0) return groups
  // Cells are compared by identity here, so both calls of heldCells have to hand out the same
  // objects; with copies, the kept ones would go too.
  const gone = heldCells(line, []).filter((cell) => !cells.includes(cell))
  if (gone.length === 0) return isPriced ? groups : [{ ...kept, deed: 'add', says: 'enough' }]
  const removed = gone.map((cell): Group => {
    return { deed: 'remove', specs: [specsOf(cell)], prices: {} }
  })
  // With white and black there, "只要白色的，打九折" gives the price for white first, then the removal of
  // black; without a price the removals are enough.
  return isPriced ? [{ ...kept, deed: 'add' }, ...removed] : removed
}

/** "一件就行，换成灰色", of two: one is left, and it is grey. */
function swapFewer(
  [counted, wanted, another]: readonly Group[],
  line: ProductLine,
): readonly Group[] | undefined {
  const [cell, other] = heldCells(line, [])
  const isFewer = counted?.says === 'inAll' && counted.count && counted.specs.length === 0
  if (!isFewer || wanted?.deed !== 'set' || wanted.count || !cell || other || another)
    return undefined
  // Of two black ones, both are moved, then the count of what is taken becomes the one that was
  // said: two go, one grey comes.
  const [gone, taken] = swapCells(wanted, { line, last: specsOf(cell), moved: cell.quantity })
  return gone && taken && [gone, { ...taken, count: counted.count }]
}
