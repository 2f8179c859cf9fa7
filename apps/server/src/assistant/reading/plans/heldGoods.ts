/** What is said of goods that stand on a line already: more of them, fewer, or another price. */

import { calculateAdjustedUnitPrice, PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import { cellsOf, countGoods } from '../cells'
import type { GoodsPart, Group, PriceChange } from '../parts/parts'
import { readFigure } from '../settled/knownAmount'
import { addToLine } from './add'
import { askWhetherTotal, settleAmounts } from './amountMeaning'
import { type Answer, ask } from './answer'
import { changeGoods, type Target } from './change'
import type { Context } from './context'
import { likeSpecs } from './copyCells'
import { type CountMeaning, readCount, type SpokenCount } from './countMeaning'
import { countHeld, countInUnit, heldCells, specsOf } from './held'
import { nameSpecs } from './heldSpecs'
import { keepOnly } from './keepOnly'
import { findPrices } from './knownPrices'
import { isOfLine, linesOf, type ProductLine, readLabel } from './lines'
import { lowerPrices } from './lowerPrices'
import { nameOwnSpecs } from './ownSpecs'
import { removeLines } from './several'
import { sizeAdded, sizeLater } from './sizedLater'
import { countBySum } from './sumOfAll'

/**
 * Reads each thing said against the one line it is about, and decides whether a count means more
 * pieces or how many there should be in all. The groups are first made precise step by step:
 * specs, sums, sizes, figures, then amounts. They are then sorted into those that change what
 * stands there and those that come in beside it. A question at any step ends the whole plan, so
 * nothing is half done.
 */
export function planHeld(
  spoken: GoodsPart,
  found: Target & { readonly line: ProductLine },
  context: Context,
): readonly Answer[] {
  const { page, products } = context
  const { line } = found
  const { number: own } = readLabel(line)
  // The line must have a number of its own. Without that check, a line and a product that both
  // lack one would match.
  const goods = products.find(({ number }) => own && number === own)
  const said = nameOwnSpecs(spoken, { page, goods, line })
  const counted = said.groups.map((group) => countOnlyKind(countEachAlike(group, line), line))
  const summed = countBySum(counted, line, context.said)
  if (typeof summed === 'string') return [ask(summed)]
  const whole = countAhead({ ...said, groups: [...keepOnly(summed, line, context)] }, line)
  if (typeof whole === 'string') return [ask(whole)]
  // What was said before helps only where this sentence names no goods itself.
  const before = said.of ? undefined : context.before
  const sized = sizeAdded(nameSpecs(whole, line, before), line, before)
  const groups = sizeLater(sized, line)
  if (typeof groups === 'string') return [ask(groups)]
  const named = { ...said, groups: groups.map((group) => settleFigure(group, line)) }
  const known = findPrices(readLabel(line).number, context)
  // The price and pack size on the line come before those known from elsewhere, so amounts are
  // settled against what the user sees there.
  const part = settleAmounts(named, {
    price: line.unitPrice ?? known.price,
    packRatio: line.packRatio ?? known.packRatio,
    countHeld: ({ specs }) => countHeld(line, specs),
  })
  if (typeof part === 'string') return [ask(part)]
  const added: Group[] = []
  const changed: Group[] = []
  // The index ties a settled group to the same group in named, whose price is still as it was
  // spoken. settleAmounts therefore has to keep the groups in number and order.
  for (const [index, group] of part.groups.entries()) {
    const heard = isCounted(group, line) ? meaningOf(group, line, context) : undefined
    const isWanted = heard?.kind === 'unclear' && isNamedWhole(said, group, line)
    const meaning: CountMeaning | undefined = isWanted ? { kind: 'more' } : heard
    if (group.deed === 'less' && isToldAgain(context)) {
      return [ask(`现在一共${line.quantity}件，还要再减${group.count?.quantity}件吗？请说一共几件`)]
    }
    if (meaning?.kind === 'unclear' || isAddedAgain(group, context))
      return [ask(askHowMany(group, line, context))]
    const gift = meaning?.kind === 'more' ? giveAway(group, line) : undefined
    if (gift) {
      // The gift becomes two groups: a lower price for the pieces already there, and the new piece
      // without a price. Passing the spoken 0 along would price the goods at nothing.
      changed.push(gift)
      added.push({ ...group, deed: 'more', prices: {} })
      continue
    }
    if (meaning?.kind === 'more') {
      const other = findOtherPrice(named.groups[index]?.prices.price, group, line)
      if (other !== undefined) return [ask(askWhetherTotal(other))]
    }
    if (meaning?.kind === 'more') {
      // A count of 0 from countAlike means that the words leave the number open, so it is asked
      // for. Undefined is different: the group goes on without a count.
      const count = group.count ?? countAlike(group, line, context)
      if (count?.quantity === 0) return [ask(askHowMany(group, line, context))]
      added.push({ ...group, count, deed: 'more' })
    } else if (!meaning && isPriceOfNone(group, line)) {
      return [ask(`“${context.said}”说的是哪款商品？`)]
    } else changed.push(...changeCount(group, meaning, line))
  }
  // If nothing would remain, the line itself is removed instead of being set to nothing. This
  // needs a single group, as a second one may still put something on the line.
  if (part.groups.length === 1 && changed.some((group) => isLast(group, line))) {
    return removeLines([line], page)
  }
  const more = { ...part, groups: added }
  // Changes go before additions. changeGoods is called even when no group changed, because the
  // part may carry packs or another setting that has to reach the line.
  return [
    ...changeGoods({ ...part, groups: changed }, found, page),
    ...(added.length > 0 ? lowerPrices(more, addToLine(more, line, context), found, page) : []),
  ]
}

/** "28和29也是五条", where there are five of 27 */
function countEachAlike(group: Group, line: ProductLine): Group {
  const { says, count, specs } = group
  // If 27 has five, the count 5 is found among the cells, and with 28 and 29 named it becomes five
  // of each instead of five together. One named cell needs no such mark.
  const isAlike = heldCells(line, []).some(({ quantity }) => quantity === count?.quantity)
  return says === 'alike' && isAlike && cellsOf(specs).length > 1
    ? { ...group, isEach: true }
    : group
}

/** "包和裙子都要两件": of a bag without colours there is only one kind. */
function countOnlyKind({ isEach, ...group }: Group, { cells, specMode }: ProductLine): Group {
  const isSplit = cells?.length || specMode === 'multi' || group.specs.length > 0
  return isEach && isSplit ? { ...group, isEach } : group
}

/** "改七十", and "改十" */
function settleFigure({ figure, ...group }: Group, line: ProductLine): Group {
  if (figure === undefined) return group
  // A quantity the device doesn't tell is read as 0 pieces. If the figure still has no clear
  // meaning, it stays on the group for a later step.
  const pieces = countHeld(line, group.specs) ?? 0
  const meant = readFigure({ figure, pieces, known: line.unitPrice })
  if (!meant) return { ...group, figure }
  if (meant === 'price') {
    return { ...group, prices: { ...group.prices, price: { kind: 'set', value: figure } } }
  }
  // When the words fit exactly one cell, the count is pinned to it, even if no colour or size was
  // said. With several, the specs stay as spoken.
  const [cell, another] = heldCells(line, group.specs)
  const specs = cell && !another ? [specsOf(cell)] : group.specs
  return { ...group, specs, deed: 'set', count: { quantity: figure, unit: '件' } }
}

/** "那件算七十", behind "要一件M的": the others keep their price. */
export function nameLast(part: GoodsPart, line: ProductLine, { before, said }: Context): GoodsPart {
  const [group, another] = part.groups
  // The earlier goods must be a single spec on this very line; otherwise "那件" could point at
  // something else.
  const isOfLast = before?.specs.length === 1 && isOfLine(before, line)
  const isPrice = group?.prices.price && !group.count && group.specs.length === 0 && !another
  if (part.of || !isOfLast || !isPrice || !/[那这]件/.test(said)) return part
  return { ...part, groups: [{ ...group, specs: [...before.specs] }] }
}

/** "再送一件，不要钱": with one more, the pieces that stand there cost together what they did. */
function giveAway(
  { prices: { price }, specs, count }: Group,
  line: ProductLine,
): Group | undefined {
  const held = countHeld(line, specs) ?? 0
  const isFree = price?.kind === 'set' && price.value === 0
  // The specs must cover the entire line, because the price of all its pieces is recalculated.
  // Without a price or any pieces there is nothing to spread.
  if (!isFree || !count || !line.unitPrice || held === 0 || held !== line.quantity) return undefined
  // Two pieces at 90 with one more for free: 180 over 3 pieces gives 60 each, and the sum stays
  // 180.
  const value = safeDivide(held * line.unitPrice, held + count.quantity, PIECE_PRICE_SCALE)
  return { deed: 'add', specs, prices: { price: { kind: 'set', value } } }
}

/** "再来一件八十", where two stand that cost more: they would get cheaper, too. */
function findOtherPrice(
  said: PriceChange | undefined,
  { prices: { price }, specs }: Group,
  line: ProductLine,
): number | undefined {
  // Two prices are compared here: the one as spoken, which may have been a total, and the one it
  // was settled to. With two pieces at 100, "再来一件八十" returns 80 for the question; at a line price
  // of 80 there is nothing to ask.
  if (said?.kind !== 'set' || price?.kind !== 'set' || !said.mayBeTotal) return undefined
  const isHeld = (countHeld(line, specs) ?? 0) > 0
  return isHeld && line.unitPrice && price.value !== line.unitPrice ? said.value : undefined
}

/** "灰色M也调这么多"; 0 where nobody said whether one is meant or as many. */
function countAlike(group: Group, line: ProductLine, { before, said }: Context): Group['count'] {
  const { says, specs, like } = group
  const cells = heldCells(line, likeSpecs(group))
  const isEven = cells.every((cell) => cell.quantity === cells[0]?.quantity)
  // This is the last resort, after the count spoken of before and an even count in the cells.
  // Cells of 3 and 2 with "一样多" give 0, which leads to a question. Without such words it is 1, and
  // that returns undefined below.
  const unclear = /[一同]样多|[这那]么多/.test(said) && cells.length > 0 ? 0 : 1
  const quantity =
    (like ? undefined : before?.quantity) ?? (isEven ? cells[0]?.quantity : undefined) ?? unclear
  if (says !== 'alike' || specs.length === 0 || quantity === 1) return undefined
  return { quantity: /一样|同样|[这那]么多|照|也是/.test(said) ? quantity : 0, unit: '件' }
}

/** "只退两件", then "留一件": the one that stays may be the third of those that stood there. */
function isToldAgain({ said, before }: Context): boolean {
  const isOfHeld = before?.added === undefined
  // "留一件" fits, but "再留一件" does not, since 再 or 又 ahead of it already says that it comes on top.
  return (
    isOfHeld &&
    /^[^再又]*留/.test(said) &&
    /[只就调退送发][^，]*[件条个双套]/.test(before?.said ?? '')
  )
}

/** "加一件XL的", then "加两件吧": two more, or two instead of the one. */
function isAddedAgain({ count, isAdded }: Group, { said, before }: Context): boolean {
  // If no earlier quantity is known, it is taken as one. "加两件吧" after one piece differs and is
  // asked about; the same number again is not.
  const isOther = count !== undefined && count.quantity !== (before?.quantity ?? 1)
  return isAdded === true && isOther && /^加[^，,]*吧$/.test(said) && /^加/.test(before?.said ?? '')
}

/** "26065白色M，一百三", where there are green ones only */
function isNamedWhole({ of }: GoodsPart, group: Group, line: ProductLine): boolean {
  const { specs, says, deed, count } = group
  const isSaid = of?.kind === 'product' && of.number !== undefined && deed === 'add' && !says
  const isWhole = specs.every(({ colors, sizes }) => colors.length === 1 && sizes.length === 1)
  return isSaid && !count && specs.length === 1 && isWhole && countHeld(line, specs) === 0
}

/** "黑的改一百五", where none is black */
function isPriceOfNone({ count, specs, to, prices }: Group, line: ProductLine): boolean {
  const isRenamed = to && to.colors.length + to.sizes.length > 0
  // A group that gives the goods a new colour or size is left out: it changes more than a price.
  const isPriceOnly = !count && !isRenamed && specs.length > 0 && Object.keys(prices).length > 0
  // The cells are checked first because heldCells treats missing ones as an empty list. A line
  // that tells no cells would seem to hold 0 of everything.
  return isPriceOnly && line.cells !== undefined && countHeld(line, specs) === 0
}

/** Nothing is left of the line when it goes. */
function isLast({ deed, count, specs }: Group, line: ProductLine): boolean {
  const isGone = count ? count.quantity === 0 : deed === 'remove'
  // With three pieces, all black M, taking away black M covers 3 of 3 and the line goes. If a
  // white one stands beside them it is 3 of 4, and the line stays. A line already at 0 is not
  // counted as emptied.
  return isGone && line.quantity !== 0 && countHeld(line, specs) === line.quantity
}

/** "再来一件白色M八十": the one piece is the white one. Of several, each gets its count. A text asks. */
function countAhead(part: GoodsPart, line: ProductLine): readonly Group[] | string {
  const { groups } = part
  const [first, ...others] = groups
  // Only a first group without specs, followed by others, can speak for those behind it.
  if (!first || first.specs.length > 0 || others.length === 0) return groups
  const { deed, says, prices, count } = first
  const isOfOthers = others.every((each) => each.specs.length > 0 && each.deed === 'add')
  // "这件不要了，要酒红的"
  if (!isOfOthers || deed === 'remove') return groups
  // "单价一百二，XL的加五块"
  if (!count && prices.price && others.every((each) => each.prices.price && !each.count)) {
    return [first, ...others.map((each) => priceBeside(each, prices.price))]
  }
  // The first group had just words for all, so it dissolves into the others: its prices become
  // their default, and a price of their own wins.
  if (!count) return others.map((each) => ({ ...each, prices: { ...prices, ...each.prices } }))
  const goods = countGoods(part)
  if (typeof goods === 'string') return goods
  // "三条，28两条30一条", where all that stand there are in 28
  const named = goods.cells.map(specsOf)
  // With only 28 on the line, 28 and 30 named match 1 cell of 1, so the sentence describes the
  // whole line and 28 is set to two. If 29 stood there too, it would be 1 of 2 and the deed would
  // stay as said.
  const isWhole =
    deed === 'add' && !first.isAdded && heldCells(line, named).length === heldCells(line, []).length
  // An empty line would pass the comparison as 0 of 0, so at least one cell is required.
  const isTold = others.length > 1 && isWhole && heldCells(line, []).length > 0
  return goods.cells.map(({ quantity = 0, prices: own, ...name }) => ({
    deed: first.isAdded ? 'more' : isTold ? 'set' : deed,
    says: isTold ? 'alike' : says,
    specs: [specsOf(name)],
    count: { ...count, quantity },
    prices: { ...goods.prices, ...own },
  }))
}

function priceBeside(group: Group, all: PriceChange | undefined): Group {
  const { price } = group.prices
  const isRelative = price?.kind === 'delta' || price?.kind === 'percent'
  if (all?.kind !== 'set' || !isRelative) return group
  // "单价一百二，XL的加五块" makes 120 and 5 into a set price of 125 for XL. Worked out here, it no longer
  // depends on what the line cost before. If no price comes out, the group stays relative.
  const value = calculateAdjustedUnitPrice(all.value, price.kind, price.value)
  return value === undefined
    ? group
    : { ...group, prices: { ...group.prices, price: { kind: 'set', value } } }
}

/** "再加" and "一共" answer it. */
function askHowMany(
  { count }: Group,
  { label = '' }: ProductLine,
  { said, page }: Context,
): string {
  if (!count) return `“${said}”要几件？`
  const pieces = `${count.quantity}${count.unit}`
  // The label is put in front only when other lines could be meant as well.
  const name = linesOf(page).length > 1 ? `${label}：` : ''
  return `${name}再加${pieces}，还是一共${pieces}？`
}

/** Goods that were only named are wanted, too, unless it is their price that was spoken of. */
function isCounted(group: Group, line: ProductLine): boolean {
  const { count, deed, specs, prices, says, isAdded } = group
  if (count || says === 'enough') return true
  const isNamed = deed === 'more' || (deed === 'add' && !(isAdded && specs.length > 0))
  // "白色L也三百", where there are black ones only
  const isNew = line.cells !== undefined && countHeld(line, specs) === 0
  // A price on goods that are there is just a new price and not a wish for another piece. Where
  // none of that colour or size is there, the same words bring one in.
  return isNamed && (isNew || Object.keys(prices).length === 0)
}

function meaningOf(group: Group, line: ProductLine, { isSettled }: Context): CountMeaning {
  const { count, deed, isAdded, says, specs, prices } = group
  const isPriced = Object.keys(prices).length > 0
  // "XL也要三件", where there are three of another size
  const isAlike = heldCells(line, []).some(({ quantity }) => quantity === count?.quantity)
  // With three of M, "XL也要三件" repeats a number that stands there and is read as the count in all.
  // Any other number leaves the meaning to readCount.
  const small = says === 'alike' ? (isAlike ? 'inAll' : undefined) : says
  return readCount({
    said: SAID[deed] ?? (isAdded ? 'more' : small),
    quantity: count?.quantity,
    held: countInUnit(countHeld(line, specs), count?.unit, line.packRatio),
    isSettled: isSettled || isPriced,
  })
}

/**
 * A plain "add" has no entry, because that deed alone doesn't tell whether more or a total is
 * meant; meaningOf then looks at isAdded and says.
 */
const SAID: Readonly<Partial<Record<Group['deed'], SpokenCount['said']>>> = {
  more: 'more',
  less: 'less',
  set: 'inAll',
  only: 'inAll',
}

/** What is as it should be is said again, so that the user hears of it. */
function changeCount(
  { count, ...group }: Group,
  meaning: Exclude<CountMeaning, { readonly kind: 'unclear' | 'more' }> | undefined,
  line: ProductLine,
): readonly Group[] {
  if (!meaning) return [{ ...group, count }]
  const deed = group.deed === 'only' ? 'only' : 'set'
  // The quantity from the reading replaces the spoken one, while the spoken unit is kept; 件 fills
  // in where no count was said.
  if (meaning.kind === 'inAll')
    return [{ ...group, deed, count: { unit: '件', ...count, quantity: meaning.quantity } }]
  // "只要M，两件", where two stand beside others
  if (deed === 'only' && group.specs.length > 0) return [{ ...group, count }]
  // The count is already right, so the price alone is passed on.
  if (Object.keys(group.prices).length > 0) return [group]
  const cells = heldCells(line, group.specs)
  const kept = cells.length > 0 ? cells : [{ quantity: line.quantity ?? 0 }]
  // Each cell is set to what it holds: 2 of M and 3 of L give two groups, with 2 and 3, and not
  // one total of 5. A line without matching cells gets one group with its own quantity.
  return kept.map(({ quantity, ...name }) => ({
    deed: 'set',
    specs: cells.length > 0 ? [specsOf(name)] : [],
    prices: {},
    count: { quantity, unit: '件' },
  }))
}
