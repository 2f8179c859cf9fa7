/** Goods as they were counted and priced. */

import type { Known } from '../../words/words'
import { type Axis, type GoodsWish, type Group, type Price, pricesOf, type Specs } from '../wishes'
import { type CountedCell, cellsOf, countAll, countHeld, isIn, specsOf } from './lines'
import {
  ASK_FOR_PIECES,
  askIfForOne,
  askIfOwed,
  askOfWhich,
  isLikely,
  isPack,
  type Prices,
  piecesIn,
  priceEach,
  shownUnit,
  usualPrice,
} from './prices'
import { type Doubt, isDoubt, type Line, type Screen } from './screen'

/** There is one cell where no colour and size was said. */
export type CountedGoods = Exclude<ReturnType<typeof countGoods>, Doubt>

export function countGoods(said: GoodsWish, known: Known, line: Line | undefined, screen: Screen) {
  const wish = { ...said, groups: priceLater(priceSizes(countLoose(said.groups, known))) }
  const doubt =
    findUnclearPrice(wish, screen) ??
    findUnclearDebt(wish, known, screen) ??
    findOtherPack(wish, known)
  const spoken = doubt ?? countCells(wish, known, screen)
  if (isDoubt(spoken)) return spoken
  // "涨了40" may bring forty of them, and "单价100" is of a box where boxes stand there.
  const there = !wish.deed && line?.quantity ? line : undefined
  // "袜子每双11" is a pair, where socks alone may be a box.
  const [price] = pricesOf(wish)
  const usual = there ? shownUnit(there, spoken.flatMap(specsOf)) : price && (price.unit ?? '件')
  const [{ unit } = { unit: usual }] = countsOf(wish)
  const priced = (prices: readonly Price[], cells: readonly CountedCell[]) => {
    const pieces = (there && countHeld(there, cells.flatMap(specsOf))) ?? 0
    const held = pieces / piecesIn(unit, there?.packRatio) || undefined
    return priceEach(prices, { said: countAll(cells) || undefined, held, unit }, known, screen)
  }
  const ofAll = priced(wish.prices, spoken)
  if (isDoubt(ofAll)) return ofAll
  const cells: (CountedCell & { readonly prices: Prices })[] = []
  for (const { group, ...cell } of spoken) {
    const same = spoken.filter((other) => other.group.prices === group.prices)
    const own = priced(group.prices, same)
    if (isDoubt(own)) return own
    // "L六件送的，进价四十八"
    cells.push({ ...cell, prices: own.price === 0 ? own : { ...ofAll, ...own } })
  }
  const isCounted = cells.some(({ quantity }) => quantity !== undefined)
  const isSplit = cells.flatMap(specsOf).length > 0
  return { wish, known, line, unit, cells, isCounted, isSplit }
}

/** "M两盒，L三件": beside loose pieces boxes are counted in pieces, too. */
function countLoose(groups: readonly Group[], known: Known): readonly Group[] {
  const { packRatio, packUnit } = known ?? {}
  const isLoose = groups.some(({ count }) => count && !isPack(count.unit))
  return groups.map((group) => {
    const { count } = group
    if (!isLoose || !packRatio || !count || count.unit !== packUnit) return group
    return { ...group, count: { ...count, quantity: count.quantity * packRatio, unit: '件' } }
  })
}

/** "黑色S四件M四件75，灰色S三件80": a price is also that of the sizes ahead of it, up to the colour. */
function priceSizes([group, ...behind]: readonly Group[]): readonly Group[] {
  if (!group) return []
  const others = priceSizes(behind)
  const [next] = others
  const isOpen = next && !next.isApart && !next.specs[0]?.colors[0] && !next.prices.some(isFree)
  const isOfNext = !group.prices[0] && isOpen
  return [isOfNext ? { ...group, prices: next.prices } : group, ...others]
}

/** "黑色M两件80一件，L一件": a price is also that of what is named behind it, unless that has prices, too. */
function priceLater([first, ...behind]: readonly Group[]): readonly Group[] {
  if (!first) return []
  const prices = first.prices.filter(({ yuan, of }) => yuan > 0 && of === 'each')
  const isOwn = behind.some((group) => group.prices[0])
  return [first, ...behind.map((group) => (isOwn ? group : { ...group, prices: [...prices] }))]
}

const isFree = ({ yuan }: Price) => yuan === 0

type SpokenCell = CountedCell & { readonly group: Group }
type Cells = readonly SpokenCell[]

function countCells(wish: GoodsWish, known: Known, screen: Screen): Cells | Doubt {
  const named = nameCells(wish, known, screen)
  if (isDoubt(named)) return named
  const partsOf = (whole: SpokenCell, all: Cells) =>
    all.filter((cell) => cell !== whole && isIn(cell, whole))
  // "黑色两件，M一件，L一件": what comes first says how many they are together.
  const cells = named.filter((cell) => {
    const parts = partsOf(cell, named)
    const isMore = [cell, ...parts].some(({ group }) => group.deed)
    return isMore || parts.length === 0 || cell.quantity !== countAll(parts)
  })
  const isTwice = cells.some((cell) => partsOf(cell, cells).length > 0)
  if (isTwice) return { question: '有的颜色尺码说了两次，请再说一次' }
  // Who brings back a shirt in M brings one.
  const usual = screen.screenId === 'salesReturnExchange' && wish.groups[0] ? 1 : undefined
  return shareSum(cells, wish.sum?.quantity, wish.each?.count.quantity ?? usual)
}

