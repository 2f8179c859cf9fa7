/** What is changed of goods that stand on the screen, or that the same sentence brings there. */

import type { ChangeWish, Goods, GoodsWish } from '../wishes'
import { askIfEach, changeLine } from './changeLine'
import { countByBooks, nameUnit } from './configure'
import { countsOf } from './countGoods'
import { LISTS } from './exchange'
import { planGoods } from './goods'
import { askWhich, countAll, countHeld, findLines, heldCells, narrow } from './lines'
import { ASK_OF_LISTED, isTotalOf } from './prices'
import { setField } from './received'
import type { Answer, Screen } from './screen'
import { findControl, hasFlaw, hasTool, hasWord, invoke, isDoubt, planEach, textOf } from './screen'

/**
 * Turns a spoken change into steps for the screen, or into a question where it could mean more
 * than one thing. The checks run from narrow to broad and the first that fits wins, so their order
 * matters. Goods or specs that were named go to changeNamed, which needs exactly one line. Changes
 * of the whole document go to changeAll, and one that follows a single added item goes to
 * changeAdded. Both may pass money off to lowerTotal, which fills the discount field. An empty
 * list means that nothing is to be done, while a question stops the plan.
 */
export function planChange(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, isAll, isOne, of, specs, verb, from } = wish
  if (change.kind === 'match' && !hasTool(screen, 'rematchOcrProduct'))
    return { question: '请说哪件不要了，再说要哪件' }
  // A price change goes by how it is told and any other by its kind, so one word can be tested
  // below for both.
  const how = change.kind === 'price' ? change.how : change.kind
  // "不用退了，抵账" is of the money.
  const isOfBack = how === 'remove' && verb?.list === LISTS.back && !of[0] && !specs[0]
  if (isOfBack && hasWord(screen, 'credit')) return []
  // "只能算两百", "灰的那件算六十": of what came back, or of what goes out?
  const lists = new Set(narrow(findLines(screen, of[0]), specs).map((line) => line.collectionRef))
  const isOfBoth = !verb?.list && lists.size > 1
  if (isOfBoth && change.kind === 'price' && !/新|走/.test(textOf(screen)))
    return { question: '是退回来的，还是换出去的？', words: ['退的', '新的'], from }
  if (isOfBoth && how === 'swap' && specs[0])
    return { question: '请说“退的那件是…”，或者“拿的那件是…”' }
  // "再来件灰色M，灰色不要了": no grey one stands there yet.
  const isListed = screen.lines.some((line) => heldCells(line, specs)[0])
  if (added[0] && !of[0] && specs[0] && !isListed) return ASK_IN_FULL
  // Specs without goods still need one round, hence the single undefined, which changeNamed takes
  // as no name given.
  if (of[0] ?? specs[0])
    return planEach(of[0] ? of : [undefined], (goods) => changeNamed(goods, wish, screen))
  const [only, another] = added
  // "便宜十块", behind several goods, is off what they come to; "打九折" may be of the last.
  const isOff = another && how === 'delta'
  // With one item just added, a delta or percent is left to changeAdded. With two, a delta is of
  // the document, but a percent falls through to the question below.
  const isOfDocument = how === 'fill' || isOff || (!only && /restore|delta|percent/.test(how))
  // "不换了"
  if (isAll || (verb?.list && !isOne) || isOfDocument) return changeAll(wish, added, screen)
  // Of an exchange 不要了 is why it is made.
  const isReason = screen.screenId === 'salesReturnExchange' && how === 'remove' && !verb?.list
  if (another || isReason) return { question: '说的是哪几样？', words: ['都'], from }
  // "先给了一百", and then "看错了，是一百五"
  const paid = Number(findControl(screen, '/paidAmount')?.value)
  // A missing paid field gives NaN, which is not above 0, so the question comes only where money
  // was already paid.
  const said = change.kind === 'price' && !/价/.test(textOf(screen)) && change.said
  if (said && hasWord(screen, 'correction') && paid > 0)
    return { question: '付了这么多，还是价格这么多？', words: ['付了', '价格'], from: said.from }
  return only ? changeAdded(wish, only, screen) : changeNamed(undefined, wish, screen)
}

