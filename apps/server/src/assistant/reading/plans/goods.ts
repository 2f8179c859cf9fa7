/** What is to be done with the goods of a sentence: they come in, change, or go. */

import { ASK_FOR_SPECS } from '../cells'
import { isExchange, isForm, isSlip, isStocktake, type Page, showList } from '../page'
import type { GoodsPart, Group } from '../parts/parts'
import { countDozens } from '../pieces'
import { addGoods } from './add'
import { settleAmounts } from './amountMeaning'
import { type Answer, ask, hasTool } from './answer'
import { changeGoods, draftOf, type Target } from './change'
import type { Context } from './context'
import { findContinued, isSizeOfEach } from './continued'
import { addToCounted, nameCounted, withCounts } from './counted'
import { findPricedList } from './exchange'
import { countPieces, heldCells } from './held'
import { nameLast, planHeld } from './heldGoods'
import { isSaidOfLast, keepAsItIs } from './kept'
import { findPrices } from './knownPrices'
import {
  findOtherwiseCalled,
  findPlaces,
  findProduct,
  isOfLine,
  linesOf,
  nameOf,
  type ProductLine,
} from './lines'
import { lowerPrices } from './lowerPrices'
import { findMeant, nameGoods } from './nameGoods'
import { planOther } from './others'
import { nameOwnSpecs } from './ownSpecs'
import { moveCount } from './recount'
import { refuseAdded } from './refuseAdded'
import { withoutRefused } from './refused'
import { replaceOnlyGoods } from './replaceGoods'
import { changePrices, removeLines, setQuantities } from './several'
import { changeRow } from './slip'
import { countByBooks } from './stock'
import { swapEvery } from './swapEvery'
import { readWholeAmount } from './wholeAmount'

/**
 * Sorts what was said of goods by how they were pointed at, and passes it to the function that
 * knows which lines are meant. Goods that were named go to planProduct, places and the whole list
 * to planLines, and a sentence that names none to continueGoods, which finds what it goes on from
 * and then joins one of the other two. Each way ends in tool calls or in a question. The page
 * chosen here has to travel on in the context, because the later functions read it from there.
 */
export function planGoods(said: GoodsPart, context: Context): readonly Answer[] {
  const page = showList(context.page, said.list ?? findPricedList(said, context.page))
  const part = countDozens(isStocktake(page) ? { ...said, groups: said.groups.map(uncount) } : said)
  // "M没错", of what was counted
  const isRight = part.groups.every(({ says, count }) => says === 'enough' && !count)
  // A part without groups would pass the check above, as every() is true of an empty list, so the
  // length is checked too. An "enough" with a count goes on as a count.
  if (isStocktake(page) && part.groups.length > 0 && isRight) return keepAsItIs(page, context)
  const moved = isStocktake(page) ? moveCount(part, page, context) : undefined
  // Each part goes through this function from the start again, with the context as it came in.
  // That ends only when moveCount returns undefined for the parts it has made itself.
  if (moved) return moved.flatMap((each) => planGoods(each, context))
  if (isForm(page)) return changeGoods(part, draftOf(page), page)
  const { of } = part
  if (!of) return continueGoods(part, { ...context, page })
  if (of.kind === 'product') {
    const named = findColored(findProduct(of, page), part, page)
    // "只要百褶的": the others go.
    const [only, more] = part.groups
    // This holds for one line and one bare "only". With a colour, a count or a price, "only"
    // speaks of what is on the line itself and goes on to planProduct.
    if (named.length === 1 && only && !more && isOnly(only)) {
      const others = linesOf(page).filter((line) => !named.includes(line))
      return others.length > 0 ? removeLines(others, page) : keepAsItIs(page, context)
    }
    const lines = named.length > 0 ? named : findOtherwiseCalled(part, page)
    const priced = priceSeveral(part, lines)
    // When the goods named fill the whole list, undefined is passed instead of the lines, which
    // planLines takes as everything. Two pairs of trousers among three lines are passed as two
    // lines; among two lines they are the whole list.
    if (priced)
      return planLines(priced, lines.length < linesOf(page).length ? lines : undefined, {
        ...context,
        page,
      })
    const [line, another] = lines
    // New counts can be joined to earlier ones only when it is clear which line they belong to.
    // With none or several, the groups stay as they were said.
    const isFound = isStocktake(page) && line !== undefined && !another
    // "橱窗里还有一个帆布的"
    const groups = isFound
      ? [...addToCounted(nameCounted(part.groups, line, context), line, { ...context, page })]
      : part.groups
    return planProduct({ ...part, groups }, lines, { ...context, page })
  }
  const lines = of.kind === 'all' ? undefined : findPlaces(of.places, page)
  // A text in place of lines is a question for the user. The same convention holds for the other
  // helpers here whose result is checked with typeof.
  if (typeof lines === 'string') return [ask(lines)]
  return planLines(part, lines, { ...context, page })
}

