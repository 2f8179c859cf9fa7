/** How much of the money is there: what is said of it stands beside what was paid before. */

import { safeAdd, safeDivide, safeSubtract } from '@corvane/shared/money'
import { splitAtPauses } from '../asides'
import { ALL_PAID } from '../forms/amounts'
import { isMethod } from '../forms/settings'
import { HALF, type Heard, type Wish } from '../wishes'
import { isLittle, isStranger, mayOwe, readReceived, setField } from './received'
import type { Answer, Doubt, Screen } from './screen'
import { findControl, hasWord, isDoubt, textOf } from './screen'
import { ASK_FOR_ONE, dueAfter } from './written'

type Payment = Extract<Wish, { readonly kind: 'value' | 'tap' }>
type Amount = Extract<Wish, { readonly kind: 'value' }>

const ASK_FOR_PAID: Doubt = { question: '付了多少？请说金额' }

interface Paid {
  /** What is there. */
  readonly yuan: number
  /** What was due when that was said: the rest of it is owed, and what came since is open. */
  readonly of: number
  /** What is due now. */
  readonly due: number
  /** What came since came with the same words. */
  readonly isNew: boolean
}

/** `dueBy` tells what is due of all that was said up to there; below 0 the shop pays. */
export function readPayments(
  said: readonly Wish[],
  dueBy: (end: number) => number,
  screen: Screen,
  before?: Paid,
): Answer {
  if (!findControl(screen, '/paidAmount')) return []
  const inOrder = [...said].sort((a, b) => a.from - b.from)
  const next = findNext(inOrder, dueBy, screen)
  const [now, later] = [inOrder.slice(0, next), inOrder.slice(next)]
  const end = later[0]?.from ?? Number.POSITIVE_INFINITY
  const own = { ...screen, words: screen.words.filter(({ from }) => from < end) }
  const difference = dueBy(end)
  const isRefund = difference < 0
  const all = Math.abs(difference)
  const agreedOf = (some: readonly Wish[]) => Number(some.filter(isTotal).at(-1)?.value ?? all)
  const paid = before ?? (isRefund ? readRefunded(all, own) : readPaid(now, agreedOf(now), own))
  // "退了100，剩下的抵账", where she pays for what is dearer
  const heard = own.words.filter(({ kind }) => kind !== 'particle')
  const isGiven = ({ text }: Heard, at: number) =>
    text === '退' && /yuan|number/.test(heard[at + 1]?.kind ?? '')
  if (difference > 0 && amountsOf(now)[0] && heard.some(isGiven))
    return { question: `现在应补${all}元，不用退：收了多少？` }
  const wishes = paid.yuan > 0 ? now : readReceived(now, agreedOf(now), own)
  if (isDoubt(wishes)) return wishes
  const due = agreedOf(wishes)
  const value = reckon(wishes, { ...paid, due }, own)
  if (typeof value === 'object') return value
  const open = safeSubtract(due, value ?? 0)
  const isReceived = !isRefund && isDifference(wishes, open, own)
  const letOff = isReceived ? open : findLetOff(wishes, open, due, own)
  const off = due === all ? letOff : safeSubtract(all, due)
  if (typeof off === 'object') return off
  const leftBy = (then: number) => {
    const sum = dueBy(then)
    return sum < 0 ? sum : safeSubtract(sum, off)
  }
  const left = leftBy(Number.POSITIVE_INFINITY)
  const dueInAll = Math.abs(left)
  const total = findControl(screen, '/total') ? '/total' : '/collected'
  const amounts = amountsOf(wishes)
  // "付了210，付清了": she may have paid less for what she brings back than anybody knows here.
  const isSettled = amounts[0] && wishes.some((wish) => isSettling(wish, own))
  const isAgreed = isReceived || isSettled || wishes.some(isTotal)
  const lowered = isAgreed ? setField(total, dueInAll, false, screen) : []
  if (later[0]) {
    const words = screen.words.filter(({ from, kind }) => from >= end || kind === 'partner')
    const isTurned = isRefund !== left < 0
    const then = isTurned ? undefined : { yuan: value ?? paid.yuan, of: due, due, isNew: true }
    const answer = readPayments(later, leftBy, { ...screen, words }, then)
    if (isDoubt(answer)) return answer
    const isTold = JSON.stringify(answer).includes(`${total}"`)
    if (answer[0]) return isTold ? answer : [...lowered, ...answer]
  }
  if (value === undefined) return lowered
  const { targetRef = '', value: isPaid } = findControl(screen, '/payInFull') ?? {}
  const isInFull = value === due && (!amounts[0] || (isPaid && paid.yuan > 0))
  if (isInFull) return [...lowered, { op: 'tap', targetRef }]
  const expected = expectDue(amounts, dueInAll, screen)
  return [...lowered, ...expected, ...setField('/paidAmount', value, false, screen)]
}

/** "还欠100" and "付一半" hold for what is due now. */
function expectDue(amounts: readonly Amount[], due: number, screen: Screen) {
  const isReckoned = amounts.some(({ value }) => value === HALF || Number(value) < 0)
  return isReckoned && findControl(screen, '/due') ? setField('/due', due, false, screen) : []
}