const ASK_IN_FULL = { question: '请把一样商品说完整' }

/** Of the only goods there are, where none are named. */
function changeNamed(goods: Goods | undefined, wish: ChangeWish, screen: Screen): Answer {
  const { change, isAll, isOne, of, specs, verb, from } = wish
  // "不是M，是S" may be about what came back.
  const list = change.kind === 'swap' && specs[0] ? undefined : screen.list
  const lines = narrow(findLines(screen, goods, verb?.list ?? list), specs)
  const [line, another] = lines
  if (another) return askWhich(lines, { of: goods, from })
  // "26067只剩一个"
  if (!line && goods && change.kind === 'set' && screen.screenId === 'inventoryCheck') {
    // The goods are not on the stocktake yet, so the count becomes goods to add. Its empty text
    // spans from `from` to `from`, as it has no words of its own.
    const sum = { ...change.count, text: '', from, to: from }
    const groups = [{ specs, isApart: false, prices: [] }]
    const counted = { of: goods, from, isNew: false, sum, groups, prices: [] }
    return planGoods({ kind: 'goods', ...counted }, screen)
  }
  if (!line) return { question: '列表中没有这件商品，请说货号或名称' }
  const held = countHeld(line, specs) ?? 1
  // "第二件半价" may be one of the two in the first line.
  const place = goods?.kind === 'place' && /[件条双个]$/.test(goods.text) ? goods.place : 0
  // Place 2 over lines of 1 and 1 gives 2 and passes. Over lines of 2 and 1 it gives 3, so the
  // second piece isn't the second line.
  if (change.kind === 'price' && place > 0 && countAll(screen.lines.slice(0, place)) !== place)
    return { question: '说的是哪款商品？请说货号或名称' }
  const isDelta = change.kind === 'price' && change.how === 'delta' && !change.isEach
  if (isDelta && !isAll && !screen.isBought && (of.length > 1 || held > 1))
    return { ...ASK_OF_EACH, from }
  // "那件不要了" and "最后一件不要了" may leave the other.
  const isPiece = place !== 0 && !specs[0] && !goods?.text.endsWith('个')
  // Without a name, removal is also in doubt if one piece was meant, if words came before it, or
  // if the line has a second colour or size.
  const isOpen = isPiece || (!goods && !specs[0] && (isOne || from > 0 || line.cells?.[1]))
  if (change.kind === 'remove' && held > 1 && isOpen) {
    const words = ['去掉1件', `去掉${held}件`]
    // The answer belongs anywhere behind the name of the goods, so the range has no end.
    const behind = { from: goods?.to ?? from, to: Number.POSITIVE_INFINITY }
    return { question: `${held}件都不要了？`, words, ...behind }
  }
  return changeLine(line, { ...wish, of: goods ? [goods] : [] }, screen)
}

/** "八折", behind goods that are only just named */
function changeAdded(told: ChangeWish, wish: GoodsWish, screen: Screen): Answer {
  const { change } = told
  if (change.kind !== 'price' || wish.of?.kind !== 'goods') return ASK_IN_FULL
  if (hasFlaw(screen) && !told.isAll && countAll(countsOf(wish)) > 1) return askIfEach(told)
  if (change.how === 'delta' && !change.isEach) return lowerTotal(told, change.value, screen)
  const priced = planGoods({ ...wish, off: change }, screen)
  // The goods are planned once more with the price change in them, and the first step of that plan
  // is left out. A question has no steps and goes back whole.
  return isDoubt(priced) ? priced : priced.slice(1)
}

const PRICE_TOOLS = ['changeSalePrices', 'changeCostPrices', 'changeDealPrices'] as const

