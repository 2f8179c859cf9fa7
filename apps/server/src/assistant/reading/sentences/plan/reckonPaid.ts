/** How much of the money is there in the end: what is said of it stands beside what was paid before. */

import { safeAdd, safeDivide, safeSubtract } from '@corvane/shared/money'
import { splitAtPauses } from '../asides'
import { ALL_PAID, isMethod } from '../forms/amounts'
import { HALF, type Heard, type Wish } from '../wishes'
import { askIfOwed } from './prices'
import { isStranger, mayOwe } from './received'
import { type Doubt, findControl, hasWord, type Screen, textOf } from './screen'
import { ASK_FOR_ONE, dueAfter } from './written'

export type Amount = Extract<Wish, { readonly kind: 'value' }>

/** What people say of it. */
interface Told {
  /** "付了100"; 0 and less are owed: "记账", "还欠100". */
  readonly amounts: readonly Amount[]
  /** "付清了" */
  readonly settled?: Wish | undefined
  /** "微信" */
  readonly method?: Wish | undefined
}

const ASK_FOR_PAID: Doubt = { question: '付了多少？请说金额' }

export interface There {
  /** What is there, whoever has paid it. */
  readonly yuan: number
  /** What was due when that was said: the rest of it is owed, and what came since is open. Below 0 the shop paid. */
  readonly of: number
  /** What came since came with the same words. */
  readonly isNew: boolean
}

/** What stands there, unless it is said anew. */
export function readPaid(amounts: readonly Amount[], due: number, screen: Screen): There {
  const read = (end: string) => findControl(screen, end)?.value
  const said = read('/paidAmount')
  const isInFull = read('/payInFull') !== undefined
  const difference = dueAfter([], screen)
  const wasDue = Math.abs(difference)
  // What was put back since is paid no more.
  const of = Math.min(Number(read('/paidOf') ?? wasDue), wasDue)
  const yuan = Number(said)
  // "微信", "先付100": where all was paid, who names more than is left says it anew.
  const left = safeSubtract(due, yuan)
  const isOver = ({ value, isMore, from }: Amount) =>
    !isMore && !isAlso(from, screen) && !(Number(value) >= 0 && Number(value) <= left)
  // "付了100", and then "王霞的，剩下欠着"
  const isOwed = hasWord(screen, 'partner') && amounts.every(({ value }) => value === 0)
  // A stranger pays all or nothing.
  const isRefused = isStranger(screen) && (yuan === of ? due <= of : !isOwed)
  const isAnew = isRefused || (isInFull && amounts.some(isOver))
  // What she takes no more came back before: "退钱" may be of all, or only of that.
  const isNew = wasDue === of && difference >= 0
  return typeof said !== 'number' || isAnew
    ? { yuan: 0, of: 0, isNew }
    : { yuan, of: Math.sign(difference) * of, isNew }
}

type Paid = There & { readonly due: number }

/** What is there in the end; nothing where nobody speaks of it. */
export function reckon(told: Told, paid: Paid, screen: Screen): number | Doubt | undefined {
  const { amounts, settled, method } = told
  // "欠一百，下次给" says how much.
  const [owed] = amounts.filter(isOwed).sort((a, b) => Number(a.value) - Number(b.value))
  const [amount, ...others] = amounts.filter((wish) => !isOwed(wish))
  // "从预存里扣100" and "抵欠款，多的退微信" don't say how much is paid.
  const isTaken = screen.words.some(
    ({ kind, text }) => kind === 'credit' && /[抵冲扣退]|^用/.test(text),
  )
  const isPart = amount ? !hasWord(screen, 'rest') : (method ?? Number(owed?.value) < 0)
  if (isTaken && isPart) return ASK_FOR_PAID
  const isTwice = others.some(({ value }) => value !== amount?.value)
  if (isTwice || (settled && owed && !amount)) return ASK_FOR_ONE
  if (amount) return readAmount(amount, paid, screen)
  return owed ? readOwed(owed, paid, screen) : readInFull(told, paid, screen)
}

/** "微信", "现金付了": what came since is paid, and "全部微信" is of what was owed, too. */
function readInFull({ settled, method }: Told, { yuan, of, due, isNew }: Paid, screen: Screen) {
  // "付了100", "微信": how the hundred were paid.
  const isKnown = due <= of && yuan > 0
  const { from } = settled ?? (isKnown ? undefined : method) ?? {}
  if (from === undefined) return undefined
  const said = ownText(from, screen)
  // "剩下的微信"
  const isAll = hasWord(screen, 'rest') || ALL_PAID.test(said) || /一[共起]/.test(said)
  if (isAll || due <= of || yuan >= of) return due
  const open = safeAdd(yuan, safeSubtract(due, of))
  // They may have come before.
  return isNew ? open : askOfPaid([open, due], from, screen)
}

