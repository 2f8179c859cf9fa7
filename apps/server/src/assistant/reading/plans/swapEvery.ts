/** "三件全部换成L码": each of the pieces that stand there, whatever goods they are. */

import { cellsOf } from '../cells'
import { isExchange, isStocktake } from '../page'
import type { GoodsPart } from '../parts/parts'
import type { Answer } from './answer'
import type { Context } from './context'
import { countPieces } from './held'
import { planHeld } from './heldGoods'
import { linesOf } from './lines'

export function swapEvery(part: GoodsPart, context: Context): readonly Answer[] | undefined {
  const { page, said } = context
  const [counted, wanted, another] = part.groups
  const lines = linesOf(page)
  const isPriced = part.groups.some(({ prices }) => Object.keys(prices).length > 0)
  // One group counts and one says what is wanted. With a third, or with any price, this reading
  // doesn't apply.
  if (!counted || !wanted || another || isPriced) return undefined
  if (isExchange(page) || isStocktake(page)) return undefined
  // The number said must be that of all pieces on the page: three on two lines fit "三件", and a
  // fourth piece would rule it out.
  const isOfAll = counted.count?.quantity === countPieces(lines) && /[都全]/.test(said)
  const isSwapped = (wanted.deed === 'set' || wanted.deed === 'add') && !wanted.count
  if (!isOfAll || !isSwapped || cellsOf(wanted.specs).length !== 1) return undefined
  // The counting group is dropped and 'add' becomes 'set', so the pieces change on their own line
  // and no new ones come in.
  const swapped = { ...part, groups: [{ ...wanted, deed: 'set', isEach: true } as const] }
  return lines.flatMap((line) =>
    planHeld(swapped, { target: { lineRef: line.lineRef }, line }, context),
  )
}
