/** What is meant by goods: more of them, a price of those that are there, or colours of a new product. */

import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import {
  type GoodsWish,
  type GoodsWord,
  type Heard,
  isCounted,
  type PriceRole,
  pricesOf,
} from '../wishes'
import { changeLine } from './changeLine'
import { configure, configurePrice, countCells, nameCell } from './configure'
import { type CountedGoods, countGoods } from './countGoods'
import { LISTS } from './exchange'
import { fillForm } from './form'
import { findLatest } from './latest'
import {
  askWhich,
  askWhichCell,
  type Cell,
  countHeld,
  findLines,
  heldCells,
  type Identity,
  identify,
  isMeant,
  isWanted,
  nameLine,
  narrow,
  readLabel,
  specsInCommon,
  specsOf,
} from './lines'
import { listPrices, ONE_PRICE, type Prices, piecesIn, usualPrice } from './prices'
import type { Answer, Doubt, Line, Screen } from './screen'
import { hasFlaw, hasTool, hasWord, invoke, isDoubt, planEach, textOf } from './screen'

export function planGoods(wish: GoodsWish, screen: Screen): Answer {
  if (screen.isForm) return fillForm(wish, screen)
  const specs = wish.groups.flatMap((group) => group.specs)
  const latest = findLatest(wish, screen)
  const collectionRef = latest[0]?.collectionRef ?? LISTS[wish.deed ?? ''] ?? screen.list
  // "包九十买的", on whichever list it stands
  const isOfPrice = !wish.deed && !isCounted(wish) && pricesOf(wish)[0] !== undefined
  const named = findLines(screen, wish.of, isOfPrice ? undefined : collectionRef)
  const lines = latest[0] ? latest : narrow(named, specs)
  const [line, another] = lines
  const isOnBoth = lines.some((other) => other.collectionRef !== line?.collectionRef)
  if (another && !isOnBoth) return askWhich(lines, wish)
  // Who names more goods, or those that came back already, may bring or take them.
  const isOfBack = wish.deed === 'more' && collectionRef === LISTS.back
  const there = line ?? findLines(screen, wish.of)[0]
  const isUnclear = wish.deed ? isOfBack : isOnBoth || (!isOfPrice && there?.quantity)
  if (screen.screenId === 'salesReturnExchange' && isUnclear && !latest[0])
    return { question: '是退回来的，还是换出去的？', words: ['退', '换'], from: wish.from }
  const goods = line ? ({ kind: 'goods', ...readLabel(line) } as const) : wish.of
  if (goods?.kind !== 'goods') return { question: '说的是哪款商品？请说货号或名称' }
  const identity = identify(goods, wish, screen)
  if (isDoubt(identity)) return identity
  const before = line && !wish.before?.sizes[0] ? specsInCommon(line, wish) : wish.before
  const said = countGoods({ ...wish, before }, identity.known, line, screen)
  if (isDoubt(said)) return said
  const held = said.cells.map((cell) => (line && countHeld(line, specsOf(cell))) || 0)
  const ofUnit = piecesIn(said.unit, line?.packRatio)
  const isRepeated = said.cells.every(({ quantity = 0 }, at) => held[at] === quantity * ofUnit)
  // "衬衫三件一共两百四", where three stand there, is about their price.
  const isOfThose = !said.isCounted || (pricesOf(wish)[0] && isRepeated)
  // "米色M九件", "酒红L六件", and then "M三件"
  const colors = new Set(line?.cells?.map(({ axis1Value = '' }) => axis1Value))
  const isOfAnyColor = colors.size > 1 && said.cells.some(({ axis1Value }) => !axis1Value)
  if (isOfAnyColor && !isOfThose && wish.deed !== 'more')
    return { question: '哪个颜色？', words: [...colors], from: wish.from }
  if (line && screen.screenId === 'purchaseOcr') return changeRow(line, said, screen)
  const recounted = line && findRecounted(line, wish, screen)
  if (recounted) return changeLine(line, { ...recounted, from: wish.from }, screen)
  // "灰的两件，黑的三件", "白的拿六件吧": of those that stand there it is how many there are in all.
  const isOpen = ({ kind, text }: Heard) => /yuan|number|rest|each/.test(kind) || text === '也'
  const isAsked = !wish.deed || (wish.deed === 'add' && isWanted(wish, screen))
  const isTold = isAsked && !wish.of && specs[0] && !screen.words.some(isOpen)
  if (line && isTold && said.isCounted && !isRepeated && !held.includes(0) && screen.isPriced)
    return [configure(line, { quantityPlan: countCells(said.cells) })]
  // "26011", and then "黑色M": a line without pieces waits for them.
  const isWaiting = line?.quantity === 0 && specs.length > 0
  if (line && !wish.deed && !isWaiting && isOfThose) return changePrices(line, said, screen)
  if (line?.cells?.[1] && !specs[0] && isCounted(wish)) return askWhichCell(line, wish)
  return findObjection(said, screen) ?? addGoods(said, identity, { ...screen, list: collectionRef })
}

