/** What is said behind several goods, of all of them. */

import { type GoodsWish, isCounted, type Price, type Wish } from '../wishes'
import { askOfWhich } from './prices'
import { type Doubt, findControl, type Screen } from './screen'

/** "26011两件26012一件一共两百八": what different goods come to together, the document is lowered to. */
export function totalTogether(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const last = goods.at(-1)
  const total = last && pricesOf(last).find(({ of }) => of === 'all')
  const isOfLast = goods.every((wish) => wish === last || pricesOf(wish).length > 0)
  if (!total) return wishes
  const isAlone = (screen.page.context.productLines ?? []).length === 0
  const targetRef = (isAlone && findControl(screen, '/total')?.targetRef) || ''
  const lowered = { kind: 'value', from: total.from, targetRef, value: total.yuan } as const
  // A third of 700 is no whole number of cents: the document is lowered to what was said.
  if (isOfLast) return goods.length === 1 && targetRef ? [...wishes, lowered] : wishes
  const without = (prices: readonly Price[]) => prices.filter((price) => price !== total)
  const groups = last.groups.map((group) => ({ ...group, prices: without(group.prices) }))
  return [
    ...wishes.map((wish) =>
      wish === last ? { ...last, groups, prices: without(last.prices) } : wish,
    ),
    lowered,
  ]
}

/** "26011黑M、26012白S各一件" */
export function countEvery(wishes: readonly Wish[]): readonly Wish[] {
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const last = goods.at(-1)
  const { each, count } = last?.each ?? last?.groups.at(-1) ?? {}
  const isOpen = goods.every((wish) => wish === last || !isCounted(wish))
  if (!each || each.axis || !count || !isOpen) return wishes
  // "26011和26012黑色各五件"
  const shared =
    last?.groups.map((group) => ({ ...group, count: undefined, each: undefined })) ?? []
  return wishes.map((wish) => {
    if (wish.kind !== 'goods' || wish === last) return wish
    const groups = wish.groups.length > 0 ? wish.groups : shared
    return { ...wish, groups, each: { each, count } }
  })
}

/** "26011两件，26012一件，都八十" */
export function priceEvery(wishes: readonly Wish[], screen: Screen): readonly Wish[] | Doubt {
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const price = goods.at(-1)?.prices.find(({ isApart }) => isApart)
  // "再来一件M，都一百二"
  const isOfListed = price?.isOfEvery && (screen.page.context.productLines ?? []).length > 0
  if (isOfListed) return { question: '列表中原有的商品也一起改吗？请分两句说' }
  if (!price || goods.every((wish) => pricesOf(wish).length > 0)) return wishes
  if (!price.isOfEvery) return askOfWhich(price, screen)
  return wishes.map((wish) => {
    const isOpen = wish.kind === 'goods' && pricesOf(wish).length === 0
    return isOpen ? { ...wish, prices: [price] } : wish
  })
}

/** "微信", said of goods that somebody takes, means that they are paid, unless an amount says how much of them. */
export function payInFull(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  const paid = findControl(screen, '/paidAmount')
  const button = findControl(screen, '/payInFull')
  const isMethod = wishes.some(
    (wish) => wish.kind === 'tap' && /paymentMethod/.test(wish.targetRef),
  )
  const isSaid = wishes.some(
    (wish) => 'targetRef' in wish && [paid?.targetRef, button?.targetRef].includes(wish.targetRef),
  )
  return button && isMethod && !isSaid && !paid?.value
    ? [...wishes, { kind: 'tap', from: 0, targetRef: button.targetRef }]
    : wishes
}

export function pricesOf({ prices, groups }: GoodsWish): readonly Price[] {
  return [...prices, ...groups.flatMap((group) => group.prices)]
}
