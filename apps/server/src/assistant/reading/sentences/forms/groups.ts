/** group = [pause] ["其余"] ["是"] (specs [each] [count] | count specs) { price } */

import type { Cursor } from '../cursor'
import type { Group, Price } from '../wishes'
import type { Spoken } from '../word'
import { readCount, readPrice } from './amounts'
import { join } from './sharedSpecs'
import { type IsSize, readSpecs } from './specs'

export function readGroup(c: Cursor, isSize: IsSize): Group | undefined {
  const isApart = c.take('pause') !== undefined
  // "黑色M两件加白色S一件"
  if (!c.take('and') && !isApart) c.take('deed', ({ text }) => text === '加')
  c.take('rest')
  // "换的是灰色" says what the goods are, and brings no others.
  if (isApart) c.take('is')
  const ahead = c.attempt(() => readCountAhead(c, isSize))
  if (ahead) return { ...ahead, isApart }
  // "每个颜色M码一件", "四个颜色，M码各一件"
  const every = c.take('each', ({ axis }) => axis !== undefined)
  if (every) c.attempt(() => c.take('pause') && /color|size/.test(c.next?.kind ?? ''))
  const said = readSpecs(c, isSize)
  const specs = every && said.length === 0 ? [{ colors: [], sizes: [] }] : said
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
  // "黑白两色" says what was said.
  const isSaid =
    again?.number && named.specs.every((pair) => pair[again.axis ?? 'sizes'].length > 0)
  const each = named.each ?? (isSaid ? undefined : again)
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
export function crossAxes(before: Group | undefined, group: Group): readonly Group[] {
  if (!before) return [group]
  const [pair, another] = before.specs
  const [next, more] = group.specs
  const isOneOpen = isOpen(before) || isOpen(group)
  if (!isOneOpen || !pair || !next || another || more) return [before, group]
  const isCrossed =
    pair.colors.length + next.sizes.length === 0 || pair.sizes.length + next.colors.length === 0
  const counted = isOpen(group) ? before : group
  return isCrossed ? [{ ...counted, specs: [join(pair, next)] }] : [before, group]
}

function isOpen({ count, each, prices }: Group): boolean {
  return !count && !each && prices.length === 0
}
