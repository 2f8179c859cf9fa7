/**
 * What is said of goods behind their name, in any order:
 * body  = { group | each count | total count | [verb] count | ["都"] price } [discount]
 */

import type { Cursor } from '../cursor'
import { cellsOf } from '../plan/lines'
import type { GoodsWish, Group, Spoken } from '../wishes'
import { readCount, readPrice } from './amounts'
import { crossAxes, type IsSize, readCountAhead, readEach, readGroup } from './groups'

type Said = Pick<GoodsWish, 'each' | 'groups' | 'prices'> & {
  readonly sums: readonly Spoken<'count'>[]
  readonly isGiven: boolean
}

/** Gives all that was said, with what it has read. */
type Reader = (said: Said, c: Cursor, isSize: IsSize) => Said | undefined

interface Ahead {
  readonly ahead: Spoken<'count'> | undefined
  /** "黑色M两件26011" */
  readonly described: Group | undefined
  /** Of goods on the screen, "五件都是白的" changes them. */
  readonly isNamed: boolean
  /** In the place of what came back. */
  readonly isGiven: boolean
}

export function readBody(c: Cursor, isSize: IsSize, { ahead, described, isNamed, isGiven }: Ahead) {
  // "两件26017，墨绿S和L": what stands apart says of which they are.
  const isApart = c.next?.kind === 'pause'
  const first = described ?? c.attempt(() => readCountAhead(c, isSize))
  const sum = ahead ?? (first ? undefined : c.take('count'))
  let said: Said = { sums: sum ? [sum] : [], groups: first ? [first] : [], prices: [], isGiven }
  const readers = isNamed ? READERS : OF_LISTED
  const readNext = () => c.first(readers.map((read) => () => read(said, c, isSize)))
  for (let next = readNext(); next; next = readNext()) said = next
  const { sums, isGiven: _, ...body } = said
  // Of "两件26011黑色M一件白色S" the first count may be that of the black ones.
  const isWhole = isApart || body.groups.length < 2 || body.groups.every(({ count }) => count)
  const isClear = sums.length < 2 && (!ahead || isWhole)
  return isClear ? { ...body, sum: sums[0], percent: c.take('percent')?.value } : undefined
}

const OF_LISTED: readonly Reader[] = [readNextGroup, readEachCount, readLateCount, readPriceOfAll]
const READERS: readonly Reader[] = [...OF_LISTED, readSum]

function readNextGroup(said: Said, c: Cursor, isSize: IsSize): Said | undefined {
  // "26048，要焦糖色M"
  const isOpen = said.groups.length + said.sums.length === 0
  if (isOpen)
    c.attempt(() => c.take('pause') && c.takeDeed('add') && /color|size/.test(c.next?.kind ?? ''))
  const group = readGroup(c, isSize)
  // "26014两个，黑色26011M码一件", "M多一件，L少一件"
  const isOfNext = !group?.count && (c.next?.kind === 'goods' || c.takeDeed('less', 'set'))
  // "粉色S换M，雾蓝S换M": the blue one comes back, too.
  const isBack = said.isGiven && group?.isApart && c.takeDeed('out') !== undefined
  if (!group || isOfNext || isBack) return undefined
  return { ...said, groups: crossAxes(said.groups, group) }
}

/** "各两件" */
function readEachCount(said: Said, c: Cursor): Said | undefined {
  if (isCounted(said)) return undefined
  c.take('pause')
  const each = readEach(c)
  const count = each && readCount(c, true)
  return count && { ...said, each: { each, count } }
}

/** "一共五件" */
function readSum(said: Said, c: Cursor): Said | undefined {
  c.take('pause')
  const sum = c.take('total') && c.take('count')
  return sum && { ...said, sums: [...said.sums, sum] }
}

const NAMING: readonly (Spoken['kind'] | undefined)[] = ['goods', 'place', 'color', 'size', 'all']

/** "26011黑色M，来两件", of the only ones that were named */
function readLateCount(said: Said, c: Cursor): Said | undefined {
  if (!c.take('pause') || isCounted(said)) return undefined
  if (!c.take('is')) c.takeDeed('add')
  const count = readCount(c, c.take('pieces') !== undefined)
  const [only, another] = said.groups
  const isOne = !another && cellsOf(only?.specs ?? []).length < 2
  // "一套两百" is what these and others come to.
  const isSet = count?.unit === '套' && /yuan|number/.test(c.next?.kind ?? '')
  if (!count || !isOne || isSet || NAMING.includes(c.next?.kind)) return undefined
  return only ? { ...said, groups: [{ ...only, count }] } : { ...said, sums: [count] }
}

/** "都八十", "一共三百" */
function readPriceOfAll(said: Said, c: Cursor): Said | undefined {
  const isApart = c.take('pause') !== undefined
  const price = readPrice(c, isCounted(said))
  return price && { ...said, prices: [...said.prices, { ...price, isApart }] }
}

function isCounted({ sums, each, groups }: Said): boolean {
  return sums.length > 0 || each !== undefined || groups.some(({ count }) => count)
}