/** "黑毛衣", of two that stand there */
function findColored(
  lines: readonly ProductLine[],
  { groups: [group, another] }: GoodsPart,
  page: Page,
): readonly ProductLine[] {
  const specs = group?.specs ?? []
  // One colour can pick a line only if a single group was said and there is a choice to make.
  // Otherwise the lines stay as the name found them.
  if (another || specs.length === 0 || lines.length < 2) return lines
  const [line, other] = lines.filter((each) => heldCells(withCounts(each, page), specs).length > 0)
  // If no line or more than one holds the colour, nothing is narrowed. Of a black and a white
  // sweater, "黑毛衣" leaves the black one; of two black ones both stay, so that planProduct can
  // still see that there are several.
  return line && !other ? [line] : lines
}

function isOnly({ deed, specs, count, prices }: Group): boolean {
  return deed === 'only' && specs.length === 0 && !count && Object.keys(prices).length === 0
}

/** "L先去掉": what isn't counted yet stands there as the books have it, and isn't gone. */
function uncount(group: Group): Group {
  // With a count the group stays as it is, and without specs it is a removal of whole lines. Only
  // the case between becomes "restore", which is later answered by countByBooks.
  const isTakenOff = group.deed === 'remove' && group.specs.length > 0 && !group.count
  return isTakenOff ? { ...group, deed: 'restore' } : group
}

/** "两条裤子都按200", where two stand there, and "裙子都九折": no others, and each at that price. */
function priceSeveral(part: GoodsPart, lines: readonly ProductLine[]): GoodsPart | undefined {
  const [group, another] = part.groups
  const { price } = group?.prices ?? {}
  // The count must match the pieces on just these lines. Two lines with one piece each hold 2, so
  // "两条" says which goods are meant, not how many are wanted. As countPieces gives a number, a
  // missing group fails the comparison before its specs are read.
  const isOfAll = group?.count?.quantity === countPieces(lines) && group.specs.length === 0
  const isLower =
    price?.kind === 'percent' && group?.specs.length === 0 && (!group.count || isOfAll)
  const isEach = isOfAll && price?.kind === 'set' && !price.mayBeTotal
  if (lines.length < 2 || !group || another || !(isLower || isEach)) return undefined
  // The count has done its work and is dropped. Left in, it would reach setQuantities in planLines
  // as a quantity for the lines, beside the price.
  return { ...part, groups: [{ ...group, count: undefined }] }
}

const ADDING: readonly Group['deed'][] = ['add', 'more']

/** "26011黑色M八十" wants one where there is none, and prices those that are there. */
function isAddition(
  { count, deed, specs, prices, isAdded }: Group,
  line: ProductLine | undefined,
): boolean {
  if (!ADDING.includes(deed)) return false
  const isChange = isAdded || Object.keys(prices).length > 0
  // A count makes it an addition whether or not the line is there. Colours and sizes alone do so
  // unless a line is there and the group has a price or is marked as added. A bare price, with
  // neither count nor specs, never does.
  return count !== undefined || (specs.length > 0 && !(line && isChange))
}

/**
 * The checks run from the narrowest meaning to the widest, and each relies on those before it:
 * removals, then counts by the books, then fewer, then goods on one known line. What is left is
 * either new to the list or stands on several lines.
 */