/** "M的要两件", where one stands there, are two in all, and so are "M是两件"; with money they may be two more. */
function findRecounted(line: Line, wish: GoodsWish, screen: Screen) {
  const { deed, verb, groups, sum } = wish
  const [{ specs = [], count = sum } = {}, another] = groups
  const isThere = specs.length === 0 || heldCells(line, specs).length > 0
  if (!count || another || !isThere || pricesOf(wish).length > 0) return undefined
  const isMoney = screen.words.some(({ kind }) => kind === 'yuan' || kind === 'number')
  const isAsked = deed === 'add' && textOf(screen, verb?.from, verb?.to).endsWith('要')
  const isMore = count.quantity > (countHeld(line, specs) ?? 0)
  const isTold = /(?<!不)(?:是|一共)$/.test(textOf(screen, 0, count.from))
  const isInAll = isTold || (isAsked && isMore && !isMoney)
  // "还有两件", "又找到两件", where four were counted
  const isFound = screen.screenId === 'inventoryCheck' && (deed === 'more' || deed === 'also')
  const change = { kind: isInAll ? 'set' : 'more', count, isEach: false } as const
  return isInAll || isFound ? { specs, change } : undefined
}

/** Of a slip, whose rows are there already: "第二行九件，单价五十" */
function changeRow(line: Line, said: CountedGoods, screen: Screen): Answer {
  const { sum: count, deed = '', from } = said.wish
  // "第二行多来了一件", "第二行还有一件"
  const isMore = /more|also/.test(deed) || /还有$/.test(textOf(screen, 0, count?.from))
  if (!count) return changePrices(line, said, screen)
  const change = { kind: isMore ? 'more' : 'set', count, isEach: false } as const
  const counted = changeLine(line, { specs: [], change, from }, screen)
  const priced = pricesOf(said.wish)[0] ? changePrices(line, said, screen) : []
  return planEach([counted, priced], (answer) => answer)
}

/** "要雾蓝的", "粉的要S": in the place of the only piece that may be meant, or one more? */
function replace(line: Line, wish: GoodsWish, screen: Screen): Answer {
  const { groups, verb, from } = wish
  const [to, another] = groups.flatMap(({ specs }) => specs)
  const isSale = screen.screenId === 'sales'
  if (to && !another && isSale && isWanted(wish, screen)) {
    const { first = 'colors', colors, sizes } = to
    const named = { colors: [], sizes: [], [first]: to[first] }
    const [cell, other] = heldCells(line, colors[0] && sizes[0] ? [named] : [])
    if (cell?.quantity === 1 && !other)
      return changeLine(line, { specs: specsOf(cell), change: { kind: 'swap', to }, from }, screen)
  }
  // "改成29" may be money, but 换成 takes goods out of the shop.
  const words = ['再来一件', isSale ? '换成' : '改成']
  return { question: '再加一件，还是换成这个？', words, ...verb }
}

