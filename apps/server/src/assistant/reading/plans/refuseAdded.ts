/** What a bare "不要了" and "这件不要了" refuse, where several pieces stand there. */

import type { GoodsBefore } from '../before'
import { isExchange, isReturn, isStocktake } from '../page'
import type { GoodsPart, Group } from '../parts/parts'
import type { Context } from './context'
import { specsOf } from './held'
import { isOfLine, linesOf } from './lines'

/** "再来一件", then "不要了": only what came with it goes. A text asks. */
export function refuseAdded(
  part: GoodsPart,
  { page, before, said }: Pick<Context, 'page' | 'before' | 'said'>,
): GoodsPart | string {
  // With goods spoken of before, only their lines are looked at; without them, the whole page.
  const [line, another] = linesOf(page).filter((each) => !before || isOfLine(before, each))
  const { quantity: held = 0 } = line ?? {}
  const isBare = part.groups.length === 1 && !part.of && part.groups.every(isWholeRefused)
  // Hands the part back unchanged unless exactly one line with at least two pieces is meant.
  if (!isBare || !line || another || held < 2 || isExchange(page) || isStocktake(page)) return part
  const cells: NonNullable<GoodsBefore['cells']> = before?.cells?.length
    ? before.cells
    : [{ quantity: before?.quantity }]
  const added = cells.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
  // Of three pieces, one of them just added, only that one goes. If all that stand there were just
  // added, the part is left as it is.
  if (!before?.hasOthers && added > 0 && added < held) {
    const groups = cells.map(({ quantity = 0, axis1Value = '', axis2Value = '' }): Group => {
      // Without colour and size the group names no cell, and the count is taken off the goods as a
      // whole.
      const specs = axis1Value || axis2Value ? [specsOf({ axis1Value, axis2Value })] : []
      return { deed: 'less', specs, prices: {}, count: { quantity, unit: '件' } }
    })
    return { ...part, groups }
  }
  // "这件没毛病，留下" speaks of one, too.
  const isOfOne = /[这那一][件条双套]/.test(said) || (isReturn(page) && said.includes('留'))
  // "这件不要了" with three there asks "去掉一件，还是3件都去掉？"; with "都" or "全" in it nothing is asked.
  return isOfOne && !/[都全]/.test(said) ? `去掉一件，还是${held}件都去掉？` : part
}

/**
 * A count or a colour makes it a partial refusal, which isn't meant here.
 */
function isWholeRefused({ deed, specs, count }: Group): boolean {
  return deed === 'remove' && specs.length === 0 && !count
}
