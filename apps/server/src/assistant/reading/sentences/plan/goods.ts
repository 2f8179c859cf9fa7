/** What is meant by goods: more of them, a price of those that are there, or colours of a new product. */

import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { Known } from '../../words/words'
import { type GoodsWish, isCounted, type PriceRole } from '../wishes'
import { changeLine } from './changeLine'
import { configurePrice, nameCell } from './configure'
import { type CountedGoods, countGoods, isSplit, isUncounted, pricesIn } from './countGoods'
import { LISTS } from './exchange'
import { fillForm } from './form'
import {
  askWhich,
  askWhichCell,
  cellsOf,
  countHeld,
  findLines,
  heldCells,
  type Identity,
  identify,
  isWanted,
  nameLine,
  narrow,
  readLabel,
  specsInCommon,
  specsOf,
} from './lines'
import { listPrices, ONE_PRICE, type Prices, percentOff, piecesIn } from './prices'
import type { Answer, Doubt, Line, Screen } from './screen'
import { hasTool, invoke, isDoubt, planEach, textOf } from './screen'

export function planGoods(wish: GoodsWish, screen: Screen): Answer {
  if (screen.isForm) return fillForm(wish, screen)
  const specs = wish.groups.flatMap((group) => group.specs)
  const collectionRef = LISTS[wish.deed ?? ''] ?? screen.list
  const lines = narrow(findLines(screen, wish.of, collectionRef), specs)
  const [line, another] = lines
  if (another) return askWhich(lines, wish)
  // Who names more goods, or those that came back already, may bring or take them.
  const isOfReturn = wish.deed === 'more' && collectionRef === LISTS.back
  const isOpen = wish.deed ? isOfReturn : line && wish.of
  if (screen.screenId === 'salesReturnExchange' && isOpen) {
    return { question: '是退回来的，还是换出去的？', words: ['退', '换'], from: wish.from }
  }
  const goods = line ? ({ kind: 'goods', ...readLabel(line) } as const) : wish.of
  if (goods?.kind !== 'goods') return { question: '说的是哪款商品？请说货号或名称' }
  const identity = identify(goods, wish, screen)
  if (isDoubt(identity)) return identity
  // "M、L各两件" are no more than two.
  const isOfEach = wish.groups.every(({ each, specs: own }) => each && cellsOf(own).length === 1)
  const isMore = wish.deed === 'more' || wish.deed === 'also'
  const isOfLine = line && (!wish.of || isMore)
  const before =
    wish.before ?? (isOfLine ? specsInCommon(line, specs, isOfEach, wish.changed) : undefined)
  const said = countGoods({ ...wish, before }, identity.known, line, screen)
  if (isDoubt(said)) return said
  const changed = line && (findRecounted(line, wish, screen) ?? findReplaced(line, wish, screen))
  if (changed) return changeLine(line, { ...changed, from: wish.from }, screen)
  const isSlip = screen.screenId === 'purchaseOcr'
  if (line && !wish.deed && (isSlip || isUncounted(said) || isRepeated(line, said, wish))) {
    return changeOnly(line, said, wish, screen)
  }
  const counted = findCell(said, identity.known, line, wish)
  if (isDoubt(counted)) return counted
  const addition = { wish, identity, line, goods: counted, collectionRef }
  return findObjection(addition, screen) ?? addGoods(addition, screen)
}

/** "衬衫加五件", of which there is but one colour and size */
function findCell(goods: CountedGoods, known: Known, line: Line | undefined, wish: GoodsWish) {
  const [whole] = goods.cells
  if (isSplit(goods) || isUncounted(goods)) return goods
  const { colors = [], sizes = [] } = known ?? {}
  const isOnly = Math.max(colors.length, sizes.length) === 1 && line?.specMode !== 'single'
  const only = { axis1Value: colors[0], axis2Value: sizes[0] }
  const [cell, another] = isOnly ? [only] : (line?.cells ?? [])
  if (!cell || another) return line?.specMode === 'multi' ? askWhichCell(line, wish) : goods
  return { ...goods, cells: [{ prices: {}, ...whole, ...nameCell(cell) }] }
}

/** "M的要两件", where one stands there, are two in all, and so are "M是两件"; with money they may be two more. */
function findRecounted(line: Line, { deed, verb, groups, sum }: GoodsWish, screen: Screen) {
  const [{ specs = [], count = sum } = {}, another] = groups
  const held = heldCells(line, specs)
  if (!count || another || (specs[0] && !held[0])) return undefined
  const isMoney = screen.words.some(({ kind }) => kind === 'yuan' || kind === 'number')
  const isAsked = deed === 'add' && textOf(screen, verb?.from, verb?.to).endsWith('要')
  const isMore = count.quantity > (countHeld(line, specs) ?? 0)
  const isTold = /(?<!不)是$/.test(textOf(screen, 0, count.from))
  const isInAll = held.length < 2 && (isTold || (isAsked && isMore && !isMoney))
  // "还有两件", "又找到两件", where four were counted
  const isFound = screen.screenId === 'inventoryCheck' && (deed === 'more' || deed === 'also')
  const change = { kind: isInAll ? 'set' : 'more', count, isEach: false } as const
  return isInAll || isFound ? { specs, change } : undefined
}

