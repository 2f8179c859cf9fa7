/** Money, wherever it is said. */

import { BRINGING } from '../../words/spokenNumbers'
import type { Cursor } from '../cursor'
import { textOf } from '../plan/screen'
import type { Heard, Price, Spoken } from '../wishes'

export function readMoney(c: Cursor) {
  return c.take('yuan', ({ value }) => value >= 0) ?? c.take('number', (word) => !c.isCount(word))
}

/** "付清了", "都付了" */
export const ALL_PAID = /[清齐全都完]/

/** "79付了", "79首付": no price, but what is there. */
export function isPaid(c: Cursor): boolean {
  const [word, behind] = c.restOfClause()
  // "160先给100" has both.
  return isPayment(word) && !/yuan|number/.test(behind?.kind ?? '')
}

/** "先30" */
export function isFirstPart({ screen }: Cursor, money?: Heard): boolean {
  return textOf(screen, 0, money?.from).endsWith('先')
}

export function isPayment(word?: Heard): boolean {
  const { field = '', button = '' } = word?.kind === 'control' ? word : {}
  return /\/paidAmount$/.test(field) || /\/payInFull$/.test(button)
}

export function isMethod(word?: Heard): boolean {
  return word?.kind === 'control' && word.button?.includes('/paymentMethod/') === true
}

/** "两件", and where nothing else can follow "各二" and "数量二", too */
export function readCount(c: Cursor, isOfPieces: boolean): Spoken<'count'> | undefined {
  const number = c.take('number', (word) => isOfPieces || c.isCount(word))
  return number ? { ...number, kind: 'count', quantity: number.value } : c.take('count')
}

/** "单价八十", "每件八十", "八十块进的", "一共退八十", "八十一件". `name` and `unit` stood before 改成 or 便宜. */
export function readPrice(c: Cursor, name?: Spoken<'role'>, unit?: string): Price | undefined {
  const from = c.next?.from ?? 0
  const { isAtClause } = c
  // "便宜10块付清" doesn't say that ten are paid.
  const isChange = c.last?.kind === 'deed'
  // "拿28的" brings a size.
  const isOfGoods = isBringing(c)
  // Which of its prices that is, the form has to be told.
  if (c.screen.isForm) return undefined
  const all = c.take('all')
  // "一件卖八十", "单价算八十"
  const said = c.take('role')
  const isOfEvery = (c.take('all') ?? all) !== undefined
  const isOfAll = c.take('total') !== undefined
  c.takeDeed('add')
  c.take('is')
  // "两件，八十一件": they were counted already.
  const one = c.take('count', ({ yuan }) => yuan !== undefined)
  const unitAhead = unit ?? one?.unit ?? readUnit(c)
  // "一件算八十"
  const ahead = name ?? said ?? (unitAhead ? c.take('role') : undefined)
  const money = one?.yuan ? ({ ...one, kind: 'yuan', value: one.yuan } as const) : readMoney(c)
  // "两件，100下次给", "两件，先30"
  const isOwed = isAtClause && !c.screen.isBought && c.next?.kind === 'credit'
  const isOfMoney =
    !isChange && !ahead && !unitAhead && (isOwed || isFirstPart(c, money) || isPaid(c))
  if (!money || isOfMoney || (isOfGoods && money.kind === 'number')) return undefined
  // "衬衫八十五一件"
  const priced = unitAhead ?? readUnit(c)
  // "160一件算" and "二十三块进的"; of "四十卖八十九" the second belongs to what follows.
  const behind = c.attempt(() => {
    const late = c.take('role', ({ role }) => !ahead || role === 'price')
    return !/number|yuan/.test(c.next?.kind ?? '') && late
  })
  // "一百就行", "按九十退"
  c.attempt(() => (c.take('enough') ?? c.takeDeed('add', 'back')) && c.isAtEnd)
  const role = (ahead ?? behind)?.role
  const isEach = ahead?.isOfOne === true || priced !== undefined || (role ?? 'price') !== 'price'
  const of = isOfAll ? 'all' : isEach ? 'each' : undefined
  // "一条改29" may be a size.
  const isFigure = money.kind === 'number' && !role && (!of || unit !== undefined)
  const { value: yuan, to } = money
  return { role: role ?? 'price', yuan, of, unit: priced, isFigure, isOfEvery, from, to }
}

/** No verb of money: "再来30一条", "再要一条28" */
export function isBringing({ next }: Cursor): boolean {
  return next?.kind === 'deed' && (BRINGING.includes(next.text.slice(-1)) || /.要$/.test(next.text))
}

/** "每件", "一件" */
export function readUnit(c: Cursor): string | undefined {
  const one = c.take('per') ?? c.take('count', ({ quantity }) => quantity === 1)
  return one?.text.slice(-1)
}
