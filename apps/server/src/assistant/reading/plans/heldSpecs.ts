/** Which colours and sizes of a line are meant where less was said, by what the line holds and what was spoken of last. */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '@corvane/shared/catalog'
import { type GoodsBefore, sharedSpecs } from '../before'
import { cellsOf } from '../cells'
import type { Group, Specs } from '../parts/parts'
import type { CellName } from '../pieces'
import { copyCells } from './copyCells'
import { countHeld, findShade, heldCells, specsOf } from './held'
import { isOfLine, type ProductLine } from './lines'
import { tellPieces } from './sizedLater'
import { exchangeCounts, replaceOnly, swapAll, swapCells } from './swapCells'

interface Surroundings {
  readonly line: ProductLine
  /** The one colour and size that is meant where none is said. */
  readonly last: Specs | undefined
  /** What a colour without a size lacks, and a size without a colour. */
  readonly shared: Specs
  /** With what came in before in the same sentence: "L五件，灰色一样". */
  readonly model: ProductLine
}

export function nameSpecs(
  said: readonly Group[],
  line: ProductLine,
  before: GoodsBefore | undefined,
): Group[] {
  const [wish, refusal, third] = said
  if (wish && refusal?.deed === 'remove' && refusal.specs.length > 0 && !third) {
    // "要鹅黄的，酒红的不要" is the same the other way round.
    const isOther = isWantedInstead(wish) || isSwap(wish, line)
    const isNew = isOther && countHeld(line, wish.specs) === 0
    if (isNew) return nameSpecs([refusal, wish], line, before)
  }
  const groups = tellPieces(
    exchangeCounts(said, line).filter((group, index) => !isSameAgain(group, said[index - 1], line)),
    line,
  )
  const spoken = before && isOfLine(before, line) ? before : undefined
  const cells = heldCells(line, [])
  const [only, another] = spoken && spoken.specs.length > 0 ? spoken.specs : cells.map(specsOf)
  let last = another ? undefined : only
  const ofLine = cells.length > 0 ? sharedSpecs(cells) : spoken?.shared
  const [first, next, more] = groups
  const swapped =
    last && (swapSeveral(groups, line, last) ?? (next ? undefined : replaceOnly(first, line, last)))
  if (swapped) return swapped
  if (first?.deed === 'remove' && next?.says === 'inAll' && !next.count && !more) {
    // "鹅黄留店里，只调藏青": as many as there are
    if (countHeld(line, next.specs))
      return [...nameSpecs([first], line, before), { ...next, says: 'enough' }]
  }
  // "黑的不要，粉的拿走", where pink ones stand as well: those stay, whatever their size.
  const isKept = first?.deed === 'remove' && next && !more && isWantedInstead(next)
  if (isKept && countHeld(line, next.specs)) {
    return [...nameSpecs([first], line, before), { ...next, says: 'enough' }]
  }
  const [refused, other] = first?.deed === 'remove' ? heldCells(line, first.specs) : []
  if (refused && !other && next && (isWantedInstead(next) || isSwap(next, line)) && !more) {
    const swapped = { ...next, deed: 'set' } as const
    return swapCells(swapped, { line, last: specsOf(refused), moved: refused.quantity })
  }
  const [to] = next?.specs ?? []
  const isOther = next && (isWantedInstead(next) || isSwap(next, line)) && !more
  if (first && other && isOther && to && (to.colors.length === 0 || to.sizes.length === 0)) {
    // "杏色我们自己要卖，换成白色", of several sizes
    return [...swapNamed({ ...next, specs: first.specs }, to, line)]
  }
  // "焦糖不要，卡其粉色各一件": in the size of what was refused
  const wanted =
    refused && !other
      ? groups.map((group) =>
          group.deed === 'add' ? { ...group, says: group.says ?? 'alike' } : group,
        )
      : groups
  let model = line
  return shareLikeness(wanted)
    .map(sayColors(groups))
    .flatMap((group) => {
      const shared = last ?? ofLine ?? { first: 'colors', colors: [], sizes: [] }
      const named = nameGroup(group, { line, last, shared, model })
      model = withAdded(model, named)
      last = named.at(-1)?.specs.at(-1) ?? last
      return named.map((each) => completeCount(each, line, spoken))
    })
}

/** "一件换L，一件换成灰的" */
function swapSeveral(
  groups: readonly Group[],
  line: ProductLine,
  last: Specs,
): Group[] | undefined {
  const swaps = groups.flatMap((group, index) => {
    const { count, specs, deed } = groups[index - 1] ?? { specs: [last] }
    const isCounted = index % 2 === 1 && specs.length === 0 && isSwap(group, line)
    return isCounted && count && deed !== 'more' ? [{ group, moved: count.quantity }] : []
  })
  if (swaps.length === 0 || swaps.length * 2 !== groups.length) return undefined
  const swapped = swaps.map(({ group, moved }) => swapCells(group, { line, last, moved }))
  const all = swaps.reduce((sum, { moved }) => sum + moved, 0)
  const left = (countHeld(line, [last]) ?? 0) - all
  const [first, ...others] = swapped
  if (others.length === 0) return first
  const isClear = left >= 0 && swapped.every(({ length }) => length === 2)
  const taken = swapped.flatMap(([, other]) => other ?? [])
  const kept = first?.[0]
  return isClear && kept
    ? [{ ...kept, count: { quantity: left, unit: '件' } }, ...taken]
    : undefined
}

