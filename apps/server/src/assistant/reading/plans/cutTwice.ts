/** "每条让九块，让了二十七": the same money, told of a piece and of all, is taken off only once. A text asks. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { safeSubtract, sumLineAmounts } from '@corvane/shared/money'
import type { Page } from '../page'
import { amountOf } from './held'
import { linesOf } from './lines'
import { priceAfter } from './priceAfter'

/** Yuan that are lost where a price is rounded. */
const ROUNDING = 0.06

export function findCutTwice(steps: readonly ScreenAgentStep[], page: Page): string | undefined {
  const discount = steps.find((step) => {
    return step.op === 'setValue' && step.targetRef.endsWith('/discount')
  })
  const yuan = discount?.op === 'setValue' ? Number(discount.value) : 0
  const lines = linesOf(page)
  const priced = priceAfter(lines, steps).map(({ cell: { quantity }, unitPrice }) => {
    return { quantity, unitPrice }
  })
  const cut = safeSubtract(amountOf(lines), sumLineAmounts(priced))
  return yuan > 0 && Math.abs(cut - yuan) < ROUNDING
    ? `价格已经少了${yuan}元，还要再优惠${yuan}元吗？请说一共多少元`
    : undefined
}
