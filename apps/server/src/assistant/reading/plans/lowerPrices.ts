/** "2001两件八折": the price that is lowered comes with the goods. */

import type { Page } from '../page'
import type { GoodsPart } from '../parts/parts'
import type { Answer } from './answer'
import { changeGoods, type Target } from './change'

export function lowerPrices(
  { kind, clauses, groups }: GoodsPart,
  added: readonly Answer[],
  target: Target,
  page: Page,
): readonly Answer[] {
  const changed = groups.filter(({ prices: { price } }) => price && price.kind !== 'set')
  // "一件26012白色S打九折": one piece, which gets cheaper once.
  const named = changed.filter(({ isAhead }) => !isAhead)
  const lowered = named.length > 0 ? named : changed
  if (lowered.length === 0 || added.some((answer) => 'question' in answer)) return added
  const changes = lowered.map(({ prices, specs, deed }) => ({ deed, specs, prices }))
  return [...added, ...changeGoods({ kind, clauses, groups: changes }, target, page)]
}
