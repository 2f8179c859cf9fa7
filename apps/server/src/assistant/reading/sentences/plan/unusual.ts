/** Prices and totals are compared with what is usual before anything is done, however they were said. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeSubtract } from '@corvane/shared/money'
import { usualPrice } from './prices'
import { type Doubt, isBought, type Screen, SURE } from './screen'
import { findPrices, type WrittenPrice } from './writtenPrices'

interface Unusual {
  readonly usually: string
  readonly now: string
}

/** Whoever means it taps on the sentence with what was asked about behind it: nothing else is confirmed. */
export function askIfUnusual(
  steps: readonly ScreenAgentStep[],
  sum: number,
  screen: Screen,
): Doubt | undefined {
  const { text } = screen
  const found = [
    ...steps
      .flatMap((step) => findPrices(step, screen))
      .flatMap((price) => comparePrice(price, screen)),
    ...steps.flatMap((step) => compareTotal(step, sum)),
  ]
  const told = SURE + tell(found, 'now')
  if (found.length === 0 || text.endsWith(told)) return undefined
  const question = `${tell(found, 'usually')}，请确认：${tell(found, 'now')}？`
  return { question, words: [told], from: text.length }
}

const MOST_TOLD = 3

function tell(found: readonly Unusual[], part: keyof Unusual): string {
  const told = [...new Set(found.map((each) => each[part]))]
  const more = told.length > MOST_TOLD ? `等${told.length}样` : ''
  return told.slice(0, MOST_TOLD).join('、') + more
}

/** Of what a piece usually costs. Socks may cost anything. */
const LEAST = 0.35
const MOST = 3
const TRIFLE = 10

function comparePrice({ goods, value, each }: WrittenPrice, screen: Screen): readonly Unusual[] {
  const { number, name, price: retail = 0, cost, now, sizes = [] } = goods
  const usual = usualPrice(goods, screen) || now
  const isFar = each < usual * LEAST || each > usual * MOST
  const isLoss = isBought(screen) && retail > 0 && each > retail
  const isUnusual = isLoss || (isFar && Math.abs(each - usual) >= TRIFLE)
  // "30一条", of trousers that come in 30
  const isSize = sizes.includes(`${value}`) && isBare(value, screen.text)
  if (!isUnusual && !isSize) return []
  const isOfRetail = isLoss || (isBought(screen) && cost === undefined)
  const usually = isUnusual ? (isOfRetail ? `售价${retail}元` : `平时${usual}元`) : `有${value}码`
  return [{ usually: (number || name) + usually, now: `每件${each}元` }]
}

/** "进价30" and "30元" say that it is money. */
function isBare(value: number, text: string): boolean {
  return (
    text.includes(`${value}`) &&
    !new RegExp(`(?:[价按算卖进]是?|每.)${value}(?!\\d)|${value}[元块]`).test(text)
  )
}

/** Of what the goods come to: nobody lets off more than half of it unasked. */
const LEAST_TAKEN = 0.5

function compareTotal(step: ScreenAgentStep, sum: number): readonly Unusual[] {
  const [, field] = (step.op === 'setValue' && /\/(discount|total)$/.exec(step.targetRef)) || []
  if (!field || step.op !== 'setValue') return []
  const taken = field === 'discount' ? safeSubtract(sum, Number(step.value)) : Number(step.value)
  return taken < sum * LEAST_TAKEN ? [{ usually: `现在合计${sum}元`, now: `只收${taken}元` }] : []
}
