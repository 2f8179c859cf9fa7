/**
 * price = [role] ["每件"] (discount | ("改成" | "涨" | "便宜") money ["每件"])
 * count = ["数量"] ["改成" | "减"] ["每个规格"] count ["就够了"]
 */

import type { Cursor } from '../cursor'
import type { Change } from '../wishes'
import type { PriceRole } from '../word'
import { readCount, readMoney, readRoleBehind, readUnit } from './amounts'

/** What was said ahead of the amount. */
interface Before {
  readonly role: PriceRole | undefined
  readonly isNamed: boolean
  readonly isOfSpecs: boolean
  /** Nothing else was said: "一件八十" is the price of those that stand there. */
  readonly isAlone: boolean
}

export function readAmountChange(c: Cursor, before: Before): Change | undefined {
  return c.attempt(() => readCountChange(c, before)) ?? c.attempt(() => readPriceChange(c, before))
}

/** "改成四件", "减一件", "数量改为六", "每个规格四件", "两件就够了" */
function readCountChange(c: Cursor, { role, isOfSpecs }: Before): Change | undefined {
  const isOfPieces = c.take('pieces') !== undefined
  // "要改成两件"
  c.takeDeed('add')
  // "黑色也是两件" may bring them.
  const isSaid = (!isOfSpecs && c.take('is') !== undefined) || isOfPieces
  const deed = c.takeDeed('set', 'less') ?? (isSaid ? 'set' : undefined)
  // "只退两件"
  c.takeDeed('add', 'back', 'out')
  const isEach = c.take('each') !== undefined
  const count = readCount(c, isOfPieces)
  const isClear = c.take('enough') !== undefined || deed !== undefined || (isEach && !isOfSpecs)
  if (!count || role || !isClear) return undefined
  return { kind: deed === 'less' ? 'less' : 'set', count, isEach }
}

/** "单价改成八十", "进价涨五块", "每件便宜五块", "打九折", "都是二十三块进的" */
function readPriceChange(c: Cursor, { isNamed, isAlone, ...before }: Before): Change | undefined {
  const ahead = before.role ?? c.take('role')?.role
  const isUnitAhead = readUnit(c, isAlone) !== undefined
  const percent = c.take('percent')
  if (percent) {
    return { ...priceOf(ahead), how: 'percent', value: percent.value, isEach: true }
  }
  const deed = c.takeDeed('set', 'more', 'less') ?? (c.take('is') ? 'set' : undefined)
  const money = readMoney(c)
  if (!money) return undefined
  const role = readRoleBehind(c, ahead)
  const isEach = readUnit(c, isAlone) !== undefined || isUnitAhead || role !== undefined
  // The price of named goods that are not there yet is no change.
  if (!deed && (isNamed || !isEach)) return undefined
  // "改成八十" may be pieces.
  const isMoney = money.kind === 'yuan' || isEach || deed === 'less'
  const figure = isMoney ? undefined : money
  if (figure && deed !== 'set') return undefined
  const price = priceOf(role)
  if (deed === 'more') return { ...price, how: 'delta', value: money.value, isEach: true }
  return deed === 'less'
    ? { ...price, how: 'delta', value: -money.value, isEach }
    : { ...price, how: 'set', value: money.value, isEach: true, figure }
}

function priceOf(role: PriceRole = 'price') {
  return { kind: 'price', role } as const
}
