/** What is said of goods that a customer brings back, and of those that he takes in their place. */

import { splitAtPauses } from '../asides'
import { type GoodsWish, isCounted, pricesOf, type Specs, type Wish } from '../wishes'
import { complete, countsOf } from './countGoods'
import { findLatest } from './latest'
import { cellsOf, countAll, findLines, groupsOf, heldCells, readLabel, UNSAID } from './lines'
import { hasWord, type Screen, textOf } from './screen'

const BROUGHT = 'salesExchangeReturn'
const TAKEN = 'salesExchangeOut'
/** What she once paid is the price of what she brings back. */
export const OF_OLD = /当时(?!说)|时候|(?<!今天|现在)买的/
/** Where goods stand that are brought back, and those that go out. */
export const LISTS: Readonly<Record<string, Screen['list']>> = { back: BROUGHT, out: TAKEN }

export function joinExchange(said: readonly Wish[], screen: Screen): readonly Wish[] {
  const taken = countAll(findLines(screen, undefined, TAKEN))
  const brought = countAll(findLines(screen, undefined, BROUGHT))
  let isServed = taken > 0 && taken >= brought
  let back = findOnly(screen, BROUGHT)
  const out = findOnly(screen, TAKEN)
  let before = back
  let way: GoodsWish['deed']
  /** Ahead of what is to become of it: "裙子要XL" */
  let meant: GoodsWish | undefined
  /** That nothing was taken for yet. */
  let open: readonly GoodsWish[] = []
  const wishes = said.flatMap((wish) => priceBrought(wish, screen))
  return wishes.flatMap((told, index): readonly Wish[] => {
    const next = wishes.slice(index + 1).find((each) => each.kind === 'goods')
    const named = nameOf(told)
    // "26011不要了，换26014", where one has gone out for another of them
    const isRemoved = told.kind === 'change' && told.change.kind === 'remove'
    const gone = isRemoved && named?.of && changeTaken(named, screen, named)
    const own = named && !gone && findOnly(screen, BROUGHT, named)
    // "M小了，换L", "包不要了，退钱给她"
    if (own && (next?.deed === 'out' || told.kind === 'change')) {
      back = own
      before = own
      meant = { ...named, groups: [] }
      return []
    }
    // "26045杏色M不要了"
    const isBrought = named && told.kind === 'change' && !findLines(screen, named.of)[0]
    const wish = gone || (isBrought ? { ...named, deed: 'back' as const } : told)
    // "衬衫不要了，换26014" has said what goes.
    isServed &&= wish.kind !== 'change'
    if (wish.kind !== 'goods') return [wish]
    // "再拿26033黑色M一件", and then "L一件"
    if (before === back && findLatest(wish, screen)[0]) {
      before = wish
      return [wish]
    }
    // "包的带子断了，退一个", "风衣不要了，粉色L的"
    if (named && next && !next.of && (next.deed ?? wish.deed) === 'back') {
      before = wish
      return []
    }
    const { of, verb } = wish
    const isOfPrice = !wish.deed && !isCounted(wish) && pricesOf(wish)[0]
    // "26014算一百，再拿一件26012白色M": of what stands there
    if (isOfPrice && of && findLines(screen, of)[0]) return [wish]
    const how = textOf(screen, verb?.from, verb?.to)
    const isMore = /^[再又还另多]/.test(how)
    // "26011黑色M两件，一件换L，一件退": they came back already.
    const isLeft = back && before && countAll(countsOf(back)) > countAll(countsOf(before))
    const isOfThose = isLeft && wish.deed === 'back' && !of && !wish.groups[0]
    if (isOfThose && !isMore) return []
    const isOther = !of && wish.deed === 'out' && !isMore && !isCounted(wish)
    // "还是小，换XL", "裙子要XL" and "换26012", where each that came back has got another
    const change = isServed && (verb?.isSwap || isOther) && changeTaken(wish, screen, meant)
    if (change && !of) return [change]
    const isGiven = /给[她他]$/.test(textOf(screen, 0, wish.from))
    // "换成26026和26014" takes both.
    const isTaken = isMore || Boolean(verb?.isSwap && (next?.of ?? back))
    // "换L，再加一双袜子" takes the socks, too.
    const isFurther = of && wish.deed === 'more' && way === 'out'
    if (!isFurther) way = wayOf(wish, next, isTaken) ?? (isGiven ? 'out' : way)
    // Who comes to exchange something brings it: "来换26011", "拿26011来换", "换26011，要26012".
    const isSwapped = verb?.isSwap && next?.verb?.isSwap
    const isBringing = /换货|来换/.test(textOf(screen, verb?.from, next?.from))
    if (!back && !brought && (isBringing || isSwapped)) way = 'back'
    // "再来一个" is of what was taken, and "再拿一件L" where each that came back has got another.
    const isOfOut = isServed || (out && isMore && !wish.groups[0])
    if (isOfOut && !of && before === back && wish.deed !== 'back') before = out
    // "一件换灰色，一件换L" are both in the place of what came back.
    const isOfBack = way === 'out' && ((!of && verb?.isSwap) || before === back)
    const whole = of || isOfPrice ? wish : { ...wish, of: before?.of, before: lastSpecs(before) }
    // "26011黑色M一件，26005酒红M一件，都换L"
    const isOfAll = isOfBack && !of && hasWord(screen, 'all') && !isCounted(wish) && open[1]
    const all = isOfAll && open.map((each) => swap({ ...wish, deed: way }, each))
    before = back && isOfBack ? swap({ ...wish, deed: way }, back) : { ...whole, deed: way }
    if (way === 'back') back = before
    open = way === 'out' ? [] : [...open, before]
    if (all) return all
    return change ? [change, before] : [before]
  })
}

