/** What is said of several goods together, and what goods leave unsaid where those before them say it. */

import type { ChangeWish, GoodsWish, Price, Specs, Wish } from '../wishes'
import { isCounted, pricesOf } from '../wishes'
import { changeTaken, joinExchange, lastSpecs, nameOf } from './exchange'
import { findLines, isMeant, isWanted } from './lines'
import { ASK_OF_LISTED, askOfWhich, isTotalOf, usualPrice } from './prices'
import { type Doubt, findControl, isDoubt, type Screen } from './screen'

/**
 * Counting runs before pricing, because priceEvery takes a sum for a total only where all goods
 * are counted, and totals come last, because priceEvery may turn a price into one. Wishes of other
 * kinds move ahead of the goods and keep their own order.
 */
export function joinWishes(said: readonly Wish[], screen: Screen): readonly Wish[] | Doubt {
  if (screen.isForm) return said
  const isExchange = screen.screenId === 'salesReturnExchange'
  const joined = joinChanges(said, screen)
  const completed = isExchange ? joinExchange(joined, screen) : completeGoods(joined, screen)
  const goods = completed.filter((wish) => wish.kind === 'goods')
  const priced = priceEvery(countEvery(goods), screen)
  const others = completed.filter((wish) => wish.kind !== 'goods')
  return isDoubt(priced) ? priced : [...others, ...totalTogether(priced, screen)]
}

/** "26011两件26012一件一共两百八": what different goods come to together, the document is lowered to. */
function totalTogether(
  named: readonly GoodsWish[],
  screen: Screen,
  isFirst = true,
): readonly Wish[] {
  // "黑色M两件一共150，灰色L两件": the grey ones have another price.
  const totalOf = (wish: GoodsWish) =>
    (wish.groups[1] ? wish.prices : pricesOf(wish)).find(({ of }) => of === 'all')
  // Where no goods carry a total, findIndex gives -1, so end is 0, the slice is empty and the
  // goods go back unchanged.
  const end = named.findIndex(totalOf) + 1
  const goods = named.slice(0, end)
  const last = goods.at(-1)
  const total = last && totalOf(last)
  if (!total) return named
  // Each total covers only the goods since the one before it, so what follows is worked through on
  // its own.
  const others = totalTogether(named.slice(end), screen, false)
  const { isApart, from, yuan: value } = total
  // "再来个包，一共两百", "一件一百八，另外两件，一共三百五"
  const isListed = screen.lines.length > 0
  // With goods already listed, a price said apart doesn't count as the goods' own. On an empty
  // list an apart total does.
  const isOwn = ({ of }: Price) => !isApart || (of === 'all' && !isListed)
  const targetRef = ((isApart || !isListed) && findControl(screen, '/total')?.targetRef) || ''
  const lowered = { kind: 'value', from, targetRef, value } as const
  // "黑色M两件八十，L三件，一共四百"
  const isOfMore = last.groups[1] && last.groups.some(({ prices }) => prices[0])
  // A third of 700 is no whole number of cents: the document is lowered to what was said.
  if (!isOfMore && goods.every((wish) => pricesOf(wish).some(isOwn)))
    return [...goods, ...(isFirst && !goods[1] && targetRef ? [lowered] : []), ...others]
  // Compared by identity, so another price of the same amount stays. The total must leave the
  // goods here, or it would count both as their price and as the document's.
  const without = (prices: readonly Price[]) => prices.filter((price) => price !== total)
  const groups = last.groups.map((group) => ({ ...group, prices: without(group.prices) }))
  const unpriced = { ...last, groups, prices: without(last.prices) }
  return [...goods.slice(0, -1), unpriced, lowered, ...others]
}