/** "鹅黄不要了，那六件换成杏色", where there are six of them */
function isSameAgain(
  { deed, count, specs, prices }: Group,
  before: Group | undefined,
  line: ProductLine,
): boolean {
  const isBare = deed === 'add' && specs.length === 0 && Object.keys(prices).length === 0
  const isRefused = before?.deed === 'remove' && before.specs.length > 0
  return isBare && isRefused && count?.quantity === countHeld(line, before.specs)
}

/** "白的也要两条，酒红一条": the second, too, in the size that stands there. */
function shareLikeness(groups: readonly Group[]): readonly Group[] {
  const first = groups.findIndex(({ says }) => says === 'alike')
  return groups.map((group, index) => {
    const isNext = first >= 0 && index > first && group.deed === 'add' && !group.says
    return isNext ? { ...group, says: 'alike' } : group
  })
}

/** "雾蓝S三件M三件": the second, too, whatever colours there are in M. */
function sayColors(groups: readonly Group[]): (group: Group, index: number) => Group {
  return (group, index) => {
    const earlier = groups.slice(0, index).flatMap(({ specs }) => specs)
    const colors = earlier.filter((spec) => spec.colors.length > 0).at(-1)?.colors ?? []
    if (colors.length !== 1) return group
    const specs = group.specs.map((spec) => (spec.colors.length > 0 ? spec : { ...spec, colors }))
    return { ...group, specs }
  }
}

/** "两件26033", then "黑色L", or the other way round. */
function completeCount(group: Group, line: ProductLine, before: GoodsBefore | undefined): Group {
  const { count, deed, specs, says } = group
  if (!before || !(deed === 'add' || isSwap(group, line))) return group
  // "26033黑色L", then "两件"
  // "26022粉L黑M", then "两条", are both of them.
  const isOfOne = before.isUncounted && (group.isEach || (before.cells ?? []).length < 2)
  if (count && deed === 'add' && isOfOne && countHeld(line, specs) === 1) {
    return { ...group, says: says ?? 'inAll' }
  }
  if (specs.length === 0) return group
  if (!count && line.quantity === 0 && before.quantity) {
    // "一共四十件", then "米色灰色对半"
    const shares = group.isEach ? cellsOf(specs).length : 1
    const isEven = before.quantity % shares === 0
    const quantity = isEven ? before.quantity / shares : before.quantity
    return { ...group, isEach: group.isEach === true && isEven, count: { quantity, unit: '件' } }
  }
  return group
}

/** "换成M，七十" names what isn't there yet; "黑的改八十" only has a new price. */
function isSwap(group: Group, line: ProductLine): boolean {
  const { deed, count, to, prices, specs, figure, says } = group
  if (figure !== undefined || says === 'enough') return false
  const isPriced = Object.keys(prices).length > 0
  return deed === 'set' && !count && !to && !(isPriced && countHeld(line, specs))
}

/** "不要酒红要粉色" */
function isWantedInstead({ deed, count, specs, prices }: Group): boolean {
  return deed === 'add' && !count && specs.length > 0 && Object.keys(prices).length === 0
}

function nameGroup(group: Group, around: Surroundings): readonly Group[] {
  const { line, last, model } = around
  const { specs, count, isEach, says, prices } = group
  // "再拿一件灰的": whoever wears M wears the grey one in M, too.
  const isAlike =
    says === 'alike' ||
    group.deed === 'more' ||
    group.isAdded ||
    (count !== undefined && isOfOneSize(line))
  if (group.to && cellsOf([group.to]).some(isNamed)) {
    return line.isNewProductDraft ? [group] : swapNamed(group, group.to, line)
  }
  const isOfAll =
    (isEach || (!last && isOfOneKind(specs, line))) &&
    !(group.isOfLast && last) &&
    heldCells(line, []).length > 1
  if (isSwap(group, line) && isOfAll) return swapAll(group, line)
  if (last && isSwap(group, line) && !isUnsized(line))
    return swapCells(group, { line, last, moved: countHeld(line, [last]) })
  const isBare = !count && Object.keys(prices).length === 0
  const copied = (isBare && isAlike) || isEach ? copyCells(group, model) : undefined
  if (copied) return copied
  const wanted = isEach && count ? specs.map((each) => nameAllColors(each, around)) : specs
  const named = wanted.map((each) => nameSpec(each, around, isAlike))
  if (isEach && count) {
    // "各两件" may be more of one colour and all there are of another.
    const cells = specs.length > 0 ? named.flatMap(nameCells(line)) : heldCells(line, [])
    if (cells.length > 0) return cells.map((cell) => ({ ...group, specs: [specsOf(cell)] }))
  }
  if (specs.length > 0) return [{ ...group, specs: named }]
  return [last && isOfLast(group, line, last) ? { ...group, specs: [last] } : group]
}

