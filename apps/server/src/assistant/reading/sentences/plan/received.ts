/** "收一百六" of goods for 178: their price, or a part of the money? */

import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import type { Wish } from '../wishes'
import { findLines, type Line } from './lines'
import { type Answer, type Doubt, findControl, type Screen } from './screen'

/** Of what is asked for: nobody lets off more unasked. */
const LEAST_TAKEN = 0.7

export function amountOf(lines: readonly Line[]): number {
  return lines.reduce((all, { quantity = 0, unitPrice = 0 }) => all + quantity * unitPrice, 0)
}

/** Nobody lets off more than half of what stands there unasked. */
export function objectToTotal(target: string, yuan: number, { page }: Screen): Doubt | undefined {
  const total = amountOf(findLines(undefined, page, undefined))
  const taken = target.endsWith('/discount') ? total - yuan : yuan
  return /\/(?:discount|total)$/.test(target) && taken >= 0 && taken < total / 2
    ? { question: `现在合计${total}元，只收${taken}元？请说每样多少钱` }
    : undefined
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

/** The sentence that was meant, as soon as that is clear. Nothing where it means what it says. */
export function readReceived(wishes: readonly Wish[], screen: Screen): string | Doubt | undefined {
  const { screenId, page, text } = screen
  const [paid] = wishes.flatMap((wish) => (wish.kind === 'value' && wish.received ? wish : []))
  const isRestOwed = wishes.some(({ kind }) => kind === 'owed')
  if (screenId !== 'sales' || !paid?.received || isRestOwed) return undefined
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const listed = findLines(undefined, page, undefined)
  const sum = amountOf(listed)
  const value = Number(paid.value)
  if (goods.length === 0 && value >= sum) return undefined

  const { word, money } = paid.received
  const amount = text.slice(money.from, money.to)
  const ahead = text.slice(0, word.from) + text.slice(word.to, money.from)
  const say = (meaning: string) =>
    `${ahead}，${meaning}${amount}${text.slice(money.to)}`.replace(/^，|[，,\s]+(?=，)/g, '')
  const customer = findControl(screen, 'header/customer')?.value
  const isNamed = wishes.some(({ kind }) => kind === 'partner')
  const canOwe = isNamed || (customer ?? WALK_IN_DISPLAY_NAME) !== WALK_IN_DISPLAY_NAME
  // "减十块，收二百五": nobody knows of what the ten are taken.
  const isOtherMoney = wishes.some(
    (wish) =>
      (wish.kind === 'change' && wish.change.kind === 'price') ||
      (wish.kind === 'value' && wish !== paid && typeof wish.value === 'number'),
  )
  const { products } = screen.shop
  const onePiece = goods.reduce((all, { of }) => {
    const number = of?.kind === 'goods' ? of.number : undefined
    return all + (products.find((each) => number && each.number === number)?.price ?? 0)
  }, 0)
  const isOfAll =
    goods.length > 0
      ? listed.length === 0 && value >= onePiece * LEAST_TAKEN
      : isLittleLess(value, sum)
  if (!canOwe && isOfAll && !isOtherMoney) {
    // "两件，收八十" may be eighty for each, as with any price.
    const isOfGoods = wishes[wishes.indexOf(paid) - 1]?.kind === 'goods'
    return say(isOfGoods && goods.length === 1 ? '' : '一共')
  }
  // Who says 实收 means that field.
  if (text.startsWith('实收', word.from)) return undefined
  const choices = [say('一共'), say('先付')]
  return { question: `收${amount}：一共这么多，还是先付这些？`, choices }
}
