/**
 * goods = [verb] ["新款"] [count] [specs] [product] [verb] body
 * body  = { group | each count | total count | [verb] count | ["都"] price } [discount]
 */

import type { Cursor } from '../cursor'
import { cellsOf, groupsOf } from '../plan/lines'
import { isPack, ofEach } from '../plan/prices'
import { type Goods, type GoodsWish, isCounted, type Specs } from '../wishes'
import { readCount, readPrice } from './amounts'
import { crossAxes, readCountAhead, readCounted, readEach, readGroup, readSpecs } from './groups'

export function readGoods(c: Cursor): GoodsWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause, isAtStart } = c
  const verbAhead = readVerb(c)
  const isNew = c.take('new') !== undefined
  const isGift = c.take('gift') !== undefined
  // "拿那件焦糖色的风衣"
  c.take('this')
  // "两件M一件L"
  const counted = c.attempt(() => readCountAhead(c))
  const ahead = counted ? undefined : c.take('count')
  const specs = counted?.specs ?? readSpecs(c)
  const of = readProduct(c)
  // "黑色M的26011换L" brings them back.
  const isSwapped =
    c.next?.kind === 'deed' &&
    c.next.deed === 'out' &&
    (specs.length > 0 || (of && /换/.test(c.next.text)))
  const verbBehind = verbAhead.deed || isSwapped ? verbAhead : readVerb(c)
  const verb = verbBehind.deed ? verbBehind : verbAhead
  const { deed } = verb
  // "要的26011送来了，黑色M五件"
  c.attempt(() => c.takeDeed('add') && c.next?.kind === 'pause')
  // What names no goods stands alone, but for "26005酒红S换M"; what names no colours either is all that was said.
  const isClear = isAtStart || (isAtClause && (/more|back/.test(deed ?? '') || specs.length > 0))
  if (!of && deed !== 'out' && !isClear) return undefined
  // "两件26017，墨绿S和L": what stands apart says of which they are.
  const isApart = c.next?.kind === 'pause'
  // "黑色M两件26011"
  const described = counted ?? (specs.length > 0 && readCounted(c, { specs, isApart: false }))
  const first = described || c.attempt(() => readCountAhead(c))
  const sum = ahead ?? (first ? undefined : c.take('count'))
  let said: Said = { sum, groups: first ? [first] : [], prices: [], deed }
  const readNext = () =>
    c.attempt(() => readSame(said, c)) ??
    c.attempt(() => readNextGroup(said, c)) ??
    c.attempt(() => readEachCount(said, c)) ??
    c.attempt(() => readLateCount(said, c)) ??
    c.attempt(() => readPriceOfAll(said, c)) ??
    // Of goods on the screen, "五件都是白的" changes them.
    c.attempt(() => of && readSum(said, c))
  for (let next = readNext(); next; next = readNext()) said = next
  const [own, next] = said.groups
  // "两件26011黑色M，一件白色S"
  if (ahead && own && !own.count && next?.isApart && next.count)
    said = { ...said, sum: undefined, groups: [{ ...own, count: ahead }, ...said.groups.slice(1)] }
  const { groups, prices } = said
  // Of "两件26011黑色M一件白色S" the first count may be that of the black ones.
  const isWhole = isApart || groups.length < 2 || groups.every(({ count }) => count)
  if (ahead && !isWhole) return undefined
  const percent = c.take('percent')?.value
  if (!of && !said.sum && groups.length + prices.length === 0) return undefined
  const [ofGroup] = groups.flatMap((group) => group.deed ?? [])
  // "26005酒红S退掉", "26005酒红S一件，退货"
  const late = c.attempt(() => {
    const isApart = c.take('pause') !== undefined
    // "M和L各一件，都退"
    c.take('all')
    const said = c.takeDeed('add', 'back', 'more')
    return (isApart || said === 'more') && !c.isAtEnd ? undefined : said
  })
  // "一条退掉，五十五块"
  const price = late && c.attempt(() => c.take('pause') && readPrice(c))
  return {
    kind: 'goods',
    from,
    verb,
    // "要把26009退掉"
    deed: isGift ? 'more' : (late ?? deed ?? ofGroup),
    of,
    isNew,
    each: said.each,
    groups: of && !said.sum ? countSeries(groups) : groups,
    sum: isPack(said.sum?.unit) && groups.some(({ count }) => count) ? undefined : said.sum,
    percent,
    prices: [...(isGift ? [ofEach(0, 'price')] : []), ...prices, ...(price ? [price] : [])],
  }
}

/** "粉五黄五", "S2M3L2": nobody says prices of what he hasn't counted. */
function countSeries(groups: GoodsWish['groups']): GoodsWish['groups'] {
  const counted = groups.flatMap(({ count, prices: [price], ...group }) => {
    if (count || !price?.isFigure) return []
    const { yuan: quantity, from, to } = price
    const figure = { kind: 'count', quantity, unit: '件', text: `${quantity}`, from, to } as const
    return { ...group, count: figure, prices: [] }
  })
  return groups.length > 1 && counted.length === groups.length ? counted : groups
}

/** All that was said, with what each reader adds. */
type Said = Pick<GoodsWish, 'deed' | 'sum' | 'each' | 'groups' | 'prices'>

