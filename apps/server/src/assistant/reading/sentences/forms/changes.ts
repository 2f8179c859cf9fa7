/**
 * change = "清空" | "不要" target | target (deed | price | count | swap | match)
 * target = ["都"] { product } [specs] ["都"]
 */

import type { Cursor } from '../cursor'
import { countHeld, findLines, heldCells } from '../plan/lines'
import type { Change, ChangeWish, Goods, Swap } from '../wishes'
import { isBringing, readCount, readPrice, readUnit } from './amounts'
import { readProduct } from './goods'
import { readSpecs } from './groups'

export function readChange(c: Cursor): ChangeWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause } = c
  const isOutAhead = c.takeDeed('remove') !== undefined
  c.take('all')
  // "一起便宜三十" is no thirty for each.
  c.take('total')
  const isOne = c.take('this')?.isOne === true
  // "灰色上衣改成白色"
  const specsAhead = readSpecs(c)
  const of = readTargets(c) ?? []
  // "毛衣不要白的了"
  const isOut = c.takeDeed('remove') !== undefined || isOutAhead
  const specsBehind = [...specsAhead, ...readSpecs(c)]
  const isNamed = isOne || of.length + specsBehind.length > 0
  const isEvery = c.since(from).some(({ kind }) => kind === 'all')
  // "XL一件送她" is of the goods that were counted last.
  const lines = findLines(c.screen, of[0])
  const latest = of[0] ? [] : lines.filter(({ isLatest }) => isLatest)
  const there = (latest[0] ? latest : lines).map((line) => countHeld(line, specsBehind))
  const change =
    c.attempt(() => readDeed(c, isOut)) ??
    c.attempt(() => readCountChange(c, isNamed, specsBehind.length > 0, isEvery)) ??
    c.attempt(() => readPriceChange(c, isNamed, there)) ??
    c.attempt(() => readMatch(c)) ??
    readSwap(c)
  const isLate = !isNamed && change?.kind === 'less'
  const named = isLate ? readLate(c) : { of, specs: specsBehind }
  const said = c.since(from)
  const verb = said.find((word) => word.kind === 'deed')
  const isAll = said.some(({ kind }) => kind === 'all') || /清空|重新?来/.test(verb?.text ?? '')
  // What names no goods stands alone: "26011两件，打九折".
  if (!change || (!isNamed && !isAll && !isAtClause)) return undefined
  // "一件半价"
  const isOfOne = isOne || said[0]?.kind === 'count'
  return { kind: 'change', from, ...named, isAll, isOne: isOfOne, verb, change }
}

/** "少拿一件灰的", "少拿一个包", and not "少一件26014一个", "少拿一件26014，八十" */
function readLate(c: Cursor) {
  const specs = readSpecs(c)
  const late = c.attempt(() => {
    const named = { of: readTargets(c) ?? [], specs: [...specs, ...readSpecs(c)] }
    const isPriced = c.attempt(() => c.take('pause') && c.take('number'))
    return !isPriced && !/count|number/.test(c.next?.kind ?? '') && !c.takeDeed('add') && named
  })
  return late ?? { of: [], specs }
}

/** "26006和26005" */
function readTargets(c: Cursor): readonly Goods[] | undefined {
  const goods = readProduct(c)
  return goods && [goods, ...(c.attempt(() => c.take('and') && readTargets(c)) ?? [])]
}

/** "去掉一件" and "一件不要了" leave the others, and "M不要了，换成L", "不要M，要L" and "拿掉一件，换成L" bring another. */
function readDeed(c: Cursor, isOut: boolean): Change | undefined {
  // "有一件不要了"
  c.take('rest', ({ isPart, text }) => isPart || text === '有')
  const ahead = c.take('count')
  const kind = isOut ? 'remove' : c.takeDeed('remove', 'restore', 'fill')
  if (kind !== 'remove') return kind && !ahead ? { kind } : undefined
  const count = ahead ?? c.take('count')
  const swap = c.attempt(() => c.take('pause') && readSwap(c))
  if (swap) return { ...swap, count: count ?? swap.count }
  return count ? { kind: 'less', count, isEach: false } : { kind }
}

/** "第二行是26011，两件" */
function readMatch(c: Cursor): Change | undefined {
  const goods = (c.takeDeed('set', 'swap') ?? c.take('is')) && c.take('goods')
  c.take('pause')
  return goods && { kind: 'match', goods, count: c.take('count') }
}

