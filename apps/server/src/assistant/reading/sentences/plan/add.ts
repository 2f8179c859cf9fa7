/** Writes goods into the document, with the tool that its screen has for them. */

import type { ScreenAgentToolName } from '@corvane/shared/ai'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import { type GoodsWish, isCounted, type PriceRole } from '../wishes'
import { configurePrice, nameCell } from './configure'
import { type CountedGoods, countsOf, hasPrices, isUncounted } from './countGoods'
import type { Identity } from './identify'
import { heldCells, type Line, nameLine } from './lines'
import { listPrices, ONE_PRICE, type Prices, percentOff } from './prices'
import { type Answer, type Doubt, hasTool, invoke, isDoubt, isPriced, type Screen } from './screen'

const TOOLS = ['addSalesProduct', 'addProduct', 'addExistingProduct'] as const
type AddingTool = Extract<ScreenAgentToolName, (typeof TOOLS)[number]>

/** Where each tool takes a price. */
const PRICE_FIELDS: Readonly<Record<AddingTool, Readonly<Partial<Record<PriceRole, string>>>>> = {
  addSalesProduct: { price: 'salePrice', retail: 'salePrice' },
  addProduct: { price: 'costPrice', cost: 'costPrice', retail: 'retailPrice' },
  addExistingProduct: { price: 'unitPrice', cost: 'unitPrice', retail: 'unitPrice' },
}

interface Addition {
  readonly wish: GoodsWish
  readonly identity: Identity
  /** Where such goods stand there already. */
  readonly line: Line | undefined
  readonly goods: CountedGoods
  readonly collectionRef: string | undefined
}

export function addGoods(addition: Addition, screen: Screen): Answer {
  const { wish, identity, line, goods, collectionRef } = addition
  const { isNew, percent } = wish
  const { number, name } = identity
  const { quantity, unit, cells, prices } = goods
  const tool = TOOLS.find((each) => hasTool(screen, each)) ?? 'addExistingProduct'
  const fields = isPriced(screen) ? PRICE_FIELDS[tool] : {}
  const all = [prices, ...cells.map((cell) => cell.prices)].flatMap(listPrices)
  if (all.some(({ role }) => !fields[role])) return { question: '这里不填这个价格' }
  const isTwice = [{ prices: {} }, ...cells].some((cell) => {
    const written = [prices, cell.prices].flatMap(listPrices).map(({ role }) => fields[role])
    return new Set(written).size < written.length
  })
  if (isTwice) return { question: '价格请只说一个' }
  const write = (named: Prices) =>
    Object.fromEntries(listPrices(named).map(({ role, value }) => [fields[role], value]))
  // More of a product that is new to the shop goes by its number.
  const isListed = line && !(line.isNewProductDraft && tool === 'addSalesProduct')
  const ofLine = isListed && { lineRef: line.lineRef, ...(!collectionRef && { attach: 'line' }) }
  const named = number ? { productCode: number + name } : { productName: name }
  const matrixQuantities = cells.map(({ prices: own, quantity: pieces, ...cell }) => ({
    ...nameCell(cell),
    ...(pieces !== undefined && { quantity: pieces }),
    ...write(own),
  }))
  const step = invoke(tool, {
    collectionRef,
    ...(ofLine || named),
    forceNew: isNew || undefined,
    unit,
    ...write(prices),
    ...(cells.length === 0 ? { quantity } : { matrixQuantities }),
    ...(cells.length > 0 && tool === 'addProduct' && { specMode: 'multi' }),
  })
  if (!percent) return [step]
  const target = { targetIdentity: number || name, collectionRef }
  const discount = configurePrice(target, cells, percentOff(percent), screen)
  return isDoubt(discount) ? discount : [step, ...discount]
}

/** Why counted goods can't be put in as they were said. */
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
  const isPart = deed === 'more' || (!isNamed && /[库架柜橱底]/.test(screen.text))
  if (isPart && !isAll) return { question: '盘点请直接说一共有几件' }
  // "黑色没有", where only some sizes were counted
  const isSizeOpen = groups.some(
    ({ count, each, specs }) =>
      count?.quantity === 0 && !each && specs.some(({ sizes }) => sizes.length === 0),
  )
  if (!of && isSizeOpen && line?.specMode === 'multi') return { question: '哪个尺码？' }
  // "M没有", of one of the colours
  const isOpen = goods.cells.some((cell) => cell.quantity === 0 && !cell.axis1Value)
  if (of || !isOpen) return undefined
  const colors = new Set(line?.cells?.flatMap(({ axis1Value }) => axis1Value ?? []))
  return { question: '哪个颜色？', words: [...colors], from }
}

/** Of goods that stand there already: three more of them, or three in all? */
function objectToListed({ wish, goods }: Addition, line: Line, screen: Screen): Doubt | undefined {
  const { of, deed, sum, groups, verbFrom = 0, saidFrom = 0, percent } = wish
  const verb = { from: verbFrom, to: saidFrom }
  // "要L的", "裙子要L的": one more, or in the place of the M that stands there?
  const isNumbered = of?.kind === 'goods' && of.number
  if (!isNumbered && deed !== 'more' && !isCounted(wish)) {
    // "改成29" may be money, but 换成 takes goods out of the shop.
    const other = screen.screenId === 'sales' ? '换成' : '改成'
    return { question: '再加一件，还是换成这个？', words: ['再来一件', other], ...verb }
  }
  if (line.specMode === 'single' && goods.cells.length > 0) {
    return { question: `${nameLine(line)}不分颜色尺码` }
  }
  const specs = groups.flatMap((group) => group.specs)
  const isSingle = line.specMode === 'single' && (line.quantity ?? 0) > 0
  if (!isSingle && heldCells(line, specs).length === 0) return undefined
  // "S的也要两件", where one stands there: two more, or two?
  if (deed === 'more' && !/也[要来拿买]/.test(screen.text)) {
    const prices = [goods.prices, ...goods.cells.map((cell) => cell.prices)].flatMap(listPrices)
    const isOther = percent !== undefined || prices.some(({ value }) => value !== line.unitPrice)
    // "送一双" is of other goods, most likely.
    const isGift = prices.some(({ value }) => value === 0)
    if (isGift && !of) return { question: '送的是哪款？请说货号或名称' }
    return isOther ? ONE_PRICE : undefined
  }
  // "退八十"
  if (isUncounted(goods) && hasPrices(goods)) {
    return { question: '改成这个价格？', words: ['价格'], ...verb }
  }
  const { from = saidFrom, to = from, text = '' } = sum ?? groups[0]?.count ?? {}
  const said = screen.text.slice(saidFrom, from)
  const words = [`再加${said}${text}`, `${said}改成${text}`]
  return {
    question: `${nameLine(line)}已经有了，再加，还是一共这么多？`,
    words,
    from: verbFrom,
    to,
  }
}
