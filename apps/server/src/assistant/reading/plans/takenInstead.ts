/** What is taken for goods that stand on the list of those that came back: in as many pieces, and else as they were. */

import { cellsOf } from '../cells'
import { type Page, showList } from '../page'
import type { Goods, GoodsPart, Group, Part, Specs } from '../parts/parts'
import type { SpokenWord } from '../words/vocabulary'
import { countHeld, countPieces, heldCells, specsOf } from './held'
import { findKind, findProduct, linesOf, type ProductLine, readLabel } from './lines'

const BACK = 'salesExchangeReturn'
const OUT = 'salesExchangeOut'

type HeldCell = ReturnType<typeof heldCells>[number]

/** "26053换L" and "都换酒红": each of them, where it is clear which are meant. */
export function takeForHeld(part: GoodsPart, page: Page): readonly GoodsPart[] | undefined {
  const [group, another] = part.groups
  // Only goods that go out, said in a single group that names one cell, can be spread over what
  // came back; "more" asks for others besides.
  if (part.list !== OUT || !group || another || group.deed === 'more') return undefined
  const [spec, other] = group.specs
  if (!spec || other || cellsOf([spec]).length > 1) return undefined
  // Pieces are compared and not lines. With two back and one out a swap is still open; with two
  // out there is none left.
  const countOn = (list: typeof BACK | typeof OUT) => countPieces(linesOf(showList(page, list)))
  // What is said once as much goes out as came back is about that.
  if (countOn(OUT) >= countOn(BACK)) return undefined
  const { insteadOf } = part
  // If goods, a colour or a size were named as given back, only those are looked for. Otherwise
  // all that came back must be meant, which findAll checks.
  const isNamed = insteadOf?.of ?? insteadOf?.groups.some(({ specs }) => specs.length > 0)
  const given = insteadOf && isNamed ? findGiven(insteadOf, page) : findAll(part, spec, page)
  if (!given || given.length === 0) return undefined
  // This compares the objects themselves, so goods named for what goes out count as other goods
  // unless both sides hold the very same one.
  const isOfOther = part.of !== undefined && part.of !== part.insteadOf?.of
  if (isOfOther) return undefined
  const [{ line: only, cells: [cell, more] = [] } = {}, others] = given
  // "白色不喜欢，换豆绿M一条", of two
  if (only && cell && !more && !others && group.count) {
    // A count that was said replaces the held one only where a single cell is left, as it couldn't
    // be shared among several.
    const cells = [{ ...cell, quantity: group.count.quantity }]
    return [takeFor(part, group, { line: only, cells })]
  }
  return given.map(({ line, cells }) => takeFor(part, group, { line, cells }))
}

interface Given {
  readonly line: ProductLine
  readonly cells: readonly HeldCell[]
}

/** "衬衫换L", where one shirt came back. Who says 退 brings others. */
function findGiven(
  { of, groups, isGivenBack }: GoodsPart,
  page: Page,
): readonly Given[] | undefined {
  const specs = groups.flatMap((group) => group.specs)
  // Without a product, at least one colour or size has to be named, or nothing would tell the
  // lines apart.
  if (isGivenBack || (of ? of.kind !== 'product' : specs.length === 0)) return undefined
  const [line, another] = findNamed(of, specs, showList(page, BACK))
  if (!line || another) return undefined
  const count = groups.find((group) => group.count)?.count?.quantity
  const pieces = countHeld(line, specs)
  const cells = heldCells(line, specs)
  // At most one cell may match, and a count must be exactly what is held there. Without a count it
  // holds for all of its pieces.
  return cells.length < 2 && (count ?? pieces) === pieces ? [{ line, cells }] : undefined
}

function findNamed(of: Goods | undefined, specs: readonly Specs[], shown: Page) {
  if (of?.kind !== 'product') {
    return linesOf(shown).filter((line) => heldCells(line, specs).length > 0)
  }
  const named = findProduct(of, shown)
  // The kind of goods is tried only when the product itself finds no line.
  return named.length > 0 ? named : findKind(of.name ?? '', shown)
}

/** "两条换一条26055" and "帆布的换格纹包", of goods that stand there: nothing more is brought back. */
export function isOnlyNamed(part: GoodsPart, parts: readonly Part[], page: Page): boolean {
  // Goods that share a clause with some that go out were said as the other half of the same swap.
  const isSwapped = parts.some((other) => {
    const isTaken = other.kind === 'goods' && other.list === OUT
    return isTaken && [...part.clauses].some((clause) => other.clauses.has(clause))
  })
  if (part.list !== BACK) return false
  const countOn = (list: typeof BACK | typeof OUT) => countPieces(linesOf(showList(page, list)))
  // "四件都换", once all are
  const [only, more] = part.of ? [] : part.groups
  // "再退一件" is another.
  const isOfHeld = only?.specs.length === 0 && only.deed !== 'more' && !more
  const isAll = isOfHeld && only.count?.quantity === countOn(BACK)
  // As many went out as came back, so no shared clause is needed here.
  if (isAll && countOn(OUT) === countOn(BACK)) return true
  if (!isSwapped) return false
  // findGiven needs exactly one line that fits, so goods that aren't on the list yet still count
  // as brought back.
  if (findGiven(part, page)) return true
  return isAll
}

