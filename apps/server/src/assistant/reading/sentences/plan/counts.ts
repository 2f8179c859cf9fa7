/** How many pieces of each colour and size were said. */

import type { Known } from '../../words/words'
import type { Axis, GoodsWish, Group, Specs } from '../wishes'
import { type Cell, type CountedCell, cellsOf, isIn } from './lines'
import { type Doubt, isDoubt, isPriced, type Screen, say } from './screen'

/**
 * The group stays with its cell, so its prices can still be found after cells are dropped or get
 * their share of the sum.
 */
export interface SpokenCell extends CountedCell {
  readonly group: Group
}

type Cells = readonly SpokenCell[]

export function countCells(wish: GoodsWish, known: Known, screen: Screen): Cells | Doubt {
  const named = findPerhapsPriced(wish, screen) ?? nameCells(wish, known, screen)
  if (isDoubt(named)) return named
  // Totals must go before the overlap check, or "黑色两件，M一件，L一件" would be refused as said twice.
  // Black with three stays, as 1 + 1 is not 3, and is asked about.
  const cells = named.filter((cell) => !isSumOfOthers(cell, named))
  if (cells.some((cell) => findWithin(cell, cells).length > 0)) {
    return { question: '有的颜色尺码说了两次，请再说一次' }
  }
  // Who brings back a shirt in M brings one.
  const usual = screen.screenId === 'salesReturnExchange' && cells.length === 1 ? 1 : undefined
  return shareSum(cells, wish.sum?.quantity, wish.each?.count.quantity ?? usual)
}

/** "黑色M八十一件", where nobody has said a price */
function findPerhapsPriced({ groups, sum, prices }: GoodsWish, screen: Screen): Doubt | undefined {
  // 八十一件 is 81 pieces or 80 yuan apiece. Any price in the wish settles it as a count. Otherwise
  // one choice puts 元 ahead of the last two characters, and the other writes the count in digits,
  // 81件.
  const isSaid = prices.length > 0 || groups.some((group) => group.prices.length > 0)
  const count = [sum, ...groups.map((group) => group.count)].find((each) => each?.yuan)
  if (!count || isSaid || !isPriced(screen)) return undefined
  const { quantity, yuan, text, from, to } = count
  const unit = text.slice(-1)
  const written = screen.text.slice(0, from) + quantity + unit + screen.text.slice(to)
  const choices = [say(screen, '元', to - '一件'.length), written]
  return { question: `${yuan}元一${unit}，还是${quantity}${unit}？`, choices }
}

/** "黑色两件，M一件，L一件": what comes first says how many they are together. */
function isSumOfOthers(whole: SpokenCell, cells: Cells): boolean {
  // A cell with nothing inside it is never a total, even at quantity 0. Nor is one without a
  // quantity, since undefined equals no sum.
  const parts = findWithin(whole, cells)
  const sum = parts.reduce((total, { quantity = 0 }) => total + quantity, 0)
  return parts.length > 0 && whole.quantity === sum
}

function findWithin(whole: SpokenCell, cells: Cells): Cells {
  return cells.filter((cell) => cell !== whole && isIn(cell, whole))
}

function nameCells({ groups, ...wish }: GoodsWish, known: Known, screen: Screen): Cells | Doubt {
  const cells: SpokenCell[] = []
  // What was said last and whether counts are per cell both carry over from group to group, so the
  // groups must be read in spoken order.
  let { before } = wish
  let isOfEach = false
  for (const group of groups) {
    const { count } = group
    const each = screen.screenId === 'inventoryCheck' ? eachSize(group) : group.each
    // "灰色豆绿各十件，M五件L五件" are five of each colour.
    const first = before?.first
    const isHeld = first !== undefined && group.specs.every((pair) => pair[first].length === 0)
    // "四个颜色M码八件" may be two of each.
    const isClear = !each?.number || /[各每都]/.test(screen.text.slice(each.to, count?.from))
    // "Each" lasts while later groups name nothing new on the leading axis. After 灰色豆绿各十件, M五件
    // gives two cells of five without a question, and L五件 does the same; both tens then drop out
    // as totals. A new colour without 各 ends it.
    isOfEach = (each !== undefined && isClear) || (isHeld && isOfEach)
    const every = each?.axis && known?.[each.axis]
    const isOpen = each?.axis && group.specs.some((pair) => pair[each.axis ?? 'sizes'].length === 0)
    const specs = group.specs.map((pair) => complete(pair, before, each, known))
    before = specs.at(-1)
    // The colour that complete carried over is only the last one, so 都 has to widen it here to all
    // colours named so far.
    const all = cellsOf(specs.map((pair) => (each?.text === '都' ? spread(pair, cells) : pair)))
    const own = each?.isRest ? all.filter((cell) => !cells.some((said) => isIn(cell, said))) : all
    // Behind "灰色M五件，黑色L两件" 其他码 may be those of both.
    const isOfOther = each?.isRest && (!cells[0] || all.length - own.length < cells.length)
    // "The rest" needs something said before it, and has to exclude every cell named so far. After
    // 灰色M and 黑色L, the other sizes of black exclude one cell of two, so it asks. A spoken number
    // must also match the known values: four colours, where three are known, asks.
    if (isOfOther || (isOpen && every?.length !== (each.number ?? every?.length ?? 0))) {
      return { question: '请说是哪些颜色和尺码' }
    }
    if (count && isRunTogether(count.quantity, specs, known)) {
      return { question: `“${count.text}”没听懂，尺码和数量请分开说` }
    }
    // "黑色M、L两件"
    if (count?.quantity && own.length > 1 && !isOfEach) {
      // Asked only of a count above zero, since none of each and none in all are the same.
      const choices = ['各', '一共'].map((word) => say(screen, word, count.from))
      return { question: `每样${count.quantity}件，还是一共${count.quantity}件？`, choices }
    }
    cells.push(...own.map((cell) => ({ ...cell, group, quantity: count?.quantity })))
  }
  return cells
}

