/** What is said on an exchange of goods that go out already, and of the money that is left between both lists. */

import { activeList, isExchange, type Page, showList } from '../page'
import { splitClauses } from '../parts/clauses'
import type { GoodsPart, Group, Part, Reading } from '../parts/parts'
import { isLikelyPrice } from '../settled/knownAmount'
import type { SpokenWord } from '../words/vocabulary'
import { amountOf, countHeld, countPieces, heldCells, specsOf } from './held'
import { findProduct, linesOf, type ProductLine, readLabel } from './lines'
import { countNamed, isOnlyNamed, takeAlike, takeForHeld } from './takenInstead'

/**
 * The two collection names double as the values of a part's list, so a part built here can carry
 * one of them directly.
 */
const BACK = 'salesExchangeReturn'
const OUT = 'salesExchangeOut'
type List = typeof BACK | typeof OUT

/** "L也大了，换S": what was to go out is another size now, and what was brought back stays what it is. */
export function changeTaken(
  said: readonly Part[],
  { words }: Reading,
  page: Page,
): readonly Part[] {
  if (!isExchange(page)) return said
  const parts = countNamed(said)
  const clauses = splitClauses(words)
  // Holds the parts that a new reading has absorbed. They are gathered during the pass and dropped
  // after it, because such a part may stand before the one that takes its place.
  const replaced: Part[] = []
  const changed = parts.flatMap((part): readonly Part[] => {
    if (part.kind !== 'goods') return [part]
    if (isOnlyNamed(part, parts, page) || isComplaint(part, clauses, page)) return []
    // The first reading that yields something wins, so the order matters: a total for goods
    // already going out is tried before any swap. Where none fits, the part passes through
    // unchanged.
    const meant =
      countWanted(part, words, page) ??
      takeForHeld(part, page) ??
      takeAlike(part, words, page) ??
      changeOne(part, page)
    if (meant && part.insteadOf) replaced.push(part.insteadOf)
    return meant ?? [part]
  })
  // Parts are compared by identity, so an absorbed part goes only if it is the very object that
  // insteadOf points to, not a copy with equal content.
  return changed.filter((part) => !replaced.includes(part))
}

/** "格纹的要两个", where one goes out: two in all */
function countWanted(
  { insteadOf, ...part }: GoodsPart,
  words: readonly SpokenWord[],
  page: Page,
): readonly GoodsPart[] | undefined {
  const { of, groups } = part
  const [group, another] = groups
  const isWish =
    words.some(({ text }) => text === '要') && !words.some(({ text }) => MORE.test(text))
  const isPlain = group?.deed === 'add' && !group.isAdded && !group.says && !another && !insteadOf
  // A product that is named with a number is left alone, as is a part without a count or with a
  // second group.
  if (!isWish || !isPlain || !group.count || (of && (of.kind !== 'product' || of.number))) {
    return undefined
  }
  const shown = showList(page, OUT)
  const lines = of ? findProduct(of, shown) : linesOf(shown)
  // A line without cells can't be checked against colours and sizes, so it stays a candidate and
  // can make the match ambiguous.
  const [line, other] = lines.filter(
    ({ cells }) => !cells || heldCells({ cells }, group.specs).length > 0,
  )
  // The count must belong to one line and at most one cell of it; with two candidates nobody could
  // tell whose total was said.
  const isOne = line && !other && heldCells(line, group.specs).length < 2
  if (!isOne || (!of && group.specs.length === 0)) return undefined
  const held = countHeld(line, group.specs) ?? 0
  // With one piece going out, "two" passes as 2 > 1 and is marked as the total, not as two further
  // pieces. A count equal to or below what is held is left to the later readings.
  return group.count.quantity > held && held > 0
    ? [{ ...part, list: OUT, groups: [{ ...group, says: 'inAll' }] }]
    : undefined
}
/**
 * It matches anywhere inside a word, so a longer word that merely contains one of these characters
 * also stops the reading as a total.
 */
const MORE = /[再又也另多]|还/

