/** Which colours and sizes are meant, how many of each, and at what price: what was said of several goes to each. */

import { sumLineAmounts } from '@corvane/shared/money'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { hasEvery } from './parts/every'
import type { GoodsPart, Group, PriceChange, Specs } from './parts/parts'
import {
  type CellName,
  type CountedCell,
  type CountedGoods,
  countInPieces,
  type Prices,
} from './pieces'
import { sizeCounted } from './sizeCounted'
import type { PriceRole } from './words/vocabulary'

/**
 * Turns what was said of one kind of goods into counted cells of colour and size with their
 * prices. The groups of a sentence are first completed from one another, with colours, sizes,
 * counts and prices that were said once for several. Then they are spelled out as cells, sums are
 * taken out, and what was left open gets its share of the total. A string in place of a result is
 * a question or a complaint for the user, and it ends the count. Nothing is kept between calls.
 */
export const ASK_FOR_SPECS = '请说每个颜色尺码各几件'

/** "各两件" and "合计两件" answer it. */
export function askWhetherEach(quantity: number): string {
  return `每个规格${quantity}件，还是合计${quantity}件？`
}

/** Every colour in every size; those that were said in pairs stay pairs. */
export function cellsOf(specs: readonly Specs[]): readonly CellName[] {
  // A missing axis is left out of the cell. Two colours and two sizes in one entry make four
  // cells, while two entries with one of each make two. An empty list makes none.
  return specs.flatMap(({ colors, sizes }) => {
    const ofColors = colors.length > 0 ? colors.map((axis1Value) => ({ axis1Value })) : [{}]
    const ofSizes = sizes.length > 0 ? sizes.map((axis2Value) => ({ axis2Value })) : [{}]
    return ofColors.flatMap((color) => ofSizes.map((size) => ({ ...color, ...size })))
  })
}

/** In pieces where the sentence says how many a pack holds. A text asks what is left unclear. */
export function countGoods(part: GoodsPart): CountedGoods | string {
  const said = countAsSaid(part)
  const goods = typeof said === 'string' ? said : countInPieces(said, part.packs)
  // The total is compared after the packs are turned into pieces, and not at all when the count
  // already ended in a question.
  const total = part.groups.find((group) => group.total !== undefined)?.total
  return typeof goods === 'string' || total === undefined ? goods : checkTotal(goods, total)
}

/** In the unit that was said; 0 where nothing was counted. */
export function countSaid(part: GoodsPart): number | string {
  const said = countAsSaid(part)
  if (typeof said === 'string') return said
  return said.cells.length > 0 ? sumOf(said.cells) : (said.quantity ?? 0)
}

/** "两件八十，一共一百五" may be a discount, or a slip of the tongue. */
function checkTotal(goods: CountedGoods, total: number): CountedGoods | string {
  // Goods without cells are checked as one cell at the common price.
  const counted = goods.cells.length > 0 ? goods.cells : [{ ...goods, prices: {} }]
  const priced = counted.flatMap(({ quantity = 0, prices }) => {
    const { price, cost } = { ...goods.prices, ...prices }
    const named = price ?? cost
    return named?.kind === 'set' ? [{ quantity, unitPrice: named.value }] : []
  })
  // A cell without a set price, or with a price that is a change, makes the lengths differ, and
  // the user is asked. Two at 80 make 160, so a total of 150 is questioned as well.
  const isRight = priced.length === counted.length && sumLineAmounts(priced) === total
  return isRight ? goods : `单价加起来不是${total}元，请再说一次`
}

/** "雾蓝L一件，雾蓝的再加一件" are two. */
function addMore(groups: readonly Group[]): readonly Group[] {
  const joined: Group[] = []
  for (const group of groups) {
    const { deed, count, specs } = group
    const [name, another] = cellsOf(specs)
    // The colour or size that the new group names is laid over an earlier single cell; if the cell
    // stays the same, it was meant. "雾蓝" over 雾蓝 L changes nothing, so that one matches.
    const same = joined.filter((each) => {
      const [cell, other] = cellsOf(each.specs)
      return each.count && cell && !other && isSameCell({ ...cell, ...name }, cell)
    })
    const [only, more] = same
    const isMore = deed === 'more' && count && specs.length > 0 && !another
    // With two matches, such as 雾蓝 in L and in M, nobody knows which should grow, so the group
    // stays on its own.
    if (!isMore || !only?.count || more) joined.push(group)
    else {
      const quantity = only.count.quantity + count.quantity
      joined[joined.indexOf(only)] = { ...only, count: { ...count, quantity } }
    }
  }
  return joined
}

