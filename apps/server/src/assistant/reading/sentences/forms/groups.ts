/** group = ["其余"] ["是"] (specs [each] [count] | count specs) { price } */

import type { Cursor } from '../cursor'
import { cellsOf } from '../plan/lines'
import { ofEach } from '../plan/prices'
import type { Axis, Group, Heard, Price, Specs, Spoken } from '../wishes'
import { readCount, readPrice } from './amounts'

export function readGroup(c: Cursor, isApart: boolean, isSummed: boolean): Group | undefined {
  // "黑色M一件、灰色L一件"
  c.take('and')
  // "28码六条，剩下的都是29码"
  c.take('rest')
  // "换的是灰色" says what the goods are, and "再带一件，要粉色的" brings no others.
  if (isApart) c.take('is') ?? c.take('deed', ({ text }) => /^也?要$/.test(text))
  const ahead = c.attempt(() => readCountAhead(c))
  if (ahead) return { ...ahead, isApart }
  // "每个颜色M码一件", "四个颜色，M码各一件", "三个颜色，每色M码一件"
  const first = readEach(c)
  // "四个颜色，每个颜色M三件L两件"
  const each = (first && c.attempt(() => c.take('pause') && readEach(c, first))) ?? first
  const said = readSpecs(c)
  const axis = each?.axes[0]
  const named = axis && !said[0] ? [{ colors: [], sizes: [] }] : said
  const specs = named.map((pair) => ({ ...pair, first: axis ?? pair.first }))
  return specs[0] && readCounted(c, { specs, isApart, each }, isSummed)
}

type Named = Omit<Group, 'count' | 'prices'>

/** "灰色也要两件八十" */
export function readCounted(c: Cursor, named: Named, isSummed = false): Group {
  const isBack = c.attempt(() => c.takeDeed('back') && c.next?.kind === 'count')
  // "M多拿一件", and not "换L再换一双26128"
  const more = c.attempt(() => {
    const said = c.takeDeed('more', 'also')
    return (c.takeDeed('add') ?? c.next?.kind !== 'deed') && said
  })
  c.takeDeed('add')
  const deed = isBack ? 'back' : more
  const each = readEach(c, named.each)
  const count = c.attempt(() => {
    // "每个码八十" may be money.
    const said = readCount(c, each?.axes.length === 0)
    // "两件26011黑色M一件八十", "两件26011黑色M一件26012", "两件26011黑色M一件白色S"
    const isOfNext = /goods|yuan|number|deed|color|size/.test(c.next?.kind ?? '')
    return !(isSummed && isOfNext) && said
  })
  // "M两件，L一件送她", "M两件L一件是送的": only the last is free. "L一件送她XL两件" may give her the two.
  const isGift = c.attempt(() => {
    const gift = c.take('gift', (one) => !isOfAll(one))
    // "送的袜子" are others.
    const isBehind = gift?.text.endsWith('的') && c.next?.kind !== 'goods'
    return gift && (isBehind || (named.isApart && c.isAtEnd))
  })
  return { ...named, deed, each, count, prices: isGift ? [ofEach(0, 'price')] : readPrices(c) }
}

export const isOfAll = ({ text }: Heard) => text.startsWith('都')

/** "两件黑色M一件白色S" */
export function readCountAhead(c: Cursor): Group | undefined {
  // "一白一灰"
  const count = readCount(c, c.next?.text === '一')
  const specs = count ? readSpecs(c) : []
  if (!count || specs.length === 0) return undefined
  return { specs, count, isApart: false, prices: readPrices(c) }
}

/** "各", "各是", "四个颜色每个码都", and of several "都是两件" */
export function readEach(c: Cursor, before?: Spoken<'each'>): Spoken<'each'> | undefined {
  const next = c.attempt((): Spoken<'each'> | false | undefined => {
    const all = c.take('all')
    const each = all ? ({ ...all, kind: 'each', axes: [] } as const) : c.take('each')
    c.take('is') ?? c.takeDeed('add')
    const counts = c.restOfClause().filter(({ kind }) => kind === 'count')
    // "黑色白色都是M两件L两件"
    const isOfEach = c.next?.kind === 'count' || (c.next?.kind === 'size' && counts.length > 1)
    return !all || before || isOfEach ? each : undefined
  })
  if (!next || !before) return (next && readEach(c, next)) || before
  const axes = [...new Set([...before.axes, ...next.axes])]
  return readEach(c, { ...before, axes, isOfOne: true })
}

/** "都八十" is of more than these, and of "28两条30一条" the second number is a size. */
function readPrices(c: Cursor): readonly Price[] {
  if (c.next?.kind === 'number' && (c.isSize(c.next) || c.next.text === '一')) return []
  const price = c.attempt(() => {
    const said = readPrice(c)
    return !said?.isOfEvery && said
  })
  return price ? [price] : []
}

/** "黑色焦糖，M、L各三件" and "卡其一件，L码": first the colours, and then the sizes of each. */
export function crossAxes(groups: readonly Group[], group: Group): readonly Group[] {
  const before = groups.at(-1)
  const [pair, another] = before?.specs ?? []
  const [next, more] = group.specs
  // "S五件，M五件，灰色": nobody knows of which. "粉色三件，M的，墨绿三件，L的" are clear.
  const isOnly = groups.length === 1 || next?.sizes.length
  const isOneOpen = before && (isOpen(before) || (isOpen(group) && isOnly))
  if (!isOneOpen || !pair || !next || another || more) return [...groups, group]
  const isTwice = (axis: Axis) => pair[axis].length > 0 && next[axis].length > 0
  if (isTwice('colors') || isTwice('sizes')) return [...groups, group]
  const colors = [...pair.colors, ...next.colors]
  const specs = [{ first: pair.first, colors, sizes: [...pair.sizes, ...next.sizes] }]
  const { count, each } = before
  // "黑色两件，M和L"
  const isOneEach = count && !each && isOpen(group) && count.quantity === cellsOf(specs).length
  const one = isOneEach && {
    each: { ...count, kind: 'each' as const, axes: [] },
    count: { ...count, quantity: 1 },
  }
  const crossed = { ...(isOpen(group) ? before : group), each: group.each ?? each, ...one, specs }
  return [...groups.slice(0, -1), crossed]
}

function isOpen({ count, each, prices }: Group): boolean {
  return !count && !each?.axes.length && prices.length === 0
}

type Pair = Record<Axis, string[]> & { first: Axis }

/** "黑色M、灰色L" are two pairs, "黑色灰色M" is one: the axis that was said first begins the next. */
export function readSpecs(c: Cursor): readonly Specs[] {
  const pairs: Pair[] = []
  let last: Axis | undefined
  for (;;) {
    const said = c.attempt(() => {
      if (last) c.take('and')
      return readSpec(c)
    })
    if (!said) return pairs
    const pair = pairs.at(-1)
    if (pair && (said.axis === last || said.axis !== pair.first))
      pair[said.axis].push(...said.values)
    else pairs.push({ first: said.axis, colors: [], sizes: [], [said.axis]: [...said.values] })
    last = said.axis
  }
}

function readSpec(c: Cursor) {
  const color = c.take('color')
  if (color) return { axis: 'colors', values: [color.value] } as const
  const { digits } = c.take('number', (word) => c.isSize(word)) ?? {}
  const values = digits ? [digits] : c.take('size')?.values
  return values && ({ axis: 'sizes', values } as const)
}
