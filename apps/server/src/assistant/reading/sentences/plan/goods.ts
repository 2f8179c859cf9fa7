/** What is meant by goods: more of them, a price of those that are there, or colours of a new product. */

import type { Known } from '../../words/words'
import { isForm } from '../vocabulary'
import type { GoodsWish } from '../wishes'
import { addGoods, findObjection } from './add'
import { changeLine } from './changeLine'
import { nameCell } from './configure'
import { type CountedGoods, countGoods, hasPrices, isUncounted } from './countGoods'
import { fillForm } from './form'
import { askWhich, askWhichCell, identify } from './identify'
import {
  cellsOf,
  findLines,
  heldCells,
  type Line,
  nameLine,
  narrow,
  readLabel,
  specsInCommon,
  specsOf,
} from './lines'
import { listPrices, percentOff } from './prices'
import { type Answer, activeList, type Doubt, isDoubt, planEach, type Screen } from './screen'

export function planGoods(wish: GoodsWish, screen: Screen): Answer {
  if (isForm(screen.screenId)) return fillForm(wish, screen)
  const specs = wish.groups.flatMap((group) => group.specs)
  const lines = narrow(findLines(wish.of, screen.page, listOf(wish, screen)), specs)
  const [line, another] = lines
  if (another) return askWhich(lines, wish)
  // Who names more goods, or those that came back already, may bring or take them.
  const isOfReturn = activeList(screen) === 'salesExchangeReturn'
  const isOpen = wish.deed ? wish.deed === 'more' && isOfReturn : lines.length > 0 && wish.of
  if (screen.screenId === 'salesReturnExchange' && isOpen) {
    return { question: '是退回来的，还是换出去的？', words: ['退', '换'], from: wish.from }
  }
  const goods = line ? ({ kind: 'goods', ...readLabel(line) } as const) : wish.of
  if (goods?.kind !== 'goods') return { question: '说的是哪款商品？请说货号或名称' }
  const identity = identify(goods, wish, screen)
  if (isDoubt(identity)) return identity
  // "M、L各两件" are no more than two.
  const isOfEach = wish.groups.every(({ each, specs: own }) => each && cellsOf(own).length === 1)
  const isOfLine = line && (!wish.of || wish.deed === 'more')
  const before = wish.before ?? (isOfLine ? specsInCommon(line, isOfEach, wish.changed) : undefined)
  const said = countGoods({ ...wish, before }, identity.known, line, screen)
  if (isDoubt(said)) return said
  // "还有两件", "又找到两件", where four were counted
  const found = wish.sum ?? wish.groups[0]?.count
  const isHeld = line && (specs.length === 0 || heldCells(line, specs).length > 0)
  if (screen.screenId === 'inventoryCheck' && wish.deed === 'more' && isHeld && found) {
    const change = { kind: 'more', count: found, isEach: false } as const
    return changeLine(line, { specs, change, from: wish.from }, screen)
  }
  const isSlip = screen.screenId === 'purchaseOcr'
  if (line && !wish.deed && (isSlip || isUncounted(said) || isRepeated(line, said, wish))) {
    return changeOnly(line, isSlip ? said : { ...said, quantity: undefined }, wish, screen)
  }
  const counted = findCell(said, identity.known, line, wish)
  if (isDoubt(counted)) return counted
  const addition = { wish, identity, line, goods: counted, collectionRef: listOf(wish, screen) }
  return findObjection(addition, screen) ?? addGoods(addition, screen)
}

/** "衬衫加五件", of which there is but one colour and size */
function findCell(
  goods: CountedGoods,
  known: Known,
  line: Line | undefined,
  wish: GoodsWish,
): CountedGoods | Doubt {
  const { quantity, cells } = goods
  if (cells.length > 0 || quantity === undefined) return goods
  const { colors = [], sizes = [] } = known ?? {}
  const isOnly = Math.max(colors.length, sizes.length) === 1 && line?.specMode !== 'single'
  const only = { axis1Value: colors[0], axis2Value: sizes[0] }
  const [cell, another] = isOnly ? [only] : (line?.cells ?? [])
  if (!cell || another) return line?.specMode === 'multi' ? askWhichCell(line, wish) : goods
  return { ...goods, quantity: undefined, cells: [{ ...nameCell(cell), quantity, prices: {} }] }
}

function listOf({ deed }: GoodsWish, screen: Screen) {
  if (deed === 'back') return 'salesExchangeReturn'
  return deed === 'out' ? 'salesExchangeOut' : activeList(screen)
}

/** "衬衫三件一共两百四", where three stand there, is about their price, and so is "衬衫一件八十". */
function isRepeated(line: Line, goods: CountedGoods, { of, percent }: GoodsWish): boolean {
  const { cells, quantity } = goods
  const isNumbered = of?.kind === 'goods' && of.number !== undefined
  const isSame = (said?: number, held?: number) => said === held || (said === 1 && !isNumbered)
  const isHeld = cells.every((cell) => {
    const [held, another] = heldCells(line, specsOf(cell))
    return held && !another && isSame(cell.quantity, held.quantity)
  })
  return (
    (hasPrices(goods) || percent !== undefined) &&
    (cells.length > 0 ? isHeld : isSame(quantity, line.quantity))
  )
}

/** "26006一百五" of goods that stand there; a slip holds nothing else. */
function changeOnly(line: Line, goods: CountedGoods, wish: GoodsWish, screen: Screen): Answer {
  const { quantity, unit = '件', cells, prices } = goods
  const count = { kind: 'count', quantity: quantity ?? 0, unit: goods.unit } as const
  const discount = { specs: cells.flatMap(specsOf), change: percentOff(wish.percent ?? 0) }
  const changes = [
    ...(quantity ? [{ specs: [], change: { kind: 'set', count, isEach: false } as const }] : []),
    ...[{ prices }, ...cells].flatMap((cell) =>
      listPrices(cell.prices).map((price) => ({
        specs: specsOf(cell),
        change: { unit, ...price },
      })),
    ),
    ...(wish.percent ? [discount] : []),
  ]
  if (changes.length === 0) return { question: `“${nameLine(line)}”要改什么？` }
  return planEach(changes, (change) => changeLine(line, { ...change, from: wish.from }, screen))
}
