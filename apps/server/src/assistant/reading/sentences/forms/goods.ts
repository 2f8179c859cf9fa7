/**
 * goods = [verb] ["新款"] [count] [specs] [product] [verb] body
 * body  = { group | each count | ["一共" | verb] count | ["都"] price | ["都"] verb } [discount]
 */

import type { Cursor } from '../cursor'
import { cellsOf, countAll, groupsOf, heldCells } from '../plan/lines'
import { isPack, ofEach } from '../plan/prices'
import { type Goods, type GoodsWish, type Heard, isCounted, pricesOf, type Specs } from '../wishes'
import { readCount, readPrice } from './amounts'
import {
  crossAxes,
  isOfAll,
  readCountAhead,
  readCounted,
  readEach,
  readGroup,
  readSpecs,
} from './groups'

export function readGoods(c: Cursor): GoodsWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause, isAtStart } = c
  const verbAhead = readVerb(c)
  // "其中三件L" brings none, but for "26011五件，其中三件L".
  if (c.next?.kind === 'rest' && c.next.isPart) return undefined
  const isNew = c.take('new') !== undefined
  const isGift = c.take('gift') !== undefined
  // "两件M一件L"
  const counted = c.attempt(() => readCountAhead(c))
  const ahead = counted ? undefined : c.take('count')
  const specs = counted?.specs ?? readSpecs(c)
  const of = readProduct(c)
  // "黑色M的26011换L" brings them back, and "换L再换一双26128" takes socks, too.
  const isSwapped = (of ?? specs[0]) && c.next?.kind === 'deed' && c.next.isSwap
  // "送一件M再来一件L" gives one away.
  const isOfNext = isSwapped || verbAhead.isSwap || (counted && !of)
  const verbBehind = isOfNext ? verbAhead : readVerb(c)
  const verb = verbBehind.deed ? verbBehind : verbAhead
  const { deed } = verb
  // What names no goods stands alone, but for "26005酒红S换M"; what names no colours either is all that was said.
  const isClear = isAtStart || (isAtClause && (/more|back/.test(deed ?? '') || specs.length > 0))
  if (!of && deed !== 'out' && !isClear) return undefined
  // "黑色M两件26011"
  const own = counted ?? (specs.length > 0 && readCounted(c, { specs, isApart: false }))
  const prices = isGift ? [ofEach(0, 'price')] : []
  const said = readOn({ sum: ahead, groups: own ? [own] : [], prices, deed }, c)
  const [first, next] = said.groups
  // "两件26011黑色M，一件白色S", and not "五件26011黑色M，其中两件L"
  const isPart = c.since(from).some((word) => word.kind === 'rest' && word.isPart)
  const isOfFirst = ahead && first && !first.count && next?.count && !isPart
  const groups = isOfFirst ? [{ ...first, count: ahead }, ...said.groups.slice(1)] : said.groups
  const sum = isOfFirst || (isPack(said.sum?.unit) && isCounted({ groups })) ? undefined : said.sum
  const percent = c.take('percent')
  // "搭一双袜子不收钱", and not "M两件L一件送她"
  const isOfThese = (gift: Heard) => !groups[1] || isOfAll(gift)
  const isFreed = c.attempt(() => {
    const gift = c.take('gift', isOfThese)
    return gift && (c.isAtEnd || /[钱费]$/.test(gift.text))
  })
  if (!of && !sum && !groups[0] && (isGift || !said.prices[0])) return undefined
  // "黑的八十，灰的七十", of those that stand there
  const named = groups.flatMap((group) => group.specs)
  const isPriced = !of && c.screen.lines.some((line) => heldCells(line, named)[0])
  const [ofGroup] = groups.flatMap((group) => group.deed ?? [])
  return {
    kind: 'goods',
    from,
    verb,
    deed: (isGift || isFreed) && said.deed !== 'back' ? 'more' : (said.deed ?? ofGroup),
    of,
    isNew,
    each: said.each,
    groups: isPriced ? groups : countSeries(groups),
    sum,
    off: percent && { kind: 'price', how: 'percent', value: percent.value, role: 'price' },
    prices: isFreed ? [ofEach(0, 'price'), ...said.prices] : said.prices,
  }
}

/** "粉五黄五", "S2M3L2": nobody says prices of what he hasn't counted. */
function countSeries(groups: GoodsWish['groups']): GoodsWish['groups'] {
  const counted = groups.map((group) => {
    const [price] = group.prices
    if (group.count || !price?.isFigure) return group
    const { yuan: quantity, from, to } = price
    const figure = { kind: 'count', quantity, unit: '件', text: `${quantity}`, from, to } as const
    return { ...group, count: figure, prices: [] }
  })
  const [whole, ...parts] = counted.flatMap(({ count = [] }) => count)
  // "十件，M5L3XL2"
  const isOpen = !groups.some(({ count }) => count) || countAll(parts) === whole?.quantity
  return isOpen && parts[0] && parts.length + 1 === groups.length ? counted : groups
}

/** All that was said, with what each reader adds: `isApart` in a clause of its own. */
type Said = Pick<GoodsWish, 'deed' | 'sum' | 'each' | 'groups' | 'prices'>

function readOn(said: Said, c: Cursor): Said {
  for (const read of [readSame, readNextGroup, readSum, readPriceOfAll, readWay]) {
    const more = c.attempt(() => read(said, c, c.take('pause') !== undefined))
    if (more) return readOn(more, c)
  }
  return said
}