/** "换成杏色L", "是L", "一件换成L" */
function readSwap(c: Cursor) {
  // "其中两件L", "其中有两件是L码的", "灰的有三件是L的"
  const rest = c.take('rest')
  const counted = c.take('count')
  // "就M" may leave the M that stands there, and nothing else.
  const isMeant = !/^[就只]/.test(c.next?.text ?? '')
  const isPart = counted && c.take('deed', ({ text }) => text === '要')
  const isSwap = isPart ?? (isMeant && (c.takeDeed('swap', 'set') ?? c.take('is')))
  // "换一件灰色的"
  const count = counted ?? c.take('count')
  const isOfAll = !isSwap && counted && rest?.isPart
  const [said] = isSwap || isOfAll ? readSpecs(c) : []
  // "换成鹅黄的，L码"
  const late = c.attempt(() => {
    const size = said?.sizes.length === 0 && c.take('pause') && c.take('size')
    return c.isAtEnd && size
  })
  const to = said && late ? { ...said, sizes: late.values } : said
  const more = isOfAll ? c.attempt(() => readPart(c)) : undefined
  // "换成黑T恤" brings other goods.
  const isOfOther = /goods|count|each/.test(c.next?.kind ?? '')
  // "其中三件L", of which two are L already
  const isThere = to && isOfAll && c.screen.lines.some((line) => heldCells(line, [to])[0])
  return to && !isOfOther && !isThere ? ({ kind: 'swap', to, count, more } as const) : undefined
}

/** The second of "其中两件L，一件XL" */
function readPart(c: Cursor): Swap | undefined {
  c.take('pause')
  const count = c.take('count')
  const [to] = readSpecs(c)
  return count && to && { kind: 'swap', to, count, more: c.attempt(() => readPart(c)) }
}

/** "改成四件", "每个码减一件", "数量改为六", "每个规格四件", "两件就够了" */
function readCountChange(c: Cursor, isNamed: boolean, isOfSpecs: boolean, isEvery: boolean) {
  const pieces = c.take('pieces')
  // "要改成两件", "退的只有两件"
  c.takeDeed('add', 'back')
  const eachAhead = c.take('each')
  // "就按三件收"; "算八十一件" may be money, and "黑色也是两件" may bring them.
  const reckoned = c.take('role', ({ text }) => /^[按算]$/.test(text))
  const isSaid = (isOfSpecs ? undefined : c.take('is')) ?? pieces ?? reckoned
  // "各加一件", "都加一件"
  const more = eachAhead || isEvery ? c.takeDeed('more') : undefined
  const deed = more ?? c.takeDeed('set', 'less') ?? (isSaid && 'set')
  // "只退两件"
  c.takeDeed('add', 'back')
  const each = eachAhead ?? c.take('each')
  const count = readCount(c, pieces !== undefined)
  const isClear = (c.take('enough') ?? deed) !== undefined || (each && !isNamed)
  // "其他码没有" is about those that don't stand there.
  if (!count || !isClear || each?.isRest || (reckoned && count.yuan)) return undefined
  c.takeDeed('add')
  return { kind: deed || 'set', count, isEach: each !== undefined || isEvery }
}

/** "单价改成八十", "进价涨五块", "每件便宜五块", "打九折", "都是二十三块进的" */
function readPriceChange(
  c: Cursor,
  isNamed: boolean,
  there: readonly unknown[],
): Change | undefined {
  const name = c.take('role')
  // "进价都加两块"
  c.take('all')
  const count = isNamed && c.next?.kind === 'count' ? c.next : undefined
  // "26045白色L一件便宜10块" brings one.
  if (count && !there.some(Boolean)) return undefined
  const unit = readUnit(c)
  const each = { kind: 'price', role: name?.role ?? 'price', isEach: true } as const
  // "26011一件送一双袜子" gives the socks away.
  const isOfAll = !count || there.includes(count.quantity)
  if (isNamed && isOfAll && c.take('gift') && c.next?.kind !== 'count')
    return { ...each, how: 'set', value: 0 }
  // "26102墨绿L一件打九折" brings one.
  const percent = count ? undefined : c.take('percent')
  if (percent?.value === 0 && !/[变动着]$/.test(percent.text)) return { kind: 'restore' }
  if (percent) return { ...each, how: 'percent', value: percent.value }
  if (isBringing(c)) return undefined
  const deed = c.takeDeed('set', 'more', 'less')
  // "八十一件" may be pieces, and the price of named goods that are not there yet is no change.
  const isOther = c.next?.kind === 'count' || (isNamed && !deed)
  const price = isOther ? undefined : readPrice(c, name, unit)
  if (!price || (price.isFigure && !price.of && deed !== 'set' && deed !== 'less')) return undefined
  const { role, yuan, of } = price
  const change = { kind: 'price', role, unit: price.unit } as const
  if (deed === 'more' || deed === 'less')
    return { ...change, how: 'delta', value: deed === 'less' ? -yuan : yuan, isEach: of === 'each' }
  // "一条29" is money.
  const said = { ...price, isFigure: price.isFigure && deed === 'set' }
  return { ...change, how: 'set', value: yuan, isEach: true, said }
}
