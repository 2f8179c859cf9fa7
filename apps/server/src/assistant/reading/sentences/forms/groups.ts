/** group = [pause] ["其余"] ["是"] (specs [each] [count] | count specs) { price } */

import type { Cursor } from '../cursor'
import type { Axis, Group, Price, Specs, Spoken } from '../wishes'
import { readCount, readPrice } from './amounts'

export function readGroup(c: Cursor, isSize: IsSize): Group | undefined {
  const isApart = c.take('pause') !== undefined
  // "黑色M两件加白色S一件"
  if (!c.take('and') && !isApart) c.take('deed', ({ text }) => text === '加')
  c.take('rest')
  // "换的是灰色" says what the goods are, and brings no others.
  if (isApart) c.take('is') ?? c.attempt(() => c.take('all') && c.take('is'))
  const ahead = c.attempt(() => readCountAhead(c, isSize))
  if (ahead) return { ...ahead, isApart }
  // "每个颜色M码一件", "四个颜色，M码各一件"
  const every = c.take('each', ({ axis, isOfAll }) => axis !== undefined || isOfAll === true)
  c.attempt(() => {
    if (!every) return false
    c.take('pause')
    // "三个颜色，每色M码一件"
    c.take('each', ({ axis }) => axis === every.axis)
    return /color|size/.test(c.next?.kind ?? '')
  })
  const said = readSpecs(c, isSize)
  const named = every?.axis ? said.map((pair) => ({ ...pair, first: every.axis })) : said
  const specs = every && said.length === 0 ? [{ colors: [], sizes: [] }] : named
  return specs.length > 0 ? readCounted(c, isSize, { specs, isApart, each: every }) : undefined
}

type Named = Omit<Group, 'count' | 'prices'>

/** "灰色也要两件八十" */
export function readCounted(c: Cursor, isSize: IsSize, named: Named): Group {
  const isBack = c.attempt(() => c.takeDeed('back') && c.next?.kind === 'count')
  const isMore = c.takeDeed('add', 'more') === 'more'
  // "M多拿一件"
  if (isMore) c.takeDeed('add')
  const deed = isBack ? 'back' : isMore ? 'more' : undefined
  const again = readEach(c)
  // "四个颜色每个码各两件"
  const isOfAll = named.each?.axis && again?.axis && again.axis !== named.each.axis
  const each = named.each && isOfAll ? { ...named.each, isOfAll } : (named.each ?? again)
  const count = c.attempt(() => {
    c.take('is')
    // "每个码八十" may be money.
    return readCount(c, each !== undefined && !each.axis)
  })
  return { ...named, deed, each, count, prices: readPrices(c, isSize, count !== undefined) }
}

/** "两件黑色M一件白色S". Of "三件黑色M两件" nobody knows which count is whose. */
export function readCountAhead(c: Cursor, isSize: IsSize): Group | undefined {
  const count = c.take('count')
  const specs = count ? readSpecs(c, isSize) : []
  if (!count || specs.length === 0) return undefined
  if (c.attempt(() => c.take('count') && readSpecs(c, isSize).length === 0)) return undefined
  return { specs, count, isApart: false, prices: readPrices(c, isSize, true) }
}

/** "各", "各是", "每个码都", and of several "都是两件" */
export function readEach(c: Cursor): Spoken<'each'> | undefined {
  const each = c.take('each')
  const readVerb = () => c.take('is') ?? c.takeDeed('add')
  if (each) {
    // "每个码都两件", "其余码各两件"
    if (!c.take('all') && each.axis) c.take('each', ({ axis }) => !axis)
    readVerb()
    return each
  }
  return c.attempt(() => {
    const all = c.take('all')
    readVerb()
    return all && c.next?.kind === 'count' ? { ...all, kind: 'each' } : undefined
  })
}

/** "进价四十，卖八十九"; "都八十" is of more than these, and of "28两条30一条" the second number is a size. */
function readPrices(c: Cursor, isSize: IsSize, isCounted: boolean): readonly Price[] {
  const isSpec = c.next?.kind === 'number' && isSize(c.next.digits ?? '')
  const price = c.attempt(() => {
    const said = isSpec ? undefined : readPrice(c, isCounted)
    return said?.isOfEvery ? undefined : said
  })
  if (!price) return []
  return c.next?.kind === 'role' ? [price, ...readPrices(c, isSize, isCounted)] : [price]
}

/** "黑色焦糖，M、L各三件" and "卡其一件，L码": first the colours, and then the sizes of each. */
export function crossAxes(groups: readonly Group[], group: Group): readonly Group[] {
  const before = groups.at(-1)
  if (!before) return [group]
  const [pair, another] = before.specs
  const [next, more] = group.specs
  // "S五件，M五件，灰色": nobody knows of which.
  const isOneOpen = isOpen(before) || (isOpen(group) && groups.length === 1)
  if (!isOneOpen || !pair || !next || another || more) return [...groups, group]
  const isCrossed =
    pair.colors.length + next.sizes.length === 0 || pair.sizes.length + next.colors.length === 0
  const counted = isOpen(group) ? before : group
  const crossed = { ...counted, specs: [join(pair, next)] }
  return isCrossed ? [...groups.slice(0, -1), crossed] : [...groups, group]
}

function isOpen({ count, each, prices }: Group): boolean {
  return !count && !each && prices.length === 0
}

function join({ first, colors, sizes }: Specs, more: Specs): Specs {
  return { first, colors: [...colors, ...more.colors], sizes: [...sizes, ...more.sizes] }
}

/** Whether these goods come in a size that is a number. */
export type IsSize = (digits: string) => boolean

interface Pair {
  first: Axis
  colors: string[]
  sizes: string[]
}

/** "黑色M、灰色L" are two pairs, "黑色灰色M" is one: the axis that was said first begins the next. */
export function readSpecs(c: Cursor, isSize: IsSize): readonly Specs[] {
  const pairs: Pair[] = []
  let last: Axis | undefined
  for (;;) {
    const said = c.attempt(() => {
      if (last) c.take('and')
      return readSpec(c, isSize)
    })
    if (!said) return pairs
    const pair = pairs.at(-1)
    if (pair && (said.axis === last || said.axis !== pair.first))
      pair[said.axis].push(...said.values)
    else pairs.push({ first: said.axis, colors: [], sizes: [], [said.axis]: [...said.values] })
    last = said.axis
  }
}

function readSpec(c: Cursor, isSize: IsSize) {
  const color = c.take('color')
  if (color) return { axis: 'colors', values: [color.value] } as const
  const size = c.take('size')
  if (size) return { axis: 'sizes', values: size.values } as const
  const { digits } = c.take('number', (word) => isSize(word.digits ?? '')) ?? {}
  return digits ? ({ axis: 'sizes', values: [digits] } as const) : undefined
}