/** "28太紧了", of what came back: it says why, and nothing more. */
function isComplaint(
  { of, groups, clauses }: GoodsPart,
  all: readonly (readonly SpokenWord[])[],
  page: Page,
): boolean {
  const words = [...clauses].flatMap((clause) => all[clause] ?? [])
  const isOfSize = words.some((word) => word.kind === 'correction' && word.isOfSize)
  const isNamedOnly = groups.every(({ count, deed, prices, specs }) => {
    const isBare = !count && deed === 'add' && Object.keys(prices).length === 0
    return isBare && linesOn(BACK, page).some((line) => heldCells(line, specs).length > 0)
  })
  // A named product or a second clause means that more was said than a reason, so the part is
  // kept.
  return !of && clauses.size === 1 && isOfSize && isNamedOnly
}

/**
 * Handles goods told without a product of their own, or with the part they replace. It gives up
 * where that replaced part was given back, since then nothing that goes out is being changed.
 */
function changeOne(part: GoodsPart, page: Page): readonly GoodsPart[] | undefined {
  if ((part.of && !part.insteadOf) || part.insteadOf?.isGivenBack) return undefined
  const [group, other] = part.groups
  if (part.list === OUT && group?.deed === 'set' && !other && linesOn(OUT, page).length === 0) {
    // "都换成S", where nothing was taken yet
    return [{ ...part, groups: [{ ...group, deed: 'add' }] }]
  }
  // From the most to the least explicit: a cell named on the outgoing list, then a number of
  // returned pieces, then a bare new colour or size.
  const changed = nameTaken(part, page) ?? countTaken(part, page) ?? swapTaken(part, page)
  return changed && [changed]
}

/** "米色换成杏色", where only what goes out is beige */
function nameTaken(part: GoodsPart, page: Page): GoodsPart | undefined {
  const [group, another] = part.groups
  if (!group?.to || group.specs.length === 0 || another || part.of) return undefined
  const findOn = (list: List) =>
    linesOn(list, page).flatMap((line) =>
      heldCells(line, group.specs).map((cell) => ({ line, cell })),
    )
  const [found, other] = findOn(OUT)
  // One matching cell must go out and none may have come back; otherwise the words could mean the
  // returned goods.
  if (!found || other || findOn(BACK).length > 0) return undefined
  return { ...part, list: OUT, of: { kind: 'product', ...readLabel(found.line) } }
}

/** "两件换成S", and "三件换S": so many of what was brought back, and of which nothing else was taken yet. */
function countTaken(part: GoodsPart, page: Page): GoodsPart | undefined {
  // "再退一条，黑色M"
  if (part.list === BACK) return undefined
  const { insteadOf, ...instead } = part
  const [first, second, more] = part.groups
  // With two groups the first holds the count and the second what is wanted. With one group the
  // count comes from the part it replaces.
  const [counted, wanted] = second ? [first, second] : [insteadOf?.groups[0], first]
  const count = counted?.specs.length === 0 ? counted.count : undefined
  // Returned pieces for which nothing was taken yet: with three back and one out, two are left, so
  // "two" fits and "three" doesn't.
  const left = countPieces(linesOn(BACK, page)) - countPieces(linesOn(OUT, page))
  const isOfSome = count !== undefined && count.quantity <= left && !part.of
  if (!isOfSome || !wanted || wanted.count || more) return undefined
  return { ...instead, list: OUT, groups: [{ ...wanted, deed: 'add', count }] }
}

/** "换XL", and "L大了，换XL" */
function swapTaken({ list: named, groups, clauses, insteadOf }: GoodsPart, page: Page) {
  const [group, other] = groups
  // "还是太大，M吧", while that list is shown
  const list = named ?? (group?.isAdded ? undefined : activeList(page))
  const [to, another] = group?.specs ?? []
  if (list !== OUT || !group || other || !to || another) return undefined
  if (group.deed === 'more' || group.count || Object.keys(group.prices).length > 0) return undefined
  // A name that fits several cells isn't guessed at: findNamed gives nothing, and findOnly refuses
  // a part that has a product or specs.
  const found = (insteadOf && findNamed(insteadOf, page)) ?? findOnly(insteadOf, page)
  if (!found) return undefined
  const { line, cell } = found
  const count = insteadOf?.groups[0]?.count
  const swapped: Group = { deed: 'set', specs: [specsOf(cell)], to, prices: {}, count }
  const of = { kind: 'product', ...readLabel(line) } as const
  // The replaced part is dropped by changeTaken, so its clauses are carried over here and stay
  // accounted for.
  const said = new Set([...clauses, ...(insteadOf?.clauses ?? [])])
  return { kind: 'goods', clauses: said, list: OUT, of, groups: [swapped] } satisfies GoodsPart
}

