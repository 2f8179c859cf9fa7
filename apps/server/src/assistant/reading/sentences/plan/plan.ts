/** All wishes of a sentence as steps, or the first doubt: what is unclear in one of them would spoil the others. */

import { SCREEN_TARGETS } from '@corvane/shared/ai'
import { isForm } from '../vocabulary'
import { type GoodsWish, isCounted, type Wish } from '../wishes'
import type { PartnerWord } from '../word'
import { planChange } from './change'
import { completeGoods } from './complete'
import { findConflict } from './conflicts'
import { stockEach } from './form'
import { planGoods } from './goods'
import { setField } from './received'
import { type Answer, hasTool, invoke, isDoubt, planEach, type Screen, say } from './screen'
import { countEvery, payInFull, priceEvery, totalTogether } from './together'

export function planWishes(said: readonly Wish[], screen: Screen): Answer {
  const priced = priceEvery(totalTogether(countEvery(completeGoods(said, screen)), screen), screen)
  if (isDoubt(priced)) return priced
  const wishes = payInFull(priced, screen)
  const added = wishes.filter((wish) => wish.kind === 'goods')
  // "26011两件26012": nobody says how many of the second.
  const counted = added.filter(isCounted)
  // Who brings back a shirt in M and takes one in L may name the one that he takes.
  const countOf = ({ sum, groups }: GoodsWish) => (sum ?? groups.at(-1)?.count)?.quantity ?? 1
  const isOneEach = counted.every((wish) => countOf(wish) === 1)
  const isOneForOne = screen.screenId === 'salesReturnExchange' && isOneEach
  if (!isOneForOne && counted.length > 0 && counted.length < added.length) {
    const open = added.filter((wish) => !isCounted(wish))
    const text = open.reduceRight((said, { to }) => say({ text: said }, '一件', to), screen.text)
    // "26002粉色29，26004豆绿28，两条" may be one of each.
    const isClear = isOneEach || !added.slice(-1).every(isCounted)
    return { question: '每样要几件？请都说上件数', choices: isClear ? [text] : [] }
  }
  // "三条裤子，26036白色28，26052杏色28两条": three of the first, or of all?
  const isSumOpen = added.some(
    ({ of, sum }) =>
      of && sum && sum.quantity > 1 && /[，,：:]/.test(screen.text.slice(of.from, of.to)),
  )
  if (isSumOpen && added.length > 1) return { question: '每样要几件？请都说上件数' }
  // Of a sale without goods nothing can be paid.
  const isEmpty = screen.page.context.productLines?.length === 0 && added.length === 0
  if (isEmpty && wishes.some((wish) => wish.kind === 'value' && Number(wish.value) > 0)) {
    return { question: '还没有商品，请先说商品，再说金额' }
  }
  const inOrder = [...wishes].sort((a, b) => placeOf(a) - placeOf(b))
  const steps = planEach(inOrder, (wish) => planWish(wish, added, screen))
  return isDoubt(steps) ? steps : (findConflict(steps) ?? steps)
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
    case 'change': {
      const { change } = wish
      const isStock = isForm(screen.screenId) && change.kind === 'set' && change.isEach
      return isStock ? stockEach(change.count.quantity) : planChange(wish, added, screen)
    }
    case 'partner':
      return planPartner(wish, screen)
    case 'owed':
      return []
    case 'tap':
      return [{ op: 'tap', targetRef: wish.targetRef }]
    case 'value': {
      const { targetRef, value, isEach, isMore = false, from } = wish
      if (targetRef === 'form/openingStock' && added.some(({ groups }) => groups.length > 0)) {
        const choices = [say(screen, '每样', from)]
        return isEach ? stockEach(value) : { question: `每样库存${value}件？`, choices }
      }
      if (!targetRef) return { question: `${value}元是哪几样的？请说每样多少钱` }
      return setField(targetRef, value, isMore, screen)
    }
  }
}

function planPartner({ name, phone }: PartnerWord, screen: Screen): Answer {
  if (hasTool(screen, 'resolveTransferShop')) {
    return [invoke('resolveTransferShop', { role: 'target', identity: name })]
  }
  for (const tool of ['resolvePurchaseReturnSupplier', 'resolveSalesCustomer'] as const) {
    if (hasTool(screen, tool)) return [invoke(tool, { name, phone })]
  }
  const targetRef = SCREEN_TARGETS.supplierName
  const isNamed = name && screen.page.operables.some((each) => each.targetRef === targetRef)
  // Older devices, and suppliers known by their phone
  return [
    isNamed
      ? { op: 'setValue', targetRef, value: name }
      : { op: 'tap', targetRef: SCREEN_TARGETS.supplier },
  ]
}