function planProduct(
  part: GoodsPart,
  lines: readonly ProductLine[],
  context: Context,
): readonly Answer[] {
  const { page, said } = context
  const { of, groups } = part
  if (of?.kind !== 'product') return []
  const name = nameOf(of)
  const [line, another] = lines
  if (isSlip(page)) {
    // A row of a slip is changed in place, so exactly one has to be found. Both no row and several
    // lead to the question.
    return line && !another ? changeRow(part, line, page) : [ask(`“${name}”是第几行？`)]
  }
  const [whole, ...others] = groups
  const isRemoved = whole?.deed === 'remove' && whole.specs.length === 0 && others.length === 0
  if (isRemoved && !line) return [ask(`列表中没有“${name}”`)]
  // "不要毛衣了，想要件衬衫": who doesn't want it has brought it back.
  if (isRemoved && line?.collectionRef === 'salesExchangeReturn' && said.includes('不要')) {
    return context.isAlone ? [ask('是退回来，还是从列表里去掉？')] : keepAsItIs(page, context)
  }
  // "阔腿裤都不要了"
  if (isRemoved && whole.isEach) return removeLines(lines, page)
  // Removals marked as meaning each have already returned, so several lines here leave open which
  // one should go.
  if (isRemoved && another) return [ask(`有多行${name}，请说删掉第几行`)]
  if (isRemoved) return removeLines(lines, page)
  const byBooks = groups.find(({ deed }) => deed === 'restore' || deed === 'fill')
  if (byBooks && line) {
    return [another ? ask(`有多行“${name}”，请说第几行`) : countByBooks(byBooks, [line], page)]
  }
  const isLess = groups.some(({ deed }) => deed === 'less')
  // In a stocktake this question is skipped, because the check further down asks there for the
  // full count instead.
  if (isLess && !isStocktake(page) && !line) return [ask(`列表中没有“${name}”`)]
  // From here on, "less" has one line at most, so planHeld can reckon it against a single
  // quantity.
  if (isLess && another) return [ask(`有多行“${name}”，请说第几行`)]
  // One line that can be configured goes to planHeld, which weighs the words against what stands
  // there. Everything below deals with no line, several lines, a stocktake, or goods meant to
  // stand apart.
  if (line && !another && isHeld(part, page)) {
    // Its number finds a line in any writing, a part of its name only here.
    const { lineRef } = line
    const target = of.number ? targetOf(name, lines).target : { lineRef }
    return planHeld(named(part), { target, line }, context)
  }
  const changed = groups.filter(
    ({ deed }) => deed === 'set' || deed === 'only' || deed === 'remove',
  )
  // Refused goods are filtered out only where no line was found. If any were dropped, the rest
  // starts over as if it alone had been said, since checks such as isRemoved depend on how many
  // groups there are. Each round has fewer groups, so this ends.
  const wanted = line ? groups : withoutRefused(part, context)
  if (wanted.length < groups.length)
    return planProduct({ ...part, groups: [...wanted] }, lines, context)
  const replacing = line ? undefined : replaceOnlyGoods(part, context)
  if (typeof replacing === 'string') return [ask(replacing)]
  // The old lines go first and the new goods come in after them. The other way round, the list
  // read here would no longer be the list the removal meets.
  if (replacing) return [...removeLines(linesOf(page), page), ...addAtPrice(replacing, context)]
  if (changed.length > 0 && linesOf(page).length === 0) return [ask(`列表中没有“${name}”`)]
  // A stocktake takes totals, so "more" and "less" are turned away below. An added count is turned
  // away only if a line is there already; for goods not yet listed it is itself the total.
  const isMore = groups.some(
    ({ deed, isAdded, count }) => deed === 'more' || deed === 'less' || (line && isAdded && count),
  )
  if (isMore && isStocktake(page)) return [ask('盘点请直接说一共有几件')]
  // A pack, a counting unit or a spec mode said without any group is a setting, and must not bring
  // in a piece just because a product number was named.
  const isChanged = part.packs ?? part.countedBy ?? part.specMode
  const isAdded =
    groups.length === 0
      ? (of.number !== undefined || isExchange(page)) && !isChanged
      : groups.some((group) => isAddition(group, line))
  // When one sentence both takes away and brings in, the groups are parted by identity: those in
  // changed go to changeGoods, the rest to addAtPrice. Neither call sees the other's groups.
  if (isAdded && changed.length > 0) {
    // "黑色L不要了，加一件杏色L"
    const added = { ...part, groups: groups.filter((group) => !changed.includes(group)) }
    const target = targetOf(name, lines)
    return [
      ...changeGoods({ ...part, groups: changed }, target, page),
      ...addAtPrice(added, context),
    ]
  }
  // Goods said alone, and goods of an exchange, may come in without a count. In a longer sentence
  // a missing count is asked for, unless at least one group has one.
  const isUncounted = !groups.some(({ count }) => count) && !context.isAlone && !isExchange(page)
  if (isAdded && isUncounted) return [ask(`“${name}”要几件？`)]
  if (isAdded || !hasTool(page, 'configureProductLine')) return addAtPrice(part, context)
  // With no line and no addition, an "add" group has neither count nor specs, as in a name with
  // just a price. There is nothing to change and no quantity to bring in.
  if (!line && groups.every(({ deed }) => deed === 'add')) return [ask(`“${said}”要几件？`)]
  return changeGoods(part, targetOf(name, lines), page)
}

