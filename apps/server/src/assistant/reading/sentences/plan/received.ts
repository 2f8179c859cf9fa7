/** Money of the whole document: what all goods come to, and what is received for them. */

import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { lineAmount, safeAdd } from '@corvane/shared/money'
import type { Price, Wish } from '../wishes'
import { countAll } from './lines'
import { type Answer, findControl, type Line, type Screen, setValue } from './screen'

export function amountOf(lines: readonly Line[]): number {
  return safeAdd(...lines.map(({ quantity = 0, unitPrice = 0 }) => lineAmount(unitPrice, quantity)))
}

/** "再付五十" is more than stands there. */
export function setField(end: string, said: string | number, isMore: boolean, screen: Screen) {
  const { targetRef = end, value } = findControl(screen, end) ?? {}
  const before = isMore ? Number(value) : 0
  return [setValue(targetRef, before > 0 ? safeAdd(before, Number(said)) : said)]
}

/** Ahead of what is said of all goods. */
export function endDiscount(screen: Screen) {
  const field = findControl(screen, '/discount')
  return field && Number(field.value) > 0 ? [setValue(field.targetRef, 0)] : []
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
    const { deed, of, groups, prices, sum } = wish
    // "再来两件一百六" is the price of those two, and "卖八十" of what stands there.
    const isOfOther = of || groups[0] || (deed && (deed !== 'add' || sum))
    const isAll = !sum || sum.quantity === countAll(lines)
    return isOfOther || !isAll ? undefined : prices[0]
  }
  if (wish.kind !== 'change' || wish.change.kind !== 'price') return undefined
  const { said } = wish.change
  // "改成六十" may be pieces.
  return said?.isFigure || wish.of[0] || wish.specs[0] ? undefined : said
}

/** Nobody lets off more unasked. */
function isLittleLess(yuan: number, amount: number): boolean {
  return yuan <= amount && yuan >= amount * 0.7
}

export const LARGEST_NOTE = 100

/** "收一百六" of goods for 178, which is the sum, is their price, or a part of the money. */
export function readReceived(wishes: readonly Wish[], sum: number, screen: Screen) {
  const [paid] = wishes.flatMap((wish) => (wish.kind === 'value' && wish.received ? wish : []))
  const isRestOwed = screen.words.some(({ kind }) => kind === 'credit')
  const taps = wishes.map((wish) => (wish.kind === 'tap' ? wish.targetRef : '')).join()
  // "零头不要了，付七百"
  const isLetOff = taps.includes('/roundOff')
  if ((screen.screenId !== 'sales' && !isLetOff) || !paid?.received || isRestOwed) return wishes
  const others = wishes.filter((wish) => wish !== paid)
  const { targetRef = '' } = findControl(screen, '/payInFull') ?? {}
  const settled = { kind: 'tap', from: paid.from, targetRef } as const
  const value = Number(paid.value)
  // "给了三百现金", for 278: who gives more gets his change, a customer, too.
  const isChange = sum > 0 && value > sum && value < sum + LARGEST_NOTE
  if (isChange && taps.includes('/cash')) return [...others, settled]
  if (value >= sum) return wishes
  const customer = findControl(screen, 'header/customer')?.value ?? WALK_IN_DISPLAY_NAME
  const isNamed = !isLetOff && wishes.some(({ kind }) => kind === 'partner')
  const canOwe = isNamed || customer !== WALK_IN_DISPLAY_NAME
  // "收三百" of goods for 309, and "收两千二" for 2,245: nobody owes so little.
  const isRounded = sum - value <= Math.max(9, sum * 0.05)
  const { from, to, isExact, text } = paid.received
  // "收她二百四" is what it costs her, and "收了二百四" what she has paid.
  const isAsked = /^(?:收|给[她他们]*)$/.test(text) && value >= sum * 0.8
  const isTotal = isExact ? isRounded && !canOwe : isAsked || isRounded || !canOwe
  if (isLittleLess(value, sum) && isTotal) {
    // The shop has paid what was agreed.
    return [...others, { ...paid, targetRef: '/total' }, ...(screen.isBought ? [settled] : [])]
  }
  if (isExact) return wishes
  return { question: `收${value}元：一共这么多，还是先付这些？`, words: ['一共', '先付'], from, to }
}