/** "要雾蓝的", "粉的要S", of the only piece that may be meant: "再来一件" would bring another. */
function findReplaced(line: Line, wish: GoodsWish, screen: Screen) {
  const [{ specs: [to, another] = [] } = {}, more] = wish.groups
  const isOther = another || more || isCounted(wish) || isNumbered(wish) || wish.deed !== 'add'
  if (screen.screenId !== 'sales' || !to || isOther || !isWanted(wish, screen)) return undefined
  const { first = 'colors', colors, sizes } = to
  const named = { colors: [], sizes: [], [first]: to[first] }
  const [from, other] = heldCells(line, colors[0] && sizes[0] ? [named] : [])
  return from?.quantity === 1 && !other
    ? ({ specs: specsOf(from), change: { kind: 'swap', to } } as const)
    : undefined
}

function isNumbered({ of }: GoodsWish): boolean {
  return of?.kind === 'goods' && of.number !== undefined
}

/** "衬衫三件一共两百四", where three stand there, is about their price, and so is "衬衫一件八十". */
function isRepeated(line: Line, goods: CountedGoods, wish: GoodsWish): boolean {
  const ofUnit = piecesIn(goods.unit, line.packRatio)
  const isHeld = goods.cells.every(({ quantity = 0, ...cell }) => {
    const specs = specsOf(cell)
    const [held, another] = specs.length > 0 ? heldCells(line, specs) : [line]
    const isSame = held?.quantity === quantity * ofUnit || (quantity === 1 && !isNumbered(wish))
    return held && !another && isSame
  })
  return isHeld && pricesIn(goods).length > 0
}

/** "26006一百五" of goods that stand there; a slip holds nothing else. */
function changeOnly(line: Line, goods: CountedGoods, wish: GoodsWish, screen: Screen): Answer {
  const { unit = '件', cells } = goods
  const quantity = screen.screenId === 'purchaseOcr' && cells[0]?.quantity
  const count = { kind: 'count', quantity: quantity || 0, unit } as const
  const changes = [
    ...(quantity ? [{ specs: [], change: { kind: 'set', count, isEach: false } as const }] : []),
    ...cells.flatMap((cell) =>
      listPrices(cell.prices).map((price) => ({
        specs: specsOf(cell),
        change: { unit, ...price },
      })),
    ),
  ]
  if (changes.length === 0) return { question: `“${nameLine(line)}”要改什么？` }
  return planEach(changes, (change) => changeLine(line, { ...change, from: wish.from }, screen))
}

const TOOLS = ['addSalesProduct', 'addProduct', 'addExistingProduct'] as const

const PRICE_FIELDS: Readonly<Record<string, Partial<Record<PriceRole, string>>>> = {
  addSalesProduct: { price: 'salePrice', retail: 'salePrice' },
  addProduct: { price: 'costPrice', cost: 'costPrice', retail: 'retailPrice' },
  addExistingProduct: { price: 'unitPrice', cost: 'unitPrice', retail: 'unitPrice' },
}

interface Addition {
  readonly wish: GoodsWish
  readonly identity: Identity
  readonly line: Line | undefined
  readonly goods: CountedGoods
  readonly collectionRef: string | undefined
}

