/** Of which goods a sentence speaks that names none: "再来一件", "黑色不要了" and "打九折". */

import { type GoodsBefore, sharedSpecs } from '../before'
import { activeList, isExchange, isStocktake, type Page } from '../page'
import type { GoodsPart, Group, Specs } from '../parts/parts'
import { readProductCode } from '../words/words'
import type { Context } from './context'
import { countBeside } from './countBeside'
import { addToCounted, countedCells, nameGone, toldCells, withCounted, withCounts } from './counted'
import { amountOf, countPieces, findShade, hasTotal, heldCells, isLowered, specsOf } from './held'
import { nameSpecs } from './heldSpecs'
import { isOfLine, linesOf, type ProductLine, readLabel } from './lines'
import { readWholeAmount } from './wholeAmount'

/** A line, all lines, what all of them come to, or goods with their name. A text asks. */
export type Continued =
  GoodsPart | { readonly line: ProductLine } | { readonly total: number } | 'all' | string

export function findContinued(part: GoodsPart, context: Context): Continued {
  const { page } = context
  const lines = linesOf(page)
  const before = context.before ?? (lines.length === 0 ? findGivenBack(page) : undefined)
  const isOfOtherList = before?.list !== undefined && before.list !== activeList(page)
  const isNamed = part.groups.some(({ specs }) => specs.length > 0)
  const isOther = isOfOtherList && !part.groups.some((group) => isPriceOfHeld(group, lines))
  if (isExchange(page) && before && isOther && (isNamed || lines.length === 0)) {
    return takeInstead(part, before, context)
  }
  // An exchange may have goods on both lists.
  if (part.groups.length > 0 && part.groups.every(isDiscount) && lines.length > 0) {
    const isWhole = lines.length === page.context.productLines?.length
    return isWhole ? 'all' : askOfWhich(part, context)
  }
  const [group, another] = part.groups
  const total = group && !another ? readWholeAmount(group, lines, page) : undefined
  const isOfWhole =
    lines.length > 1 || isLowered(page) || (hasTotal(page) && isUneven(total, lines))
  if (typeof total === 'number' && isOfWhole) return { total }
  if (
    lines.length > 1 &&
    part.groups.every(isSizeOfEach) &&
    /[两几每]样|[两每]款/.test(context.said)
  )
    return 'all'
  if (lines.length > 1 && part.groups.every(isOfEachLine) && !isOfEachSize(before)) return 'all'
  const isOfSeveral = part.groups.some(
    ({ isEach, isSum, specs }) => (isEach || isSum) && specs.length === 0,
  )
  // "一百六", said behind several goods, may be about any or all of them.
  const isAmount = part.groups.every(({ specs, count, prices: { price } }) => {
    return specs.length === 0 && !count && price?.kind === 'set' && price.mayBeTotal
  })
  if (lines.length > 1 && (isOfSeveral || isAmount)) return askOfWhich(part, context)
  const line = findLine(part, context)
  const isAllGone = part.groups.some(({ deed, specs }) => deed === 'remove' && specs.length === 0)
  if (!line || (isAllGone && before?.hasOthers)) return askOfWhich(part, context)
  // Who brings something back doesn't want it, either.
  const isRefused = isAllGone && context.said.includes('不要')
  if (isRefused && activeList(page) === 'salesExchangeReturn') return '是退回来，还是从列表里去掉？'
  if (!isStocktake(page)) return { line }
  const of = { kind: 'product', ...readProductCode(line.label ?? before?.name ?? '') } as const
  const counted = withCounted(line, { ...context, before })
  const beside = countBeside(part.groups, before, context.said, toldCells(line, { before, page }))
  const said = beside
    .map(nameWrong(counted))
    .map(nameColor(before?.shared ?? sharedSpecs(countedCells(line, context))))
    .map(nameGone(counted, context.said))
  // "粉色是四件", too, is said of what was counted.
  const isChanged = said.every(({ deed, says }) => deed === 'set' || says === 'inAll')
  const named = nameSpecs(said, (before && !isChanged) || isAllGone ? line : counted, before)
  const groups = [...addToCounted(named, line, { ...context, before })]
  // "都是2XL", before anything was counted, would leave none in the other sizes.
  const isNone = ({ count }: Group) => count?.quantity === 0
  if (named.some(isNone) && !said.some(isNone)) return '请说每个颜色尺码各几件'
  // "白的跟雾蓝的一样": nobody knows which of these were counted, and which stand there as the books have them.
  if (said.some(({ says, count }) => says === 'alike' && !count)) return '盘点请直接说一共有几件'
  if (isOfFoundOrAll(said, { ...context, before })) return '盘点请直接说一共有几件'
  // "没有了" may also mean that all is counted, and "M没有" only the colours that were spoken of.
  const all = withCounts(line, page)
  const isUncoloured = ({ specs }: Group) => specs.every(({ colors }) => colors.length === 0)
  const isGone = said.some((group) => {
    const isClear = group.specs.length > 0 && /[都全]/.test(context.said)
    const isOfOne = heldCells(all, group.specs).length === 1
    return group.count?.quantity === 0 && isUncoloured(group) && !isClear && !isOfOne
  })
  if (isGone) return '请说哪个颜色尺码没有了'
  const isOpen = groups.some(({ count, specs }) => count && specs.length === 0)
  // Of which of its colours and sizes so many were counted, nobody said.
  if (isOpen && counted.cells && counted.cells.length > 1) return '请说每个颜色尺码各几件'
  return { ...part, of, groups }
}

