/** "扫错了，是26012白色S" and "换成26012白色S": as many of other goods, instead of the only ones that stand there. */

import { ASK_FOR_SPECS, cellsOf } from '../cells'
import { isExchange, isStocktake } from '../page'
import type { GoodsPart } from '../parts/parts'
import type { Context } from './context'
import { linesOf } from './lines'
import { findMeant } from './nameGoods'

/** The goods that come in. A text asks. */
export function replaceOnlyGoods(
  part: GoodsPart,
  { page, products, isAlone }: Context,
): GoodsPart | string | undefined {
  const { of, groups } = part
  const [group, more] = groups
  const [line, another] = linesOf(page)
  const isNumbered = of?.kind === 'product' && of.number !== undefined
  const isOther = isNumbered && isAlone && !isExchange(page) && !isStocktake(page)
  if (!isOther || !line || another || group?.deed !== 'set' || more) return undefined
  if (group.count || group.to || Object.keys(group.prices).length > 0) return undefined
  const [cell, other] = cellsOf(group.specs)
  const isOfOne = !other && cell?.axis1Value !== undefined && cell.axis2Value !== undefined
  if ((line.cells ?? []).length > 1) return ASK_FOR_SPECS
  // Of goods in several colours, nobody knows which it should have been.
  if (!isOfOne && findMeant(of, products)?.colors?.length) return ASK_FOR_SPECS
  const count = { quantity: line.quantity ?? 1, unit: '件' }
  return { ...part, groups: [{ ...group, deed: 'add', count }] }
}
