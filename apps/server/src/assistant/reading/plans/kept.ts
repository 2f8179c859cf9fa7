/** "对", "就这些" and "她同意了": nothing changes, and the user hears of it. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { isStocktake, type Page, showList } from '../page'
import type { GoodsPart, Specs } from '../parts/parts'
import { type Answer, invokeOnList } from './answer'
import type { Context } from './context'
import { planHeld } from './heldGoods'
import { isOfLine } from './lines'

/** Says again how many there are of the goods that were spoken of last. */
export function keepAsItIs(page: Page, context: Omit<Context, 'page'>): readonly Answer[] {
  const { before } = context
  const lines = page.context.productLines ?? []
  const line = lines.find((each) => before && isOfLine(before, each)) ?? lines.at(-1)
  if (!line) return []
  if (isStocktake(page)) {
    const { lineRef } = line
    return [invokeOnList(page, 'addExistingProduct', { lineRef })]
  }
  const part: GoodsPart = {
    kind: 'goods',
    clauses: new Set(),
    groups: [{ deed: 'add', says: 'enough', specs: [], prices: {} }],
  }
  const shown = showList(page, line.collectionRef)
  return planHeld(part, { target: { lineRef: line.lineRef }, line }, { ...context, page: shown })
}

/** "码也是S", of the one that came in last and is S */
export function isSaidOfLast({ groups }: GoodsPart, { before, said }: Context): boolean {
  const [last, another] = before?.specs ?? []
  const [group, other] = groups
  if (!last || another || !group || other || group.specs.length === 0) return false
  const { count, prices, says, specs } = group
  const isBare = !count && says === 'alike' && Object.keys(prices).length === 0
  return isBare && /也是/.test(said) && specs.every((spec) => isWithin(spec, last))
}

function isWithin(said: Specs, { colors, sizes }: Specs): boolean {
  return (
    said.colors.every((color) => colors.some((own) => isSameSpecValue(color, own, 'color'))) &&
    said.sizes.every((size) => sizes.some((own) => isSameSpecValue(size, own, 'size')))
  )
}