/** "三个", behind "橱窗里还有两个": so many were found there, or stand there in all. */
function isOfFoundOrAll(groups: readonly Group[], { before }: Context): boolean {
  const isBare = groups.some(({ count, specs, says, deed, isAdded }) => {
    const isPlain = (deed === 'add' && !isAdded) || deed === 'set'
    return count && specs.length === 0 && !says && isPlain
  })
  return isBare && /[还又再](?:有|加|找|翻|发现)/.test(before?.said ?? '')
}

/** "三件五百", of three sizes: no price of a piece makes it, but less for all does. */
function isUneven(total: number | string | undefined, lines: readonly ProductLine[]): boolean {
  const isSplit = lines.some(({ cells = [] }) => cells.length > 1)
  if (typeof total !== 'number' || !isSplit || total > amountOf(lines)) return false
  return !Number.isInteger((total * 100) / countPieces(lines))
}

/** "L数错了，七件", and "L多扫了一件", where one colour was counted in L */
function nameWrong(counted: ProductLine): (group: Group) => Group {
  return (group) => {
    const [cell, another] = heldCells(counted, group.specs)
    const isWrong = ['set', 'less'].includes(group.deed) && group.count && group.specs.length === 1
    return isWrong && cell && !another ? { ...group, specs: [specsOf(cell)] } : group
  }
}

/** "30没有", behind black ones that were counted: those of other colours are still there. */
function nameColor(
  shared: Specs | undefined,
): (group: Group, index: number, groups: readonly Group[]) => Group {
  return (group, index, groups) => {
    // "卡其的每个码两件，2XL没有" says itself of which.
    const earlier = groups.slice(0, index).flatMap((each) => each.specs)
    const colors = [shared, ...earlier].flatMap((spec) =>
      spec?.colors.length ? [spec.colors] : [],
    )
    const last = colors.at(-1) ?? []
    return {
      ...group,
      specs: group.specs.map((spec) => (spec.colors.length > 0 ? spec : { ...spec, colors: last })),
    }
  }
}

/** "各减一件", and "每样再加两件" */
function isOfEachLine({ count, isEach, specs, deed, isAdded, says }: Group): boolean {
  const isClear = deed !== 'add' || isAdded === true || says === 'inAll'
  return count !== undefined && isEach === true && specs.length === 0 && isClear
}

/** "两样都再退XL两件" */
export function isSizeOfEach({ count, isEach, specs, deed, isAdded }: Group): boolean {
  const isSize = specs.length === 1 && specs.every(({ colors }) => colors.length === 0)
  return count !== undefined && isEach === true && isSize && (deed === 'more' || isAdded === true)
}

/** "26012白色S、M各一件", then "各再加一件" */
function isOfEachSize(before: GoodsBefore | undefined): boolean {
  return before !== undefined && before.specs.length === 0
}

/** "黑的退八十", then "白的收一百二", of one that is taken already */
function isPriceOfHeld({ count, prices, specs }: Group, lines: readonly ProductLine[]): boolean {
  const isHeld = specs.length > 0 && lines.some((line) => heldCells(line, specs).length > 0)
  return isHeld && !count && Object.keys(prices).length > 0
}

