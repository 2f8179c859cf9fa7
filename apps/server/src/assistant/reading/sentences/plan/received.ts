/** Money of the whole document: what all goods come to, and what is received for them. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { safeAdd, safeDivide, safeSubtract } from '@corvane/shared/money'
import { splitAtPauses } from '../asides'
import { HALF, type Wish } from '../wishes'
import { amountOf } from './lines'
import { findControl, hasWord, isDoubt, type Screen, setValue, textOf } from './screen'
import { dueAfter, foresee } from './written'

/** "再付五十" is more than stands there. */
export function setField(end: string, said: string | number, isMore: boolean, screen: Screen) {
  const { targetRef = end, value } = findControl(screen, end) ?? {}
  const more = typeof said === 'string' ? `${value}，${said}` : safeAdd(Number(value), said)
  return [setValue(targetRef, isMore && value ? more : said)]
}

/** Ahead of what is said of all goods. */
export function endDiscount(screen: Screen) {
  const field = findControl(screen, '/discount')
  return field && Number(field.value) > 0 ? [setValue(field.targetRef, 0)] : []
}

export const LARGEST_NOTE = 100

/** How much is paid, what all else comes to says. */
export function readPayments(
  said: readonly Wish[],
  steps: readonly ScreenAgentStep[],
  screen: Screen,
) {
  const due = dueAfter(steps, screen)
  const sum = amountOf(foresee(steps, screen))
  const meant = readNextPayment(keepAmounts(said), due, screen) ?? readReceived(said, sum, screen)
  if (isDoubt(meant)) return meant
  return payInFull(meant, due, screen).map((wish) => {
    if (wish.kind !== 'value' || !isPayment(wish)) return wish
    if (wish.value === HALF) return { ...wish, value: safeDivide(due, 2) }
    // "欠一百": all else is paid.
    const value = Number(wish.value)
    return value < 0 ? { ...wish, value: Math.max(0, safeAdd(due, value)) } : wish
  })
}

export function isPayment(wish: Wish): boolean {
  return 'targetRef' in wish && /\/(?:paidAmount|payInFull)$/.test(wish.targetRef)
}

/** "记账，先付一百", "先付一百，已经转过来了", and not "付清了，欠一百" */
function keepAmounts(said: readonly Wish[]): readonly Wish[] {
  const isAmount = (wish: Wish) =>
    isPayment(wish) && wish.kind === 'value' && !(Number(wish.value) <= 0)
  return said.filter((wish) => !isPayment(wish) || isAmount(wish) || !said.some(isAmount))
}

/** "微信", said of goods that somebody takes, means that they are paid, unless an amount says how much of them. */
function payInFull(said: readonly Wish[], due: number, screen: Screen): readonly Wish[] {
  const button = findControl(screen, '/payInFull')
  const paid = findControl(screen, '/paidAmount')
  const wishes = keepAmounts(said)
  const isMethod = wishes.some((one) => one.kind === 'tap' && /paymentMethod/.test(one.targetRef))
  if (!button || !paid || !isMethod || said.some(isPayment)) return wishes
  // Of goods that were owed before, nothing was said; "全部微信" is of these, too.
  const value = safeSubtract(due, dueAfter([], screen))
  const isOfAll = screen.words.some(({ kind }) => kind === 'all' || kind === 'total')
  const isOfNew = value > 0 && value < due && findControl(screen, '/total') !== undefined
  if (typeof paid.value === 'number' && !button.value && isOfNew && !isOfAll)
    return [...wishes, { kind: 'value', from: 0, targetRef: paid.targetRef, value, isMore: true }]
  if (paid.value && !isOfNew) return wishes
  return [...wishes, { kind: 'tap', from: 0, targetRef: button.targetRef }]
}