function isHeld({ isNew, isNewLine }: GoodsPart, page: Page): boolean {
  return !isStocktake(page) && !isNew && !isNewLine && hasTool(page, 'configureProductLine')
}

/** "26005" alone wants one. */
function named(part: GoodsPart): GoodsPart {
  // planHeld works through the groups, so a bare name needs one to have any effect. Settings are
  // left without, or they would also add a piece.
  const { groups, packs, countedBy, specMode } = part
  if (groups.length > 0 || packs || countedBy || specMode) return part
  return { ...part, groups: [{ deed: 'add', specs: [], prices: {} }] }
}

/** New products are never found by name; of the others, the tool asks which is meant. */
function targetOf(name: string, [line, another]: readonly ProductLine[]): Target {
  // The name serves as the target again as soon as there are two lines, even if the first is a new
  // draft. The line returned beside it is then simply the first of them.
  const isNew = line?.isNewProductDraft && !another
  return { target: isNew ? { lineRef: line.lineRef } : { targetIdentity: name }, line }
}

/**
 * The goods are identified first, since their own specs and their known prices depend on which
 * product it is. Amounts are settled after that, against those prices. The naming and the settling
 * can each end in a question, and then nothing is added.
 */
function addAtPrice(spoken: GoodsPart, context: Context): readonly Answer[] {
  const { page, products } = context
  const meant = nameGoods(spoken, page, products)
  if (typeof meant === 'string') return [ask(meant)]
  const { of } = meant
  const number = of?.kind === 'product' ? of.number : undefined
  const said = nameOwnSpecs(meant, { page, goods: findMeant(of, products) })
  const part = settleAmounts(said, findPrices(number, context))
  if (typeof part === 'string') return [ask(part)]
  const name = part.of?.kind === 'product' ? nameOf(part.of) : ''
  const target = { target: { targetIdentity: name }, line: undefined }
  return lowerPrices(part, addGoods(part, page, context.said), target, page)
}