/** "黑色M，改成一件", of goods that stand there */
function joinChanges(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  const isExchange = screen.screenId === 'salesReturnExchange'
  // Gives a name only for goods that stand in the list, so new goods are never dropped below as a
  // mere mention.
  const findNamed = (wish?: Wish) =>
    wish?.kind === 'goods' && findLines(screen, wish.of, screen.list)[0] && nameOf(wish)
  const isOpen = (wish: Wish | undefined): wish is ChangeWish =>
    wish?.kind === 'change' && wish.of.length + wish.specs.length === 0
  // "27她穿着紧，拿28吧", and "要焦糖的，不要黑的"
  const takeInstead = (wish?: Wish, wrong?: Wish) => {
    const named = wrong && nameOf(wrong)
    if (wish?.kind !== 'goods' || wish.of || !named?.groups[0]) return undefined
    const isOne = wish.deed === 'add' && !isCounted(wish) && isWanted(wish, screen)
    const isTaken = isExchange ? wish.deed === 'out' : isOne
    return isTaken ? changeTaken(wish, screen, named) : undefined
  }
  // "全部八折，袜子不打折"
  const except = wishes.flatMap((wish) =>
    wish.kind === 'change' && wish.change.kind === 'restore' ? wish.of : [],
  )
  return wishes.flatMap((wish, index) => {
    const [before, next] = [wishes[index - 1], wishes[index + 1]]
    // The neighbour behind is tried before the one ahead. The wish that takes the place becomes
    // the change, and the mirrored test below drops its partner, so a pair gives one change.
    const change = takeInstead(wish, next) ?? takeInstead(wish, before)
    if (change) return change
    if (takeInstead(next, wish) ?? takeInstead(before, wish)) return []
    // "M没到，先拿掉" and "她不买了，都去掉" say it twice.
    const isSaid = (one: Wish) =>
      one.kind === 'change' &&
      (one.change.kind === 'less' || (one.change.kind === 'remove' && (one.isAll || !isOpen(one))))
    const isRemoved = isOpen(wish) && !wish.isAll && wish.change.kind === 'remove'
    // An open removal without isAll fails isSaid itself, so it can't be the reason for its own
    // dropping.
    if (isRemoved && wishes.some(isSaid)) return []
    // "裙子勾丝，少收三十" and "这条裙子很合身，再要一条藏青的" name what it is for.
    const isMore = next?.kind === 'goods' && !next.of && !isExchange
    const isOfNext = isMore || isOpen(next) || (next && !/goods|change/.test(next.kind))
    if (isOfNext && findNamed(wish)) return []
    // "又翻出来两件，一共五件"
    const isPart = wish.kind === 'goods' && !wish.of && !wish.groups[0] && !screen.isPriced
    // The change sets the final count: with "一共五件" the two found before are part of the five and
    // must not be added again.
    if (isPart && next?.kind === 'change' && next.change.kind === 'set' && !next.specs[0]) return []
    if (!isOpen(wish)) return wish
    // Read from the original wishes, so the name is still there although the goods themselves were
    // dropped above. Without one, the change goes on with the goods excepted from it.
    const named = findNamed(before)
    if (!named) return { ...wish, except }
    const specs = named.groups.flatMap((group) => group.specs)
    return { ...wish, of: named.of ? [named.of] : [], specs }
  })
}

/** "两件毛衣，26032灰色L和26029杏色M", and "26011黑M、26012白S各一件" */
function countEvery(goods: readonly GoodsWish[]): readonly GoodsWish[] {
  const { of, sum } = goods[0] ?? {}
  // Two articles named after "两件" make 2 === 2, so each is one piece. With "三件" the numbers differ
  // and nothing is spread.
  if (of?.kind === 'goods' && of.isApart && sum?.quantity === goods.length)
    return goods.map((wish) => ({ ...wish, sum: { ...sum, quantity: 1 } }))
  const last = goods.at(-1)
  const { each, count } = last?.each ?? last?.groups.at(-1) ?? {}
  const isOpen = goods.every((wish) => wish === last || !isCounted(wish))
  // A count for each colour or size has axes and stays with its own goods, and so does any count
  // where earlier goods have theirs.
  if (!each || each.axes.length > 0 || !count || !isOpen) return goods
  return goods.map((wish) => ({ ...wish, each: { each, count } }))
}

/** "26011两件，26012一件，都八十" */
function priceEvery(goods: readonly GoodsWish[], screen: Screen): readonly GoodsWish[] | Doubt {
  const last = goods.at(-1)
  const price = last?.prices.find(({ isApart, of }) => isApart && of !== 'all')
  // "再来一件M，都一百二"
  if (price?.isOfEvery && screen.lines.length > 0) return ASK_OF_LISTED
  const isOpen = (wish: GoodsWish) => pricesOf(wish).length === 0
  if (!last || !price || !goods.some(isOpen)) return goods
  if (!price.isOfEvery) return askOfWhich(price)
  // Goods the shop doesn't know get 0 here, which isTotalOf skips. For goods at 199 and 159, 350
  // is above both and becomes a total, which totalTogether then handles; 80 is above neither and
  // goes to each of the goods without a price.
  const usual = goods.map(({ of }) => {
    const known = screen.shop.products.find((each) => of?.kind === 'goods' && isMeant(each, of))
    return usualPrice(known, screen)
  })
  if (goods.every(isCounted) && isTotalOf(price, usual, screen))
    return [...goods.slice(0, -1), { ...last, prices: [{ ...price, of: 'all' }] }]
  return goods.map((wish) => (isOpen(wish) ? { ...wish, prices: [price] } : wish))
}

/** "再来一件白色" is of the goods before. */
function completeGoods(wishes: readonly Wish[], screen: Screen): readonly Wish[] {
  // These three carry over from wish to wish, so the map must run in spoken order. A swap stays in
  // force until the next one replaces it.
  let before: GoodsWish | undefined
  let swapped: readonly string[] = []
  let to: Specs | undefined
  const held = screen.lines.flatMap(({ cells = [] }) => cells.map(({ axis1Value }) => axis1Value))
  return wishes.map((wish) => {
    if (wish.kind === 'change' && wish.change.kind === 'swap') {
      swapped = wish.specs.flatMap(({ colors }) => colors)
      to = wish.change.to
    }
    if (wish.kind !== 'goods') return wish
    // "米色的改成XL，灰色的再加一件"
    const isOther = (name: string) => swapped[0] && !swapped.includes(name) && held.includes(name)
    const said = wish.groups.flatMap(({ specs }) => specs.flatMap(({ colors }) => colors))
    const changed = said.some(isOther) ? undefined : to
    // The completed wish is remembered, not the spoken one, so a third "再来一件" still finds the
    // goods through the second. Where nothing was named before, the goods stay open.
    before = wish.of ? wish : { ...wish, of: before?.of, before: lastSpecs(before), changed }
    return before
  })
}
