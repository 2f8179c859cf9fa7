/**
 * change = "清空" | "不要" target | target (deed | price | count | swap | match)
 * target = ["都"] { product } [specs] ["都"]
 */

import type { Cursor } from '../cursor'
import type { Change, ChangeWish, CountWord, Goods, Spoken } from '../wishes'
import { isBringing, readCount, readPrice, readUnit } from './amounts'
import { readProduct } from './goods'
import { readSpecs } from './groups'

export function readChange(c: Cursor): ChangeWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause } = c
  const isCleared = /清空|重新?来/.test(c.next?.text ?? '')
  const isRemoved = c.takeDeed('remove') !== undefined
  // "去掉一件T恤"
  const removed = isRemoved ? c.take('count') : undefined
  // "进价都加两块"
  const role = c.attempt(() => {
    const said = c.take('role')
    return c.next?.kind === 'all' && said
  })
  const allAhead = c.take('all')
  const together = c.take('total', ({ text }) => /^一起$|价/.test(text))
  const isOne = c.next?.kind === 'this' && c.next.isOne === true
  // "灰色上衣改成白色"
  const specsAhead = readSpecs(c)
  const of = readTargets(c) ?? []
  // "毛衣不要白的了"
  const isGone = () =>
    (of[0] ?? specsAhead[0]) && c.takeDeed('remove') && /color|size/.test(c.next?.kind ?? '')
  const isOut = isRemoved || c.attempt(isGone) === true
  const specs = [...specsAhead, ...readSpecs(c)]
  const isNamed = of.length > 0 || specs.length > 0 || (isOne && /gift/.test(c.next?.kind ?? ''))
  const isAll = isCleared || (c.take('all') ?? allAhead ?? together) !== undefined
  // What names no goods stands alone: "26011两件，打九折".
  if (!isNamed && !isAll && !isAtClause) return undefined
  const change = isOut
    ? readRemoval(c, removed)
    : (c.attempt(() => !role && readCountChange(c, isNamed, specs.length > 0)) ??
      c.attempt(() => readPriceChange(c, isNamed, role)) ??
      c.attempt(() => readDeed(c)) ??
      readMatch(c) ??
      readSwap(c, isAll && !isNamed))
  if (!change) return undefined
  const said = c.since(from)
  const verb = said.find((word) => word.kind === 'deed')
  // "一件半价"
  const isOfOne = isOne || said[0]?.kind === 'count'
  // "一起便宜三十" is no thirty for each.
  const isOfSum = together && change.kind === 'price' && change.how === 'delta'
  return { kind: 'change', from, of, isAll: isAll && !isOfSum, isOne: isOfOne, verb, specs, change }
}

/** "26006和26005" */
function readTargets(c: Cursor): readonly Goods[] | undefined {
  const goods = readProduct(c)
  return goods && [goods, ...(c.attempt(() => c.take('and') && readTargets(c)) ?? [])]
}

function readDeed(c: Cursor): Change | undefined {
  const count = c.take('count')
  const kind = c.takeDeed('remove', 'restore', 'fill')
  if (kind === 'remove') return readRemoval(c, count)
  return kind && !count ? { kind } : undefined
}

/** "去掉一件" and "一件不要了" leave the others, and "M不要了，换成L", "不要M，要L" and "拿掉一件，换成L" bring another. */
function readRemoval(c: Cursor, count: CountWord | undefined = c.take('count')): Change {
  const swap = c.attempt(() => c.take('pause') && readSwap(c, true))
  if (swap) return { ...swap, count: count ?? swap.count }
  return count ? { kind: 'less', count, isEach: false } : { kind: 'remove' }
}

/** "第二行是26011，两件" */
function readMatch(c: Cursor): Change | undefined {
  return c.attempt(() => {
    const goods = (c.takeDeed('set', 'swap') ?? c.take('is')) && c.take('goods')
    c.take('pause')
    return goods && { kind: 'match', goods, count: c.take('count') }
  })
}

type Swap = Extract<Change, { readonly kind: 'swap' }>

