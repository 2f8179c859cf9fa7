/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import { type GoodsWish, isCounted, type PartnerWord, type Wish } from '../wishes'
import { planChange } from './change'
import { changeForm, stockEach } from './form'
import { planGoods } from './goods'
import { endDiscount, lowerAll, readReceived, setField } from './received'
import { type Answer, hasTool, invoke, isDoubt, planEach, type Screen, setValue } from './screen'
import { joinWishes, payInFull } from './together'
import { findConflict, readArgs, readChanges, sumUp } from './written'

export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const priced = joinWishes(said, screen)
  if (isDoubt(priced)) return priced
  const bought = planEach(priced, (wish) => (wish.kind === 'goods' ? planGoods(wish, screen) : []))
  const meant = readReceived(priced, sumUp(isDoubt(bought) ? [] : bought, screen), screen)
  if (isDoubt(meant)) return meant
  const wishes = payInFull(meant, screen)
  const added = wishes.filter((wish) => wish.kind === 'goods')
  // "26011和26012两件", "三条裤子，26036白色28，26052杏色28两条": how many of each?
  const isMany = ({ sum, groups }: GoodsWish) => ((sum ?? groups.at(-1)?.count)?.quantity ?? 1) > 1
  const isApart = ({ of, sum }: GoodsWish) => sum && of?.kind === 'goods' && of.isApart && added[1]
  const many = added.filter(isMany)
  const isOpen = many[0] && (many.some(isApart) || !added.every(isCounted))
  if (isOpen) return { question: '每样要几件？请都说上件数' }
  const inOrder = [...wishes].sort((a, b) => placeOf(a) - placeOf(b))
  const planned = planEach(inOrder, (wish) => {
    const answer = planWish(wish, added, screen)
    return ((screen.lines.length > 1 || isDoubt(answer)) && lowerAll(wish, screen)) || answer
  })
  if (isDoubt(planned)) return planned
  // "少一件，只要两件" and "不调了，删掉" say the same twice.
  const told = planned.map((step) => JSON.stringify(step))
  const isPrice = (step: ScreenAgentStep) =>
    readChanges(readArgs(step)).some(({ how }) => how === 'set')
  const steps = planned.filter((step, index) => {
    // "便宜九块，算三百"
    const isOff = step.op === 'setValue' && step.targetRef.endsWith('/discount') && step.value !== 0
    if (isOff && !screen.lines[1] && planned.slice(index + 1).some(isPrice)) return false
    return told[index]?.includes('"add') || told.indexOf(told[index] ?? '') === index
  })
  // What was agreed for all ends when some of them are put back, or cost what they did.
  const isEnded = wishes.some(
    (wish) => wish.kind === 'change' && /remove|less|set|restore/.test(wish.change.kind),
  )
  return findConflict(steps, screen) ?? [...(isEnded ? endDiscount(screen) : []), ...steps]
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