/** "米色M、L各两件，藏青也一样", and "藏青也一样" of what stands there */
function readSame({ groups, ...said }: Said, c: Cursor): Said | undefined {
  const [next] = readSpecs(c)
  const [only, more] = groups
  const isOfListed = !next && !more && !only?.count
  const { colors: to = [], sizes = [] } = next ?? only?.specs[0] ?? {}
  const before = isOfListed ? c.screen.lines.flatMap(groupsOf) : groups
  const colors = new Set(before.flatMap(({ specs }) => specs.flatMap((each) => each.colors)))
  if (!c.take('same') || !to[0] || sizes[0] || colors.size !== 1) return undefined
  const recolor = (each: Specs) => ({ ...each, colors: to })
  const same = before.map((group) => ({ ...group, specs: group.specs.map(recolor) }))
  return { ...said, groups: isOfListed ? same : [...groups, ...same] }
}

function readNextGroup(said: Said, c: Cursor, isApart: boolean): Said | undefined {
  const from = c.next?.from ?? 0
  const isOwn = c.last?.kind === 'goods'
  // "藏青三件白色三件，都要L码"
  const isOfAll = said.groups[0] !== undefined && c.take('all') !== undefined
  if (isOfAll) c.take('is') ?? c.takeDeed('add')
  const isRight = c.next?.kind === 'is'
  const group = readGroup(c, isApart && !isOfAll, said.sum !== undefined)
  // "26014两个，黑色26011M码一件", "M多一件，L少一件", and not "两件26014黑色26011M码一件"
  const isOfNext = !group?.count && !isOwn && !isOfAll && /goods|deed/.test(c.next?.kind ?? '')
  // "粉色S换M，雾蓝S换M": the blue one comes back, too.
  const isBack = said.deed === 'out' && said.groups[0] && group && c.takeDeed('out')
  const isPart = c.since(from).some((word) => word.kind === 'rest' && word.isPart)
  const [whole, more] = said.groups
  // "M两件，应该是L两件" may take their place.
  const isOther = isRight && !isOfAll && group?.count && isCounted(said)
  // "M两件，L一件半价", "M一件80L一件原价": only of the last.
  const isOwnPrice = isApart || said.groups.some(({ prices }) => prices[0])
  const isLowered = isOwnPrice && c.next?.kind === 'percent'
  if (!group || isOfNext || isBack || isOther || isLowered || (isPart && more)) return undefined
  // "黑色M五件，其中两件L" are five.
  if (isPart && whole?.count && whole.specs[0]?.sizes[0])
    return { ...said, sum: whole.count, groups: [{ ...whole, count: undefined }, group] }
  const completed = isOfAll && said.groups[1] ? said.groups.map((each) => [each]) : [said.groups]
  const groups = completed.flatMap((before) => crossAxes(before, group))
  // "来换26022粉色M，要L" takes another in its place, and "换灰色，要L" says more of it.
  const isInstead = whole && c.since(from).some((word) => word.kind === 'deed' && word.isSwap)
  return isInstead && groups.length > said.groups.length ? undefined : { ...said, groups }
}

/** "各两件", "26011两件", "26011黑色M，来两件", "一共五件", and of a stocktake "架子上三个，柜子里还有两个" */
function readSum(said: Said, c: Cursor, isApart: boolean): Said | undefined {
  const each = isCounted(said) ? undefined : readEach(c)
  const ofEach = each && readCount(c, true)
  if (each) return ofEach && { ...said, each: { each, count: ofEach } }
  const isTotal = c.take('total') !== undefined
  const isMore = c.takeDeed('more', 'also') !== undefined
  // "T恤八十五，再来两件" brings two, and isn't the price of two; "送一双袜子，再买两双" gives one.
  const [price] = pricesOf(said)
  const isOther = isMore ? price && (!price.yuan || !isCounted(said)) : isCounted(said)
  if (isTotal ? said.sum && !isPack(said.sum.unit) : isOther) return undefined
  c.take('is')
  c.takeDeed('add')
  const count = readCount(c, c.take('pieces') !== undefined)
  // "帆布包七个格纹包四个", and "一套两百", which is what these and others come to
  const others = isApart ? /goods|place|color|size/ : /color|size/
  // "再要一条28"
  const isSize = c.next?.kind === 'number' && c.isSize(c.next)
  if (!count || count.unit === '套' || isSize || others.test(c.next?.kind ?? '')) return undefined
  if (isTotal) return { ...said, sum: count }
  const [group] = said.groups
  const before = said.sum ?? group?.count
  const isOne = cellsOf(said.groups.flatMap(({ specs }) => specs)).length < 2
  // "黑色八十一件，再来两件" may be eighty yuan for one.
  if (!isOne || before?.yuan || (before && before.unit !== count.unit)) return undefined
  const all = { ...count, quantity: count.quantity + (before?.quantity ?? 0) }
  // "26011，又找到两件"
  const deed = isMore && !before ? 'more' : said.deed
  // "26011黑色M，三件，L两件"
  const counted = group ? { groups: [{ ...group, count: all }], sum: undefined } : { sum: all }
  return { ...said, deed, ...counted }
}

/** "都八十", "一共三百" */
function readPriceOfAll(said: Said, c: Cursor, isApart: boolean): Said | undefined {
  // "27十条，26十条八折"
  const isSize = c.next?.kind === 'number' && c.isSize(c.next)
  const price = isSize ? undefined : readPrice(c)
  return price && { ...said, prices: [...said.prices, { ...price, isApart }] }
}

/** "26005酒红S退掉", "26005酒红S一件，退货", "M和L各一件，都退" */
function readWay(said: Said, c: Cursor): Said | undefined {
  c.take('all')
  const deed = c.takeDeed('add', 'back', 'more')
  // "26005酒红S退掉拿M"
  const isDone = c.isAtEnd || (deed === 'back' && c.next?.kind === 'deed')
  return deed && isDone ? { ...said, deed } : undefined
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
