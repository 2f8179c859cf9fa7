/** "只要藏青": what else stands there of these goods goes. */

import { cellsOf } from '../cells'
import type { Group } from '../parts'
import type { Context } from './context'
import { heldCells, specsOf } from './held'
import { linesOf, type ProductLine } from './lines'

export function keepOnly(
  groups: readonly Group[],
  line: ProductLine,
  { page, said }: Pick<Context, 'page' | 'said'>,
): readonly Group[] {
  const kept = groups.at(-1)
  const [, another] = linesOf(page)
  if (!kept || kept.count || kept.to || another || Object.keys(kept.prices).length > 0)
    return groups
  const isSaid = kept.deed === 'only' || (kept.says === 'inAll' && /(?:^|，)就?只/.test(said))
  const cells = heldCells(line, kept.specs)
  const isOther = groups.slice(0, -1).some(({ deed }) => deed !== 'remove')
  if (!isSaid || isOther || cells.length === 0 || cellsOf(kept.specs).length === 0) return groups
  const gone = heldCells(line, []).filter((cell) => !cells.includes(cell))
  if (gone.length === 0) return [{ ...kept, deed: 'add', says: 'enough' }]
  return gone.map((cell) => ({ deed: 'remove', specs: [specsOf(cell)], prices: {} }))
}