/** What was paid stays paid: "付了199", and then with more goods "付了159" or "记账". */
function readNextPayment(wishes: readonly Wish[], due: number, screen: Screen) {
  const { targetRef = '', value: isFull } = findControl(screen, '/payInFull') ?? {}
  const wasDue = dueAfter([], screen)
  const before = isFull ? wasDue : Number(findControl(screen, '/paidAmount')?.value)
  const [paid, another] = wishes.flatMap((wish) =>
    wish.kind === 'value' && isPayment(wish) ? wish : [],
  )
  // Of an exchange only the difference is due.
  if (!(before > 0) || !findControl(screen, '/total') || !paid || another) return undefined
  const left = safeSubtract(due, before)
  const others = wishes.filter((wish) => wish !== paid)
  const value = Number(paid.value)
  const isLast =
    value === left ? before >= wasDue || left !== before : getsChange(value, left, wishes)
  if (left > 0 && isLast) {
    const settled = { kind: 'tap', from: paid.from, targetRef } as const
    return [...others, isFull ? settled : { ...paid, value: left, isMore: true }]
  }
  // What a stranger has paid is only shown, or was refused and is said again with his name.
  const isRest = hasWord(screen, 'rest')
  const customer = findControl(screen, 'header/customer')?.value
  if (customer === WALK_IN_DISPLAY_NAME && !isRest && (isFull || value > 0)) return undefined
  const question = `前面付的${before}元也算吗？`
  const [own = []] = splitAtPauses(screen.words.filter((word) => word.from >= paid.from))
  const askOfTotal = (other: number) => {
    const words = [before, other].map((yuan) => `一共付${yuan}元`)
    return { question, words, from: paid.from, to: own.at(-1)?.to ?? paid.from }
  }
  if (paid.isMore) {
    const total = safeAdd(before, value)
    if (isFull && left <= 0) return askOfTotal(total)
    return isFull ? [...others, { ...paid, value: total, isMore: false }] : undefined
  }
  const credit = own.find(({ kind }) => kind === 'credit')
  if (credit && value <= 0) {
    if (isFull && (left <= 0 || value < 0)) return isRest && value === 0 ? others : undefined
    const isOfRest = isRest || (left > 0 && !credit.text.includes('没'))
    if (!isFull && (value === 0 ? isOfRest : value === -left)) return others
    return askOfTotal(value && safeAdd(due, value))
  }
  // "一共付了一百", "实收改成99"
  const isOfAll = own.some(
    (word) => word.kind === 'total' || ('deed' in word && word.deed === 'set'),
  )
  const isClear = isOfAll || hasWord(screen, 'correction') || value >= due
  if (isClear || (isFull && left <= 0)) return undefined
  const { from = 0, to = from } = paid.received ?? {}
  return { question, words: ['再付', '一共付'], from, to }
}

/** "给了三百现金", for 278: who gives more gets his change, a customer, too. */
function getsChange(value: number, due: number, wishes: readonly Wish[]): boolean {
  const isCash = wishes.some((wish) => wish.kind === 'tap' && wish.targetRef.endsWith('/cash'))
  return isCash && value > due && value < due + LARGEST_NOTE
}

/** "收一百六" of goods for 178, which is the sum, is their price, or a part of the money. */
function readReceived(wishes: readonly Wish[], sum: number, screen: Screen) {
  const [paid] = wishes.flatMap((wish) => (wish.kind === 'value' && wish.received ? wish : []))
  const isOwed = hasWord(screen, 'credit')
  const taps = wishes.map((wish) => (wish.kind === 'tap' ? wish.targetRef : '')).join()
  // "零头不要了，付七百"
  const isLetOff = taps.includes('/roundOff')
  if ((screen.screenId !== 'sales' && !isLetOff) || !paid?.received) return wishes
  const others = wishes.filter((wish) => wish !== paid)
  const { targetRef = '' } = findControl(screen, '/payInFull') ?? {}
  const settled = { kind: 'tap', from: paid.from, targetRef } as const
  const value = Number(paid.value)
  if (sum > 0 && !isOwed && getsChange(value, sum, wishes)) return [...others, settled]
  const { from, to, isExact, text } = paid.received
  // "收她二百四" is what it costs her, and "收了二百四" what she has paid.
  const isAsked = /^(?:收|给[她他们]*)$/.test(text) && value >= sum * 0.8
  // "收她二百四，记账", and not "剩下的记账", "欠二十" or "现金收二百四"
  const isAllOwed =
    isAsked &&
    !hasWord(screen, 'rest') &&
    !taps.includes('/paymentMethod') &&
    others.some((wish) => wish.kind === 'value' && wish.value === 0)
  if (isOwed ? !isAllOwed : value >= sum) return wishes
  const customer = findControl(screen, 'header/customer')?.value ?? WALK_IN_DISPLAY_NAME
  const isNamed = !isLetOff && wishes.some(({ kind }) => kind === 'partner')
  const canOwe = isNamed || customer !== WALK_IN_DISPLAY_NAME
  // "收三百" of goods for 309, and "收两千二" for 2,245: nobody owes so little.
  const isRounded = sum - value <= Math.max(9, sum * 0.05)
  const isTotal = isExact ? isRounded && !canOwe : isRounded || !canOwe || (isAsked && !isOwed)
  // Nobody lets off more unasked.
  if (value >= sum * 0.7 && isTotal) {
    // "给她八十" is what it costs her, and whoever says 收 has the money.
    const isPaid = !isOwed && (screen.isBought || !/^给[她他]/.test(text))
    return [...others, { ...paid, targetRef: '/total' }, ...(isPaid ? [settled] : [])]
  }
  // "收了三百" of goods for 358: the rest is owed.
  if (isExact || (canOwe && /^.{1,2}了/.test(textOf(screen, from)))) return wishes
  const words = [isOwed ? '一共算' : '一共收', '先付']
  return { question: `收${value}元：一共这么多，还是先付这些？`, words, from, to }
}