/** Unless the same was brought back, and nothing taken for it: then that may be meant. */
function findNamed({ of, groups }: GoodsPart, page: Page) {
  const specs = groups.flatMap((group) => group.specs)
  if (!of && specs.length === 0) return undefined
  const findIn = (list: List) => {
    const shown = showList(page, list)
    const lines = of?.kind === 'product' ? findProduct(of, shown) : linesOf(shown)
    return lines.flatMap((line) => heldCells(line, specs).map((cell) => ({ line, cell })))
  }
  const [found, another] = findIn(OUT)
  // With two back and one out the exchange is still open, and a name that also fits a returned
  // cell is left undecided.
  const isOpen = countPieces(linesOn(BACK, page)) > countPieces(linesOn(OUT, page))
  return another || (isOpen && findIn(BACK).length > 0) ? undefined : found
}

/** "换XL吧", where as much goes out as came back */
function findOnly(named: GoodsPart | undefined, page: Page) {
  if (named?.of || named?.groups.some(({ specs }) => specs.length > 0)) return undefined
  const taken = linesOn(OUT, page)
  const [line, another] = taken
  const [cell, other] = line ? heldCells(line, []) : []
  // One back and one out passes, as does more out than back; with fewer out, the new size may be
  // for a piece that has no replacement yet.
  const isWhole = countPieces(linesOn(BACK, page)) <= countPieces(taken)
  return line && cell && !another && !other && isWhole ? { line, cell } : undefined
}

function linesOn(list: List, page: Page): readonly ProductLine[] {
  return linesOf(showList(page, list))
}

/** "套头衫算她一百八", of an exchange whose other list is shown: what has a price stands there. */
export function findPricedList({ of, groups }: GoodsPart, page: Page): GoodsPart['list'] {
  const isPriced = groups.every(({ count, deed, prices }) => {
    return !count && deed === 'add' && Object.keys(prices).length > 0
  })
  if (!isExchange(page) || !isPriced || groups.length === 0) return undefined
  const isOn = (shown: Page) => {
    if (of) return of.kind === 'product' && findProduct(of, shown).length > 0
    // "白的收一百二"
    return groups.every(({ specs }) => {
      // Each group needs its own match, but different groups may find theirs on different lines.
      return specs.length > 0 && linesOf(shown).some((line) => heldCells(line, specs).length > 0)
    })
  }
  // Goods that stand on the list being shown need no redirection. Past this point the returned
  // goods are tried before the outgoing ones.
  if (isOn(page)) return undefined
  return ([BACK, OUT] as const).find((list) => isOn(showList(page, list)))
}

/** "退五十", of goods that were sold for that, while nothing is taken for them */
export function priceReturned(
  { clauses, side, yuan }: Extract<Part, { readonly kind: 'difference' }>,
  page: Page,
): GoodsPart | undefined {
  const [line, another] = linesOn(BACK, page)
  if (!line || another || linesOn(OUT, page).length > 0 || side !== 'refunded') return undefined
  const asked = amountOf([line])
  // The same amount changes nothing, and one that isn't a likely price for these goods stays a
  // plain difference in money.
  if (yuan === asked || !isLikelyPrice(yuan, asked)) return undefined
  const of = { kind: 'product', ...readLabel(line) } as const
  // The sum is set as the total of the whole line, not as the price of one piece.
  const groups: Group[] = [{ deed: 'add', specs: [], prices: {}, total: yuan }]
  return { kind: 'goods', clauses, list: BACK, of, groups }
}
