/**
 * change = "清空" | "不要" target | target (deed | price | count | swap | match)
 * target = ["都"] { product } [specs] ["都"]
 */

import type { Cursor } from '../cursor'
import type { Change, ChangeWish, Goods } from '../wishes'
import type { PriceRole } from '../word'
import { readAmountChange } from './amountChanges'
import type { SizesOf } from './goods'
import { readProduct } from './product'
import { type IsSize, readSpecs } from './specs'

export function readChange(c: Cursor, sizesOf: SizesOf): ChangeWish | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause, isAtStart } = c
  if (c.takeDeed('clear')) {
    return {
      kind: 'change',
      from,
      of: [],
      isAll: true,
      isOne: false,
      specs: [],
      change: { kind: 'remove' },
    }
  }
  const isRemoved = c.takeDeed('remove') !== undefined
  const role = readRoleOfAll(c)
  const isAllAhead = c.take('all') !== undefined
  const isOne = c.next?.kind === 'this' && c.next.isOne === true
  const of = readTargets(c)
  const [goods] = of
  const isSize = sizesOf(goods?.kind === 'goods' ? goods : undefined)
  const specs = readSpecs(c, isSize)
  const isNamed = of.length > 0 || specs.length > 0
  const isAll = c.take('all') !== undefined || isAllAhead
  // What names no goods stands alone: "26011两件，打九折".
  if (!isNamed && !isAll && !isAtClause) return undefined
  const before = { role, isNamed, isOfSpecs: specs.length > 0, isAlone: isAtStart && !isNamed }
  const change = isRemoved
    ? readRemoval(c)
    : (readAmountChange(c, before) ??
      readExchanged(c, isSize) ??
      readDeed(c) ??
      readMatch(c) ??
      readSwap(c, isSize))
  return change && { kind: 'change', from, of, isAll, isOne, specs, change }
}

/** "进价都加两块" */
function readRoleOfAll(c: Cursor): PriceRole | undefined {
  return c.attempt(() => {
    const said = c.take('role')?.role
    return c.next?.kind === 'all' ? said : undefined
  })
}

/** "26006和26005" */
function readTargets(c: Cursor): readonly Goods[] {
  const goods = readProduct(c)
  if (!goods) return []
  const more = c.attempt(() => {
    const others = c.take('and') ? readTargets(c) : []
    return others.length > 0 ? others : undefined
  })
  return [goods, ...(more ?? [])]
}

/** "M不要了，换成L" */
function readExchanged(c: Cursor, isSize: IsSize): Change | undefined {
  return c.attempt(() => {
    const isExchanged = c.takeDeed('remove') && c.take('pause') && c.next?.kind === 'deed'
    return isExchanged ? readSwap(c, isSize) : undefined
  })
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
    const goods = readBecomes(c) ? c.take('goods') : undefined
    c.take('pause')
    return goods && { kind: 'match', goods, count: c.take('count') }
  })
}

/** "换成杏色L", "是L", "一件换成L" */
function readSwap(c: Cursor, isSize: IsSize): Change | undefined {
  const count = c.take('count')
  const isSwap = c.takeDeed('swap') !== undefined || readBecomes(c)
  const [to, another] = isSwap ? readSpecs(c, isSize) : []
  return to && !another ? { kind: 'swap', to, count } : undefined
}

function readBecomes(c: Cursor): boolean {
  return (c.takeDeed('set') ?? c.take('is')) !== undefined
}
