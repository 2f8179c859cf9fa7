/** "26005酒红M两件，鹅黄不要": what nobody has asked for yet is refused, and nothing is to be done about it. */

import { cellsOf } from '../cells'
import type { Group } from '../parts'
import { heldCells } from './held'

/** All groups where one takes back a part of another: "M到XL各五件，XL不要". */
export function withoutRefused(groups: readonly Group[]): readonly Group[] {
  const isRefusal = ({ deed, specs, count }: Group) =>
    deed === 'remove' && specs.length > 0 && !count
  const wanted = groups.filter((group) => !isRefusal(group))
  const cells = wanted.flatMap(({ specs }) =>
    cellsOf(specs).map(({ axis1Value = '', axis2Value = '' }) => ({
      axis1Value,
      axis2Value,
      quantity: 1,
    })),
  )
  const isOfWanted = ({ specs }: Group) => heldCells({ cells }, specs).length > 0
  const isClear = wanted.length > 0 && wanted.every(({ deed, count }) => deed === 'add' && count)
  return isClear && !groups.filter(isRefusal).some(isOfWanted) ? wanted : groups
}