/** "换大一号，当时打九折买的", "换26014，当时收的100" */
function priceBrought(wish: Wish, screen: Screen): readonly Wish[] {
  const of = findOnly(screen, BROUGHT)?.of
  const isTaken = wish.kind === 'goods' && wish.deed === 'out'
  const [said] = isTaken ? pricesOf(wish) : []
  const from = said?.from ?? wish.from
  const set = said && ({ ...said, kind: 'price', how: 'set', value: said.yuan, said } as const)
  const change = isTaken ? (set ?? wish.off) : wish.kind === 'change' && !wish.of[0] && wish.change
  const clause = splitAtPauses(screen.words).find((words) =>
    words.some((word) => word.from === from),
  )
  const isOld = OF_OLD.test(textOf({ ...screen, words: clause ?? [] }))
  if (!of || !isOld || !change || change.kind !== 'price') return [wish]
  const verb = { kind: 'deed', deed: 'set', list: BROUGHT, ...UNSAID } as const
  const old = { kind: 'change', from, of: [of], specs: [], isAll: false, verb, change } as const
  if (!isTaken) return [old]
  const groups = wish.groups.map((group) => ({ ...group, prices: [] }))
  return [{ ...wish, groups, prices: [], off: undefined }, old]
}

/** Goods that are only named, or aren't wanted any more: "那条裤子是杏色27码的", "M不要了" */
export function nameOf(wish: Wish): GoodsWish | undefined {
  if (wish.kind === 'goods')
    return wish.deed || isCounted(wish) || wish.off || pricesOf(wish)[0] ? undefined : wish
  if (wish.kind !== 'change' || wish.verb?.list) return undefined
  const { change, from, of, specs: said } = wish
  const specs = change.kind === 'swap' ? [change.to] : said
  const groups = [{ specs, isApart: false, prices: [] }]
  const isNamed = /remove|swap/.test(change.kind) && (of[0] ?? said[0])
  return isNamed ? { kind: 'goods', from, of: of[0], isNew: false, groups, prices: [] } : undefined
}

