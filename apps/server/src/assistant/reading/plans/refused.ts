/** "26005酒红M两件，鹅黄不要": what nobody has asked for yet is refused, and nothing is to be done about it. */

import { cellsOf } from '../cells'
import { hasEvery } from '../parts/every'
import type { GoodsPart, Group } from '../parts/parts'
import type { Context } from './context'
import { heldCells } from './held'
import { linesOf } from './lines'
import { findMeant } from './nameGoods'
import { nameOwnSpecs } from './ownSpecs'

/** All groups where one takes back a part of another: "M到XL各五件，XL不要". */
export function withoutRefused(
  part: GoodsPart,
  { page, products }: Pick<Context, 'page' | 'products'>,
): readonly Group[] {
  const { groups } = part
  const wanted = groups.filter((group) => !isRefusal(group))
  const isClear = wanted.length > 0 && wanted.every(({ deed, count }) => deed === 'add' && count)
  if (!isClear || wanted.length === groups.length) return groups
  // "每个码一条，XL不要": which are left is known with the goods.
  if (wanted.some(hasEvery)) {
    const named = nameOwnSpecs(part, { page, goods: findMeant(part.of, products) }).groups
    return named.some(hasEvery) ? groups : named.filter((group) => !isRefusal(group))
  }
  const cells = wanted.flatMap(({ specs }) =>
    cellsOf(specs).map(({ axis1Value = '', axis2Value = '' }) => ({
      axis1Value,
      axis2Value,
      quantity: 1,
    })),
  )
  const isOfWanted = ({ specs }: Group) => heldCells({ cells }, specs).length > 0
  return linesOf(page).length > 0 || groups.filter(isRefusal).some(isOfWanted) ? groups : wanted
}

function isRefusal({ deed, specs, count }: Group): boolean {
  return deed === 'remove' && specs.length > 0 && !count
}