/** "26006一百五" of goods that stand there */
function changePrices(line: Line, { wish, unit = '件', cells }: CountedGoods, screen: Screen) {
  const { from, groups } = wish
  const changes = cells.flatMap((cell) => {
    // "灰色的八十" holds in each size.
    const specs = cells[1] ? specsOf(cell) : groups.flatMap((group) => group.specs)
    return listPrices(cell.prices).map((price) => ({ specs, change: { unit, ...price }, from }))
  })
  if (!changes[0]) return { question: `“${nameLine(line)}”要改什么？` }
  return planEach(changes, (change) => changeLine(line, change, screen))
}

const TOOLS = ['addSalesProduct', 'addProduct', 'addExistingProduct'] as const

const PRICE_FIELDS: Readonly<Record<string, Partial<Record<PriceRole, string>>>> = {
  addSalesProduct: { price: 'salePrice', retail: 'salePrice' },
  addProduct: { price: 'costPrice', cost: 'costPrice', retail: 'retailPrice' },
  addExistingProduct: { price: 'unitPrice', cost: 'unitPrice', retail: 'unitPrice' },
}

function addGoods(goods: CountedGoods, { number, name, known }: Identity, screen: Screen): Answer {
  const { wish, line, unit, cells, isSplit } = goods
  const { list: collectionRef } = screen
  const tool = TOOLS.find((each) => hasTool(screen, each)) ?? 'addExistingProduct'
  const fields = (screen.isPriced && PRICE_FIELDS[tool]) || {}
  const priced = cells.flatMap((cell) => listPrices(cell.prices))
  if (priced.some(({ role }) => !fields[role])) return { question: '这里不填这个价格' }
  const write = (named: Prices) =>
    Object.fromEntries(listPrices(named).map(({ role, value }) => [fields[role], value]))
  // More of a product that is new to the shop goes by its number.
  const isListed = line && !(line.isNewProductDraft && tool === 'addSalesProduct')
  const ofLine = isListed && { lineRef: line.lineRef, ...(!collectionRef && { attach: 'line' }) }
  const named = number ? { productCode: number + name } : { productName: name }
  // Of goods that stand there only what was named changes its price.
  const prices = new Set(cells.map((cell) => JSON.stringify(cell.prices)))
  // What comes with a gift isn't given away, nor has it the price of a flawed piece.
  const isOfAll = prices.size === 1 && !line && cells[0]?.prices.price !== 0 && !hasFlaw(screen)
  // "26014一百" is one, as 26014 alone is.
  const usual = !isSplit && !screen.isBought && pricesOf(wish)[0] ? 1 : undefined
  // "M两件打九折", and then "L一件", holds for both, and "L一件打八折" is off what it usually costs.
  const isFurther = line !== undefined || isNamedAhead({ number, name }, wish.from, screen)
  // Where M and L have prices of their own, XL has none of them.
  const paid = new Set(line?.cells?.flatMap(({ unitPrice }) => unitPrice || []))
  const isUsual = wish.off ? isFurther : paid.size > 1
  const isThere = (cell: Cell) => line && heldCells(line, specsOf(cell))[0]
  const matrixQuantities = cells.map(({ prices: own, quantity = usual, ...cell }) => ({
    ...nameCell(cell),
    ...(quantity !== undefined && { quantity }),
    ...(isUsual && !isThere(cell) && write({ price: usualPrice(known, screen, cell) })),
    ...(!isOfAll && write(own)),
  }))
  const step = invoke(tool, {
    collectionRef,
    ...(ofLine || named),
    forceNew: (wish.isNew && !known) || undefined,
    unit,
    ...(isOfAll && write(cells[0]?.prices ?? {})),
    ...(isSplit ? { matrixQuantities } : matrixQuantities[0]),
    ...(isSplit && tool === 'addProduct' && { specMode: 'multi' }),
  })
  if (!wish.off) return [step]
  const target = { targetIdentity: number || name, collectionRef }
  // "M一件有线头，打八折": others have no flaw.
  const isOwn = isSplit && (isFurther || hasFlaw(screen))
  const discount = configurePrice(target, isOwn ? cells : [], wish.off, screen)
  return isDoubt(discount) ? discount : [step, ...discount]
}