/** "白色S一件粉色M一件八十": a price behind the last may be that of all, and so may "M十件，L八件进价38". */
function findUnclearPrice(wish: GoodsWish, screen: Screen): Doubt | undefined {
  const last = wish.groups.at(-1)
  const [price] = last?.prices ?? []
  const isOwn = price && (isFree(price) || (last?.isApart && price.role !== 'cost'))
  if (price && !isOwn && wish.groups.some(({ prices }) => prices.length === 0))
    return askOfWhich(price)
  const isOfOne = countsOf(wish).some(({ yuan }) => yuan) && pricesOf(wish).length === 0
  return isOfOne ? askIfForOne(screen) : undefined
}

/** "一件200明天给": is it the price, or what is left? "十件，38月底结" is what one costs. */
function findUnclearDebt(wish: GoodsWish, known: Known, screen: Screen): Doubt | undefined {
  const [price] = pricesOf(wish)
  if (!price?.isFigure || (screen.isBought && isLikely(price.yuan, usualPrice(known, screen))))
    return undefined
  const { yuan, from, to } = price
  const behind = screen.words.find((word) => word.from >= to && !/pause|particle/.test(word.kind))
  const isOpen = behind?.kind === 'credit' && !/[账着]$/.test(behind.text)
  return isOpen ? askIfOwed(yuan, from) : undefined
}

/** "三包", of socks that come in 盒 */
function findOtherPack(wish: GoodsWish, known: Known): Doubt | undefined {
  const { packUnit } = known ?? {}
  const other = countsOf(wish).find(({ unit }) => isPack(unit) && unit !== packUnit)
  if (!other) return undefined
  if (!packUnit) return ASK_FOR_PIECES
  const { text, to } = other
  const question = `${text}：按${packUnit}，还是按件？`
  return { question, words: [packUnit, '件'], from: to - 1, to }
}

export function countsOf({ sum, each, groups }: GoodsWish) {
  return [sum, each?.count, ...groups.map(({ count }) => count)].flatMap((count) => count ?? [])
}

function nameCells(wish: GoodsWish, known: Known, screen: Screen): Cells | Doubt {
  const { colors = [], sizes = [] } = known ?? {}
  // "卫衣两件", which come in white only
  const only = { colors: colors[1] ? [] : colors, sizes: sizes[1] ? [] : sizes }
  const whole: Group = { specs: [only], isApart: false, prices: [] }
  const groups = wish.groups[0]?.specs[0] ? wish.groups : [whole]
  const cells: SpokenCell[] = []
  let { before } = wish
  for (const group of groups) {
    // "雾蓝都是两件", of a stocktake
    const isOfSizes = screen.screenId === 'inventoryCheck' && group.each?.axes.length === 0
    const each = isOfSizes ? { ...group.each, axes: ['sizes'] as const } : group.each
    // "灰色豆绿各十件，M五件L五件" are five of each colour.
    const isHeld = before?.first !== undefined && cellsOf(group.specs).length === 1
    const isOfEach = each ? each.isOfOne === true || !each.number : isHeld
    const specs = group.specs.map((pair) => complete(pair, before, each, known))
    const there = each?.axes.map((axis) => new Set(specs.flatMap((pair) => pair[axis])).size)
    const isUnknown = there?.includes(0) || (each?.number ?? there?.[0]) !== there?.[0]
    before = specs.at(-1)
    const all = cellsOf(specs)
    const own = each?.isRest ? all.filter((cell) => !cells.some((said) => isIn(cell, said))) : all
    // Behind "灰色M五件，黑色L两件" 其他码 may be those of both.
    const isOfOther = each?.isRest && (!cells[0] || all.length - own.length < cells.length)
    if (isOfOther || isUnknown) return { question: '请说是哪些颜色和尺码' }
    if (group.count?.quantity && own.length > 1 && !isOfEach) {
      const { quantity, from } = group.count
      return { question: `每样${quantity}件，还是一共${quantity}件？`, words: ['各', '一共'], from }
    }
    cells.push(...own.map((cell) => ({ ...cell, group, quantity: group.count?.quantity })))
  }
  return cells
}

/** "灰色M五件，L两件" are all grey, and "黑色每个码两件" are two in each size that there is. */
export function complete(pair: Specs, before?: Specs, each?: Group['each'], known?: Known): Specs {
  const fill = (axis: Axis): readonly string[] => {
    if (pair[axis].length > 0) return pair[axis]
    if (each?.axes.includes(axis)) return known?.[axis] ?? []
    const held = before?.[axis] ?? []
    // "粉色M、L各六件，藏青各三件" are three in each size.
    const isOfEach = each?.axes.length === 0 && held.length > 1
    return isOfEach || (before?.first ?? axis) === axis ? held : []
  }
  return { first: (before ?? pair).first, colors: fill('colors'), sizes: fill('sizes') }
}

/** "五件26020，灰色M三件，其余L", and "两件26017，墨绿S和L" */
function shareSum(cells: Cells, sum?: number, each?: number): Cells | Doubt {
  const fill = (quantity?: number) =>
    cells.map((cell) => ({ ...cell, quantity: cell.quantity ?? quantity }))
  if (sum === undefined) return fill(each)
  const open = cells.filter(({ quantity }) => quantity === undefined).length
  const left = sum - countAll(cells)
  if (left === open || (left >= 0 && open === 1)) return fill(open === 1 ? left : 1)
  return { question: `一共${sum}件，各个颜色尺码加起来对不上，请再说一次` }
}