function planLines(
  part: GoodsPart,
  lines: readonly ProductLine[] | undefined,
  context: Context,
): readonly Answer[] {
  const { page } = context
  const [line, another] = lines ?? []
  // A removal passes by, because the row then goes as a whole through removeLines below.
  if (isSlip(page) && line && !another && !part.groups.some(isRemoval)) {
    return changeRow(part, line, page)
  }
  if (line && !another && isOfSpecs(part, line) && !isStocktake(page)) {
    return planHeld(part, { target: { lineRef: line.lineRef }, line }, context)
  }
  const [group, more] = part.groups
  // An amount can be the sum of the document only if no lines were pointed at and there is just
  // one group. The result is compared with undefined, so a total of 0 still counts as one.
  const total = !lines && group && !more ? readWholeAmount(group, linesOf(page), page) : undefined
  if (typeof total === 'string') return [ask(total)]
  if (total !== undefined) return payInAll(total, part, context)
  const several = lines ?? linesOf(page)
  // Both checks are also true of a part without groups. One that carries just a setting thus takes
  // the way line by line below when any line has cells.
  const isEach = part.groups.every(isOfEach) || part.groups.every(isSizeOfEach)
  // "都是三件", of several goods that were counted: not of all colours and sizes in which they come.
  const isOfCells = several.length > 1 && several.some(({ specMode }) => specMode === 'multi')
  if (isStocktake(page) && isEach && isOfCells) return [ask(ASK_FOR_SPECS)]
  // "各留一个" leaves one of each, whatever there is.
  const isSplit =
    several.some(({ cells }) => cells) ||
    part.groups.some(isOfThoseThere) ||
    !hasTool(page, 'setLineQuantities')
  if (!isStocktake(page) && isEach && isSplit) {
    // Each line is planned by its own reference and against its own cells, so the same words can
    // lead to different quantities from line to line.
    return several.flatMap((line) => {
      // Goods of one kind have no colours and sizes of which each could be meant.
      const groups = line.cells
        ? part.groups
        : part.groups.map(({ isEach: _isEach, ...group }) => group)
      return planHeld({ ...part, groups }, { target: { lineRef: line.lineRef }, line }, context)
    })
  }
  if (part.groups.some(isOfThoseThere) && isStocktake(page)) return [ask('盘点请直接说一共有几件')]
  const answers = part.groups.flatMap((group): readonly Answer[] => {
    const { deed, specs, prices, count } = group
    if (deed === 'restore' || deed === 'fill') return [countByBooks(group, lines, page)]
    if (isRemoval(group)) return removeLines(lines ?? linesOf(page), page)
    // One call over several lines can carry a plain count or price, but neither a colour or size
    // nor a figure whose meaning is still open.
    const isWhole = specs.length === 0 && group.figure === undefined
    const isPriced = Object.keys(prices).length > 0
    const wanted = [
      ...(count ? [setQuantities(group, lines, page)] : []),
      ...(isPriced ? [changePrices(group, lines, page)] : []),
    ]
    const changes = wanted.flatMap((change) => change ?? [])
    // It is all or nothing: if a count and a price are wanted and only one call comes about, 1 is
    // not 2 and neither is used. A single line is then changed by changeOne, which takes both
    // together.
    if (isWhole && changes.length > 0 && changes.length === wanted.length) return changes
    return line && !another ? changeOne({ ...part, groups: [group] }, line, page) : []
  })
  // The calls for quantities and prices get the group alone. What the part says of the line
  // besides its groups therefore goes ahead in a change of its own.
  const whole = { ...part, groups: [] }
  return line && !another ? [...changeOne(whole, line, page), ...answers] : answers
}

function isOfThoseThere({ deed, isAdded }: Group): boolean {
  return deed === 'more' || deed === 'less' || isAdded === true
}

/** "全部各改成两件": of the colours and sizes that are there, and not of all in which the goods come. */
function isOfEach({ count, isEach, specs }: Group): boolean {
  return count !== undefined && isEach === true && specs.length === 0
}

/** Else the line is changed as a whole. */
function isOfSpecs({ groups }: GoodsPart, { specMode, cells }: ProductLine): boolean {
  // True sends the line to planHeld. On a line with specMode "single", a "set" to two is whole and
  // needs no such reading, while an "add" of two does, since it may mean two more or two in all.
  return groups.some(({ specs, count, isEach, deed, says, total, figure, prices: { price } }) => {
    const isWhole =
      (specMode === 'single' || (isEach && !cells)) && (deed === 'set' || deed === 'only')
    const isUnclear = total !== undefined || (price?.kind === 'set' && price.mayBeTotal)
    const isFigure = figure !== undefined
    return specs.length > 0 || says || isUnclear || isFigure || (count && !isWhole)
  })
}

function isRemoval({ deed, specs }: Group): boolean {
  return deed === 'remove' && specs.length === 0
}

function changeOne(part: GoodsPart, line: ProductLine, page: Page): readonly Answer[] {
  return changeGoods(part, { target: { lineRef: line.lineRef }, line }, page)
}