/** "M的都要两件", where grey ones and black ones stand in M: two of each. */
function nameCells(line: ProductLine): (spec: Specs) => readonly CellName[] {
  return (spec) => {
    const held = heldCells(line, [spec])
    return held.length > 1 ? held : cellsOf([spec])
  }
}

/** "换成黑色", where all that stands there is grey */
function isOfOneKind([spec]: readonly Specs[], line: ProductLine): boolean {
  const { colors, sizes } = sharedSpecs(heldCells(line, []))
  return (spec?.colors.length ? colors : sizes).length === 1
}

/** "藏青三件", where yellow ones and white ones stand, all in M */
function isOfOneSize(line: ProductLine): boolean {
  const cells = heldCells(line, [])
  return cells.length > 1 && sharedSpecs(cells).sizes.length === 1
}

/** Pieces that have no size yet get one. */
function isUnsized({ cells = [] }: ProductLine): boolean {
  return cells.some(({ axis2Value }) => axis2Value === SKIP_SKU_ATTRIBUTE_NAMES.SIZE)
}

/** "红蓝改成五件" gives them no other name. */
function isNamed({ axis1Value, axis2Value }: CellName): boolean {
  return axis1Value !== undefined || axis2Value !== undefined
}

/** "M换成L": of goods that the shop has, no size gets another name, but other pieces are wanted. */
function swapNamed(group: Group, to: Specs, line: ProductLine): readonly Group[] {
  const given = heldCells(line, group.specs)
  const [spec, another] = group.specs
  if (given.length === 0 && group.deed === 'add' && spec && !another) {
    // "黑色要L的", where there is no black one yet
    const colors = to.colors.length > 0 ? to.colors : spec.colors
    const sizes = to.sizes.length > 0 ? to.sizes : spec.sizes
    return [{ ...group, to: undefined, specs: [{ ...spec, colors, sizes }] }]
  }
  const isOne = given.length === 1
  const isOfEach = !group.count && (to.colors.length === 0 || to.sizes.length === 0)
  if (given.length === 0 || !(isOne || isOfEach) || cellsOf([to]).length > 1) return [group]
  const { to: _to, count, ...wanted } = group
  const other: Group = { ...wanted, deed: 'set', specs: [to] }
  return given.flatMap((cell) =>
    swapCells(other, { line, last: specsOf(cell), moved: count?.quantity ?? cell.quantity }),
  )
}

/** "再来一件"; but in "三件一共两百" all three may be meant, whatever their colours. */
function isOfLast({ count, deed, says }: Group, line: ProductLine, last: Specs): boolean {
  if (deed === 'remove') return true
  if (!count) return false
  const isWhole = count.quantity === line.quantity && count.quantity !== countHeld(line, [last])
  return !isWhole || (deed !== 'add' && deed !== 'set') || says === 'alike'
}

/** "黑色改成三件" is said of the size in which there are black ones, and "L五件" of the colour before. */
function nameSpec(spec: Specs, { line, shared }: Surroundings, isAlike: boolean): Specs {
  const ownSizes = spec.sizes.length > 0 || !isAlike ? spec.sizes : shared.sizes
  if (cellsOf([spec]).length > 1) return { ...spec, ...nameColors(spec, shared), sizes: ownSizes }
  const [cell, another] = heldCells(line, [spec])
  if (cell && !another) return specsOf(cell)
  if (cell) return { ...spec, colors: spec.colors.length > 0 ? [cell.axis1Value] : [] }
  const held = heldCells(line, []).map(({ axis1Value }) => axis1Value)
  const named = nameColors(spec, shared).colors.map((color) => findShade(color, [...new Set(held)]))
  return { ...spec, colors: named, sizes: ownSizes }
}

/** "XL各两件", of all colours that there are in other sizes */
function nameAllColors(spec: Specs, { line, shared }: Surroundings): Specs {
  const isOpen = spec.colors.length + shared.colors.length === 0
  if (!isOpen || heldCells(line, [spec]).length > 0) return spec
  return { ...spec, colors: [...new Set(heldCells(line, []).map((cell) => cell.axis1Value))] }
}

function nameColors({ colors }: Specs, shared: Specs): Pick<Specs, 'colors'> {
  return { colors: colors.length > 0 ? colors : shared.colors }
}

function withAdded(line: ProductLine, groups: readonly Group[]): ProductLine {
  const added = groups.flatMap(({ deed, count, specs }) => {
    const [cell, another] = cellsOf(specs)
    const { axis1Value, axis2Value } = cell ?? {}
    const isNew = deed === 'add' && count && !another && heldCells(line, specs).length === 0
    return isNew && axis1Value && axis2Value
      ? [{ axis1Value, axis2Value, quantity: count.quantity }]
      : []
  })
  return added.length > 0 ? { ...line, cells: [...(line.cells ?? []), ...added] } : line
}
