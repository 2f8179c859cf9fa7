/** "收一百六" of goods for 178: their price, or a part of the money? */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import type { GoodsWish, Wish } from '../wishes'
import { cellsOf, findLines, type Line } from './lines'
import { type Answer, type Doubt, findControl, type Screen } from './screen'

/** Of what is asked for: nobody lets off more unasked. */
const LEAST_TAKEN = 0.7

function amountOf(lines: readonly Line[]): number {
  return lines.reduce((all, { quantity = 0, unitPrice = 0 }) => all + quantity * unitPrice, 0)
}

/** "再付五十" is more than stands there. Nobody lets off more than half of the goods unasked. */
export function setField(
  targetRef: string,
  said: string | number,
  isMore: boolean,
  screen: Screen,
): Answer {
  const before = isMore ? findControl(screen, targetRef)?.value : undefined
  const value = before ? safeAdd(Number(before), Number(said)) : said
  const total = amountOf(findLines(undefined, screen.page, undefined))
  const taken = targetRef.endsWith('/discount') ? total - Number(value) : Number(value)
  return /\/(?:discount|total)$/.test(targetRef) && taken >= 0 && taken < total / 2
    ? { question: `现在合计${total}元，只收${taken}元？请说每样多少钱` }
    : [{ op: 'setValue', targetRef, value }]
}

/** Unless another was said. */
export function endDiscount(
  steps: readonly ScreenAgentStep[],
  screen: Screen,
): readonly ScreenAgentStep[] {
  const field = findControl(screen, '/discount')
  const isSaid = steps.some(
    (step) => step.op !== 'invoke' && /\/(?:discount|total|roundOff)$/.test(step.targetRef),
  )
  return field && Number(field.value) > 0 && !isSaid
    ? [{ op: 'setValue', targetRef: field.targetRef, value: 0 }]
    : []
}

/** "算一百八", of several that stand there for a little more */
export function lowerTo(yuan = 0, lines: readonly Line[], screen: Screen): Answer | undefined {
  const field = findControl(screen, '/total')
  return field && yuan > 0 && isLittleLess(yuan, amountOf(lines))
    ? [{ op: 'setValue', targetRef: field.targetRef, value: yuan }]
    : undefined
}

function isLittleLess(yuan: number, amount: number): boolean {
  return yuan <= amount && yuan >= amount * LEAST_TAKEN
}

/** As far as the shop knows them. */
function usualAmount({ of, sum, groups }: GoodsWish, { shop }: Screen): number {
  const number = of?.kind === 'goods' && of.number
  const { price = 0 } = shop.products.find((each) => number && each.number === number) ?? {}
  const pieces = groups.reduce(
    (all, { specs, count }) => all + cellsOf(specs).length * (count?.quantity ?? 1),
    0,
  )
  return price * (sum?.quantity ?? (pieces || 1))
}

/** The wishes as they were meant, as soon as that is clear. */
export function readReceived(wishes: readonly Wish[], screen: Screen): readonly Wish[] | Doubt {
  const { screenId, page, text } = screen
  const [paid] = wishes.flatMap((wish) => (wish.kind === 'value' && wish.received ? wish : []))
  const isRestOwed = wishes.some(({ kind }) => kind === 'owed')
  if (screenId !== 'sales' || !paid?.received || isRestOwed) return wishes
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const listed = findLines(undefined, page, undefined)
  const sum = amountOf(listed) + goods.reduce((all, wish) => all + usualAmount(wish, screen), 0)
  const value = Number(paid.value)
  // Who gives more than the goods cost gets his change.
  if (value >= sum && (sum > 0 || goods.length === 0)) return wishes

  const customer = findControl(screen, 'header/customer')?.value
  const isNamed = wishes.some(({ kind }) => kind === 'partner')
  const canOwe = isNamed || (customer ?? WALK_IN_DISPLAY_NAME) !== WALK_IN_DISPLAY_NAME
  // "减十块，收二百五": nobody knows of what the ten are taken.
  const isOther = wishes.some((wish) => wish !== paid && /change|value/.test(wish.kind))
  const isAlone = goods.length === 0 || listed.length === 0
  const targetRef = findControl(screen, '/total')?.targetRef
  if (!canOwe && isLittleLess(value, sum) && isAlone && !isOther && targetRef) {
    return wishes.map((wish) => (wish === paid ? { ...paid, targetRef } : wish))
  }
  const { from, to } = paid.received
  // Who says 实收 means that field.
  if (text.startsWith('实收', from)) return wishes
  return { question: `收${value}元：一共这么多，还是先付这些？`, words: ['一共', '先付'], from, to }
}
