/** Which goods are meant where none are named: those that were counted last. */

import { isCounted, type Wish } from '../wishes'
import { type Cell, cellsOf, comesIn, findKnown, heldCells, specsOf } from './lines'
import type { Line, Screen } from './screen'

/** "26033黑色M三件", and then "L两件": of those, though others stand there in L. Several where it isn't clear. */
export function findLatest(wish: Wish, { lines, shop }: Screen): readonly Line[] {
  if (wish.kind !== 'goods' || wish.of || !isCounted(wish) || /back|out/.test(wish.deed ?? ''))
    return []
  // Who brings a dress back may take the next.
  const taken = lines.filter(({ collectionRef }) => collectionRef !== 'salesExchangeReturn')
  const latest = taken.find(({ isLatest }) => isLatest)
  const known = latest && findKnown(latest, shop)
  const cells = cellsOf(wish.groups.flatMap(({ specs }) => specs))
  // "L各两件" is of all.
  const isEach = wish.each ?? wish.groups.some(({ each }) => each)
  if (!latest || !known?.sizes?.[0] || !cells[0] || isEach || !comesIn(known, cells)) return []
  const colored = cells.filter(({ axis1Value }) => axis1Value)
  const holds = (some: readonly Cell[]) => (line: Line) =>
    some.some((cell) => heldCells(line, specsOf(cell))[0])
  const alike = taken.filter(holds(colored.map(({ axis1Value }) => ({ axis1Value }))))
  if (alike.includes(latest)) return [latest]
  // "白色M再来两件" is more of those that stand there.
  return wish.deed && alike.some(holds(colored)) ? [] : [...alike, latest]
}