/** "收260" of goods for 267 is what they cost, and so is "付了260，付清了". */
function findLetOff(wishes: readonly Wish[], left: number, due: number, screen: Screen) {
  const settled = wishes.find((wish) => isSettling(wish, screen))
  if (!settled || left <= 0) return 0
  if (isLittle(left, due)) return left
  const { from } = settled
  const to = ownWords(from, screen).at(-1)?.to ?? from
  const words = [`优惠${left}元`, '剩下的付了']
  return { question: `还差${left}元：优惠了，还是也付了？`, words, from, to }
}

/** On an exchange "收四十五" of fifty lets a stranger off the rest, and "收四十" of 44.24 a regular, too. */
function isDifference(wishes: readonly Wish[], left: number, screen: Screen): boolean {
  if (findControl(screen, '/total') || hasWord(screen, 'credit') || left < 0 || left >= 10)
    return false
  const isRounded = left === 0 || !Number.isInteger(left) || !mayOwe(screen)
  return isRounded && amountsOf(wishes).some((wish) => wish.received)
}

/** "付了159，再拿一件26012，付了", "先付了100，现在付清", "先付50，不换了，退钱": each payment is of what was due by then. */
function findNext(said: readonly Wish[], dueBy: (end: number) => number, screen: Screen): number {
  let before = 0
  let part: Amount | undefined
  for (const [at, wish] of said.entries()) {
    const isPaying = isPayment(wish) || isMethodTap(wish) || isTotal(wish)
    const due = isPaying ? dueBy(wish.from) : 0
    const isOther = before * due < 0 || (before !== 0 && wish.kind === 'goods')
    if (isOther || (part && isFurther(wish, part, screen))) return at
    before ||= due
    if (wish.kind === 'value' && isPayment(wish) && !isOwed(wish)) part ??= wish
  }
  return said.length
}

/** Of "先付100，收310" the second is what all costs, and "付了230，付清了" is one payment. */
function isFurther(wish: Wish, part: Amount, screen: Screen): boolean {
  if (!isPayment(wish)) return false
  if (wish.kind === 'value') return wish.received?.isExact !== false && !isOwed(wish)
  // "先付100，付清了", "付了100，今天付清"
  const isPart = !part.received && !part.isMore
  const isLater = isPart || /(?:现在|今天).{0,3}[清齐]/.test(textOf(screen))
  return /[剩余尾]/.test(textOf(screen, wish.from)) || (isLater && isSettling(wish, screen))
}

/** "付清了", "都付了", "再付60就行" */
function isSettling(wish: Wish, screen: Screen): boolean {
  if (wish.kind !== 'tap' || !isPayment(wish)) return false
  const isEnough = ownWords(wish.from, screen).some(({ kind }) => kind === 'enough')
  return isEnough || ALL_PAID.test(ownText(wish.from, screen))
}

function isOwed({ value }: Amount): boolean {
  return Number(value) <= 0
}

function isMethodTap(wish: Wish): boolean {
  return wish.kind === 'tap' && /paymentMethod/.test(wish.targetRef)
}

export function isPayment(wish: Wish): wish is Payment {
  return 'targetRef' in wish && /\/(?:paidAmount|payInFull)$/.test(wish.targetRef)
}

/** "一共260", "收260": what was agreed for all goods that were named by then. */
export function isTotal(wish: Wish): wish is Amount {
  return wish.kind === 'value' && wish.targetRef.endsWith('/total')
}

function amountsOf(wishes: readonly Wish[]): readonly Amount[] {
  return wishes.filter(isPayment).filter((wish) => wish.kind === 'value')
}

function readPaid(wishes: readonly Wish[], due: number, screen: Screen): Paid {
  const read = (end: string) => findControl(screen, end)?.value
  const said = read('/paidAmount')
  const isInFull = read('/payInFull') !== undefined
  const wasDue = dueAfter([], screen)
  // What was put back since is paid no more.
  const of = Math.min(Number(read('/paidOf') ?? wasDue), wasDue)
  const yuan = isInFull ? of : Number(said)
  const amounts = amountsOf(wishes)
  // "微信", "先付100": where all was paid, who names more than is left says it anew.
  const left = safeSubtract(due, yuan)
  const isOver = ({ value, isMore, from }: Amount) =>
    !isMore && !isAlso(from, screen) && !(Number(value) >= 0 && Number(value) <= left)
  // "付了100", and then "王霞的，剩下欠着"
  const isOwed = hasWord(screen, 'partner') && amounts.every(({ value }) => value === 0)
  // A stranger pays all or nothing.
  const isRefused = isStranger(screen) && (yuan === of ? due <= of : !isOwed)
  const isAnew = isRefused || (isInFull && amounts.some(isOver))
  const isNew = wasDue === of
  return typeof said !== 'number' || isAnew
    ? { yuan: 0, of: 0, due, isNew }
    : { yuan, of, due, isNew }
}

