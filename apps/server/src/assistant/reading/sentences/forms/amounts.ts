/** Money, wherever it is said. */

import { BRINGING } from '../../words/spokenNumbers'
import type { Cursor } from '../cursor'
import { ofEach } from '../plan/prices'
import type { Price, PriceRole, Spoken } from '../wishes'

export function readMoney(c: Cursor) {
  return c.take('yuan', ({ value }) => value >= 0) ?? c.take('number', (word) => !c.isCount(word))
}

/** "两件", and where nothing else can follow "各二" and "数量二", too */
export function readCount(c: Cursor, isOfPieces: boolean): Spoken<'count'> | undefined {
  const count = c.take('count')
  const number = count ? undefined : c.take('number', (word) => isOfPieces || c.isCount(word))
  return number ? { ...number, kind: 'count', quantity: number.value } : count
}

/** "单价八十", "进价都是八十", "每件八十", "八十块进的", "一共八十" and, behind a count, "八十一件". "八十两件" may be anything. */
export function readPrice(c: Cursor, isCounted: boolean): Price | undefined {
  // "拿28的" brings a size.
  const isOfGoods = isBringing(c)
  return c.attempt(() => {
    // Which of its prices that is, the form has to be told.
    if (c.screen.isForm) return undefined
    const isAllAhead = c.take('all') !== undefined
    // "一件卖八十"
    const named = c.take('role')
    if (!named) c.takeDeed('add')
    const isOfEvery = c.take('all') !== undefined || isAllAhead
    const isOfAll = c.take('total') !== undefined
    c.take('is')
    const one = c.take('count', ({ yuan }) => yuan !== undefined)
    if (one?.yuan !== undefined && !isOfAll) {
      // "两件，八十一件": they were counted already.
      const { yuan, text, from, to } = one
      return { ...ofEach(yuan, named?.role ?? 'price', text.slice(-1)), isOfEvery, from, to }
    }
    const unitAhead = readUnit(c, isCounted)
    // "一件算八十"
    const { role: ahead, isOfOne = false } = named ?? (unitAhead ? c.take('role') : undefined) ?? {}
    const money = readMoney(c)
    if (!money || (isOfGoods && money.kind === 'number')) return undefined
    // "衬衫八十五一件"
    const unit = unitAhead ?? readUnit(c, true)
    // "160一件算"
    const role = readRoleBehind(c, ahead)
    const isEach = isOfOne || unit !== undefined || (role ?? 'price') !== 'price'
    if (c.next?.kind === 'count' || (isEach && isOfAll)) return undefined
    const of = isOfAll ? 'all' : isEach ? 'each' : undefined
    const isFigure = money.kind === 'number' && !role && !of
    const { value: yuan, from, to } = money
    return { role: role ?? 'price', yuan, of, unit, isFigure, isOfEvery, from, to }
  })
}

/** No verb of money: "再来30一条", "再要一条28" */
export function isBringing({ next }: Cursor): boolean {
  return next?.kind === 'deed' && (BRINGING.includes(next.text.slice(-1)) || /.要$/.test(next.text))
}

/** "按九十算", "按九十退" and "二十三块进的"; of "四十卖八十九" the second belongs to what follows. */
function readRoleBehind(c: Cursor, ahead: PriceRole | undefined): PriceRole | undefined {
  const behind = c.attempt(() => {
    const said = c.take('role', ({ role }) => ahead === undefined || role === 'price')?.role
    return c.next?.kind === 'number' || c.next?.kind === 'yuan' ? undefined : said
  })
  c.attempt(() => c.takeDeed('add', 'back') && c.isAtEnd)
  return ahead ?? behind
}

/** "每件", and where goods were counted "一件", too */
export function readUnit(c: Cursor, isCounted: boolean): string | undefined {
  const one =
    c.take('per') ?? (isCounted ? c.take('count', ({ quantity }) => quantity === 1) : undefined)
  return one?.text.slice(-1)
}
