/** How much of the money is there: what is said of it stands beside what was paid before. */

import { safeAdd, safeDivide, safeSubtract } from '@corvane/shared/money'
import { splitAtPauses } from '../asides'
import { ALL_PAID } from '../forms/amounts'
import { isMethod } from '../forms/settings'
import { HALF, type Heard, type Wish } from '../wishes'
import { isLittle, isStranger, mayOwe, readReceived, readStillOwed, setField } from './received'
import type { Answer, Doubt, Screen } from './screen'
import { findControl, hasWord, isDoubt, textOf } from './screen'
import { ASK_FOR_ONE, dueAfter } from './written'

type Payment = Extract<Wish, { readonly kind: 'value' | 'tap' }>
type Amount = Extract<Wish, { readonly kind: 'value' }>

const ASK_FOR_PAID: Doubt = { question: '付了多少？请说金额' }

interface There {
  /** What is there, whoever has paid it. */
  readonly yuan: number
  /** What was due when that was said: the rest of it is owed, and what came since is open. Below 0 the shop paid. */
  readonly of: number
  /** What came since came with the same words. */
  readonly isNew: boolean
}

/** What was said of the money up to there. */
interface Till {
  readonly paid?: There
  readonly letOff: number
  /** What all comes to was said, too. */
  readonly isAgreed: boolean
  /** Nothing where nobody has said how much is there. */
  readonly said?: { readonly how: 'inFull' | 'named' | 'reckoned'; readonly yuan: number }
}

/** `dueBy` tells what is due of all that was said up to there; below 0 the shop pays. */
export function readPayments(
  said: readonly Wish[],
  dueBy: (end: number) => number,
  screen: Screen,
): Answer {
  if (!findControl(screen, '/paidAmount')) return []
  const inOrder = [...said].sort((a, b) => a.from - b.from)
  let till: Till = { letOff: 0, isAgreed: false }
  const leftBy = (end: number) => {
    const due = dueBy(end)
    return due < 0 ? due : safeSubtract(due, till.letOff)
  }
  for (const part of partAtPayments(inOrder, dueBy, screen)) {
    const settled = settle(part, leftBy(part.end), till)
    if (isDoubt(settled)) return settled
    till = settled
  }
  return writeTill(till, Math.abs(leftBy(Number.POSITIVE_INFINITY)), screen)
}

function writeTill({ isAgreed, said }: Till, due: number, screen: Screen): Answer {
  const total = findControl(screen, '/total') ? '/total' : '/collected'
  const lowered = isAgreed ? setField(total, due, false, screen) : []
  if (!said) return lowered
  const { targetRef = '' } = findControl(screen, '/payInFull') ?? {}
  if (said.how === 'inFull') return [...lowered, { op: 'tap', targetRef }]
  // "还欠100" and "付一半" hold for what is due now.
  const isExpected = said.how === 'reckoned' && findControl(screen, '/due')
  const expected = isExpected ? setField('/due', due, false, screen) : []
  return [...lowered, ...expected, ...setField('/paidAmount', said.yuan, false, screen)]
}

/** What was said of the money by the time that something else became due. */
interface Part {
  readonly wishes: readonly Wish[]
  readonly end: number
  /** With its own words. */
  readonly screen: Screen
}

function settle(part: Part, difference: number, before: Till): Till | Doubt {
  const { screen } = part
  const all = Math.abs(difference)
  const agreedOf = (some: readonly Wish[]) => Number(some.filter(isTotal).at(-1)?.value ?? all)
  const there = before.paid ?? readPaid(part.wishes, agreedOf(part.wishes), screen)
  // What she was to pay is nothing that she gets.
  const paid = there.of * difference < 0 ? { yuan: 0, of: 0, isNew: true } : there
  const told = difference > 0 ? readStillOwed(part.wishes, all, screen) : part.wishes
  const isOpen = difference > 0 && paid.yuan === 0
  const wishes = isOpen ? readReceived(told, agreedOf(told), screen) : told
  if (isDoubt(wishes)) return wishes
  const amounts = amountsOf(wishes)
  // "退了100，剩下的抵账", where she pays for what is dearer
  const isBack = (word: Heard) => word.kind === 'deed' && word.deed === 'back'
  if (difference > 0 && amounts.some(({ from }) => ownWords(from, screen).some(isBack)))
    return { question: `现在应补${all}元，不用退：收了多少？` }
  const due = agreedOf(wishes)
  const yuan = reckon(wishes, { ...paid, of: Math.abs(paid.of), due }, screen)
  if (typeof yuan === 'object') return yuan
  const rest = findLetOff(wishes, safeSubtract(due, yuan ?? 0), due, screen)
  if (typeof rest === 'object') return rest
  // "收40", on an exchange: what she once paid for what she brings back isn't known here.
  const isDifference = !findControl(screen, '/total') && difference > 0
  const isAll = isDifference && amounts[0] && yuan === due
  const till = {
    paid: { yuan: yuan ?? paid.yuan, of: Math.sign(difference) * due, isNew: true },
    letOff: safeAdd(before.letOff, safeAdd(safeSubtract(all, due), rest)),
    isAgreed: before.isAgreed || isAll || rest > 0 || wishes.some(isTotal),
  }
  if (yuan === undefined) return { ...before, ...till }
  const isShown = findControl(screen, '/payInFull')?.value !== undefined && paid.yuan > 0
  const isInFull = yuan === due && (!amounts[0] || isShown)
  const isReckoned = amounts.some(({ value }) => value === HALF || Number(value) < 0)
  return { ...till, said: { how: isInFull ? 'inFull' : isReckoned ? 'reckoned' : 'named', yuan } }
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

/** "付了159，再拿一件26012，付了", "先付了100，现在付清", "先付50，不换了，退钱": each payment is of what was due by then. */
function partAtPayments(
  said: readonly Wish[],
  dueBy: (end: number) => number,
  screen: Screen,
): readonly Part[] {
  const later = said.slice(findNext(said, dueBy, screen))
  const end = later[0]?.from ?? Number.POSITIVE_INFINITY
  const wordsOf = (isOwn: (word: Heard) => boolean) => {
    return { ...screen, words: screen.words.filter(isOwn) }
  }
  const wishes = said.slice(0, said.length - later.length)
  const part = { wishes, end, screen: wordsOf(({ from }) => from < end) }
  if (!later[0]) return [part]
  const rest = wordsOf(({ from, kind }) => from >= end || kind === 'partner')
  return [part, ...partAtPayments(later, dueBy, rest)]
}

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

/** What stands there, unless it is said anew. */
function readPaid(wishes: readonly Wish[], due: number, screen: Screen): There {
  const read = (end: string) => findControl(screen, end)?.value
  const said = read('/paidAmount')
  const isInFull = read('/payInFull') !== undefined
  const difference = dueAfter([], screen)
  const wasDue = Math.abs(difference)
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
  // What she takes no more came back before: "退钱" may be of all, or only of that.
  const isNew = wasDue === of && (difference >= 0 || due <= of)
  return typeof said !== 'number' || isAnew
    ? { yuan: 0, of: 0, isNew }
    : { yuan, of: Math.sign(difference) * of, isNew }
}

type Paid = There & { readonly due: number }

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