/** "一共四件", where there are as many on all lines together */
function isWholeCount({ groups }: GoodsPart, page: Page): boolean {
  // Lines of 1 and 3 pieces make 4, so "一共四件" confirms the list and nothing is changed. Any other
  // number, or a price beside it, is left to the later steps.
  const [group, another] = groups
  const isSum = group?.isSum && group.specs.length === 0 && Object.keys(group.prices).length === 0
  const pieces = countPieces(linesOf(page))
  return isSum === true && !another && !group.total && group.count?.quantity === pieces
}

/** "红的八十，白的一百", where the red ones stand on one line and the white ones on another */
function splitByLine(part: GoodsPart, { page, before }: Context): readonly GoodsPart[] {
  const lines = linesOf(page)
  const holding = part.groups.map(({ specs }) => {
    // "米色的再拿件S", of goods that stand there in another size
    const colored = specs.map((spec) => (spec.colors.length > 0 ? { ...spec, sizes: [] } : spec))
    // A group counts as placed when exactly one line holds its goods. Groups without specs match
    // none, and one of them is enough to keep the part whole.
    const [line, another] = lines.filter(
      (each) => specs.length > 0 && heldCells(each, colored).length,
    )
    return another ? undefined : line
  })
  // Groups that all stand on the same line need no parting, hence more than one distinct line. Red
  // on the first and white on the second make two.
  const isClear = holding.every((line) => line !== undefined) && new Set(holding).size > 1
  // Of black ones that stand above, more may be wanted, or black ones of the goods that were spoken of last.
  const isUnclear = part.groups.some((group, index) => {
    const line = holding[index]
    return before && line && isAddition(group, line) && !isOfLine(before, line)
  })
  if (!isClear || isUnclear) return [part]
  return part.groups.map((group) => ({ ...part, groups: [group] }))
}

/** "那件算七十", of the one colour and size that came in last: those beside it keep their price. */
function pointAtLast(part: GoodsPart, { said, before }: Context): GoodsPart {
  const [spec, another] = before?.specs ?? []
  const [group, other] = part.groups
  const isOfOne = /[那这][件条双套]/.test(said) && spec !== undefined && !another
  // A count beside the price, or a spec in the group, already says what is meant, so the last
  // goods are filled in for a bare price alone.
  const isPriced = group?.specs.length === 0 && !group.count && group.prices.price !== undefined
  if (!isOfOne || !isPriced || other) return part
  return { ...part, groups: [{ ...group, specs: [spec] }] }
}

function continueGoods(spoken: GoodsPart, context: Context): readonly Answer[] {
  const part = refuseAdded(pointAtLast(spoken, context), context)
  if (typeof part === 'string') return [ask(part)]
  if (isWholeCount(part, context.page) || isSaidOfLast(part, context))
    return keepAsItIs(context.page, context)
  const swapped = swapEvery(part, context)
  if (swapped) return swapped
  const ofLines = splitByLine(part, context)
  // A part with one group cannot be split again, as its lines never number more than one, so this
  // goes one level deep.
  if (ofLines.length > 1) return ofLines.flatMap((each) => continueGoods(each, context))
  const found = findContinued(part, context)
  // This has to come before the check for a text: "all" is a string as well and would otherwise be
  // put to the user as a question.
  if (found === 'all') return planLines(part, undefined, context)
  if (typeof found === 'string') return [ask(found)]
  if ('total' in found) return payInAll(found.total, part, context)
  if ('line' in found) {
    return planLines(nameLast(part, found.line, context), [found.line], context)
  }
  // What is counted replaces what stands there; what is taken instead comes in beside it.
  const { of } = found
  const isCounted = isStocktake(context.page) && of?.kind === 'product'
  return planProduct(found, isCounted ? findProduct(of, context.page) : [], context)
}

/**
 * The amount is for the document as a whole. Where planOther has no answer for this page, the user
 * is asked which goods the amount was for.
 */
function payInAll(
  yuan: number,
  { clauses }: GoodsPart,
  { page, said }: Context,
): readonly Answer[] {
  const settled = planOther({ kind: 'settles', what: 'total', yuan, clauses }, page)
  return [settled ?? ask(`“${said}”说的是哪款商品？`)]
}
