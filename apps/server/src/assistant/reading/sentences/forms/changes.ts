/**
 * change = "清空" | "不要" target | target (deed | price | count | swap | match)
 * target = ["都"] { product } [specs] ["都"]
 */

import type { Cursor } from '../cursor'
import type { Change, ChangeWish, Goods } from '../wishes'
import { readAmountChange } from './amountChanges'
import type { SizesOf } from './goods'
import { readProduct } from './product'
import { type IsSize, readSpecs } from './specs'

export function readChange(c: Cursor, sizesOf: SizesOf): ChangeWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause, isAtStart } = c
  if (c.takeDeed('clear')) {
    return { kind: 'change', from, of: [], isAll: true, specs: [], change: { kind: 'remove' } }
  }
  const isRemoved = c.takeDeed('remove') !== undefined
  // "进价都加两块"
  const role = c.attempt(() => {
    const said = c.take('role')?.role
    return c.next?.kind === 'all' && said
  })
  const isAllAhead = c.take('all') !== undefined
  const isOne = c.next?.kind === 'this' && c.next.isOne === true
  // "灰色上衣改成白色"
  const specsAhead = readSpecs(c, sizesOf(undefined))
  const of = readTargets(c) ?? []
  const [goods] = of
  const isSize = sizesOf(goods?.kind === 'goods' ? goods : undefined)
  const specs = [...specsAhead, ...readSpecs(c, isSize)]
  const isNamed = of.length > 0 || specs.length > 0
  const isAll = c.take('all') !== undefined || isAllAhead
  // What names no goods stands alone: "26011两件，打九折".
  if (!isNamed && !isAll && !isAtClause) return undefined
  const before = { role, isNamed, isOfSpecs: specs.length > 0, isAlone: isAtStart && !isNamed }
  const change = isRemoved
    ? (readInstead(c, isSize) ?? readRemoval(c))
    : (readAmountChange(c, before) ??
      c.attempt(() => c.takeDeed('remove') && readInstead(c, isSize)) ??
      readDeed(c) ??
      readMatch(c) ??
      readSwap(c, isSize, isAll && !isNamed))
  return change && { kind: 'change', from, of, isAll, isOne, specs, change }
}

/** "26006和26005" */
function readTargets(c: Cursor): readonly Goods[] | undefined {
  const goods = readProduct(c)
  return goods && [goods, ...(c.attempt(() => c.take('and') && readTargets(c)) ?? [])]
}

/** "M不要了，换成L", "不要M，要L" */
function readInstead(c: Cursor, isSize: IsSize): Change | undefined {
  return c.attempt(() => c.take('pause') && readSwap(c, isSize, true))
}

function readDeed(c: Cursor): Change | undefined {
  const kind = c.takeDeed('remove', 'restore', 'fill')
  return kind === 'remove' ? readRemoval(c) : kind && { kind }
}

/** "去掉一件" leaves the others. */
function readRemoval(c: Cursor): Change {
  const count = c.take('count')
  return count ? { kind: 'less', count, isEach: false } : { kind: 'remove' }
}

/** "第二行是26011，两件" */
function readMatch(c: Cursor): Change | undefined {
  return c.attempt(() => {
    const goods = (c.takeDeed('set') ?? c.take('is')) && c.take('goods')
    c.take('pause')
    return goods && { kind: 'match', goods, count: c.take('count') }
  })
}

/** "换成杏色L", "是L", "一件换成L" */
function readSwap(c: Cursor, isSize: IsSize, isInstead = false): Change | undefined {
  // "其中一件要L"
  const isRest = c.take('rest') !== undefined
  const counted = c.take('count')
  const isOfThem = (counted && c.take('all') !== undefined) || isRest
  // "就M" may leave the M that stands there, and nothing else.
  if (/^[就只]/.test(c.next?.text ?? '')) return undefined
  const verb = c.takeDeed('swap') ?? (isInstead || isOfThem ? c.takeDeed('add') : undefined)
  const isSwap = (verb ?? c.takeDeed('set') ?? c.take('is')) !== undefined
  // "换一件灰色的"
  const count = counted ?? (verb === 'swap' ? c.take('count') : undefined)
  const [to, another] = isSwap ? readSpecs(c, isSize) : []
  return to && !another ? { kind: 'swap', to, count } : undefined
}