function countAsSaid(part: GoodsPart): CountedGoods | string {
  // The order matters. copyAlike and sizeEachColor tell by a missing colour which groups belong to
  // the one before, so withColors, which fills those colours in, has to come after them.
  const said = addMore(sizeCounted(colorEach(part)))
  const groups = withColors(sizeEachColor(copyAlike(said)), part.insteadOf)
  const unit = groups.find(({ count }) => count)?.count?.unit
  const split = sharePrices(groups.filter(({ specs }) => specs.length > 0))
  // Groups that name no colour or size speak of all the goods: the first count among them is the
  // total, and their prices are the common ones.
  const whole = groups.filter(({ specs }) => specs.length === 0)
  const inAll = whole.find(({ count }) => count)?.count?.quantity
  const counted = split.flatMap((group, at) => {
    return nameCells(group).filter((cell) => !isNamedAgain(cell, group, split.slice(at + 1)))
  })
  const unclear = counted.find((cell) => typeof cell === 'string')
  if (typeof unclear === 'string') return unclear
  const isShared = split.some(({ isEach, count }) => isEach && !count)
  const named = withoutSums(
    counted.filter((cell) => typeof cell !== 'string'),
    isShared,
  )
  if (typeof named === 'string') return named
  // Without a total, cells nobody counted keep no quantity. Without cells, the total itself
  // becomes the quantity of the goods.
  const cells = inAll === undefined || named.length === 0 ? named : divide(named, inAll, isShared)
  if (typeof cells === 'string') return cells
  const prices: Prices = Object.assign({}, ...whole.map((group) => group.prices))
  return { ...joinPrices(cells, prices), unit, ...(cells.length === 0 && { quantity: inAll }) }
}

function nameCells({ specs, count, isEach, prices }: Group): readonly (CountedCell | string)[] {
  if (hasEvery({ specs })) return [ASK_FOR_SPECS]
  const names = cellsOf(specs)
  // "黑色M、L两件" may mean two or four pieces, so one count over several cells needs an "each".
  if (count && names.length > 1 && !isEach) return [askWhetherEach(count.quantity)]
  // An uncounted cell gets no quantity at all, rather than 0, because divide looks for the missing
  // ones to fill.
  return names.map((name) => ({ ...name, prices, ...(count && { quantity: count.quantity }) }))
}

/** "每码一件，XL两件": of XL, only the second holds. */
function isNamedAgain(
  cell: CountedCell | string,
  { specs, isEach }: Group,
  behind: readonly Group[],
): boolean {
  const { length } = cellsOf(specs)
  if (typeof cell === 'string' || !isEach || length < 2) return false
  return behind.some((later) => {
    const names = cellsOf(later.specs)
    // Only a counted group with fewer cells overrides. Of "每码一件，XL两件" the XL of the first group
    // goes and the two remain; a group that says "more" does not replace anything.
    const isOwn = later.count !== undefined && later.deed === 'add' && names.length < length
    return isOwn && names.some((name) => isSameCell(name, cell))
  })
}

function isSameCell(one: CellName, other: CellName): boolean {
  return (
    isSameSpecValue(one.axis1Value ?? '', other.axis1Value ?? '', 'color') &&
    isSameSpecValue(one.axis2Value ?? '', other.axis2Value ?? '', 'size')
  )
}

/** "黑色两件，M一件，L一件" are two, and "黑色十件，M四件，其余L" ten. */
function withoutSums(cells: readonly CountedCell[], isShared: boolean) {
  // A cell without a size is a sum if sized cells of the same colour exist.
  const sizesOf = ({ axis1Value, axis2Value }: CountedCell) =>
    axis2Value ? [] : cells.filter((cell) => cell.axis2Value && cell.axis1Value === axis1Value)
  const sums = cells.filter((cell) => sizesOf(cell).length > 0)
  let counted = cells.filter((cell) => !sums.includes(cell))
  // "黑色十件，M四件，其余L": the ten are dropped as a cell and divided, so M keeps four and L gets six.
  // Cells are found by identity, and those of other colours pass through unchanged.
  for (const sum of sums) {
    const sizes = sizesOf(sum)
    const divided = divide(sizes, sum.quantity ?? 0, isShared)
    if (typeof divided === 'string') return divided
    counted = counted.map((cell) => divided[sizes.indexOf(cell)] ?? cell)
  }
  return counted
}

