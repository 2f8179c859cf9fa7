/** Which of the goods in a sentence a price is meant for, and what it does to one that they have already. */

import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { sharePrices } from '../cells'
import { isForm } from '../page'
import { linesOf } from '../plans/lines'
import type { PriceRole, SpokenWord } from '../words/vocabulary'
import type { GoodsPart, Group, PriceChange } from './parts'
import { goodsNow, leaveOver, openGoods, type State, take } from './state'
import { addGroup } from './takeGoods'

export function setPrice(
  state: State,
  role: PriceRole,
  change: PriceChange,
  ...words: readonly SpokenWord[]
): void {
  const isOfAll = take(state, 'all') !== undefined
  const isOwnClause = !state.goods?.clauses.has(state.clause)
  const open = state.parts.flatMap((part) => {
    if (part.kind !== 'goods' || part.list !== state.list || !part.groups.some(isCounted)) return []
    const isPriced = part.groups.some(({ prices }) => prices[role])
    return isPriced && !isRelative(change) ? [] : [part]
  })
  if (isOwnClause && open.length > 1 && !isOfAll) {
    // "外套一件，袜子一双，八十": of which?
    for (const word of words) leaveOver(word, state)
    return
  }
  const several = isOfAll && state.goods ? open : []
  if (isOfAll && isWithHeld(state)) {
    // "再来一件M，都按一百二": those that stand there, too.
    const groups: Group[] = [{ deed: 'add', specs: [], prices: { [role]: change } }]
    const clauses = new Set([state.clause])
    state.parts.push({ kind: 'goods', clauses, list: state.list, of: { kind: 'all' }, groups })
    if (isRelative(change)) return
  }
  for (const part of several) part.clauses.add(state.clause)
  if (several.length === 0 && !state.goods && (isOfAll || state.list)) {
    openGoods(state).of = { kind: 'all' }
  }
  const priced = several.length > 0 ? several : [goodsNow(state)]
  const groups = priced.flatMap((goods) =>
    (isOfAll || (isOwnClause && isRelative(change))) && goods.groups.some(isCounted)
      ? groupsAtTheirPrices(goods)
      : [groupToPrice(goods, isOwnClause, state)],
  )
  for (const { prices } of new Set(groups)) {
    const price = adjustPrice(prices[role], change)
    if (price) prices[role] = price
    else for (const word of words) leaveOver(word, state)
  }
}

/** More of the only goods that stand there */
function isWithHeld({ goods, page }: State): boolean {
  const isMore = goods?.groups.some(({ deed }) => deed === 'more') === true
  return isMore && !goods?.of && linesOf(page).length === 1
}

function isRelative({ kind }: PriceChange): boolean {
  return kind === 'delta' || kind === 'percent'
}

/** "一百二打八折" is 96. Nobody knows what comes first of "便宜十块打八折". */
function adjustPrice(known: PriceChange | undefined, change: PriceChange): PriceChange | undefined {
  if (!known) return change
  if (known.kind !== 'set') return undefined
  // "一件八十，一件八十五": nobody knows which is which.
  if (change.kind === 'set' && change.value !== known.value) return undefined
  if (change.kind !== 'delta' && change.kind !== 'percent') return change
  const value = calculateAdjustedUnitPrice(known.value, change.kind, change.value)
  return value === undefined || value < 0 ? undefined : { ...known, value }
}

function isCounted({ count }: Group): boolean {
  return count !== undefined
}

/** "黑色一件，白色一件一百，打九折": the black one costs a hundred, too, before it gets cheaper. */
function groupsAtTheirPrices({ groups }: GoodsPart): readonly Group[] {
  const shared = sharePrices(groups)
  for (const [index, { prices }] of groups.entries()) Object.assign(prices, shared[index]?.prices)
  return groups.filter(isCounted)
}

/** On the form of new goods a price is that of all colours, unless one is named with it. */
function groupToPrice({ groups }: GoodsPart, isOwnClause: boolean, state: State): Group {
  const last = groups.at(-1)
  const isOfWhole = isOwnClause && isForm(state.page) && last && last.specs.length > 0
  // "红的不要了，打九折": no price of the red ones
  const isGone = last?.deed === 'remove'
  return last && !isOfWhole && !isGone ? last : addGroup(state)
}
