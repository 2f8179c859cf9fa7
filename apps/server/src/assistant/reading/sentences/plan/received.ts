/** Money of the whole document: what all goods come to, and what is received for them. */

import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Wish } from '../wishes'
import { findControl, hasWord, type Screen, setValue, textOf } from './screen'
import { ASK_FOR_ONE, readLetOff } from './written'

/** "再付五十" is more than stands there. */
export function setField(end: string, said: string | number, isMore: boolean, screen: Screen) {
  const { targetRef = end, value } = findControl(screen, end) ?? {}
  const more = typeof said === 'string' ? `${value}，${said}` : safeAdd(Number(value), said)
  return [setValue(targetRef, isMore && value ? more : said)]
}

export const LARGEST_NOTE = 100

/** Who pays nothing later. */
export function isStranger(screen: Screen): boolean {
  const customer = findControl(screen, 'header/customer')?.value ?? WALK_IN_DISPLAY_NAME
  return !screen.isBought && customer === WALK_IN_DISPLAY_NAME
}

/** Also who is only now named. */
export function mayOwe(screen: Screen): boolean {
  return !isStranger(screen) || hasWord(screen, 'partner')
}

/** "收三百" of goods for 309, and "收两千二" for 2,245: nobody owes so little. */
export function isLittle(left: number, due: number): boolean {
  return left <= Math.max(9, due * 0.05)
}

/** "收了230" of 239, and then "还欠9块": what she still owes wasn't let off. */
export function readStillOwed(wishes: readonly Wish[], due: number, screen: Screen) {
  const off = readLetOff(screen)
  const owed = wishes.find((wish) => wish.kind === 'value' && Number(wish.value) === -off)
  const isPaid = Number(findControl(screen, '/paidAmount')?.value) >= due
  if (!owed || off === 0 || !isPaid) return wishes
  const { from } = owed
  const value = safeAdd(due, off)
  return [...wishes, { kind: 'value', from, targetRef: '/total', value } as const]
}

/** "收一百六" of goods for 178, which is the sum, is their price, or a part of the money. */
export function readReceived(wishes: readonly Wish[], due: number, screen: Screen) {
  const [paid, again] = wishes.flatMap((wish) =>
    wish.kind === 'value' && wish.received ? wish : [],
  )
  if (again && again.value !== paid?.value) return ASK_FOR_ONE
  const isOwed = hasWord(screen, 'credit')
  const taps = wishes.map((wish) => (wish.kind === 'tap' ? wish.targetRef : '')).join()
  // "零头不要了，付七百"
  const isLetOff = taps.includes('/roundOff')
  if (due <= 0 || (screen.isBought && !isLetOff) || !paid?.received) return wishes
  const others = wishes.filter((wish) => wish !== paid)
  // What she takes later isn't paid by it; a stranger owes nothing anyway, and "先付100" says itself how much.
  const { targetRef = '' } = findControl(screen, '/payInFull') ?? {}
  const isNamed = others.some((wish) => 'targetRef' in wish && /paidAmount$/.test(wish.targetRef))
  const settle = (yuan: number): Wish =>
    mayOwe(screen) && !isNamed
      ? { ...paid, targetRef: '/paidAmount', value: yuan, received: undefined }
      : { kind: 'tap', from: paid.from, targetRef }
  const value = Number(paid.value)
  // "收155", after "收150" of goods for 159, takes less off them.
  const sum = safeAdd(due, readLetOff(screen))
  const isPaidAnew =
    hasWord(screen, 'correction') ||
    (value <= sum && findControl(screen, '/payInFull')?.value !== undefined)
  if (value > due && sum > due && isPaidAnew) {
    const agreed = Math.min(value, sum)
    return [...others, { ...paid, targetRef: '/total', value: agreed }, settle(agreed)]
  }
  // "给了三百现金", for 278: who gives more gets his change, a customer, too.
  const isChange = taps.includes('/cash') && value > due && value < due + LARGEST_NOTE
  if (!isOwed && isChange) return [...others, settle(due)]
  const { from, to, isExact, text } = paid.received
  // "收她二百四" is what it costs her, and "收了二百四" what she has paid.
  const isAsked = /^(?:收|给[她他们]*)$/.test(text) && value >= due * 0.8
  // "收她二百四，记账", and not "剩下的记账", "欠二十" or "现金收二百四"
  const isAllOwed =
    isAsked &&
    !hasWord(screen, 'rest') &&
    !taps.includes('/paymentMethod') &&
    others.some((wish) => wish.kind === 'value' && wish.value === 0)
  if (isOwed ? !isAllOwed : value >= due) return wishes
  const canOwe = !isLetOff && mayOwe(screen)
  // Of an exchange a regular owes what is left, but for odd change: "收40" of 44.24.
  if (canOwe && !findControl(screen, '/total') && Number.isInteger(safeSubtract(due, value)))
    return wishes
  const isRounded = isLittle(due - value, due)
  const isTotal = isExact ? isRounded && !canOwe : isRounded || !canOwe || (isAsked && !isOwed)
  // Nobody lets off more unasked.
  if (value >= due * 0.7 && isTotal) {
    // "给她八十" is what it costs her, and whoever says 收 has the money.
    const isPaid = !isOwed && (screen.isBought || !/^给[她他]/.test(text))
    return [...others, { ...paid, targetRef: '/total' }, ...(isPaid ? [settle(value)] : [])]
  }
  // "收了三百" of goods for 358: the rest is owed.
  if (isExact || (canOwe && /^.{1,2}了/.test(textOf(screen, from)))) return wishes
  const words = [isOwed ? '一共算' : '一共收', '先付']
  return { question: `收${value}元：一共这么多，还是先付这些？`, words, from, to }
}
