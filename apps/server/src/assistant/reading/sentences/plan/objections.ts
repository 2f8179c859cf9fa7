/** Why counted goods can't be put in as they were said. */

import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import { isCounted } from '../wishes'
import type { Addition } from './add'
import { countsOf, hasPrices, isUncounted } from './countGoods'
import { heldCells, type Line, nameLine } from './lines'
import { listPrices } from './prices'
import { type Doubt, type Screen, say } from './screen'

export function findObjection(addition: Addition, screen: Screen): Doubt | undefined {
  const { goods, line } = addition
  // What stands there already may be meant by 其余码, or not.
  if (line && addition.wish.groups.some(({ each }) => each?.isRest)) {
    return { question: '请说是哪些颜色和尺码' }
  }
  const isUnsplit = line?.cells?.some((cell) => isUnsplitAttributeName(cell.axis2Value))
  if (isUnsplit && goods.cells.some((cell) => cell.axis2Value)) {
    return { question: '列表中的还没有分尺码，请在列表中分' }
  }
  if (screen.screenId === 'inventoryCheck') return objectToStocktake(addition, screen)
  const counts = countsOf(goods)
  if (counts.includes(0) || (counts.includes(undefined) && !isUncounted(goods))) {
    return { question: '每样要几件？请再说一次' }
  }
  return line && objectToListed(addition, line, screen)
}

function objectToStocktake(addition: Addition, screen: Screen): Doubt | undefined {
  const { wish, goods, line } = addition
  const { of, deed, from, groups } = wish
  if (countsOf(goods).includes(undefined)) return { question: '每样有几件？请再说一次' }
  // "还有L两件" is all there is of those that nobody has counted yet.
  const isNamed = groups.length > 0 || (of !== undefined && of.from >= from)
  const isAll = isNamed && screen.text.includes('还有')
  if (deed === 'more' && !isAll) return { question: '盘点请直接说一共有几件' }
  // "黑色没有", where only some sizes were counted
  const isSizeOpen = groups.some(
    ({ count, specs }) => count?.quantity === 0 && specs.some(({ sizes }) => sizes.length === 0),
  )
  if (!of && isSizeOpen && line?.specMode === 'multi') return { question: '哪个尺码？' }
  // "M没有", of one of the colours
  const isOpen = goods.cells.some((cell) => cell.quantity === 0 && !cell.axis1Value)
  if (of || !isOpen) return undefined
  const colors = new Set(line?.cells?.flatMap(({ axis1Value }) => axis1Value ?? []))
  return { question: '哪个颜色？', choices: [...colors].map((color) => say(screen, color, from)) }
}

/** Of goods that stand there already: three more of them, or three in all? */
function objectToListed({ wish, goods }: Addition, line: Line, screen: Screen): Doubt | undefined {
  const { of, deed, sum, groups, verbFrom, saidFrom, percent } = wish
  const sayInstead = (verb: string) =>
    screen.text.slice(0, verbFrom) + verb + screen.text.slice(saidFrom)
  // "要L的", "裙子要L的": one more, or in the place of the M that stands there?
  const isNumbered = of?.kind === 'goods' && of.number
  if (!isNumbered && deed !== 'more' && !isCounted(wish)) {
    // "改成29" may be money, but 换成 takes goods out of the shop.
    const other = screen.screenId === 'sales' ? '换成' : '改成'
    return { question: '再加一件，还是换成这个？', choices: ['再来一件', other].map(sayInstead) }
  }
  if (line.specMode === 'single' && goods.cells.length > 0) {
    return { question: `${nameLine(line)}不分颜色尺码` }
  }
  const specs = groups.flatMap((group) => group.specs)
  const isSingle = line.specMode === 'single' && (line.quantity ?? 0) > 0
  if (!isSingle && heldCells(line, specs).length === 0) return undefined
  if (deed === 'more') {
    // One colour and size has one price, and those that stand there have theirs.
    const prices = [goods.prices, ...goods.cells.map((cell) => cell.prices)].flatMap(listPrices)
    const isOther = percent !== undefined || prices.some(({ value }) => value !== line.unitPrice)
    return isOther ? { question: '已经有的和再加的价格不同，请另外改价' } : undefined
  }
  // "退八十"
  if (isUncounted(goods) && hasPrices(goods)) {
    return { question: '改成这个价格？', choices: [sayInstead('价格')] }
  }
  const count = sum ?? groups[0]?.count
  const changed = count && `改成${count.text}`
  const choices = [
    sayInstead('再加'),
    ...(changed ? [sayInstead('').replace(count.text, changed)] : []),
  ]
  return { question: `${nameLine(line)}已经有了，再加，还是一共这么多？`, choices }
}