/** What she was to pay is nothing that she gets, and what she got by then stays hers. */
function readRefunded(due: number, screen: Screen): Paid {
  const wasDue = -dueAfter([], screen)
  const yuan = wasDue > 0 ? Number(findControl(screen, '/refunded')?.value ?? 0) : 0
  return { yuan, of: yuan > 0 ? wasDue : 0, due, isNew: yuan === 0 || due <= wasDue }
}

/** What is there in the end; nothing where nobody speaks of it. */
function reckon(wishes: readonly Wish[], paid: Paid, screen: Screen): number | Doubt | undefined {
  const isSettled = wishes.some((wish) => wish.kind === 'tap' && isPayment(wish))
  const amounts = amountsOf(wishes)
  // "欠一百，下次给" says how much.
  const [owed] = amounts.filter(isOwed).sort((a, b) => Number(a.value) - Number(b.value))
  const [amount, ...others] = amounts.filter((wish) => !isOwed(wish))
  // "剩下的微信", "付了100，余款微信"
  if (isSettled && !owed && hasWord(screen, 'rest')) return paid.due
  // "从预存里扣100" and "抵欠款，多的退微信" don't say how much is paid.
  const isTaken = screen.words.some(
    ({ kind, text }) => kind === 'credit' && /[抵冲扣退]|^用/.test(text),
  )
  const isPart = amount
    ? !hasWord(screen, 'rest')
    : wishes.some(isMethodTap) || Number(owed?.value) < 0
  if (isTaken && isPart) return ASK_FOR_PAID
  const isTwice = others.some(({ value }) => value !== amount?.value)
  if (isTwice || (isSettled && owed && !amount)) return ASK_FOR_ONE
  if (amount) return readAmount(amount, paid, screen)
  return owed ? readOwed(owed, paid, screen) : readInFull(wishes, paid, screen)
}

/** "微信", "现金付了": what came since is paid, and "全部微信" is of what was owed, too. */
function readInFull(wishes: readonly Wish[], { yuan, of, due, isNew }: Paid, screen: Screen) {
  // "付了100", "微信": how the hundred were paid.
  const isKnown = due <= of && yuan > 0
  const settled = wishes.find(isPayment) ?? (isKnown ? undefined : wishes.find(isMethodTap))
  if (!settled) return undefined
  const said = ownText(settled.from, screen)
  const isAll = ALL_PAID.test(said) || /一[共起]/.test(said)
  if (isAll || due <= of || yuan >= of) return due
  const open = safeAdd(yuan, safeSubtract(due, of))
  // They may have come before.
  return isNew ? open : askOfPaid([open, due], settled.from, screen)
}

/** "付了159", after 199: all that is left, or all that there is? */
function readAmount({ value: said, from, isMore, received }: Amount, paid: Paid, screen: Screen) {
  const { yuan, of, due } = paid
  const value = said === HALF ? safeDivide(due, 2) : Number(said)
  const left = safeSubtract(due, yuan)
  // "再付89", where all stands there as paid: of what came last nobody had said it.
  const isShown = findControl(screen, '/payInFull')?.value !== undefined
  const isFurther = isMore || isAlso(from, screen)
  if (isShown && isFurther && value >= left && value <= due) return due
  // "150付清了", of 156 that are left
  const open = safeSubtract(left, value)
  if (isFurther && open >= 0 && isLittle(open, due)) return safeAdd(yuan, value)
  if (isMore && (left > 0 || yuan === 0))
    return safeAdd(yuan || Number(findControl(screen, '/paidAmount')?.value), value)
  if (yuan === 0 || isWhole(from, screen)) return value
  // Whoever pays as much again may only say it again, and "收129" of 141 be what all costs.
  const isClear = (value !== yuan || due > of) && (received?.isExact !== false || value < due * 0.8)
  if (value === left && isClear) return due
  return value >= due ? value : askOfPaid([safeAdd(yuan, value), value], from, screen)
}

/** "记账", "还欠100": all else was paid. */
function readOwed({ value: said, from }: Amount, { yuan, of, due, isNew }: Paid, screen: Screen) {
  const isRest = hasWord(screen, 'rest')
  // "付了309，再拿一件26012，没付" is of that one.
  const isOfAll = !isNew || due <= of
  const isDenied = isOfAll && ownText(from, screen).includes('没')
  const isTold = yuan === 0 || isWhole(from, screen)
  const isLeft = isRest || (due > yuan && !isDenied && !isTold)
  const value = Number(said) < 0 ? Math.max(0, safeAdd(due, Number(said))) : isLeft ? yuan : 0
  // "补30" of fifty, and then "欠20": nobody knows whether they were let off.
  if (Number(said) < 0 && findControl(screen, '/letOff')?.value === -Number(said))
    return ASK_FOR_PAID
  // All stands there as paid, though nobody may have said so.
  const isShown = yuan + of === 0 ? screen.screenId === 'sales' && screen.lines[0] : due <= yuan
  if (isRest && said === 0 && isShown) return ASK_FOR_PAID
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
function ownWords(start: number, screen: Screen): readonly Heard[] {
  return splitAtPauses(screen.words.filter(({ from }) => from >= start))[0] ?? []
}

function ownText(start: number, screen: Screen): string {
  return textOf({ ...screen, words: ownWords(start, screen) })
}