/** "付了159", after 199: all that is left, or all that there is? */
function readAmount({ value: said, from, isMore, received }: Amount, paid: Paid, screen: Screen) {
  const { yuan, of, due } = paid
  const value = said === HALF ? safeDivide(due, 2) : Number(said)
  const left = safeSubtract(due, yuan)
  const isFurther = isMore || isAlso(from, screen)
  // "再付89", where all stands there as paid: of what came last nobody had said it.
  const isShown = findControl(screen, '/payInFull')?.value !== undefined
  if (isShown && isFurther && value >= left) return due
  if (isFurther && left > 0) return safeAdd(yuan, value)
  // "付了100", "又付了50", and then "不对，是付了60": instead of the fifty?
  const isOfLast = hasWord(screen, 'correction') && !hasWord(screen, 'total')
  if (isOfLast && value < yuan) return askOfPaid([value], from, screen)
  // "付了尾款139", where nothing was paid by then
  if (ownWords(from, screen).some(({ kind }) => kind === 'rest') && value !== left)
    return ASK_FOR_PAID
  if (yuan === 0 || isWhole(from, screen)) return value
  // Whoever pays as much again may only say it again, and "收129" of 141 be what all costs.
  const isClear = (value !== yuan || due > of) && (received?.isExact !== false || value < due * 0.8)
  if (value === left && isClear) return due
  return value >= due ? value : askOfPaid([safeAdd(yuan, value), value], from, screen)
}

/** "记账", "还欠100": all else was paid. */
function readOwed({ value: said, from }: Amount, { yuan, of, due, isNew }: Paid, screen: Screen) {
  const isUnpaid = ownText(from, screen).includes('没')
  // "付了309，再拿一件26012，没付" is of that one.
  const isDenied = isUnpaid && (!isNew || due <= of)
  const isTold = yuan === 0 || isWhole(from, screen)
  const isLeft = due > yuan && !isDenied && !isTold
  const value = Number(said) < 0 ? Math.max(0, safeAdd(due, Number(said))) : isLeft ? yuan : 0
  // "160下次给" of 178 may be what they cost, and "还欠160" isn't.
  const isAhead = /number|yuan/.test(ownWords(from, screen)[0]?.kind ?? '')
  if (isAhead && yuan === 0 && !isUnpaid && value > 0 && value <= due * 0.3)
    return askIfOwed(Math.abs(Number(said)), from)
  // All stands there as paid, though nobody may have said so.
  const isShown = yuan + of === 0 ? screen.lines[0] : due <= yuan
  if (hasWord(screen, 'rest') && said === 0 && isShown) return ASK_FOR_PAID
  // "补50" names what is due, and "记账" says then that it isn't paid.
  if (isTold || value === yuan || !findControl(screen, '/total')) return value
  return askOfPaid([yuan, value], from, screen)
}

/** "89也付了", "89付清了" */
function isAlso(start: number, screen: Screen): boolean {
  return /也|清/.test(ownText(start, screen))
}

/** "不对，付了49", "实际付了90", "实收改成99", "一共付了一百" */
function isWhole(start: number, screen: Screen): boolean {
  const isSet = (word: Heard) =>
    /is|total/.test(word.kind) || ('deed' in word && word.deed === 'set')
  return hasWord(screen, 'correction') || ownWords(start, screen).some(isSet)
}

/** Takes the place of what was said, "她先欠着" in all. */
function askOfPaid(sums: readonly number[], start: number, screen: Screen): Doubt {
  const ahead = screen.words.filter(({ kind, from }) => kind !== 'particle' && from < start)
  const own = ownWords(start, screen)
  const to = own.at(-1)?.to ?? start
  const paid = mayOwe(screen) ? '一共付' : '一共收'
  const how = own.flatMap((word) => (isMethod(word) ? `，${word.text}` : [])).join('')
  const words = sums.map((yuan) => `${paid}${yuan}元${how}`)
  return { question: `${paid}多少？`, words, from: ahead.at(-1)?.to ?? 0, to }
}

/** Of the clause that begins there. */
export function ownWords(start: number, screen: Screen): readonly Heard[] {
  const said = screen.words.filter(({ from, kind }) => from >= start && kind !== 'correction')
  return splitAtPauses(said).find(([word]) => word) ?? []
}

export function ownText(start: number, screen: Screen): string {
  return textOf({ ...screen, words: ownWords(start, screen) })
}

export function isOwed({ value }: Amount): boolean {
  return Number(value) <= 0
}