/** "换成杏色L", "是L", "一件换成L" */
function readSwap(c: Cursor, isInstead = false): Swap | undefined {
  // "其中一件要L", "其中有两件是L码的"
  const isRest =
    (c.take('rest') ?? (c.screen.isPriced ? undefined : c.takeDeed('add'))) !== undefined
  const counted = c.take('count')
  const isOfThem = (counted && c.take('all') !== undefined) || isRest
  // "就M" may leave the M that stands there, and nothing else.
  if (/^[就只]/.test(c.next?.text ?? '')) return undefined
  const verb = c.takeDeed('swap') ?? (isInstead || isOfThem ? c.takeDeed('add') : undefined)
  // "拿的这件颜色不对，要的是焦糖色"
  if (verb) c.attempt(() => c.take('pause') && c.take('is'))
  const isSwap = (verb ?? c.takeDeed('set') ?? c.take('is')) !== undefined
  // "换一件灰色的"
  const count = counted ?? c.take('count')
  const [said] = isSwap ? readSpecs(c) : []
  // "换成鹅黄的，L码"
  const more = c.attempt(() => {
    const [size] = said && !said.sizes[0] && c.take('pause') ? readSpecs(c) : []
    return c.isAtEnd && size?.colors.length === 0 && size
  })
  const to = said && more ? { ...said, sizes: more.sizes } : said
  // "换成黑T恤" brings other goods.
  const isOfOther = /goods|count|each/.test(c.next?.kind ?? '')
  return to && !isOfOther ? { kind: 'swap', to, count } : undefined
}

/** "改成四件", "每个码减一件", "数量改为六", "每个规格四件", "两件就够了" */
function readCountChange(c: Cursor, isNamed: boolean, isOfSpecs: boolean): Change | undefined {
  const isOfPieces = c.take('pieces') !== undefined
  // "要改成两件", "退的只有两件"
  c.takeDeed('add', 'back')
  // "黑色也是两件" may bring them.
  const isSaid = (!isOfSpecs && c.take('is') !== undefined) || isOfPieces
  const isEachAhead = c.attempt(() => c.take('each') && c.next?.kind === 'deed') !== undefined
  const said = c.takeDeed('set', 'less')
  // "就按三件收"; "算八十一件" may be money.
  const isReckoned = c.take('role', ({ text }) => /^[按算]$/.test(text)) !== undefined
  const deed = said ?? (isSaid || isReckoned ? 'set' : undefined)
  // "只退两件"
  c.takeDeed('add', 'back')
  const isEach = c.take('each') !== undefined || isEachAhead
  const count = readCount(c, isOfPieces)
  const isClear = c.take('enough') !== undefined || deed !== undefined || (isEach && !isNamed)
  if (!count || !isClear || (isReckoned && count.yuan)) return undefined
  c.takeDeed('add')
  return { kind: deed === 'less' ? 'less' : 'set', count, isEach }
}

/** "单价改成八十", "进价涨五块", "每件便宜五块", "打九折", "都是二十三块进的" */
function readPriceChange(c: Cursor, isNamed: boolean, role?: Spoken<'role'>): Change | undefined {
  // Alone, "一件八十" is the price of those that stand there.
  const isAlone = c.isAtStart
  const name = role ?? c.take('role')
  const ahead = name?.role
  const unitAhead = readUnit(c, isAlone)
  const isGift = isNamed && c.attempt(() => c.take('gift') && c.isAtEnd)
  // "袜子送她，不收钱"
  if (isGift) c.attempt(() => c.take('pause') && c.take('gift'))
  const each = { kind: 'price', role: ahead ?? 'price', isEach: true } as const
  if (isGift) return { ...each, how: 'set', value: 0 }
  const percent = c.take('percent')
  if (percent?.value === 0 && !/[变动着]$/.test(percent.text)) return { kind: 'restore' }
  if (percent) return { ...each, how: 'percent', value: percent.value }
  if (isBringing(c)) return undefined
  const deed = c.takeDeed('set', 'more', 'less') ?? (c.take('is') ? 'set' : undefined)
  // "八十一件" may be pieces, and the price of named goods that are not there yet is no change.
  const isOther = isBringing(c) || c.next?.kind === 'count' || (isNamed && !deed)
  const price = isOther ? undefined : readPrice(c, isAlone)
  if (!price) return undefined
  const isOfOne = unitAhead !== undefined || name?.isOfOne === true || each.role !== 'price'
  const said = {
    ...price,
    role: ahead ?? price.role,
    of: isOfOne ? 'each' : price.of,
    unit: unitAhead ?? price.unit,
    // "改成八十" may be pieces.
    isFigure: price.isFigure && !ahead && (!isOfOne || deed === 'set') && deed !== 'less',
  } as const
  if (said.isFigure && deed !== 'set') return undefined
  const change = { kind: 'price', role: said.role, unit: said.unit } as const
  if (!deed || deed === 'set')
    return { ...change, how: 'set', value: said.yuan, isEach: true, said }
  const value = deed === 'less' ? -said.yuan : said.yuan
  return { ...change, how: 'delta', value, isEach: said.of === 'each' }
}
