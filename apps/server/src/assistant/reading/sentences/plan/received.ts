/** Money of the whole document: what all goods come to, and what is received for them. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { lineAmount, safeAdd } from '@corvane/shared/money'
import type { Price, Wish } from '../wishes'
import { countAll } from './lines'
import { type Answer, findControl, type Line, type Screen, setValue } from './screen'

/** Of what is asked for: nobody lets off more unasked. */
const LEAST_TAKEN = 0.7

export function amountOf(lines: readonly Line[]): number {
  return safeAdd(...lines.map(({ quantity = 0, unitPrice = 0 }) => lineAmount(unitPrice, quantity)))
}

/** "再付五十" is more than stands there. */
export function setField(end: string, said: string | number, isMore: boolean, screen: Screen) {
  const { targetRef = end, value } = findControl(screen, end) ?? {}
  const before = isMore ? Number(value ?? 0) : 0
  return [setValue(targetRef, before > 0 ? safeAdd(before, Number(said)) : said)]
}

/** Unless another was said. */
export function endDiscount(steps: readonly ScreenAgentStep[], screen: Screen) {
  const field = findControl(screen, '/discount')
  const isSaid = steps.some(
    (step) => step.op !== 'invoke' && /\/(?:discount|total|roundOff)$/.test(step.targetRef),
  )
  return field && Number(field.value) > 0 && !isSaid ? [setValue(field.targetRef, 0)] : []
}

/** "算一百八", "两个包一共一百八": a little less than all that stands there comes to. */
export function lowerAll(wish: Wish, screen: Screen): Answer | undefined {
  const field = findControl(screen, '/total')
  const price = priceOfAll(wish, screen)
  const isOfAll = price && price.of !== 'each' && isLittleLess(price.yuan, amountOf(screen.lines))
  return field && isOfAll ? [setValue(field.targetRef, price.yuan)] : undefined
}

function priceOfAll(wish: Wish, { lines }: Screen): Price | undefined {
  if (wish.kind === 'goods') {
    const { of, groups, prices, sum = { quantity: countAll(lines) } } = wish
    const isAll = !of && groups.length === 0 && sum.quantity === countAll(lines)
    return isAll && prices.length === 1 ? prices[0] : undefined
  }
  if (wish.kind !== 'change' || wish.change.kind !== 'price') return undefined
  const { said } = wish.change
  // "改成六十" of one may be pieces.
  const isMoney = lines.length > 1 || !said?.isFigure
  return isMoney && wish.of.length + wish.specs.length === 0 ? said : undefined
}

function isLittleLess(yuan: number, amount: number): boolean {
  return yuan <= amount && yuan >= amount * LEAST_TAKEN
}

export const LARGEST_NOTE = 100
const LEAST_ASKED = 0.8
/** "收三百" of goods for 309, and "收两千二" for 2,245: nobody owes so little. */
const ROUNDED = { yuan: 9, share: 0.05 }

/** "收一百六" of goods for 178, which is the sum, is their price, or a part of the money. */
export function readReceived(wishes: readonly Wish[], sum: number, screen: Screen) {
  const [paid] = wishes.flatMap((wish) => (wish.kind === 'value' && wish.received ? wish : []))
  const isRestOwed = screen.words.some(({ kind }) => kind === 'credit')
  // "零头不要了，付七百"
  const isLetOff = wishes.some((one) => one.kind === 'tap' && one.targetRef.endsWith('/roundOff'))
  if ((screen.screenId !== 'sales' && !isLetOff) || !paid?.received || isRestOwed) return wishes
  const value = Number(paid.value)
  // "给了三百现金", for 278: a customer gets the change, too, and no credit.
  const button = findControl(screen, '/payInFull')
  const isCash = wishes.some((one) => one.kind === 'tap' && one.targetRef.endsWith('/cash'))
  if (button && isCash && sum > 0 && value > sum && value < sum + LARGEST_NOTE) {
    const { targetRef } = button
    return wishes.map((wish) =>
      wish === paid ? ({ kind: 'tap', from: paid.from, targetRef } as const) : wish,
    )
  }
  // Who gives more than the goods cost gets his change.
  if (value >= sum) return wishes
  const customer = findControl(screen, 'header/customer')?.value ?? WALK_IN_DISPLAY_NAME
  const isNamed = !isLetOff && wishes.some(({ kind }) => kind === 'partner')
  const canOwe = isNamed || customer !== WALK_IN_DISPLAY_NAME
  const targetRef = findControl(screen, '/total')?.targetRef
  const isRounded = sum - value <= Math.max(ROUNDED.yuan, sum * ROUNDED.share)
  const { from, to, isExact, text } = paid.received
  // "收她二百四" is what it costs her, and "收了二百四" what she has paid.
  const isAsked = /^(?:收|给[她他们]*)$/.test(text) && value >= sum * LEAST_ASKED
  const isTotal = isExact ? isRounded && !canOwe : isAsked || isRounded || !canOwe
  if (isLittleLess(value, sum) && isTotal && targetRef) {
    // The shop has paid what was agreed.
    const button = screen.isBought && findControl(screen, '/payInFull')
    const settled = wishes.map((wish) => (wish === paid ? { ...paid, targetRef } : wish))
    return button
      ? [...settled, { kind: 'tap', from, targetRef: button.targetRef } as const]
      : settled
  }
  if (isExact) return wishes
  return { question: `收${value}元：一共这么多，还是先付这些？`, words: ['一共', '先付'], from, to }
}
