/** What is changed of goods that stand on the screen, or that the same sentence brings there. */

import type { ChangeWish, GoodsWish } from '../wishes'
import { changeLine } from './changeLine'
import { configurePrice, nameUnit } from './configure'
import { askWhich, identify } from './identify'
import { countAll, findLines, heldCells, narrow } from './lines'
import { packRatioOf } from './packs'
import { priceEach } from './prices'
import { setField } from './received'
import {
  type Answer,
  activeList,
  type Doubt,
  findControl,
  hasTool,
  invoke,
  isBought,
  isDoubt,
  isPriced,
  planEach,
  type Screen,
} from './screen'

export function planChange(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, isAll, isOne, of, specs, from } = wish
  const isNamed = of.length > 0 || specs.length > 0
  const isOfPrice = change.kind === 'restore' || (change.kind === 'price' && change.how !== 'set')
  if (change.kind === 'match' && !hasTool(screen, 'rematchOcrProduct')) {
    return { question: '请说哪件不要了，再说要哪件' }
  }
  if ((isAll || change.kind === 'fill') && !isNamed) return changeAll(wish, added, screen)
  if (!isNamed && added.length > 1) return { question: '说的是哪几样？', words: ['都'], from }
  if (!isNamed && isOfPrice && added.length === 0) return changeAll(wish, added, screen)
  // Of an exchange 不要了 is why it is made.
  const isReason = change.kind === 'remove' && screen.screenId === 'salesReturnExchange'
  const given = findLines(undefined, screen.page, 'salesExchangeOut')
  const [back] = findLines(of[0], screen.page, 'salesExchangeReturn')
  // "不要了，换XL"
  if (isReason && back && !given[0] && /不要.*，[换要]/.test(screen.text.slice(from))) return []
  if (!isNamed && isReason) {
    const collectionRef = 'salesExchangeOut'
    if (!screen.text.startsWith('不换', from)) return { question: '说的是哪款商品？请说货号或名称' }
    const lineRefs = given.map(({ lineRef }) => lineRef)
    return lineRefs.length > 0 ? [invoke('removeLines', { collectionRef, lineRefs })] : []
  }
  const [only] = added
  if (!isNamed && only) return changeAdded(wish, only, screen)
  const targets = of.length > 0 ? of : [undefined]
  // "裙子不退了"
  const isKept = screen.screenId === 'salesReturnExchange' && screen.text.includes('不退')
  const list = isKept ? 'salesExchangeReturn' : activeList(screen)
  return planEach(targets, (goods) => {
    const lines = narrow(findLines(goods, screen.page, list), specs)
    const [line, another] = lines
    if (another) return askWhich(lines, { of: goods, from })
    // "袜子两双，袜子送她"
    const own = added.find(({ of: said }) => goods && said?.text.includes(goods.text))
    if (!line && own) return changeAdded(wish, own, screen)
    if (!line) return { question: '列表中没有这件商品，请说货号或名称' }
    const { quantity = 1 } = line
    const isDelta = change.kind === 'price' && change.how === 'delta' && !change.isEach
    if (isDelta && (of.length > 1 || quantity > 1)) return askOfEach(from)
    // "坏的不要" may want a better one, and "那件不要了" the other.
    const isSome = quantity > 1 ? isOne || from > 0 : screen.text[from - 1] === '的'
    // "M的不要了" may be one of two colours.
    const isOfColors = new Set(heldCells(line, specs).map((cell) => cell.axis1Value)).size > 1
    if (change.kind === 'remove' && isNamed && isOfColors && !goods && !isAll) {
      return { question: '每个颜色都不要了？', words: ['都'], from }
    }
    if (change.kind === 'remove' && !isNamed && isSome) {
      const words = [...new Set(['去掉1件', `去掉${quantity}件`])]
      return { question: `${quantity}件都不要了？`, words, from, to: screen.text.length }
    }
    return changeLine(line, { ...wish, of: goods }, screen)
  })
}

