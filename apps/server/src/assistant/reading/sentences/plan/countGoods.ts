/** Goods as they were counted and priced. */

import type { Known } from '../../words/words'
import type { GoodsWish, Price } from '../wishes'
import { countCells, type SpokenCell } from './counts'
import { type CountedCell, countHeld, type Line, specsOf } from './lines'
import { countLoose } from './packs'
import { askOfWhich, type Prices, priceEach } from './prices'
import { type Doubt, isDoubt, type Screen } from './screen'

export interface CountedGoods {
  /** Of goods without colours and sizes. */
  readonly quantity?: number | undefined
  readonly unit?: string | undefined
  readonly cells: readonly PricedCell[]
  /** Of all of them. */
  readonly prices: Prices
}

interface PricedCell extends CountedCell {
  readonly prices: Prices
}

export function countGoods(
  wish: GoodsWish,
  known: Known,
  line: Line | undefined,
  screen: Screen,
): CountedGoods | Doubt {
  const { groups, each } = wish
  const sum = wish.sum && countLoose(wish.sum, known)
  if (sum && isDoubt(sum)) return sum
  const unit = [sum, each?.count, ...groups.map(({ count }) => count)].find(Boolean)?.unit
  const doubt = findUnclearPrice(wish, screen)
  const spoken = doubt ?? countCells(wish, known, screen)
  if (isDoubt(spoken)) return spoken
  const priced = (prices: readonly Price[], cells: readonly SpokenCell[]) => {
    const counts = cells.length > 0 ? cells.map(({ quantity }) => quantity) : [sum?.quantity]
    const held = line && countHeld(line, cells.flatMap(specsOf))
    return priceEach(prices, { said: sumUp(counts), held, unit }, known, screen)
  }
  // What is said of the only colours is said of the goods.
  const [only, another] = groups
  const ofAll = only && !another ? [...wish.prices, ...only.prices] : wish.prices
  const prices = priced(ofAll, spoken)
  if (isDoubt(prices)) return prices
  // Of goods that stand there only what was named changes its price.
  const isOfCells = line !== undefined && spoken.length > 0
  const cells: PricedCell[] = []
  for (const { group, ...cell } of spoken) {
    const same = spoken.filter((other) => other.group === group)
    const own = priced(another ? group.prices : [], same)
    if (isDoubt(own)) return own
    cells.push({ ...cell, prices: isOfCells ? { ...prices, ...own } : own })
  }
  const quantity = cells.length === 0 ? sum?.quantity : undefined
  return { quantity, unit, cells, prices: isOfCells ? {} : prices }
}

/** Of all its colours and sizes, or of the goods where they have none. */
export function countsOf({ quantity, cells }: CountedGoods): readonly (number | undefined)[] {
  return cells.length > 0 ? cells.map((cell) => cell.quantity) : [quantity]
}

export function isUncounted(goods: CountedGoods): boolean {
  return countsOf(goods).every((count) => count === undefined)
}

export function hasPrices({ prices, cells }: CountedGoods): boolean {
  return [prices, ...cells.map((cell) => cell.prices)].some((each) => Object.keys(each).length > 0)
}

/** Nothing where one of them wasn't counted. */
function sumUp(counts: readonly (number | undefined)[]): number | undefined {
  const known = counts.filter((count) => count !== undefined)
  return known.length < counts.length ? undefined : known.reduce((sum, count) => sum + count, 0)
}

/** "白色S一件粉色M一件八十": a price behind the last may be that of all. */
function findUnclearPrice({ groups }: GoodsWish, screen: Screen): Doubt | undefined {
  const last = groups.at(-1)
  const isOwn = last?.isApart || groups.every((group) => group.prices.length > 0)
  const [price] = last?.prices ?? []
  return price && !isOwn ? askOfWhich(price, screen) : undefined
}