function addGoods(addition: Addition, screen: Screen): Answer {
  const { wish, identity, line, goods, collectionRef } = addition
  const { isNew, percent } = wish
  const { number, name } = identity
  const { unit, cells } = goods
  const tool = TOOLS.find((each) => hasTool(screen, each)) ?? 'addExistingProduct'
  const fields = (screen.isPriced && PRICE_FIELDS[tool]) || {}
  if (pricesIn(goods).some(({ role }) => !fields[role])) return { question: '这里不填这个价格' }
  const write = (named: Prices) =>
    Object.fromEntries(listPrices(named).map(({ role, value }) => [fields[role], value]))
  const isTwice = ({ prices }: CountedGoods['cells'][number]) =>
    Object.keys(write(prices)).length < listPrices(prices).length
  if (cells.some(isTwice)) return { question: '价格请只说一个' }
  // More of a product that is new to the shop goes by its number.
  const isListed = line && !(line.isNewProductDraft && tool === 'addSalesProduct')
  const ofLine = isListed && { lineRef: line.lineRef, ...(!collectionRef && { attach: 'line' }) }
  const named = number ? { productCode: number + name } : { productName: name }
  // Of goods that stand there only what was named changes its price.
  const prices = new Set(cells.map((cell) => JSON.stringify(cell.prices)))
  const isOfAll = prices.size === 1 && !(line && isSplit(goods))
  const matrixQuantities = cells.map(({ prices: own, quantity, ...cell }) => ({
    ...nameCell(cell),
    ...(quantity !== undefined && { quantity }),
    ...(!isOfAll && write(own)),
  }))
  const step = invoke(tool, {
    collectionRef,
    ...(ofLine || named),
    forceNew: (isNew && !identity.known) || undefined,
    unit,
    ...(isOfAll && write(cells[0]?.prices ?? {})),
    ...(isSplit(goods) ? { matrixQuantities } : matrixQuantities[0]),
    ...(isSplit(goods) && tool === 'addProduct' && { specMode: 'multi' }),
  })
  if (!percent) return [step]
  const target = { targetIdentity: number || name, collectionRef }
  const discount = configurePrice(target, isSplit(goods) ? cells : [], percentOff(percent), screen)
  return isDoubt(discount) ? discount : [step, ...discount]
}

/** Why counted goods can't be put in as they were said. */
function findObjection(addition: Addition, screen: Screen): Doubt | undefined {
  const { goods, line } = addition
  const isUnsplit = line?.cells?.some((cell) => isUnsplitAttributeName(cell.axis2Value))
  if (isUnsplit && goods.cells.some((cell) => cell.axis2Value)) {
    return { question: '列表中的还没有分尺码，请在列表中分' }
  }
  const isStocktake = screen.screenId === 'inventoryCheck'
  const counts = goods.cells.map(({ quantity }) => quantity)
  const isOpen = counts.includes(undefined) && (isStocktake || !isUncounted(goods))
  if (isOpen || (counts.includes(0) && !isStocktake)) return { question: '每样几件？请再说一次' }
  if (isStocktake) return objectToStocktake(addition, screen)
  return line && objectToListed(addition, line, screen)
}

function objectToStocktake(addition: Addition, screen: Screen): Doubt | undefined {
  const { wish, goods, line } = addition
  const { of, deed, from, groups } = wish
  const isNamed = groups.length > 0 || (of !== undefined && of.from >= from)
  const isPart = !isNamed && screen.words.some((word) => word.kind === 'particle' && word.isPlace)
  if (deed === 'more' || isPart) return { question: '盘点请直接说一共有几件' }
  // "黑色没有", "M没有": which of them, where several may be meant?
  const gone = goods.cells.find(({ quantity }) => quantity === 0)
  if (of || !gone || line?.specMode !== 'multi') return undefined
  const isSizeSaid = groups.every(({ each, specs }) => each || specs.every(({ sizes }) => sizes[0]))
  if (!isSizeSaid) return { question: '哪个尺码？' }
  const colors = new Set(line.cells?.flatMap(({ axis1Value }) => axis1Value ?? []))
  return gone.axis1Value ? undefined : { question: '哪个颜色？', words: [...colors], from }
}

/** Of goods that stand there already: three more of them, or three in all? */
function objectToListed({ wish, goods }: Addition, line: Line, screen: Screen): Doubt | undefined {
  const { deed, sum, groups, verb = { from: 0, to: 0 }, percent } = wish
  // "要L的", "裙子要L的": one more, or in the place of the M that stands there?
  if (!isNumbered(wish) && deed !== 'more' && deed !== 'also' && !isCounted(wish)) {
    // "改成29" may be money, but 换成 takes goods out of the shop.
    const other = screen.screenId === 'sales' ? '换成' : '改成'
    return { question: '再加一件，还是换成这个？', words: ['再来一件', other], ...verb }
  }
  if (line.specMode === 'single' && isSplit(goods)) {
    return { question: `${nameLine(line)}不分颜色尺码` }
  }
  const specs = goods.cells.flatMap(specsOf)
  const isSingle = line.specMode === 'single' && (line.quantity ?? 0) > 0
  if (!isSingle && heldCells(line, specs).length === 0) return undefined
  if (deed === 'more') {
    const isOther = percent || pricesIn(goods).some(({ value }) => value !== line.unitPrice)
    return isOther ? ONE_PRICE : undefined
  }
  const { from = verb.to, to = from, text = '' } = sum ?? groups[0]?.count ?? {}
  const said = textOf(screen, verb.to, from)
  const words = [`再加${said}${text}`, `${said}改成${text}`]
  const question = `${nameLine(line)}已经有了，再加，还是一共这么多？`
  return { question, words, from: verb.from, to }
}