function isNamedAhead(goods: Omit<GoodsWord, 'kind'>, from: number, { words }: Screen): boolean {
  return words.some((word) => word.kind === 'goods' && word.from < from && isMeant(goods, word))
}

/** Why counted goods can't be put in as they were said. */
function findObjection(goods: CountedGoods, screen: Screen): Answer | undefined {
  const { line, cells } = goods
  const isUnsplit = line?.cells?.some((cell) => isUnsplitAttributeName(cell.axis2Value))
  if (isUnsplit && cells.some((cell) => cell.axis2Value)) return { question: '请先在列表中分尺码' }
  const isStocktake = screen.screenId === 'inventoryCheck'
  const counts = cells.map(({ quantity }) => quantity)
  // "26011黑色M全部给分店" may be more than one.
  const isAll = screen.screenId === 'inventoryTransfer' && hasWord(screen, 'all')
  const isCounted = isStocktake || isAll || goods.isCounted
  const isOpen = isCounted && counts.includes(undefined)
  if (isOpen || (counts.includes(0) && !isStocktake)) return { question: '每样几件？请再说一次' }
  if (isStocktake) return objectToStocktake(goods, screen)
  return line && objectToListed(goods, line, screen)
}

function objectToStocktake(goods: CountedGoods, screen: Screen): Doubt | undefined {
  const { wish, known, cells, line, isSplit } = goods
  const { of, deed, groups } = wish
  const isPlaced = screen.words.some((word) => word.kind === 'particle' && word.isPlace)
  const isPart = isPlaced && !of && groups.length === 0
  if (deed === 'more' || isPart) return { question: '盘点请直接说一共有几件' }
  const { colors: all = [], sizes = [] } = known ?? {}
  // "黑色没有", "M没有", "26012M没有": which of them, where several may be meant?
  const isSizeSaid = groups.every(({ each, specs }) => each || specs.every(({ sizes }) => sizes[0]))
  const gone = cells.find(({ quantity }) => quantity === 0)
  const isOpen =
    gone &&
    !(isSizeSaid && gone.axis1Value) &&
    (line?.specMode === 'multi' || (all[1] && gone.axis2Value))
  const question = '请说颜色和尺码'
  if (isOpen) return { question }
  // "26045都没了", "26045三件": each colour and size has a count of its own.
  const isWhole = of && !groups.some(({ specs }) => specs[0]) && (all[1] ?? sizes[1])
  if (!isWhole || (isSplit && !gone)) return undefined
  return { question, words: [...(gone ? ['每个码'] : []), ...all], from: of.to }
}

/** Of goods that stand there already: three more of them, or three in all? */
function objectToListed(goods: CountedGoods, line: Line, screen: Screen): Answer | undefined {
  const { of, deed, sum, groups, verb = { from: 0, to: 0 }, off } = goods.wish
  const isNumbered = of?.kind === 'goods' && of.number !== undefined
  const isMore = deed === 'more' || deed === 'also'
  const isOpen = !isNumbered && !isMore && !isCounted(goods.wish)
  if (isOpen && line.quantity !== 0) return replace(line, goods.wish, screen)
  const name = nameLine(line)
  if (line.specMode === 'single' && goods.isSplit) return { question: `${name}不分颜色尺码` }
  if (!countHeld(line, goods.cells.flatMap(specsOf))) return undefined
  // Another price of more of them is found out at the end.
  if (deed === 'more') return off?.how === 'percent' && off.value ? ONE_PRICE : undefined
  const { from = verb.to, to = from, text = '' } = sum ?? groups[0]?.count ?? {}
  const said = textOf(screen, verb.to, from)
  // What comes back is none that goes out.
  const isBack = deed === 'back'
  const how = textOf(screen, verb.from, verb.to)
  if (isBack && /^[再又还]/.test(how)) return undefined
  // What a supplier gives away stays a gift.
  const more = isBack ? '退' : /^送(?!来)/.test(how) ? '送' : '加'
  const words = [`再${more}${said}${text}`, `${isBack ? '退的' : ''}${said}改成${text}`]
  return { question: `${name}已经有了，再加，还是一共这么多？`, words, from: verb.from, to }
}
