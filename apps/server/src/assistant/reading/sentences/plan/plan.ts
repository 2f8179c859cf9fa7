/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import { safeAdd, safeDivide } from '@corvane/shared/money'
import { type GoodsWish, HALF, isCounted, type PartnerWord, pricesOf, type Wish } from '../wishes'
import { planChange } from './change'
import { configure, countCells } from './configure'
import { changeForm, stockEach } from './form'
import { planGoods } from './goods'
import { cellsOf } from './lines'
import { amountOf, endDiscount, readReceived, setField } from './received'
import { type Answer, hasTool, invoke, isDoubt, planEach, type Screen, setValue } from './screen'
import { joinWishes, payInFull } from './together'
import { dueAfter, findConflict, foresee, REMOVAL, readArgs, setsPrice } from './written'

/** Each is compared with all others, and nobody names as many in one breath. */
const MOST_GOODS = 200

export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const changes = said.filter((wish) => wish.kind === 'change')
  const groups = said.flatMap((wish) => (wish.kind === 'goods' ? wish.groups : []))
  const cells = cellsOf([...changes, ...groups].flatMap(({ specs }) => specs))
  if (said.length + cells.length > MOST_GOODS) {
    return { question: '一次说得太多了，请分几次说' }
  }
  const priced = joinWishes(said, screen)
  if (isDoubt(priced)) return priced
  const bought = planEach(priced, (wish) => (wish.kind === 'goods' ? planGoods(wish, screen) : []))
  const sum = amountOf(foresee(isDoubt(bought) ? [] : bought, screen))
  const meant = readReceived(priced, sum, screen)
  if (isDoubt(meant)) return meant
  const wishes = payInFull(meant, screen)
  const added = wishes.filter((wish) => wish.kind === 'goods')
  // "26011和26012两件", "三条裤子，26036白色28，26052杏色28两条": how many of each?
  const isMany = ({ deed, sum, groups }: GoodsWish) =>
    deed !== 'more' && ((sum ?? groups.at(-1)?.count)?.quantity ?? 1) > 1
  const isApart = ({ of, sum }: GoodsWish) => sum && of?.kind === 'goods' && of.isApart && added[1]
  const many = added.filter(isMany)
  const isClear = (wish: GoodsWish) => isCounted(wish) || pricesOf(wish)[0] !== undefined
  const isOpen = many[0] && (many.some(isApart) || !added.every(isClear))
  if (isOpen) return { question: '每样要几件？请都说上件数' }
  const inOrder = [...wishes].sort((a, b) => placeOf(a) - placeOf(b))
  const answer = planEach(inOrder, (wish) => planWish(wish, added, screen))
  if (isDoubt(answer)) return answer
  const kept = answer.map((step) => keepFilled(step, answer, screen))
  const due = dueAfter(kept, screen)
  const planned = kept.map((step) => {
    if (!('value' in step)) return step
    if (step.value === HALF) return { ...step, value: safeDivide(due, 2) }
    // "欠一百": all else is paid.
    return Number(step.value) < 0
      ? { ...step, value: Math.max(0, safeAdd(due, Number(step.value))) }
      : step
  })
  // "少一件，只要两件" and "不调了，删掉" say the same twice.
  const told = planned.map((step) => JSON.stringify(step))
  const steps = planned.filter((step, index) => {
    // "便宜九块，算三百"
    const isOff = step.op === 'setValue' && step.targetRef.endsWith('/discount') && step.value !== 0
    if (isOff && !screen.lines[1] && planned.slice(index + 1).some(setsPrice)) return false
    return told[index]?.includes('"add') || told.indexOf(told[index] ?? '') === index
  })
  // What was agreed for all ends when some of them are put back, or the only ones get another price.
  const isLess = (wish: Wish) =>
    wish.kind === 'change' && /remove|less|set|restore/.test(wish.change.kind)
  const isEnded = wishes.some(isLess) || (!screen.lines[1] && steps.some(setsPrice))
  return findConflict(steps, screen) ?? [...(isEnded ? endDiscount(screen) : []), ...steps]
}

/** "M不要了，拿件L的": a line that gets other pieces stays for them. */
function keepFilled(step: ScreenAgentStep, steps: readonly ScreenAgentStep[], screen: Screen) {
  const told = JSON.stringify(step)
  const line = screen.lines.find(({ lineRef }) => REMOVAL.test(told) && told.includes(lineRef))
  const isFilled = steps
    .map(readArgs)
    .some((other) => other.isAdded && other.lineRef === line?.lineRef)
  if (!line?.cells?.[0] || !isFilled) return step
  const gone = line.cells.map((cell) => ({ ...cell, quantity: 0 }))
  return configure(line, { quantityPlan: countCells(gone) })
}

/** Prices wait for the goods, figures for the unit that is shown, and what is paid for all of them. Whoever saves has said all. */
const ORDER: readonly Wish['kind'][] = ['partner', 'goods', 'change', 'tap', 'value']

function placeOf(wish: Wish): number {
  const isLast = 'targetRef' in wish && /\/(?:paidAmount|payInFull)$|^footer/.test(wish.targetRef)
  return isLast ? ORDER.length : ORDER.indexOf(wish.kind)
}

function planWish(wish: Wish, added: readonly GoodsWish[], screen: Screen): Answer {
  switch (wish.kind) {
    case 'goods':
      return planGoods(wish, screen)
    case 'change': {
      // "换成XL，再加一件M" is of what stands there.
      const before = added.filter(({ from }) => from < wish.from)
      return screen.isForm ? changeForm(wish) : planChange(wish, before, screen)
    }
    case 'partner':
      return planPartner(wish, screen)
    case 'tap':
      return [{ op: 'tap', targetRef: wish.targetRef }]
    case 'value': {
      const { targetRef, value, isEach, isMore = false, from } = wish
      if (targetRef === 'form/openingStock' && added.some(({ groups }) => groups.length > 0)) {
        const question = `每样库存${value}件？`
        return isEach ? stockEach(value) : { question, words: ['每样'], from }
      }
      if (!targetRef) return { question: `${value}元是哪几样的？请说每样多少钱` }
      return setField(targetRef, value, isMore, screen)
    }
  }
}

function planPartner({ name, phone }: PartnerWord, screen: Screen): Answer {
  const shop = { role: 'target', identity: name }
  if (hasTool(screen, 'resolveTransferShop')) return [invoke('resolveTransferShop', shop)]
  if (screen.isForm) return []
  const tools = ['resolvePurchaseReturnSupplier', 'resolveSalesCustomer'] as const
  const tool = tools.find((each) => hasTool(screen, each))
  return [tool ? invoke(tool, { name, phone }) : setValue(SCREEN_TARGETS.supplierName, name ?? '')]
}
