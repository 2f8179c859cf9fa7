/** What is changed of goods that stand on the screen, or that the same sentence brings there. */

import type { ChangeWish, GoodsWish } from '../wishes'
import { changeLine } from './changeLine'
import { configurePrice, countByBooks, nameUnit } from './configure'
import { planGoods } from './goods'
import { askWhich, countAll, countHeld, findLines, identify, narrow } from './lines'
import { ASK_OF_LISTED } from './prices'
import { setField } from './received'
import type { Answer, Doubt, Screen } from './screen'
import { findControl, hasTool, invoke, isDoubt, planEach } from './screen'

export function planChange(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, isAll, isOne, of, specs, verb, from } = wish
  const isNamed = of.length > 0 || specs.length > 0
  const isOfPrice = change.kind === 'restore' || (change.kind === 'price' && change.how !== 'set')
  if (change.kind === 'match' && !hasTool(screen, 'rematchOcrProduct')) {
    return { question: '请说哪件不要了，再说要哪件' }
  }
  const [only, another] = added
  // "不换了"
  const isOfAll = isAll || (verb?.list && !isOne) || change.kind === 'fill' || (isOfPrice && !only)
  if (!isNamed && isOfAll) return changeAll(wish, added, screen)
  // Of an exchange 不要了 is why it is made.
  const isReason = screen.screenId === 'salesReturnExchange' && change.kind === 'remove'
  if (!isNamed && (another || (isReason && !verb?.list))) {
    return { question: '说的是哪几样？', words: ['都'], from }
  }
  if (!isNamed && only) return changeAdded(wish, only, screen)
  const list = verb?.list ?? screen.list
  return planEach(of[0] ? of : [undefined], (goods) => {
    const lines = narrow(findLines(screen, goods, list), specs)
    const [line, another] = lines
    if (another) return askWhich(lines, { of: goods, from })
    // "袜子两双，袜子送她"
    const own = added.find(({ of: said }) => said?.text === goods?.text)
    if (!line && own) return changeAdded(wish, own, screen)
    // "26067只剩一个"
    if (!line && goods && change.kind === 'set' && screen.screenId === 'inventoryCheck') {
      const sum = { ...change.count, text: '', from, to: from }
      const groups = [{ specs, isApart: false, prices: [] }]
      const counted = { of: goods, from, isNew: false, sum, groups, prices: [] }
      return planGoods({ kind: 'goods', ...counted }, screen)
    }
    if (!line) return { question: '列表中没有这件商品，请说货号或名称' }
    const held = countHeld(line, specs) ?? 1
    const isDelta = change.kind === 'price' && change.how === 'delta' && !change.isEach
    if (isDelta && (of.length > 1 || held > 1)) return askOfEach(from)
    // "那件不要了" may leave the other.
    if (change.kind === 'remove' && !isNamed && held > 1 && (isOne || from > 0)) {
      const words = ['去掉1件', `去掉${held}件`]
      return { question: `${held}件都不要了？`, words, from, to: Number.POSITIVE_INFINITY }
    }
    return changeLine(line, { ...wish, of: goods ? [goods] : [] }, screen)
  })
}

/** "八折", behind goods that are only just named */
function changeAdded(told: ChangeWish, wish: GoodsWish, screen: Screen): Answer {
  const { change } = told
  const { of } = wish
  if (change.kind !== 'price' || of?.kind !== 'goods') return { question: '请把一样商品说完整' }
  if (change.said && !change.said.of && !told.isAll)
    return { question: `${change.value}元，每件还是一共？` }
  const identity = identify(of, wish, screen)
  if (isDoubt(identity)) return identity
  const target = { targetIdentity: identity.number || identity.name, collectionRef: screen.list }
  return change.how === 'delta' && !change.isEach
    ? lowerTotal(told, change.value, screen)
    : configurePrice(target, [], change, screen)
}

const PRICE_TOOLS = ['changeSalePrices', 'changeCostPrices', 'changeDealPrices'] as const

/** "都打九折", "全部删掉" */
function changeAll(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, verb, from } = wish
  const collectionRef = verb?.list ?? screen.list
  const lines = findLines(screen, undefined, collectionRef)
  if (!lines[0] && verb?.list) return []
  if (lines[0] && added[0]) return ASK_OF_LISTED
  if (added[0]) return planEach(added, (goods) => changeAdded(wish, goods, screen))
  if (!lines[0]) return { question: '列表中还没有商品' }
  if (change.kind === 'remove' && !verb?.list) {
    return collectionRef
      ? [invoke('clearCollection', { collectionRef })]
      : [{ op: 'tap', targetRef: 'toolbar/clearCart' }]
  }
  if (change.kind === 'fill' || (change.kind === 'restore' && !screen.isPriced)) {
    return [countByBooks(change.kind, { collectionRef })]
  }
  if (change.kind === 'price' && change.how !== 'set') {
    const { how: operation, value, role, unit, isEach } = change
    if (wish.isOne && countAll(lines) > 1 && role === 'price')
      return { question: '每件都便宜？', words: ['每'], from, to: from + 1 }
    if (operation === 'delta' && !isEach && (value < 0 || countAll(lines) > 1))
      return lowerTotal(wish, value, screen)
    // One tool for all of them also tells which have no price yet.
    const isOfDeal = role === 'price' || (role === 'cost') === screen.isBought
    const tool = isOfDeal && PRICE_TOOLS.find((name) => hasTool(screen, name))
    const target = { scope: 'all' }
    if (tool && value !== 0)
      return [invoke(tool, { collectionRef, target, operation, value, ...nameUnit(unit) })]
  }
  return planEach(lines, (line) => changeLine(line, wish, screen))
}

function askOfEach(from: number): Doubt {
  return { question: '每件这么多，还是一共？', words: ['每件', '一共'], from }
}

/** Of more pieces than these, nobody knows whether each is cheaper. */
const FEW = 3

/** "便宜十块", of the whole document */
function lowerTotal({ from, isAll, verb }: ChangeWish, yuan: number, screen: Screen): Answer {
  const field = findControl(screen, '/discount')
  const isMore = verb?.isAgain === true
  const isClear = !isAll && yuan < 0 && countAll(screen.lines) <= FEW
  return field && isClear && (!field.value || isMore)
    ? setField(field.targetRef, -yuan, isMore, screen)
    : askOfEach(from)
}
