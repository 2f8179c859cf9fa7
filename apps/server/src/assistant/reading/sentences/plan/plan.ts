/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import type { GoodsWish, Wish } from '../wishes'
import type { PartnerWord } from '../word'
import { planChange } from './change'
import { completeGoods } from './complete'
import { findConflict } from './conflicts'
import { planGoods } from './goods'
import { type Answer, invoke, isDoubt, type Screen, say } from './screen'
import { countEvery, isCounted, payInFull, priceEvery, totalTogether } from './together'

export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const priced = priceEvery(totalTogether(countEvery(completeGoods(said, screen)), screen), screen)
  if (isDoubt(priced)) return priced
  const wishes = payInFull(priced, screen)
  const added = wishes.filter((wish) => wish.kind === 'goods')
  // "26011两件26012": nobody says how many of the second.
  const counted = added.filter(isCounted)
  // Who brings back a shirt in M and takes one in L may name the one that he takes.
  const isOneForOne =
    screen.screenId === 'salesReturnExchange' &&
    counted.every(({ sum, groups }) => (sum ?? groups.at(-1)?.count)?.quantity === 1)
  if (!isOneForOne && counted.length > 0 && counted.length < added.length) {
    const open = added.filter((wish) => !isCounted(wish))
    const text = open.reduceRight((said, { to }) => say({ text: said }, '一件', to), screen.text)
    return { question: '每样要几件？请都说上件数', choices: [text] }
  }
  // "三条裤子，26036白色28，26052杏色28两条": three of the first, or of all?
  const isSumOpen = added.some(
    ({ of, sum }) =>
      of && sum && sum.quantity > 1 && /[，,：:]/.test(screen.text.slice(of.from, of.to)),
  )
  if (isSumOpen && added.length > 1) return { question: '每样要几件？请都说上件数' }
  if (isForNothing(wishes, screen)) return { question: '还没有商品，请先说商品，再说金额' }
  const steps: ScreenAgentStep[] = []
  for (const wish of [...wishes].sort((a, b) => placeOf(a) - placeOf(b))) {
    const answer = planWish(wish, added, screen)
    if (isDoubt(answer)) return answer
    steps.push(...answer)
  }
  return findConflict(steps) ?? steps
}

/** Of a sale without goods nothing can be paid. */
function isForNothing(wishes: readonly Wish[], { page }: Screen): boolean {
  const isEmpty = page.context.productLines?.length === 0
  const isOfMoney = wishes.some(
    (wish) => wish.kind === 'value' && typeof wish.value === 'number' && wish.value > 0,
  )
  return isEmpty && isOfMoney && !wishes.some(({ kind }) => kind === 'goods')
}

/** Prices wait for the goods, figures for the unit that is shown, and what is paid for all of them. Whoever saves has said all. */
const ORDER: readonly Wish['kind'][] = ['partner', 'goods', 'change', 'tap', 'value', 'owed']

function placeOf(wish: Wish): number {
  const isLast = 'targetRef' in wish && /\/(?:paidAmount|payInFull)$|^footer/.test(wish.targetRef)
  return isLast ? ORDER.length : ORDER.indexOf(wish.kind)
}

function planWish(wish: Wish, added: readonly GoodsWish[], screen: Screen): Answer {
  switch (wish.kind) {
    case 'goods':
      return planGoods(wish, screen)
    case 'change':
      return planChange(wish, added, screen)
    case 'partner':
      return planPartner(wish, screen)
    case 'owed':
      return []
    case 'tap':
      return [{ op: 'tap', targetRef: wish.targetRef }]
    case 'value':
      return wish.targetRef
        ? [{ op: 'setValue', targetRef: wish.targetRef, value: wish.value }]
        : { question: `${wish.value}元是哪几样的？请说每样多少钱` }
  }
}

function planPartner({ name, phone }: PartnerWord, { page }: Screen): Answer {
  if (page.toolNames.includes('resolveTransferShop')) {
    return [invoke('resolveTransferShop', { role: 'target', identity: name })]
  }
  if (page.toolNames.includes('resolvePurchaseReturnSupplier')) {
    return [invoke('resolvePurchaseReturnSupplier', { name })]
  }
  if (page.toolNames.includes('resolveSalesCustomer')) {
    return [invoke('resolveSalesCustomer', { name, phone })]
  }
  const targetRef = SCREEN_TARGETS.supplierName
  if (name && page.operables.some((each) => each.targetRef === targetRef)) {
    return [{ op: 'setValue', targetRef, value: name }]
  }
  // Older devices, and suppliers known by their phone
  return [{ op: 'tap', targetRef: SCREEN_TARGETS.supplier }]
}
