/** Prices and totals are compared with what is usual before anything is done, however they were said. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeSubtract } from '@corvane/shared/money'
import type { ScreenWish } from '../model'
import { usualPrice } from '../reading/sentences/plan/prices'
import { isBought, type Screen } from '../reading/sentences/plan/screen'
import { readScreen, SAY_AGAIN } from '../reading/sentences/planSentence'
import { findPrices, type PlannedPrice, sumUp } from './plannedPrices'

interface Unusual {
  readonly usually: string
  readonly now: string
}

/** Behind a sentence it confirms what was asked about, and nothing else. */
const CONFIRMATION = '，没错：'
const CONFIRMED = new RegExp(`${CONFIRMATION}[^（）]*`, 'g')

export function withoutConfirmation(spoken: string): string {
  return spoken.replace(CONFIRMED, '')
}

/** The sentence was planned as these steps. */
export async function askIfUnusual(
  steps: readonly ScreenAgentStep[],
  wish: ScreenWish,
  spoken: string,
) {
  const screen = await readScreen(wish)
  const found = steps.flatMap((step) => [
    ...findPrices(step, screen).flatMap((price) => comparePrice(price, screen)),
    ...compareTotal(step, steps, screen),
  ])
  const confirmation = CONFIRMATION + tell(found, 'now')
  if (found.length === 0 || spoken.match(CONFIRMED)?.[0] === confirmation) return undefined
  const title = `${tell(found, 'usually')}，请确认：${tell(found, 'now')}？`
  const items = [screen.text + confirmation, SAY_AGAIN].map((label) => ({ id: label, label }))
  return { result: 'decision', decision: { mode: 'select', title, items } }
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

function comparePrice({ goods, value, each }: PlannedPrice, screen: Screen): readonly Unusual[] {
  const { number, name, price: retail = 0, cost, before, sizes = [] } = goods
  const usual = usualPrice(goods, screen) || before
  const isFar = usual > 0 && (each < usual * LEAST || each > usual * MOST)
  const isLoss = isBought(screen) && retail > 0 && each > retail
  const isUnusual = isLoss || (isFar && Math.abs(each - usual) >= TRIFLE)
  // "30一条", of trousers that come in 30
  const isSize = sizes.includes(`${value}`) && isBare(value, screen.text)
  if (!isUnusual && !isSize) return []
  const isOfRetail = isLoss || (isBought(screen) && cost === undefined)
  const ofPrice = isOfRetail ? `售价${retail}元` : `平时${usual}元`
  const usually = isUnusual ? ofPrice : `有${value}码`
  return [{ usually: (number || name) + usually, now: `每件${each}元` }]
}

/** "进价30" and "30元" say that it is money. */
function isBare(value: number, text: string): boolean {
  const isMoney = new RegExp(`(?:[价按算卖进]是?|每.)${value}(?!\\d)|${value}[元块]`)
  return text.includes(`${value}`) && !isMoney.test(text)
}

/** Of what the goods come to: nobody lets off more than half of it unasked. */
const LEAST_TAKEN = 0.5

function compareTotal(
  step: ScreenAgentStep,
  steps: readonly ScreenAgentStep[],
  screen: Screen,
): readonly Unusual[] {
  const field = step.op === 'setValue' && /(?:discount|total)$/.exec(step.targetRef)?.[0]
  if (!field || step.op !== 'setValue') return []
  const sum = sumUp(steps, screen)
  const taken = field === 'total' ? Number(step.value) : safeSubtract(sum, Number(step.value))
  return taken < sum * LEAST_TAKEN ? [{ usually: `现在合计${sum}元`, now: `只收${taken}元` }] : []
}