/** "换一条，26040灰色M": the piece that was counted is the one that is named behind it. */
export function countNamed(parts: readonly Part[]): readonly Part[] {
  const [counted, named, another] = parts.filter((part) => part.kind === 'goods')
  const [group, other] = counted?.groups ?? []
  // The counting part may name nothing at all, neither goods nor what is given back, and the named
  // part may not have a count of its own that would be lost.
  const isOpen = counted?.list === OUT && !counted.of && !counted.insteadOf && !other
  const isSame = named?.list === OUT && named.of && named.groups.every(({ count }) => !count)
  if (!group?.count || group.specs.length > 0 || !isOpen || !isSame) return parts
  // "换两件，26043酒红M和26064黑色M"
  if (another) return parts.filter((part) => part !== counted)
  const [first = { deed: 'add', specs: [], prices: {} }, ...others] = named.groups
  // In "换一条，26040灰色M" the one piece goes to the group of 灰色M. Only the first group gets the count.
  const whole = { ...named, groups: [{ ...first, count: group.count }, ...others] }
  // The counting part disappears once its count has moved, since it would otherwise ask for goods
  // of its own. The other parts keep their order.
  return parts.flatMap((part) => (part === counted ? [] : part === named ? [whole] : [part]))
}

/**
 * The colour or size must come before the word for "unchanged": "颜色不变" fits, "不换颜色" doesn't.
 */
const SAME_SPECS = /[色码号数].*(?:[不没]变|不换|一样|照旧|同样|相同|原来)/
/** "有线头，换件新的" */
const SAME_GOODS = /^(?:全?新|一样|同样|一模一样)的?$/

/** "换天丝阔腿裤，颜色尺码不变": as the only piece that came back. */
export function takeAlike(
  part: GoodsPart,
  words: readonly SpokenWord[],
  page: Page,
): readonly GoodsPart[] | undefined {
  const [line, another] = linesOf(showList(page, BACK))
  const [cell, other] = line ? heldCells(line, []) : []
  // "新的" alone says nothing of which goods, so it holds only while none are named and nothing has
  // gone out yet.
  const isFirst = !part.of && linesOf(showList(page, OUT)).length === 0
  const isSame = (text: string) => SAME_SPECS.test(text) || (isFirst && SAME_GOODS.test(text))
  const same = words.find(({ kind, text }) => kind === 'filler' && isSame(text))
  const isBare = part.list === OUT && part.groups.every(({ specs }) => specs.length === 0)
  // Just one line with one cell may have come back, or "the same" could mean several.
  if (!line || !cell || another || other || !same || !isBare) return undefined
  const of = part.of ?? ({ kind: 'product', ...readLabel(line) } as const)
  const [group = { deed: 'add', prices: {} } as const] = part.groups
  const count = { quantity: cell.quantity, unit: '件' }
  const { axis1Value, axis2Value } = cell
  // "颜色不变" keeps only the colour and "尺码不变" only the size. A text that speaks of neither, like
  // "新的", keeps both.
  const specs = specsOf({
    ...(/色|^[^码号]*$/.test(same.text) && { axis1Value }),
    ...(/[码号]|^[^色]*$/.test(same.text) && { axis2Value }),
  })
  // The held count stands before the group, so one that was said wins; the specs stand behind it
  // and hold in any case.
  return [{ ...part, of, groups: [{ count, ...group, specs: [specs] }] }]
}

/** Nothing else was taken yet, and all of them are meant. */
function findAll(part: GoodsPart, { colors, sizes }: Specs, page: Page) {
  const lines = linesOf(showList(page, BACK))
  const given = lines.map((line) => ({ line, cells: heldCells(line, []) }))
  const cells = given.flatMap((each) => each.cells)
  const isOpen = part.of === undefined && linesOf(showList(page, OUT)).length === 0
  // A single cell isn't enough to speak of "all".
  if (!isOpen || cells.length < 2) return undefined
  const [group] = part.groups
  const isOneColor = new Set(cells.map(({ axis1Value }) => axis1Value)).size === 1
  // "换酒红", of grey ones in two sizes
  const count = group?.count ?? part.insteadOf?.groups[0]?.count
  const isOtherColor = colors.length > 0 && sizes.length === 0 && isOneColor && !count
  // A count must cover every piece that came back; without one the group has to say "each".
  const isWhole = count ? count.quantity === countPieces(lines) : group?.isEach
  return isWhole || (isOtherColor && lines.length === 1) ? given : undefined
}

function takeFor(
  { clauses, insteadOf }: GoodsPart,
  { specs, prices }: Group,
  { line, cells }: Given,
): GoodsPart {
  const [{ colors, sizes } = { colors: [], sizes: [] }] = specs
  // Cells that end up in the same colour and size are merged: one S and two M, both changed to L,
  // become one group of three.
  const counts = new Map<string, { readonly specs: Specs; quantity: number }>()
  for (const { quantity, axis1Value, axis2Value } of cells) {
    const wanted = { axis1Value: colors[0] ?? axis1Value, axis2Value: sizes[0] ?? axis2Value }
    const key = JSON.stringify(wanted)
    const same = counts.get(key)
    counts.set(key, { specs: specsOf(wanted), quantity: quantity + (same?.quantity ?? 0) })
  }
  // Another size costs what was paid for the one that came back.
  const { unitPrice: value } = line
  // The said prices are spread over this one further down, so it stays only where no other price
  // was named.
  const paid = value === undefined ? {} : { price: { kind: 'set', value } as const }
  return {
    kind: 'goods',
    clauses: new Set([...clauses, ...(insteadOf?.clauses ?? [])]),
    list: OUT,
    of: { kind: 'product', ...readLabel(line) },
    groups: [...counts.values()].map((wanted) => ({
      deed: 'add',
      specs: [wanted.specs],
      count: { quantity: wanted.quantity, unit: '件' },
      prices: { ...paid, ...prices },
    })),
  }
}
