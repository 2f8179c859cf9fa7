/** What is said of goods that a customer brings back, and of those that he takes in their place. */

import { type ChangeWish, type GoodsWish, isCounted, pricesOf, type Wish } from '../wishes'
import { cellsOf, countAll, findLines, groupsOf, heldCells, readLabel, UNSAID } from './lines'
import { type Screen, textOf } from './screen'

const BROUGHT = 'salesExchangeReturn'
const TAKEN = 'salesExchangeOut' as const
/** Where goods stand that are brought back, and those that go out. */
export const LISTS: Readonly<Record<string, string>> = { back: BROUGHT, out: TAKEN }
const OF_TAKEN = { verb: { kind: 'deed', deed: 'swap', list: TAKEN, ...UNSAID } } as const

export function joinExchange(said: readonly Wish[], screen: Screen): readonly Wish[] {
  const countOf = (list: string) => countAll(findLines(screen, undefined, list))
  const isServed = countOf(TAKEN) >= countOf(BROUGHT)
  let back = bringBack(screen)
  let before = back
  let way: GoodsWish['deed']
  return said.flatMap((told, index): readonly Wish[] => {
    const next = said.slice(index + 1).find((each) => each.kind === 'goods')
    const named = nameOf(told)
    if (named && next?.deed === 'out') {
      // "M小了，换L"
      const own = bringBack(screen, named)
      back = own ?? back
      before = own ?? before
      if (own) return []
    }
    const isGone = told.kind === 'change' && told.change.kind === 'remove'
    if (named && isGone && (told.of[0] ?? told.specs[0])) {
      // "包不要了", of what was taken; of what came back it says why.
      if (findHeld(screen, TAKEN, named).held[0]) return [{ ...told, ...OF_TAKEN }]
      if (findHeld(screen, BROUGHT, named).held[0]) return []
    }
    // "26045杏色M不要了"
    const isOther = named && told.kind === 'change' && !findLines(screen, named.of)[0]
    const wish = isOther ? { ...named, deed: 'back' as const } : told
    if (wish.kind !== 'goods') return [wish]
    // "包的带子断了，退一个", "风衣不要了，粉色L的"
    if (named && next && !next.of && (next.deed ?? wish.deed) === 'back') {
      before = wish
      way = 'back'
      return []
    }
    const { of, verb: { isSwap = false, from = 0, to = 0 } = {} } = wish
    // "还是小，换XL", where each that came back has got another
    const { quantity = countOf(TAKEN) } = wish.sum ?? wish.groups[0]?.count ?? {}
    // "T恤不要了，换26012" has said what goes.
    const prior = said[index - 1]
    const isSaid = prior?.kind === 'change' && (prior.of[0] ?? prior.specs[0]) !== undefined
    const isNew = !of || (quantity === countOf(TAKEN) && !isSaid)
    const change = isServed && isSwap && isNew && changeTaken(wish, screen)
    if (change && !of) return [change]
    // "换成26026和26014" takes both.
    const deed = wayOf(wish, next, before) ?? way
    way = deed
    const groups = wish.groups[0] || !wish.sum ? wish.groups : (before?.groups ?? [])
    const more = of ? wish : { ...wish, of: before?.of, before: lastSpecs(before), groups }
    // "一件换灰色，一件换L" are both in the place of what came back.
    const isOfBack = deed === 'out' && (before === back || (!of && isSwap))
    before = back && isOfBack ? swap({ ...wish, deed }, back) : { ...more, deed }
    if (deed === 'back') back = before
    return change && /换/.test(textOf(screen, from, to)) ? [change, before] : [before]
  })
}

/** Goods that are only named, or aren't wanted any more: "那条裤子是杏色27码的", "M不要了" */
export function nameOf(wish: Wish): GoodsWish | undefined {
  if (wish.kind === 'goods')
    return wish.deed || isCounted(wish) || wish.percent || pricesOf(wish)[0] ? undefined : wish
  if (wish.kind !== 'change' || wish.verb?.list) return undefined
  const { change, from, of, specs: said } = wish
  const specs = change.kind === 'swap' ? [change.to] : said
  const groups = [{ specs, isApart: false, prices: [] }]
  const isNamed = change.kind === 'remove' || change.kind === 'swap'
  return isNamed ? { kind: 'goods', from, of: of[0], isNew: false, groups, prices: [] } : undefined
}

