/** What is meant by goods: more of them, a price of those that are there, or colours of a new product. */

import { isForm } from '../vocabulary'
import type { GoodsWish } from '../wishes'
import { addGoods } from './add'
import { askWhich, askWhichCell } from './askWhich'
import { nameCell } from './configure'
import { type CountedGoods, countGoods, hasPrices, isUncounted } from './countGoods'
import { fillForm } from './form'
import { identify } from './identify'
import { findLines, heldCells, type Line, narrow, readLabel, specsInCommon, specsOf } from './lines'
import { findObjection } from './objections'
import { changeOnly } from './priceOnly'
import { lowerTo } from './received'
import { type Answer, activeList, type Doubt, isDoubt, type Screen, say } from './screen'

export function planGoods(wish: GoodsWish, screen: Screen): Answer {
  if (isForm(screen.screenId)) return fillForm(wish, screen)
  const specs = wish.groups.flatMap((group) => group.specs)
  const lines = narrow(findLines(wish.of, screen.page, listOf(wish, screen)), specs)
  const [line, another] = lines
  if (another) return lowerTo(priceOf(wish), lines, screen) ?? askWhich(lines, wish, screen)
  // Goods came back already: who names more of them may bring or take them.
  const isWayOpen = screen.screenId === 'salesReturnExchange' && !wish.deed && lines.length > 0
  if (isWayOpen) {
    const choices = ['退', '换'].map((way) => say(screen, way, wish.from))
    return { question: '是退回来的，还是换出去的？', choices }
  }
  const goods = line ? ({ kind: 'goods', ...readLabel(line) } as const) : wish.of
  if (goods?.kind !== 'goods') return { question: '说的是哪款商品？请说货号或名称' }
  const identity = identify(goods, wish, screen)
  if (isDoubt(identity)) return identity
  const before =
    wish.before ?? (line && (!wish.of || wish.deed === 'more') ? specsInCommon(line) : undefined)
  const said = countGoods({ ...wish, before }, identity.known, line, screen)
  const counted = isDoubt(said) ? said : findCell(said, line, wish, screen)
  if (isDoubt(counted)) return counted
  const isSlip = screen.screenId === 'purchaseOcr'
  if (line && !wish.deed && (isSlip || isUncounted(counted) || isRepeated(line, counted))) {
    return changeOnly(line, counted, wish, screen)
  }
  const addition = { identity, line, goods: counted, collectionRef: listOf(wish, screen) }
  return findObjection(wish, counted, line, screen) ?? addGoods(wish, addition, screen)
}

/** "一百八", and nothing else */
function priceOf({ of, sum, groups, prices: [price, more] }: GoodsWish): number | undefined {
  const isAlone = !of && !sum && groups.length === 0 && !more
  return isAlone && price?.of !== 'each' ? price?.yuan : undefined
}

/** "衬衫加五件", of which there is but one colour and size */
function findCell(
  goods: CountedGoods,
  line: Line | undefined,
  wish: GoodsWish,
  screen: Screen,
): CountedGoods | Doubt {
  const { quantity, cells } = goods
  if (line?.specMode !== 'multi' || cells.length > 0 || quantity === undefined) return goods
  const [cell, another] = line.cells ?? []
  if (!cell || another) return askWhichCell(line, wish, screen)
  return { ...goods, quantity: undefined, cells: [{ ...nameCell(cell), quantity, prices: {} }] }
}

function listOf({ deed }: GoodsWish, screen: Screen) {
  if (deed === 'back') return 'salesExchangeReturn'
  return deed === 'out' ? 'salesExchangeOut' : activeList(screen)
}

/** "衬衫三件一共两百四", where three stand there, is about their price. */
function isRepeated(line: Line, goods: CountedGoods): boolean {
  const { cells } = goods
  const isHeld = cells.every((cell) => {
    const [held, another] = heldCells(line, specsOf(cell))
    return held && !another && held.quantity === cell.quantity
  })
  return hasPrices(goods) && cells.length > 0 && isHeld
}
