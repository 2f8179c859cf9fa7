/** "每条让九块，让了二十七": the same money, told of a piece and of all, is taken off only once. A text asks. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { safeSubtract, sumLineAmounts } from '@corvane/shared/money'
import { isPlainRecord } from '@corvane/shared/records'
import type { Page } from '../page'
import { amountOf, heldCells, specsOf } from './held'
import { linesOf, type ProductLine } from './lines'

/** Yuan that are lost where a price is rounded. */
const ROUNDING = 0.06

export function findCutTwice(steps: readonly ScreenAgentStep[], page: Page): string | undefined {
  const discount = steps.find((step) => {
    return step.op === 'setValue' && step.targetRef.endsWith('/discount')
  })
  const yuan = discount?.op === 'setValue' ? Number(discount.value) : 0
  const lines = linesOf(page)
  const cut = safeSubtract(amountOf(lines), amountAt(lines, steps))
  return yuan > 0 && Math.abs(cut - yuan) < ROUNDING
    ? `价格已经少了${yuan}元，还要再优惠${yuan}元吗？请说一共多少元`
    : undefined
}

/** What the goods that stand there come to with the prices of a plan. */
function amountAt(lines: readonly ProductLine[], steps: readonly ScreenAgentStep[]): number {
  const piles = lines.flatMap((line) => {
    const cells = line.cells?.length ? line.cells : [{ quantity: line.quantity ?? 0 }]
    return cells.map((cell) => ({ line, cell, unitPrice: line.unitPrice ?? 0 }))
  })
  const priceAt = (price: unknown, isMeant: (pile: (typeof piles)[number]) => boolean) => {
    const { kind, value } = isPlainRecord(price) ? price : {}
    if (typeof value !== 'number' || (kind !== 'set' && kind !== 'delta' && kind !== 'percent'))
      return
    for (const pile of piles.filter(isMeant)) {
      pile.unitPrice = calculateAdjustedUnitPrice(pile.unitPrice, kind, value) ?? 0
    }
  }
  for (const step of steps) {
    if (step.op !== 'invoke') continue
    const { lineRef, target, operation: kind, value, pricingPlan } = step.args
    const { lineRefs } = isPlainRecord(target) ? target : {}
    priceAt({ kind, value }, ({ line }) => {
      return Array.isArray(lineRefs) ? lineRefs.includes(line.lineRef) : true
    })
    for (const plan of Array.isArray(pricingPlan) ? pricingPlan : []) {
      priceAt(plan.price, ({ line }) => line.lineRef === lineRef)
      for (const { price, ...name } of plan.cells ?? []) {
        priceAt(price, ({ line, cell }) => {
          return (
            line.lineRef === lineRef && heldCells(line, [specsOf(name)]).some((one) => one === cell)
          )
        })
      }
    }
  }
  return sumLineAmounts(
    piles.map(({ cell, unitPrice }) => ({ quantity: cell.quantity, unitPrice })),
  )
}