/** "雾蓝都是两件", of a stocktake */
function eachSize({ each, specs }: Group): Group['each'] {
  // Giving 都 the axis of sizes lets complete fill in every known size of the colour.
  const isOpen = specs.every(({ colors, sizes }) => colors.length > 0 && sizes.length === 0)
  return each && !each.axis && isOpen ? { ...each, axis: 'sizes' } : each
}

/** "酒红M十件，鹅黄M十件，L都是五件": one L alone would not be 都. */
function spread(pair: Specs, cells: readonly Cell[]): Specs {
  const colors = [...new Set(cells.flatMap(({ axis1Value }) => axis1Value ?? []))]
  const isOne = pair.first === 'colors' && pair.sizes.length === 1 && pair.colors.length === 1
  return isOne && pair.colors[0] === colors.at(-1) ? { ...pair, colors } : pair
}

/** "灰色M五件，L两件" are all grey, and "黑色每个码两件" are two in each size that there is. */
function complete(pair: Specs, before?: Specs, each?: Group['each'], known?: Known): Specs {
  // Own words win, then every known value where "each" names this axis, then what was said before.
  // From before only the leading axis is kept: after 灰色M, a bare L is grey, but 黑色 doesn't become
  // M. Without a leading axis both are kept.
  const fill = (axis: Axis): readonly string[] => {
    if (pair[axis].length > 0) return pair[axis]
    if (each?.axis === axis) return known?.[axis] ?? []
    return before && (before.first ?? axis) === axis ? before[axis] : []
  }
  const isHeld = before && (!before.first || pair[before.first].length === 0)
  const first = isHeld ? before.first : pair.first
  return { first, colors: fill('colors'), sizes: fill('sizes') }
}

/** "五件26020，灰色M三件，其余L", and "两件26017，墨绿S和L" */
function shareSum(cells: Cells, sum?: number, each?: number): Cells | Doubt {
  const fill = (quantity?: number) =>
    cells.map((cell) => ({ ...cell, quantity: cell.quantity ?? quantity }))
  if (sum === undefined || cells.length === 0) return fill(each)
  const open = cells.filter(({ quantity }) => quantity === undefined).length
  const left = sum - cells.reduce((total, { quantity = 0 }) => total + quantity, 0)
  if (open === 0 && left === 0) return cells
  // One open cell takes all that is left: 5 less 3 leaves 2. Several get one piece each, and only
  // if that comes out exactly; three pieces for two open cells ask.
  if (open > 0 && left > 0 && (open === 1 || open === left)) return fill(left / open)
  return { question: `一共${sum}件，各个颜色尺码加起来对不上，请再说一次` }
}

/** "黑色282条" are two in 28. */
function isRunTogether(quantity: number, specs: readonly Specs[], known: Known): boolean {
  // The specs are already completed, so a size carried over also counts as said, and then 282 is a
  // plain quantity. Below 100 nothing is suspected.
  const isSized = specs.some(({ sizes }) => sizes.length > 0)
  const isOfSize = known?.sizes?.some(
    (size) => /^\d+$/.test(size) && `${quantity}`.startsWith(size),
  )
  return !isSized && quantity > 99 && isOfSize === true
}