/** The only piece that was scanned to be given back. */
function findGivenBack({ context }: Page): GoodsBefore | undefined {
  const [line, another] = context.productLines ?? []
  const [cell, other] = line?.cells ?? []
  if (!line?.collectionRef || !cell || another || other) return undefined
  const { collectionRef: list } = line
  const { number, name } = readLabel(line)
  return { name: number || name, specs: [specsOf(cell)], quantity: cell.quantity, list }
}

/** "退26011黑色M一件", then "换L" */
function takeInstead(part: GoodsPart, before: GoodsBefore, context: Context): Continued {
  const { specs, quantity = 1, list } = before
  const line = context.page.context.productLines?.find((each) => isOfLine(before, each))
  const { number = '', name: title = '' } = line ? readLabel(line) : {}
  const name = before.name ?? (number || title)
  if (!name || part.list === undefined) return askOfWhich(part, context)
  const count = { quantity, unit: '件' }
  const groups = [{ deed: 'add', specs, prices: {}, count } as const]
  const insteadOf: GoodsPart = { kind: 'goods', clauses: part.clauses, groups: [...groups], list }
  const of = { kind: 'product', ...readProductCode(name) } as const
  return { ...part, of, insteadOf, groups: part.groups.map(atPriceOf(before, context.page)) }
}

/** Another size costs what was paid for the one that came back. */
function atPriceOf(before: GoodsBefore, { context }: Page): (group: Group) => Group {
  const { productLines = [] } = context
  const line = productLines.find((each) => {
    return each.collectionRef === before.list && isOfLine(before, each)
  })
  const value = line?.unitPrice
  return (group) => {
    const isPriced = value === undefined || Object.keys(group.prices).length > 0
    return isPriced ? group : { ...group, prices: { price: { kind: 'set', value } } }
  }
}

/** Goods that were scanned or picked since stand below: they may be meant. */
function findLine(
  { groups }: GoodsPart,
  { page, before, products }: Context,
): ProductLine | undefined {
  const lines = linesOf(page)
  const [first, another] = lines
  const isLast = (line: ProductLine | undefined) => line && before && isOfLine(before, line)
  const last = isLast(lines.at(-1))
    ? lines.at(-1)
    : another || (before?.isLost && !groups.every(isOfHeld))
      ? undefined
      : first
  const specs = groups.flatMap((group) => group.specs)
  // "粉色L六件", where pink ones stand there in M
  const colored = specs.map((spec) => (spec.colors.length > 0 ? { ...spec, sizes: [] } : spec))
  const isHolding = (line: ProductLine) => heldCells(withCounts(line, page), colored).length > 0
  const holding = lines.filter((line) => specs.length > 0 && isHolding(line))
  const [only, other] = holding
  // "黑色的都不要了", of two goods that are black
  const isOfSeveral = before?.hasOthers || groups.some(({ isEach }) => isEach)
  if (other && isOfSeveral) return undefined
  if (!only || (last && holding.includes(last))) return last
  // Of black ones that stand above, more may be wanted, or black ones of the goods below.
  const { colors = [] } =
    products.find(({ number }) => last && number === readLabel(last).number) ?? {}
  // "米色的要两件": the goods below don't come in it.
  const isOther =
    colors.length > 0 &&
    specs.some((spec) => spec.colors.length > 0) &&
    !specs.some((spec) => spec.colors.some((said) => colors.includes(findShade(said, colors))))
  const isChanged = !before || isOther || isStocktake(page) || groups.every(isOfHeld)
  return isChanged && !other ? only : undefined
}

/** "黑的两百", and "黑的少一件"; but "黑的一件" may be another. */
function isOfHeld({ deed, isAdded, count, prices, to }: Group): boolean {
  const isPriced = !count && Object.keys(prices).length > 0
  return isPriced || to !== undefined || (deed !== 'add' && deed !== 'more' && !isAdded)
}

/** "打九折" is about the whole document, as every discount is. */
function isDiscount({ specs, count, prices }: GoodsPart['groups'][number]): boolean {
  return specs.length === 0 && !count && prices.price?.kind === 'percent'
}

function askOfWhich({ groups }: GoodsPart, { said }: Context): string {
  // "每个规格五件，还是合计五件？" "合计五件": nobody but the user knows how they divide.
  if (groups.some(({ says }) => says === 'inAll')) return '请说每个颜色尺码各几件'
  const isPriceOnly = groups.every(({ specs, count, prices }) => {
    return specs.length === 0 && !count && Object.keys(prices).length > 0
  })
  return `“${said}”说的是${isPriceOnly ? '全部，还是' : ''}哪款商品？`
}