export function findHeld(screen: Screen, list: string | undefined, named?: GoodsWish) {
  const specs = named?.groups.flatMap((group) => group.specs) ?? []
  const lines = findLines(screen, named?.of, list)
  return { specs, held: lines.filter((line) => !specs[0] || heldCells(line, specs)[0]) }
}

/** What was taken is wrong, and something else is taken instead. */
export function changeTaken(
  { from, of, groups, sum }: GoodsWish,
  screen: Screen,
  wrong?: GoodsWish,
): ChangeWish | undefined {
  const isSale = screen.screenId === 'sales'
  const { specs, held } = findHeld(screen, isSale ? undefined : TAKEN, wrong)
  const [{ specs: [to, another] = [], count = sum } = {}, more] = groups
  const named = wrong?.of ? [wrong.of] : []
  const ofTaken = isSale ? {} : OF_TAKEN
  const whole = { kind: 'change', from, of: named, specs, isAll: false, ...ofTaken } as const
  if (held[0] && of) return { ...whole, change: { kind: 'remove' } }
  if (!held[0] || !to || more || another) return undefined
  return { ...whole, change: { kind: 'swap', to, count } }
}

/** The only goods that were brought back, as if somebody had said them. */
function bringBack(screen: Screen, named?: GoodsWish): GoodsWish | undefined {
  const { specs, held } = findHeld(screen, BROUGHT, named)
  const [line, another] = held
  if (!line || another) return undefined
  const of = { kind: 'goods', ...readLabel(line), ...UNSAID } as const
  const groups = groupsOf({ ...line, cells: heldCells(line, specs) })
  // Colours and sizes say themselves how many there are.
  const { quantity = 1 } = line
  const sum = groups[0] ? undefined : { kind: 'count' as const, unit: '件', quantity, ...UNSAID }
  return { kind: 'goods', from: 0, deed: 'back', of, isNew: false, groups, sum, prices: [] }
}

/** "26005酒红S换M", "拿26005换26006" and "来换26005酒红S，换M" give back what they name first. */
function wayOf({ deed, verb, prices }: GoodsWish, next?: GoodsWish, before?: GoodsWish) {
  const isFirst = deed !== 'out' || (next?.verb?.isSwap && !verb?.isSwap) || (!next?.of && !before)
  if ((next?.deed === 'out' && isFirst) || deed === 'back') return 'back'
  return prices.some(({ yuan }) => yuan === 0) ? 'out' : deed
}

/** Who brings back two in S takes as many, and in the same colour. */
function swap(wish: GoodsWish, back: GoodsWish): GoodsWish {
  const sum = isCounted(wish) ? wish.sum : (back.sum ?? countBack(back))
  if (wish.of) return { ...wish, sum }
  // "换条新的"
  const groups = wish.groups.length > 0 ? wish.groups : back.groups
  const all = back.groups.flatMap((group) => group.specs)
  const colors = [...new Set(all.flatMap((pair) => pair.colors))]
  const sizes = [...new Set(all.flatMap((pair) => pair.sizes))]
  return { ...wish, groups, sum, of: back.of, before: { colors, sizes } }
}

/** "粉色S和雾蓝S都换M" */
function countBack({ groups }: GoodsWish): GoodsWish['sum'] {
  const last = groups.at(-1)?.count
  const pieces = groups.map(({ specs, count }) => cellsOf(specs).length * (count?.quantity ?? 1))
  const quantity = pieces.reduce((sum, each) => sum + each, 0)
  return quantity > 1 ? { kind: 'count', unit: '件', ...UNSAID, ...last, quantity } : last
}

export function lastSpecs(wish: GoodsWish | undefined) {
  return wish?.groups.at(-1)?.specs.at(-1)
}
