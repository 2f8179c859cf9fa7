/** What a sentence says of the money: of what was due by then, and beside what was paid before. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { ALL_PAID } from '../forms/amounts'
import { HALF, type Heard, type Wish } from '../wishes'
import { isLittle, readReceived, readStillOwed, setField } from './received'
import { type Amount, isOwed, ownText, ownWords, readPaid, reckon, type There } from './reckonPaid'
import { type Answer, type Doubt, findControl, isDoubt, type Screen, textOf } from './screen'

type Payment = Extract<Wish, { readonly kind: 'value' | 'tap' }>

/** What was said of the money up to there. */
interface Till {
  readonly paid?: There
  readonly letOff: number
  /** What all comes to was said, too. */
  readonly isAgreed: boolean
  /** Nothing where nobody has said how much is there. */
  readonly said?: { readonly how: ReturnType<typeof howOf>; readonly yuan: number } | undefined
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

/** What is due by then, what is there, and what the words say of the rest. */
function settle({ wishes: said, screen }: Part, difference: number, before: Till): Till | Doubt {
  const all = Math.abs(difference)
  const there = before.paid ?? readPaid(amountsOf(said), agreedOf(said, all), screen)
  // What she was to pay is nothing that she gets.
  const paid = there.of * difference < 0 ? { yuan: 0, of: 0, isNew: true } : there
  const wishes = difference > 0 ? readAgreed(said, all, paid.yuan > 0, screen) : said
  if (isDoubt(wishes)) return wishes
  const due = agreedOf(wishes, all)
  const amounts = amountsOf(wishes)
  const settled = wishes.find((wish) => wish.kind === 'tap' && isPayment(wish))
  const told = { amounts, settled, method: wishes.find(isMethodTap) }
  const yuan = reckon(told, { ...paid, of: Math.abs(paid.of), due }, screen)
  if (typeof yuan === 'object') return yuan
  const rest = findLetOff(wishes, safeSubtract(due, yuan ?? 0), due, screen)
  if (typeof rest === 'object') return rest
  // "收40", on an exchange: what she once paid for what she brings back isn't known here.
  const isExchange = !findControl(screen, '/total') && difference > 0
  const isSaid =
    rest > 0 || wishes.some(isTotal) || (isExchange && amounts.length > 0 && yuan === due)
  const isShown = findControl(screen, '/payInFull')?.value !== undefined && paid.yuan > 0
  return {
    paid: { yuan: yuan ?? paid.yuan, of: Math.sign(difference) * due, isNew: true },
    letOff: safeAdd(before.letOff, safeAdd(safeSubtract(all, due), rest)),
    isAgreed: before.isAgreed || isSaid,
    said: yuan === undefined ? before.said : { yuan, how: howOf(amounts, yuan === due, isShown) },
  }
}

/** Whoever has named no amount pays all that is due, also of what comes later. */
function howOf(amounts: readonly Amount[], isAll: boolean, isShown: boolean) {
  if (isAll && (!amounts[0] || isShown)) return 'inFull'
  return amounts.some(({ value }) => value === HALF || Number(value) < 0) ? 'reckoned' : 'named'
}

function agreedOf(wishes: readonly Wish[], due: number): number {
  return Number(wishes.filter(isTotal).at(-1)?.value ?? due)
}

/** What all comes to, where the money that was received says it. */
function readAgreed(said: readonly Wish[], due: number, isPaid: boolean, screen: Screen) {
  const wishes = readStillOwed(said, due, screen)
  return isPaid ? wishes : readReceived(wishes, agreedOf(wishes, due), screen)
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