function findHeld(screen: Screen, list: string | undefined, named?: GoodsWish) {
  const specs = named?.groups.flatMap((group) => group.specs) ?? []
  const lines = findLines(screen, named?.of, list)
  return { specs, held: lines.filter((line) => !specs[0] || heldCells(line, specs)[0]) }
}

/** What was taken is wrong, and something else is taken instead. */
export function changeTaken(wish: GoodsWish, screen: Screen, wrong?: GoodsWish) {
  const { from, of, groups, sum } = wish
  const list = screen.screenId === 'sales' ? undefined : TAKEN
  const { specs, held } = findHeld(screen, list, wrong)
  const [{ specs: [to, another] = [], count = sum } = {}, more] = groups
  const verb = list && ({ kind: 'deed', deed: 'swap', list, ...UNSAID } as const)
  const named = wrong?.of ? [wrong.of] : []
  const whole = { kind: 'change', from, of: named, specs, isAll: false, verb } as const
  if (held[0] && of)
    return { ...whole, isOne: held.length > 1, change: { kind: 'remove' } } as const
  if (!held[0] || !to || more || another) return undefined
  return { ...whole, change: { kind: 'swap', to, count } } as const
}

/** The only goods of a list, as if somebody had said them. */
function findOnly(screen: Screen, list: string, named?: GoodsWish): GoodsWish | undefined {
  const { specs, held } = findHeld(screen, list, named)
  const [line, another] = held
  const cells = line && heldCells(line, specs)
  // "这件换L", of two that came back
  const isOne = screen.words.some((word) => word.kind === 'this' && word.isOne)
  if (!line || another || (!named && isOne && cells?.[1])) return undefined
  const of = { kind: 'goods', ...readLabel(line), ...UNSAID } as const
  const groups = groupsOf({ ...line, cells })
  return { kind: 'goods', from: 0, of, isNew: false, groups, prices: [] }
}

/** "26005酒红S换M", "拿26005换26006" and "来换26005酒红S，换M" give back what they name first. */
function wayOf({ deed, prices }: GoodsWish, next: GoodsWish | undefined, isTaken: boolean) {
  const isFirst = deed !== 'out' || (next?.verb?.isSwap && !isTaken)
  if (next?.deed === 'out' && isFirst) return 'back'
  return deed === 'more' && prices.some(({ yuan }) => yuan === 0) ? 'out' : deed
}

/** Who brings back two in S takes as many, in the same colour. */
function swap(wish: GoodsWish, { of, groups, ...back }: GoodsWish): GoodsWish {
  // "粉色S和雾蓝S各两件，都换M"
  const one = { kind: 'count', quantity: 1, ...UNSAID } as const
  const pieces = groups.flatMap(({ specs, count = one }) => cellsOf(specs).map(() => count))
  const all = pieces[1] ? { ...pieces[1], quantity: countAll(pieces) } : groups[0]?.count
  const sum = isCounted(wish) ? wish.sum : (back.sum ?? all)
  if (wish.of) return { ...wish, sum }
  const specs = groups.flatMap((group) => group.specs)
  const held = lastSpecs({ ...back, groups })
  const valuesOf = (axis: 'colors' | 'sizes') => [
    ...new Set([...specs.flatMap((pair) => pair[axis]), ...(held?.[axis] ?? [])]),
  ]
  const before = { colors: valuesOf('colors'), sizes: valuesOf('sizes') }
  // "换条新的"
  return { ...wish, of, before, groups: wish.groups.length > 0 ? wish.groups : groups, sum }
}

/** Of "黑色M两件，L一件" the black L. */
export function lastSpecs(
  wish: Pick<GoodsWish, 'groups' | 'before'> | undefined,
): Specs | undefined {
  const said = wish?.groups.flatMap(({ specs }) => specs) ?? []
  return said.reduce((before: Specs | undefined, pair) => complete(pair, before), wish?.before)
}