export function askForSum(quantity = 0): string {
  return `一共${quantity}件，各个规格加起来不是，请再说一次`
}

/** "黑灰，每色S一M二": the grey ones, too */
function colorEach({ groups, isOfEachColor }: GoodsPart): readonly Group[] {
  const colors = groups[0]?.specs.flatMap((spec) => spec.colors) ?? []
  if (!isOfEachColor) return groups
  // Groups without a colour get those of the first group, and all are marked as "each": black and
  // grey with S one and M two come to four cells and six pieces.
  return groups.map((group) => {
    const isOpen = group.specs.every((spec) => spec.colors.length === 0)
    const specs = isOpen ? group.specs.map((spec) => ({ ...spec, colors })) : group.specs
    return { ...group, specs, isEach: true }
  })
}

/** "黑色M五件L三件，白色也一样" */
function copyAlike(groups: readonly Group[]): readonly Group[] {
  const copied: Group[] = []
  for (const group of groups) {
    const { says, count, specs } = group
    const colors = specs.flatMap((spec) => spec.colors)
    const isAlike = says === 'alike' && !count && specs.every(({ sizes }) => sizes.length === 0)
    // A group that names a colour starts a block, and the sizes behind it belong to that block
    // until the next colour. The block to copy is the one of the colour named in like, or else the
    // latest.
    const start = copied.map((each) => each.specs.some((spec) => spec.colors.length > 0))
    const first = group.like
      ? copied.findIndex((each) => each.specs.some((spec) => isLike(spec, group)))
      : start.lastIndexOf(true)
    const end = start.indexOf(true, first + 1)
    const model = first < 0 ? [] : copied.slice(first, end < 0 ? undefined : end)
    // A block with an uncounted group or one without specs is no model, and the group is then kept
    // as it was said.
    const isModel = model.length > 0 && model.every((each) => each.count && each.specs.length > 0)
    if (!isAlike || colors.length === 0 || !isModel) copied.push(group)
    else {
      // Black M five and L three give white M five and L three, prices included. For several new
      // colours the counts hold for each.
      copied.push(
        ...model.map((each) => ({
          ...each,
          ...(colors.length > 1 && { isEach: true }),
          specs: each.specs.map((spec) => ({ ...spec, colors })),
        })),
      )
    }
  }
  return copied
}

function isLike({ colors }: Specs, { like = '' }: Group): boolean {
  return colors.some((color) => isSameSpecValue(color, like, 'color'))
}

/** "黑灰各十件，M四L四XL二": so many of each colour. */
function sizeEachColor(groups: readonly Group[]): readonly Group[] {
  const at = groups.findIndex(({ isEach, count, specs }) => {
    return isEach && count && specs.every(({ sizes }) => sizes.length === 0)
  })
  const colors = groups[at]?.specs.flatMap((spec) => spec.colors) ?? []
  const sized = groups.slice(at + 1)
  const isOfSizes = sized.every(({ count, specs }) => {
    return count && specs.length > 0 && specs.every((spec) => spec.colors.length === 0)
  })
  // One colour needs no help here, since withColors hands it on. For two colours the counts stay
  // beside the sizes, and withoutSums later checks that four, four and two make the ten of each.
  if (colors.length < 2 || sized.length < 2 || !isOfSizes) return groups
  const ofEach = sized.map((group) => ({
    ...group,
    isEach: true,
    specs: group.specs.map((spec) => ({ ...spec, colors })),
  }))
  return [...groups.slice(0, at + 1), ...ofEach]
}