/** "米色M、L各两件，藏青也一样", and "藏青也一样" of what stands there */
function readSame({ groups, ...said }: Said, c: Cursor): Said | undefined {
  c.take('pause')
  const [pair, next] = readSpecs(c)
  const [only, more] = groups
  const isOfListed = !pair && !more && !only?.count
  const { colors: to = [], sizes = [] } = pair ?? (isOfListed ? only?.specs[0] : undefined) ?? {}
  const [line, another] = c.screen.lines
  const listed = line && !another ? groupsOf(line) : []
  const before = isOfListed ? listed : groups
  const colors = new Set(before.flatMap(({ specs }) => specs.flatMap((each) => each.colors)))
  if (!c.take('same') || !to[0] || next || sizes[0] || colors.size !== 1) return undefined
  const recolor = (each: Specs) => (each.colors[0] ? { ...each, colors: to } : each)
  const same = before.map((group) => ({ ...group, specs: group.specs.map(recolor) }))
  return { ...said, groups: isOfListed ? same : [...groups, ...same] }
}

function readNextGroup(said: Said, c: Cursor): Said | undefined {
  // "藏青三件白色三件，都要L码"
  const isOfAll =
    c.attempt(() => c.take('pause') && c.take('all') && (c.take('is') ?? c.takeDeed('add'))) !==
    undefined
  const group = readGroup(c, isCounted(said))
  // "26014两个，黑色26011M码一件", "M多一件，L少一件"
  const isOfNext =
    !group?.count && (c.next?.kind === 'goods' || c.takeDeed('less', 'set', 'remove'))
  // "粉色S换M，雾蓝S换M": the blue one comes back, too.
  const isBack = said.deed === 'out' && group?.isApart && c.takeDeed('out') !== undefined
  if (!group || isOfNext || isBack) return undefined
  return { ...said, groups: crossAxes(said.groups, group, isOfAll) }
}

/** "各两件" */
function readEachCount(said: Said, c: Cursor): Said | undefined {
  if (isCounted(said)) return undefined
  c.take('pause')
  const each = readEach(c)
  const count = each && readCount(c, true)
  return count && { ...said, each: { each, count } }
}

/** "一共五件"; of "一箱袜子，一共退五十双" it says how many are in the box. */
function readSum(said: Said, c: Cursor): Said | undefined {
  c.take('pause')
  const sum =
    (!said.sum || isPack(said.sum.unit)) && (c.take('total') ?? c.take('pieces')) && c.take('count')
  return sum ? { ...said, sum } : undefined
}

/** "26011黑色M，来两件", of the only ones that were named; of a stocktake "架子上三个，柜子里还有两个" */
function readLateCount(said: Said, c: Cursor): Said | undefined {
  if (!c.take('pause')) return undefined
  const before = said.sum ?? said.groups[0]?.count
  const isMore = before && !c.screen.isPriced && c.takeDeed('more', 'also') !== undefined
  if (isCounted(said) && !isMore) return undefined
  if (!c.take('is')) c.takeDeed('add')
  const more = readCount(c, c.take('pieces') !== undefined)
  if (before && before.unit !== more?.unit) return undefined
  const count = more && { ...more, quantity: more.quantity + (before?.quantity ?? 0) }
  const [only, another] = said.groups
  const isOne = !another && cellsOf(only?.specs ?? []).length < 2
  // "一套两百" is what these and others come to.
  const isSet = count?.unit === '套' && /yuan|number/.test(c.next?.kind ?? '')
  // "26004杏色27，拿条26的"
  const isOfNumber = c.next?.kind === 'number' && c.isSize(c.next)
  const isOther = isOfNumber || /goods|place|color|size|all/.test(c.next?.kind ?? '')
  if (!count || !isOne || isSet || isOther) return undefined
  return only ? { ...said, groups: [{ ...only, count }] } : { ...said, sum: count }
}

/** "都八十", "一共三百" */
function readPriceOfAll(said: Said, c: Cursor): Said | undefined {
  const isApart = c.take('pause') !== undefined
  const price = readPrice(c)
  return price && { ...said, prices: [...said.prices, { ...price, isApart }] }
}

/** "再加", "要再来", and "再退", which says first of all which way the goods go. */
function readVerb(c: Cursor) {
  const from = c.next?.from ?? 0
  // "两件M都换成L"; "换灰的，都要L" is about the grey ones.
  c.attempt(() => c.take('all') && c.next?.kind === 'deed' && c.next.isSwap)
  const ahead = c.takeDeed('more', 'also')
  const verb = c.takeDeed('add', 'back', 'out')
  const more = c.takeDeed('more', 'also') ?? ahead
  const deed = verb === 'add' ? (more ?? verb) : (verb ?? more)
  const [first] = c.since(from)
  const isSwap = first?.kind === 'deed' && first.isSwap === true
  return { deed, isSwap, from, to: c.next?.from ?? from }
}

/** "这款26014", "第二行" */
export function readProduct(c: Cursor): Goods | undefined {
  // What it says, the screen and the sentence before it know.
  c.take('this')
  return c.take('goods') ?? c.take('place')
}