/** "八折", behind goods that are only just named */
function changeAdded({ change, from }: ChangeWish, wish: GoodsWish, screen: Screen): Answer {
  const { of } = wish
  // What is only just named costs what it usually does.
  if (change.kind === 'restore') return []
  if (change.kind !== 'price' || of?.kind !== 'goods') return { question: '请把一样商品说完整' }
  if (change.said && !change.said.of) return { question: `${change.value}元，每件还是一共？` }
  const identity = identify(of, wish, screen)
  if (isDoubt(identity)) return identity
  const { number, name, known } = identity
  const prices = priceEach(change.said ? [change.said] : [], { unit: change.unit }, known, screen)
  if (isDoubt(prices)) return prices
  const target = { targetIdentity: number || name, collectionRef: activeList(screen) }
  return change.how === 'delta' && !change.isEach
    ? lowerTotal(change.value, from, screen)
    : configurePrice(target, [], change, screen)
}

const PRICE_TOOLS = ['changeSalePrices', 'changeCostPrices', 'changeDealPrices'] as const

/** "都打九折", "全部删掉" */
function changeAll(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, isAll, from } = wish
  const collectionRef = activeList(screen)
  const lines = findLines(undefined, screen.page, collectionRef)
  if (lines.length > 0 && added.length > 0) {
    return { question: '列表中原有的商品也一起改吗？请分两句说' }
  }
  if (lines.length === 0 && added.length === 0) return { question: '列表中还没有商品' }
  const target = { scope: 'all' }
  switch (change.kind) {
    case 'remove':
      return collectionRef
        ? [invoke('clearCollection', { collectionRef })]
        : [{ op: 'tap', targetRef: 'toolbar/clearCart' }]
    case 'restore':
      if (isPriced(screen)) break
      return [invoke('restoreInventoryCheckBookQuantities', { collectionRef, target })]
    case 'fill':
      return [invoke('fillTransferQuantitiesFromStock', { collectionRef, target })]
  }
  if (change.kind !== 'price') {
    return lines.length > 0
      ? planEach(lines, (line) => changeLine(line, { ...wish, of: undefined }, screen))
      : { question: '请一样一样地说' }
  }
  const { how, value, role, unit, said } = change
  // "一件半价", of two
  const isOne = /^一[件条个双套]/.test(screen.text.slice(from)) && countAll(lines) > 1
  if (isOne && how !== 'set') return { question: '每件都便宜？', words: ['每'], from, to: from + 1 }
  const isOfMany = value < 0 || countAll(lines) > 1
  if (how === 'delta' && !change.isEach && isOfMany) {
    // "全部便宜五块" may be five for each, and "总价便宜五块" isn't.
    const isOfTotal = screen.text.startsWith('总价', from)
    return isAll && !isOfTotal ? askOfEach(from) : lowerTotal(value, from, screen)
  }
  // One tool for all of them also tells which have no price yet.
  const isOfDeal = role === 'price' || (role === 'cost') === isBought(screen)
  const tool = PRICE_TOOLS.find((name) => isOfDeal && hasTool(screen, name))
  const isOfPieces = how === 'percent' || !lines.some((line) => packRatioOf(line, screen))
  if (tool && lines.length > 0 && how !== 'set' && value !== 0 && isOfPieces) {
    return [invoke(tool, { collectionRef, target, operation: how, value, ...nameUnit(unit) })]
  }
  const each = { ...wish, change: { ...change, said: said && { ...said, of: 'each' as const } } }
  return lines.length > 0
    ? planEach(lines, (line) => changeLine(line, { ...each, of: undefined }, screen))
    : planEach(added, (goods) => changeAdded(each, goods, screen))
}

function askOfEach(from: number): Doubt {
  return { question: '每件这么多，还是一共？', words: ['每件', '一共'], from }
}

/** Of more pieces than these, nobody knows whether each is cheaper. */
const FEW = 3

/** "便宜十块", of the whole document */
function lowerTotal(yuan: number, from: number, screen: Screen): Answer {
  const lines = findLines(undefined, screen.page, undefined)
  const field = findControl(screen, '/discount')
  const isMore = screen.text.startsWith('再', from)
  const isOfAll = countAll(lines) <= FEW || /^(?:总价|.{0,2}抹)/.test(screen.text.slice(from))
  return field && yuan < 0 && (!field.value || isMore) && isOfAll
    ? setField(field.targetRef, -yuan, isMore, screen)
    : askOfEach(from)
}
