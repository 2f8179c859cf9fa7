/**
 * price = [role] ["每件"] (discount | ("改成" | "涨" | "便宜") money ["每件"])
 * count = ["数量"] ["改成" | "减"] ["每个规格"] count ["就够了"]
 */

import type { Cursor } from '../cursor'
import type { Change } from '../wishes'
import type { PriceRole } from '../word'
import { readCount, readPrice, readUnit } from './amounts'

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
  const name = before.role ? undefined : c.take('role')
  const ahead = before.role ?? name?.role
  const unitAhead = readUnit(c, isAlone)
  const percent = c.take('percent')?.value
  const role = ahead ?? 'price'
  if (percent !== undefined)
    return { kind: 'price', role, how: 'percent', value: percent, isEach: true }
  const deed = c.takeDeed('set', 'more', 'less') ?? (c.take('is') ? 'set' : undefined)
  // "八十一件" may be pieces, and the price of named goods that are not there yet is no change.
  const isOther = c.next?.kind === 'count' || (isNamed && !deed)
  const price = isOther ? undefined : readPrice(c, isAlone)
  if (!price) return undefined
  // "按八十退"
  if (ahead) c.attempt(() => c.takeDeed('add', 'back') && c.isAtEnd)
  const isOfOne = unitAhead !== undefined || name?.isOfOne === true || role !== 'price'
  const said = {
    ...price,
    role: ahead ?? price.role,
    of: isOfOne ? 'each' : price.of,
    unit: unitAhead ?? price.unit,
    // "改成八十" may be pieces.
    isFigure: price.isFigure && !ahead && !isOfOne && deed !== 'less',
  } as const
  if (said.isFigure && deed !== 'set') return undefined
  const change = { kind: 'price', role: said.role, unit: said.unit } as const
  return deed === 'more' || deed === 'less'
    ? {
        ...change,
        how: 'delta',
        value: deed === 'less' ? -said.yuan : said.yuan,
        isEach: said.of === 'each',
      }
    : { ...change, how: 'set', value: said.yuan, isEach: true, said }
}