/** "酒红M两件L三件": the large ones are red, too, and so is what is taken instead of them. */
function withColors(groups: readonly Group[], insteadOf: GoodsPart | undefined): readonly Group[] {
  // Both variables run on from left to right through all groups: before is the last entry as
  // completed, said gathers the colours so far. An exchange starts from what is brought back.
  let before = insteadOf?.groups.flatMap(({ specs }) => specs).at(-1)
  let said = before?.colors ?? []
  return groups.map((group) => ({
    ...group,
    specs: group.specs.map((each) => {
      // "红的黑的M各五件，L各三件", and "红的M两件，黑的M两件，L各一件"
      // "杏色每个码九件，XL没有" tells of the last colour only.
      const isOfAll = group.isEach && each.sizes.length === 1 && group.count?.quantity !== 0
      const last = isOfAll ? said : (before?.colors ?? [])
      // Several colours are handed on only to a group that says "each"; otherwise the colour stays
      // open.
      const isSame = each.colors.length === 0 && (last.length === 1 || group.isEach)
      const colors = isSame ? last : each.colors
      said = [...new Set([...said, ...colors])]
      // Who brings back the red one in M and takes the black one wants it in M.
      // "黑色M、L各十件，灰色各五件"
      const isAlike = insteadOf !== undefined || group.isEach || group.says === 'alike'
      // "M码，黑的两件灰的一件"
      const isOfSize = before?.first === 'sizes' && before.colors.length > 0
      const isSized = each.sizes.length > 0 || !(isAlike || isOfSize)
      const sizes = isSized ? each.sizes : (before?.sizes ?? [])
      // The mark that the size came first is carried along, so a third colour after "M码" still
      // gets M.
      before = { ...each, ...(!isSized && isOfSize && { first: 'sizes' }), colors, sizes }
      return before
    }),
  }))
}

/** A price belongs to the counts before it that have none: named once at the end, to all. */
export function sharePrices(groups: readonly Group[]): readonly Group[] {
  // Walks from the end, so a later price reaches the counts before it, while a price of their own
  // wins. A group without a count takes none and passes back just its own, and a gift passes back
  // nothing.
  let later: Group['prices'] = {}
  const shared = [...groups].reverse().map((group) => {
    const prices = group.count ? { ...later, ...group.prices } : group.prices
    later = isGift(prices) ? {} : prices
    return { ...group, prices }
  })
  return shared.reverse()
}

/** "黑色两件，白色一件零元": only the white one. */
function isGift(prices: Prices): boolean {
  return Object.values(prices).some((price) => price.kind === 'set' && price.value === 0)
}

/** "五件26020，灰色M三件，其余L", and "十件，M、L对半" */
function divide(
  cells: readonly CountedCell[],
  inAll: number,
  isShared: boolean,
): readonly CountedCell[] | string {
  const left = inAll - sumOf(cells)
  const open = cells.filter(({ quantity }) => quantity === undefined)
  // Open cells get one piece each if just as many are left, or equal shares if the sentence asked
  // for them. Of ten, M and L "对半" get five each; seven among three would not come out even.
  const isEven = open.length === left || (isShared && left % open.length === 0)
  const each = isEven ? left / open.length : left
  if (open.length === 0 && left === 0) return cells
  // Too many pieces counted, too few with no cell open, or open cells with nothing left for them:
  // the sum is wrong.
  if (open.length === 0 || left <= 0) return askForSum(inAll)
  if (open.length > 1 && !isEven) return askWhetherEach(inAll)
  // A single open cell takes all that is left: of five with three in grey M, L gets two.
  return cells.map((cell) => ({ ...cell, quantity: cell.quantity ?? each }))
}

function sumOf(cells: readonly CountedCell[]): number {
  return cells.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
}

/** What costs the same everywhere is the price of the goods. */
function joinPrices(
  cells: readonly CountedCell[],
  common: Prices,
): Pick<CountedGoods, 'cells' | 'prices'> {
  const [first] = cells
  const prices: Partial<Record<PriceRole, PriceChange>> = { ...common }
  // Cells of one group share a prices object, so each gets a copy before anything is deleted from
  // it.
  const own = cells.map((cell) => ({ ...cell, prices: { ...cell.prices } }))
  for (const role of ['price', 'cost', 'retail', 'archive'] as const) {
    const price = first?.prices[role]
    // M and L both at 80 move the 80 to the goods, replacing a common price of that role. At 80
    // and 90, or where one has none, the prices stay on the cells.
    const isSame = cells.every((cell) => isEqual(cell.prices[role], price))
    if (!price || !isSame) continue
    prices[role] = price
    for (const cell of own) delete cell.prices[role]
  }
  return { cells: own, prices }
}

function isEqual(a: PriceChange | undefined, b: PriceChange | undefined): boolean {
  // Compares the written form, so the fields have to stand in the same order; two missing prices
  // are equal.
  return JSON.stringify(a) === JSON.stringify(b)
}