/** "都打九折", "全部删掉" */
function changeAll(wish: ChangeWish, added: readonly GoodsWish[], screen: Screen): Answer {
  const { change, verb, from, except = [] } = wish
  const collectionRef = verb?.list ?? screen.list
  // "这个打八折", "有瑕疵，打八折"
  const isPart = change.kind === 'price' && change.how !== 'delta' && hasFlaw(screen)
  // A flawed piece may be in any list, so the search isn't held to one here.
  const all = findLines(screen, undefined, isPart ? undefined : collectionRef)
  const kept = except.flatMap((goods) => findLines(screen, goods))
  // Compares the line objects themselves, so findLines must give the same objects in both calls.
  const lines = all.filter((line) => !kept.includes(line))
  if ((isPart || hasWord(screen, 'this')) && lines[1] && !wish.isAll)
    return askWhich(lines, { from })
  if (lines[0] && added[0]) return ASK_OF_LISTED
  if (added[0]) return planEach(added, (goods) => changeAdded(wish, goods, screen))
  // "不换了", where nothing was handed out
  if (!lines[0]) return verb?.list ? [] : { question: '列表中还没有商品' }
  if (change.kind === 'remove' && !verb?.list) {
    return collectionRef
      ? [invoke('clearCollection', { collectionRef })]
      : [{ op: 'tap', targetRef: 'toolbar/clearCart' }]
  }
  // On a priced screen a restore is of the price, so it goes on to changeLine, which looks up the
  // usual price of each line.
  if (change.kind === 'fill' || (change.kind === 'restore' && !screen.isPriced))
    return [countByBooks(change.kind, { collectionRef })]
  if (change.kind === 'price' && change.how !== 'set') {
    const { how: operation, value, role, unit, isEach } = change
    const isOfOne = wish.isOne && !wish.isAll && !screen.isBought
    if (isOfOne && countAll(lines) > 1 && role === 'price') return askIfEach(wish)
    // A rise of 10 on a single piece goes on to the tools below. A cut, or any delta over several
    // pieces, is first taken as money off the total.
    if (operation === 'delta' && !isEach && (value < 0 || countAll(lines) > 1))
      return lowerTotal(wish, value, screen)
    // One tool for all of them also tells which have no price yet.
    const isOfDeal = role === 'price' || (role === 'cost') === screen.isBought
    // The tool takes the whole list as its target, so it is no use where only part is meant or
    // some lines are kept. The first name in PRICE_TOOLS that the screen has wins.
    const tool =
      isOfDeal && !isPart && !kept[0] && PRICE_TOOLS.find((name) => hasTool(screen, name))
    const target = { scope: 'all' }
    if (tool && value !== 0)
      return [invoke(tool, { collectionRef, target, operation, value, ...nameUnit(unit) })]
  }
  // One figure over several lines may be what they come to. Only without a verb is it tried as the
  // total, and otherwise each line gets it.
  const said = change.kind === 'price' && !verb && lines[1] ? change.said : undefined
  const prices = lines.map(({ unitPrice = 0 }) => unitPrice)
  if (said && findControl(screen, '/total') && isTotalOf(said, prices, screen))
    return setField('/total', said.yuan, false, screen)
  return planEach(lines, (line) => changeLine(line, wish, screen))
}

const ASK_OF_EACH = { question: '每件这么多，还是一共？', words: ['每件', '一共'] }

/** Of more pieces than these, nobody knows whether each is cheaper. */
const FEW = 3

/** "便宜十块", of the whole document */
function lowerTotal({ from, isAll, verb }: ChangeWish, yuan: number, screen: Screen): Answer {
  const field = findControl(screen, '/discount')
  const isMore = verb?.isAgain === true
  const said = screen.words.filter((word) => word.kind === 'count')
  // Pieces on the screen and counts in the sentence are taken together: 2 there and 1 said make 3,
  // which is still few enough. A rise is never clear here.
  const isClear = !isAll && yuan < 0 && countAll([...screen.lines, ...said]) <= FEW
  // A discount that is already there is touched only if more was asked for. The field holds what
  // is taken off as a positive number, so -10 goes in as 10.
  return field && isClear && (!field.value || isMore)
    ? setField(field.targetRef, -yuan, isMore, screen)
    : { ...ASK_OF_EACH, from }
}
